import type { MenuMap } from '../../dialogs/menu-tree';

export interface HeaderMenuItem {
  /** Names the item. */
  key: string;
  command: string;
  /** The core tells other columns to be in view. */
  movesColumns?: boolean;
}

const sameCommand = (key: string) => ({ key, command: key });
const movingColumns = (key: string, command = key) => ({ key, command, movesColumns: true });

export const columnMenu: readonly HeaderMenuItem[] = [
  movingColumns('.vyn:InsertColumnsBefore', '.vyn:InsertColumns'),
  movingColumns('.vyn:InsertColumnsAfter'),
  movingColumns('.vyn:DeleteColumns'),
  sameCommand('.vyn:ColumnWidth'),
  sameCommand('.vyn:SetOptimalColumnWidth'),
  movingColumns('.vyn:HideColumn'),
  movingColumns('.vyn:ShowColumn'),
];

export const rowMenu: readonly HeaderMenuItem[] = [
  { key: '.vyn:InsertRowsBefore', command: '.vyn:InsertRows' },
  sameCommand('.vyn:InsertRowsAfter'),
  sameCommand('.vyn:DeleteRows'),
  sameCommand('.vyn:RowHeight'),
  sameCommand('.vyn:SetOptimalRowHeight'),
  sameCommand('.vyn:HideRow'),
  sameCommand('.vyn:ShowRow'),
];

/** The menu as both the phone's panel and the menus of larger displays take it. */
export function createHeaderMenu(
  items: readonly HeaderMenuItem[],
  run: (item: HeaderMenuItem) => void,
): MenuMap {
  return Object.fromEntries(
    items.map((item) => [item.key, { name: _VYN(item.key, 'spreadsheet', true), callback: () => run(item) }]),
  );
}
