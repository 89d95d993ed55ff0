import type { BuildWidget } from '../builder';
import type { WidgetNode } from '../nodes';
import { cleanLabel } from '../labels';
import { nameField } from './field-name';
import { docTypeOf } from './icons';

export interface ListNode extends WidgetNode {
  entries?: string[];
  /** The first one is what is selected: by its index, or by its text, which need not be among the entries. */
  selectedEntries?: string[];
}

export const listbox: BuildWidget = (parent, node: ListNode, builder) => {
  const { id = '', entries = [], command } = node;
  const container = builder.append(parent, 'div', 'ui-listbox-container');
  container.id = id;
  const select = builder.append(container, 'select', 'ui-listbox');
  select.disabled = node.enabled === false;
  nameField(select, command && _VYN(command, docTypeOf(builder.map)), nameOf(id));
  const arrow = builder.append(container, 'span', 'ui-listbox-arrow');
  arrow.id = `listbox-arrow-${id}`;

  const { index, name } = selectionOf(node);
  const title = cleanLabel(node.text || (name ?? entries[index ?? -1]));
  select.append(...entries.map((entry, position) => new Option(entry, String(position))));
  const selected = entries.findLastIndex(
    (entry, position) => position === index || entry === name || (title && entry === title),
  );
  // Such as a font that the document uses, but the core doesn't have.
  if (selected < 0 && title) select.append(new Option(title, String(entries.length)));
  select.selectedIndex = selected < 0 && title ? entries.length : selected;

  select.addEventListener('change', () => {
    const text = select.selectedOptions[0]?.text;
    if (select.value) builder.callback('combobox', 'selected', node, `${select.value};${text}`);
  });
  return false;
};

/** The sidebar has no text before these. */
function nameOf(id: string): string | undefined {
  if (id === 'fontnamecombobox') return _('Font');
  return id === 'fontsizecombobox' ? _('Font Size') : undefined;
}

export function selectionOf({ selectedEntries }: ListNode): { index?: number; name?: string } {
  const [text = ''] = selectedEntries ?? [];
  // Nothing is selected at -1.
  return /^-?\d+$/.test(text) ? { index: Number(text) } : { name: text || undefined };
}
