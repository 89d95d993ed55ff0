import type { MenuMap } from '../../dialogs/menu-tree';

/** Commands of the core. Those with "Before" are sent without that word, which does the same. */
export const columnMenu = [
  '.vyn:InsertColumnsBefore',
  '.vyn:InsertColumnsAfter',
  '.vyn:DeleteColumns',
  '.vyn:ColumnWidth',
  '.vyn:SetOptimalColumnWidth',
  '.vyn:HideColumn',
  '.vyn:ShowColumn',
];

export const rowMenu = [
  '.vyn:InsertRowsBefore',
  '.vyn:InsertRowsAfter',
  '.vyn:DeleteRows',
  '.vyn:RowHeight',
  '.vyn:SetOptimalRowHeight',
  '.vyn:HideRow',
  '.vyn:ShowRow',
];

/** The menu as both the phone's panel and the menus of larger displays take it. */
export function createHeaderMenu(items: readonly string[], run: (command: string) => void): MenuMap {
  return Object.fromEntries(
    items.map((item) => [
      item,
      { name: _VYN(item, 'spreadsheet', true), callback: () => run(item.replace(/Before$/, '')) },
    ]),
  );
}
