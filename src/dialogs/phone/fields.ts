import type { BuildWidget, WidgetBuilder } from '../builder';
import { cleanLabel, nameComboBox } from '../labels';
import { createCheckable, type CheckableNode } from '../widgets/check-boxes';
import { describeEntries } from '../widgets/combo-box';
import { buildExplorableEntry } from '../widgets/explorable';
import { iconAddress } from '../widgets/icons';
import { selectionOf, type ListNode } from '../widgets/list-box';
import { createEdit, reportText } from '../widgets/text-fields';

/** A row with the current value, which opens the list as the next level. */
export const listbox: BuildWidget = (parent, node: ListNode, builder) => {
  const { entries = [], command, id } = node;
  if (entries.length === 0) {
    // Nothing to choose from yet. The core finds its place by the name.
    if (id) builder.append(parent, 'div').id = id;
    return false;
  }
  const { index, name } = selectionOf(node);
  const { text } = node;
  nameComboBox(node);
  // Where the command has named the row, the text was what is selected.
  const selected = name ?? entries[index ?? -1] ?? (node.text === text ? undefined : text);
  if (id === 'FontBox') node.text = '';
  node.text = cleanLabel(node.text || selected);

  let value: HTMLElement | undefined;
  if (selected && cleanLabel(selected) !== node.text) {
    value = document.createElement('span');
    value.textContent = cleanLabel(selected);
  }
  const tellsValue = [selected ?? '', ...entries].some((entry) => cleanLabel(entry) === node.text);
  const options = { value, tellsValue, icon: command && iconAddress(command) };
  buildExplorableEntry(parent, node, describeEntries(node, selected ?? node.text), builder, options);
  return false;
};

export const checkbox: BuildWidget = (parent, node: CheckableNode, builder) => {
  createMark(parent, node, builder, 'checkbox').checked = node.checked === true;
  return false;
};

export const radiobutton: BuildWidget = (parent, node: CheckableNode, builder) => {
  const input = createMark(parent, node, builder, 'radiobutton');
  if (node.group) input.name = node.group;
  input.checked = node.checked === true;
  return false;
};

/** The mark of a check box stands at the end of its row. */
function createMark(
  parent: HTMLElement,
  node: CheckableNode,
  builder: WidgetBuilder,
  type: 'checkbox' | 'radiobutton',
): HTMLInputElement {
  const { input, label } = createCheckable(parent, node, builder, type);
  if (type === 'checkbox') input.before(label);
  return input;
}

/** Tells of the text once it is complete: there may be much to do for each, and phones are slow at that. */
export const edit: BuildWidget = (parent, node, builder, onValue) => {
  const input = createEdit(parent, node, builder);
  reportText(input, builder, onValue);
  return false;
};
