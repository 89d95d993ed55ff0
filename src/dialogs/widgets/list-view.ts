/*
 * Builds a table for entries with columns, lets mouse and keyboard select one row at a time, and
 * takes entries dropped on it. `rows` runs parallel to `entries`, so a row's index finds the
 * number that the core knows it by. One row at a time is the tab stop, and the arrow keys move it
 * without selecting.
 */
import type { WidgetBuilder } from '../builder';
import { findNext, makeTabStop, openAt } from './arrow-keys';
import { nameField } from './field-name';
import type { TreeNode } from './tree';
import { acceptEntries } from './tree-drag';

/** Entries with columns. */
export function buildListView(parent: HTMLElement, node: TreeNode, builder: WidgetBuilder): HTMLElement {
  const table = builder.append(parent, 'table', 'ui-treeview');
  table.role = 'grid';
  nameField(table, _('Choose from a list'));
  const body = builder.append(table, 'tbody', 'ui-treeview-body');
  const header = builder.append(body, 'tr', 'ui-treeview-header');
  // The header is not among `rows`, so clicks and arrow keys pass it by.
  for (const { text } of node.headers ?? []) builder.append(header, 'th').textContent = text ?? '';

  const entries = node.entries ?? [];
  const rows = entries.map((entry) => {
    const row = builder.append(body, 'tr', 'ui-listview-entry');
    for (const { text } of entry.columns ?? []) builder.append(row, 'td').textContent = text ?? '';
    mark(row, entry.selected === true);
    return row;
  });
  const selected = rows.find(({ ariaSelected }) => ariaSelected === 'true');
  makeTabStop(rows, selected ?? rows[0]);
  openAt(table, selected);
  // A disabled list shows its selection but gets no listeners, and nothing can be dropped on it.
  if (node.enabled === false) return table;

  // Marks the row at once, without waiting for the core's answer.
  const select = (selected: HTMLElement): void => {
    makeTabStop(rows, selected);
    for (const row of rows) mark(row, row === selected);
    builder.callback('treeview', 'select', node, entries[rows.indexOf(selected as HTMLTableRowElement)]?.row);
  };
  const rowAt = ({ target }: Event): HTMLElement | undefined =>
    rows.find((row) => target instanceof Node && row.contains(target));
  body.addEventListener('click', (event) => {
    const row = rowAt(event);
    if (row) select(row);
  });
  body.addEventListener('keydown', (event) => {
    const row = rowAt(event);
    if (!row) return;
    const isChoice = event.key === 'Enter' || event.key === ' ';
    const next = isChoice ? undefined : findNext(event, rows, row);
    if (isChoice) select(row);
    else if (next) {
      makeTabStop(rows, next);
      next.focus();
    } else return;
    // Reached only for keys used here; all others, such as Tab, keep their effect.
    event.preventDefault();
  });
  acceptEntries(table, (row) => builder.callback('treeview', 'dragend', node, row));
  return table;
}

/**
 * `ariaSelected` is also how the first selected row is found after building, so both must change
 * together.
 */
function mark(row: HTMLElement, isSelected: boolean): void {
  row.classList.toggle('selected', isSelected);
  row.ariaSelected = String(isSelected);
}
