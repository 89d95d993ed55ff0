import type { CellContent } from '../model/cell';
import { FormulaMove } from '../model/formula-move';
import { isWithin, type Place, type Range } from '../model/places';
import type { Sheet } from '../model/sheet';
import type { Editor } from '../model/sheet-document';
import { type AxisName, indexMoveOf, nameAlong } from '../model/moved-index';

/** Moves all cells from a range on to make room for as many new ones; or those behind it into its place. */
export function shiftCells(
  editor: Editor,
  sheet: Sheet,
  range: Range,
  axis: AxisName,
  way: 'insert' | 'remove',
): void {
  const name = nameAlong[axis];
  const count = range.end[name] - range.start[name] + 1;
  const by = way === 'insert' ? count : -count;
  const last = sheet.properties[axis].count - 1;
  const band = { start: range.start, end: { ...range.end, [name]: last } };
  const cells = [...sheet.cellsIn(band)];
  const isPushedOff = (place: Place): boolean => place[name] + by > last;
  // Nobody would notice that a text or a comment is gone.
  if (cells.some(([place, { input, comment }]) => (input || comment) && isPushedOff(place))) return;
  const moved = cells
    .filter(([place]) => (way === 'insert' ? !isPushedOff(place) : !isWithin(place, range)))
    .map(([place, cell]): [Place, CellContent] => [{ ...place, [name]: place[name] + by }, cell]);
  editor.setCells(
    sheet,
    cells.map(([place]) => [place, undefined]),
    band,
  );
  editor.setCells(sheet, moved);
  const moveIndex = indexMoveOf(range.start[name], by);
  editor.moveFormulas(new FormulaMove(sheet, name, moveIndex, { among: range }));
}
