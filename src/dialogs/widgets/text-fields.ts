import type { BuildWidget, OnValue, WidgetBuilder } from '../builder';
import type { WidgetNode } from '../nodes';
import { nameField } from './field-name';
import { reportRawKeys } from './raw-keys';

interface TextNode extends WidgetNode {
  placeholder?: string;
  /** Without a cursor, the text can only be read. */
  cursor?: boolean;
  /** The core edits the text itself and only wants to hear of keys. */
  rawKeyEvents?: boolean;
}

/** The field alone, which tells nobody of what is typed. Its default value is what the core knows. */
export function createEdit(parent: HTMLElement, node: TextNode, builder: WidgetBuilder): HTMLInputElement {
  const input = builder.append(parent, 'input', 'ui-edit');
  input.type = 'text';
  input.dir = 'auto';
  input.autocomplete = 'off';
  input.defaultValue = node.text ?? '';
  if (node.id) input.id = node.id;
  input.disabled = node.enabled === false;
  if (node.placeholder) input.placeholder = node.placeholder;
  input.hidden = node.hidden === true;
  nameField(input, node.placeholder);
  // On phones, a click beside it opens the list of what can be entered.
  input.addEventListener('click', (event) => event.stopPropagation());
  return input;
}

/** Tells of the text once it is finished, unless that was told before. Returns what tells of it at once. */
export function reportText(
  field: HTMLInputElement | HTMLTextAreaElement,
  builder: WidgetBuilder,
  onValue?: OnValue,
): () => void {
  const report = (): void => {
    const { value } = field;
    field.defaultValue = value;
    if (onValue) onValue(value, 'change');
    else builder.callback('edit', 'change', field, value);
  };
  field.addEventListener('change', () => {
    if (field.value !== field.defaultValue) report();
  });
  return report;
}

export const edit: BuildWidget = (parent, node: TextNode, builder, onValue) => {
  const input = createEdit(parent, node, builder);
  // What was pasted or dropped with the mouse, or typed right before Enter, has no key that would tell of it.
  const report = reportText(input, builder, onValue);
  input.addEventListener('keyup', ({ key }) => {
    // By now, Enter has answered the dialog.
    if (key !== 'Enter') report();
  });
  return false;
};

export const multilineedit: BuildWidget = (parent, node: TextNode, builder, onValue) => {
  const { id = '', text = '' } = node;
  if (node.cursor === false) {
    const paragraph = builder.append(parent, 'p', 'ui-textarea');
    paragraph.id = id;
    paragraph.textContent = text;
    paragraph.hidden = node.hidden === true;
    return false;
  }
  const field = builder.append(parent, 'textarea', 'ui-textarea');
  field.id = id;
  field.dir = 'auto';
  field.value = text;
  field.defaultValue = text;
  field.disabled = node.enabled === false;
  field.hidden = node.hidden === true;
  nameField(field);
  const report = reportText(field, builder, onValue);
  if (node.rawKeyEvents) {
    reportRawKeys(field, builder);
    // Some keys, such as Delete, change only the field.
    field.addEventListener('change', report);
  }
  return false;
};
