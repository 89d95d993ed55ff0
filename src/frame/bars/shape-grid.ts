/*
 * Turns the groups of shapes into a grid of cells, once as a popup for the bars and once as a
 * panel for phones. Both go through createGrid and differ in the length of a row and in what
 * closes them. A chosen cell leads back to its command through a map that lives as long as the
 * grid.
 */
import { createCellGrid, type GridRow } from '../../kit/cell-grid';
import type { DocumentMap } from '../../map/map';
import { closePopup, wrapPopup } from './grid-popup';
import { listShapes, type ShapePicker } from './shapes';

const mostInRow = 10;

/** What the shape items of the bars open. */
export function createShapeGrid(map: DocumentMap, picker: ShapePicker): HTMLElement {
  return wrapPopup(
    'insertshape',
    createGrid(map, picker, mostInRow, () => closePopup(map)),
  );
}

/** The same for the bottom panel of phones, which breaks the rows itself. */
export function createShapesPanel(map: DocumentMap, picker: ShapePicker): HTMLElement {
  // With Infinity the first slice takes the whole group, and the next start is Infinity too, which
  // ends the loop after one row.
  return createGrid(map, picker, Infinity, () => map.fire('closemobilewizard'));
}

function createGrid(
  map: DocumentMap,
  picker: ShapePicker,
  rowLength: number,
  close: () => void,
): HTMLElement {
  // The keys are the cell objects themselves, so the same objects have to come back in onChoose. A
  // copied cell would find no command.
  const commandOf = new Map<object, string>();
  const rows = listShapes(picker).flatMap(({ name, shapes }): GridRow[] => {
    // The command is split off here, so the cells given to the grid hold only an icon and a name.
    const cells = shapes.map(({ command, ...cell }) => {
      commandOf.set(cell, command);
      return cell;
    });
    const groupRows: GridRow[] = [{ heading: name }];
    // The 22 basic shapes become rows of 10, 10 and 2 below their heading. Each group starts a new
    // row, and an empty one would leave its heading alone.
    for (let start = 0; start < cells.length; start += rowLength)
      groupRows.push(cells.slice(start, start + rowLength));
    return groupRows;
  });
  return createCellGrid({
    label: picker === 'insertshapes' ? _('Insert shapes') : _('Insert connectors'),
    className: 'insertshape-grid',
    rows,
    onChoose: (cell) => {
      close();
      map.sendVynCommand(commandOf.get(cell)!);
    },
  });
}
