import type { FormulaMove } from './model/formula-move';
import { readReference } from './model/formulas/references';
import { isWithin, type Place, type Range } from './model/places';
import type { Sheet } from './model/sheet';
import { moveIndex, nameAlong } from './model/moved-index';
import { formulaMoveOf, growthOf, type Step } from './model/steps';
import type { CellEdit, SheetView } from './sheet-view';

/** Keeps the others' cursors, and what they are writing, with their cells while rows and columns come and go. */
export function followMoves(view: SheetView, steps: readonly Step[]): void {
  for (const step of steps) {
    if (view.edit && takesAway(step, view.edit)) view.edit.isCellGone = true;
    // It belongs to the cell where it opened.
    if (step.kind !== 'cells' || step.moved) view.list?.close(view);
    if (step.kind !== 'insert' && step.kind !== 'remove') continue;
    const { sheet, axis, at } = step;
    const name = nameAlong[axis];
    const by = growthOf(step);
    const limit = sheet.properties[axis].count - 1;
    const move = (place: Place): Place => ({
      ...place,
      [name]: Math.min(limit, moveIndex(place[name], at, by) ?? at),
    });
    const isWhole = ({ start, end }: Range): boolean => start[name] === 0 && end[name] === limit;
    const selection = view.selectionOn(sheet);
    selection.cursor = move(selection.cursor);
    selection.ranges = selection.ranges.map((range) =>
      isWhole(range) ? range : { start: move(range.start), end: move(range.end) },
    );
    if (view.edit) {
      moveText(view.edit, formulaMoveOf(step), sheet, move);
      if (view.edit.sheet === sheet) view.edit.place = move(view.edit.place);
    }
    if (view.line?.sheet !== sheet) continue;
    const { column, cursor } = view.line;
    view.line = { sheet, column: move({ ...cursor, column }).column, cursor: move(cursor) };
  }
}

/** The cell goes, or comes to another place. */
function takesAway(step: Step, { sheet, place }: CellEdit): boolean {
  if (step.sheet !== sheet) return false;
  if (step.kind === 'cells') return step.moved !== undefined && isWithin(place, step.moved);
  if (step.kind === 'sheet') return step.to === undefined;
  return step.kind === 'remove' && moveIndex(place[nameAlong[step.axis]], step.at, -step.count) === undefined;
}

/** A formula that is being written goes on meaning the same cells, and the caret stays where it is in the text. */
function moveText(
  edit: CellEdit,
  formulas: FormulaMove,
  changed: Sheet,
  movePlace: (place: Place) => Place,
): void {
  const { sheet, text, pointed } = edit;
  const move = (part: string): string => formulas.moveText(sheet, part);
  const offsetOf = (offset: number): number => move(text.slice(0, offset)).length;
  if (pointed) {
    const { sheetName = sheet.name } = readReference(text.slice(pointed.start, pointed.end));
    const follow = sheetName === changed.name ? movePlace : (place: Place): Place => place;
    edit.pointed = {
      start: offsetOf(pointed.start),
      end: offsetOf(pointed.end),
      from: follow(pointed.from),
      to: follow(pointed.to),
    };
  }
  edit.caret = offsetOf(edit.caret);
  edit.anchor = offsetOf(edit.anchor);
  edit.text = move(text);
  edit.earlier = edit.earlier.map(move);
}
