import type { Place, Range } from './model/places';
import { moveIndex, nameAlong, type Step } from './model/steps';
import type { SheetView } from './sheet-view';

/** Keeps the others' cursors, and what they are writing, with their cells while rows and columns come and go. */
export function followMoves(view: SheetView, steps: readonly Step[]): void {
  for (const step of steps) {
    if (step.kind !== 'insert' && step.kind !== 'remove') continue;
    const { sheet, axis, at, count, kind } = step;
    const name = nameAlong[axis];
    const by = kind === 'insert' ? count : -count;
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
    if (view.edit?.sheet === sheet) view.edit.place = move(view.edit.place);
    if (view.line?.sheet !== sheet) continue;
    const { column, cursor } = view.line;
    view.line = { sheet, column: move({ ...cursor, column }).column, cursor: move(cursor) };
  }
}
