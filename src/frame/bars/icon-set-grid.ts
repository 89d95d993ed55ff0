import { createCellGrid, type GridCell } from '../../kit/cell-grid';
import type { DocumentMap } from '../../map/map';
import { closePopup } from './grid-popup';

/** The core's numbers for its sets of icons, row by row. */
const offeredSets = [
  [0, 1, 2],
  [3, 4, 5],
  [6, 8, 9],
  [10, 11, 12],
  [13, 14, 15],
  [16, 17, 18],
  [19, 20, 21],
];

/** With an id, one more cell has this id; what it does is up to the caller. */
export function createIconSetGrid(map: DocumentMap, moreId?: string): HTMLElement {
  const numberOf = new Map<GridCell, number>();
  const rows = offeredSets.map((numbers) =>
    numbers.map((number) => {
      const cell = {
        name: _('Icon set %0').replace('%0', String(number + 1)),
        icon: `iconset${String(number).padStart(2, '0')}`,
      };
      numberOf.set(cell, number);
      return cell;
    }),
  );
  const more: GridCell[][] = moreId ? [[{ name: _('More...'), text: _('More...'), id: moreId }]] : [];
  return createCellGrid({
    label: _VYN('.vyn:IconSetFormatDialog', 'spreadsheet'),
    id: 'conditionalformatmenu-grid',
    rows: [...rows, ...more],
    onChoose: (cell) => {
      const number = numberOf.get(cell);
      if (number !== undefined) setConditionalFormatIconSet(map, number);
    },
  });
}

function setConditionalFormatIconSet(map: DocumentMap, number: number): void {
  closePopup(map);
  map.sendVynCommand('.vyn:IconSetFormatDialog', { IconSet: { type: 'short', value: number } });
}
