/*
 * Builds the popup grid of border presets, with one more cell for the core's own dialog. A choice
 * closes the popup first, then goes to `setBorderStyle` as a number.
 */
import { borderPresets, setBorderStyle } from '../../dialogs/border-lines';
import { createCellGrid, type GridCell } from '../../kit/cell-grid';
import type { DocumentMap } from '../../map/map';
import { closePopup } from './grid-popup';

const cellsInRow = 4;

export function createBorderGrid(map: DocumentMap): HTMLElement {
  const cells = borderPresets.map(([name], index): GridCell => ({
    name: name(),
    icon: `frame${String(index + 1).padStart(2, '0')}`,
  }));
  const more: GridCell = { name: _('More...'), text: _('More...'), icon: 'frame13', id: 'div-frame13' };
  // Row 1 takes the cells 4 to 7. Three rows hold twelve presets, so a longer list needs another
  // row here.
  const rows = [0, 1, 2].map((row) => cells.slice(row * cellsInRow, (row + 1) * cellsInRow));
  return createCellGrid({
    label: _('Borders'),
    id: 'setborderstyle-grid',
    rows: [...rows, [more]],
    // `indexOf` goes by identity: the third preset gives 2 + 1 = 3, and "More..." gives -1 + 1 =
    // 0.
    onChoose: (cell) => {
      closePopup(map);
      // The last cell is not among them, and 0 is the core's own dialog.
      setBorderStyle(map, cells.indexOf(cell) + 1);
    },
  });
}
