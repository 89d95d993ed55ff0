/*
 * Offers a value that can be typed or picked. The id and the kind of device decide between a text
 * field, a list box and, on phones, a field whose row opens the entries one level deeper. That
 * deeper level is described as nodes by describeEntries and drawn row by row by comboboxentry,
 * which reports a choice for the list that its node has as parent.
 */
import type { BuildWidget, OnValue } from '../builder';
import type { WidgetNode } from '../nodes';
import { cleanLabel } from '../labels';
import { appendArrow, buildDeeper, createContent, createEntry } from './explorable';
import { selectionOf, type ListNode } from './list-box';

/** Where people look for or replace something, they type. */
const textFields = ['searchterm', 'replaceterm'];

/** Boxes of the sidebar that are lists on phones, too. */
const lists = new Set(
  'applystyle fontnamecombobox fontsizecombobox fontsize FontBox rotation LB_ANGLE LB_DISTANCE'.split(' '),
);

export const combobox: BuildWidget = (parent, node: ListNode, builder) => {
  const { id = '' } = node;
  const { edit, listbox } = builder.widgets;
  const onValue: OnValue = (value) => builder.callback('combobox', 'change', node, value);
  // This comes before the question about the device, so these ids get a text field on large
  // screens, too.
  if (textFields.includes(id)) return edit?.(parent, node, builder, onValue) ?? false;
  if (lists.has(id) || !mode.isMobile()) return listbox?.(parent, node, builder) ?? false;
  return explorableEdit(parent, node, builder, onValue);
};

/** A field to type into, with a row behind it that opens the list of entries as the next level. */
const explorableEdit: BuildWidget = (parent, node: ListNode & { nosubmenu?: boolean }, builder, onValue) => {
  const { id, text, nosubmenu } = node;
  const entry = createEntry(parent, builder);
  if (id) entry.id = id;
  // A div and not a button, because the field and the button for the list stand inside it.
  const header = builder.append(entry, 'div', `ui-header level-${builder.depth} ui-widget`);
  const left = builder.append(header, 'div', 'ui-header-left combobox');
  builder.widgets['edit']?.(left, node, builder, onValue);
  const right = builder.append(header, 'button', 'ui-header-right');
  right.type = 'button';
  right.disabled = node.enabled === false;
  right.ariaLabel = _('Choose from a list');
  appendArrow(right, builder);

  const content = createContent(entry, text, builder);
  buildDeeper(builder, content, [describeEntries(node, text)]);
  // Without a submenu the row is hidden and the entries stay visible in place. Otherwise the
  // entries are built already, but hidden until the host opens the level.
  if (nosubmenu) header.classList.add('hidden');
  else {
    content.classList.add('hidden');
    header.addEventListener('click', () => builder.host?.goLevelDown?.(entry));
  }
  return false;
};

/** A row for each entry. The one with the text is selected, unless the list says which one it is. */
export function describeEntries(list: ListNode, text = ''): WidgetNode {
  const { entries = [] } = list;
  const { index = -1 } = selectionOf(list);
  // An index outside the list, like the default -1, gives way to the text. With the entries 8, 10
  // and 12, the text 10 and no index, row 1 is selected. Of equal entries the first one counts,
  // and an unknown text selects none.
  const selected = index in entries ? index : entries.indexOf(text);
  const children = entries.map((entry, position) => {
    const style = `ui-combobox-text${position === selected ? ' selected' : ''}`;
    return { type: 'comboboxentry', text: entry, pos: String(position), parent: list, style };
  });
  return { type: 'container', children };
}

export const comboboxentry: BuildWidget = (
  parent,
  node: WidgetNode & { pos?: string; style?: string },
  builder,
) => {
  const entry = builder.append(parent, 'p', node.style);
  entry.textContent = cleanLabel(node.text);
  entry.role = 'button';
  entry.tabIndex = 0;
  const choose = (): void => {
    builder.host?.goLevelUp?.();
    // The second of the entries 8, 10 and 12 sends "1;10": the position from zero, then the text
    // as the row shows it.
    builder.callback('combobox', 'selected', node.parent, `${node.pos};${entry.textContent}`);
  };
  entry.addEventListener('click', choose);
  // A paragraph does not turn Enter into a click as a real button does.
  entry.addEventListener('keydown', ({ key }) => {
    if (key === 'Enter') choose();
  });
  return false;
};
