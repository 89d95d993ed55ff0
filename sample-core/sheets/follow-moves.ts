/*
 * Adjusts one view to a list of steps in a sheet, one after the other. Each step may close an open
 * list or mark the edited cell as gone; where rows or columns are inserted or removed, it also
 * moves the selection, the edited place and the remembered line.
 */
import { isWithin, type Place, type Range } from './model/places';
import { moveIndex, nameAlong } from './model/moved-index';
import { growthOf, type Step } from './model/steps';
import type { CellEdit, SheetView } from './sheet-view';

/** Keeps the others' cursors, and what they are writing, with their cells while rows and columns come and go. */
export function followMoves(view: SheetView, steps: readonly Step[]): void {
  for (const step of steps) {
    // This has to come before the moves below, since it compares the step with the place as it was
    // before.
    if (view.edit && takesAway(step, view.edit)) view.edit.isCellGone = true;
    // It belongs to the cell where it opened.
    if (step.kind !== 'cells' || step.moved) view.list?.close(view);
    if (step.kind !== 'insert' && step.kind !== 'remove') continue;
    const { sheet, axis, at } = step;
    const name = nameAlong[axis];
    const by = growthOf(step);
    const limit = sheet.properties[axis].count - 1;
    // A place that is itself removed has no new index and falls to where the removal began:
    // without rows 4 and 5, a cursor in 5 goes to 4, or to the last row if that is less.
    const move = (place: Place): Place => ({
      ...place,
      [name]: Math.min(limit, moveIndex(place[name], at, by) ?? at),
    });
    // A range over the full length of the axis stays as it is, so whole columns stay whole when
    // rows come or go.
    const isWhole = ({ start, end }: Range): boolean => start[name] === 0 && end[name] === limit;
    const selection = view.selectionOn(sheet);
    selection.cursor = move(selection.cursor);
    selection.ranges = selection.ranges.map((range) =>
      isWhole(range) ? range : { start: move(range.start), end: move(range.end) },
    );
    if (view.edit) view.edit.pointed = undefined;
    if (view.edit?.sheet === sheet) view.edit.place = move(view.edit.place);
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
