/*
 * Works out the new filter and validities for rows or columns that come or go, and leaves the
 * sheet itself as it is: Recorder asks before its step and sets the result after it.
 */
import type { Range } from './places';
import type { Sheet, SheetProperties } from './sheet';
import { type AxisName, indexMoveOf, moveIndex, moveRange, nameAlong } from './moved-index';

/** What belongs to certain cells goes with them when rows or columns come and go; `by` is negative for those that go. */
export function moveRanges(
  { properties }: Sheet,
  axis: AxisName,
  at: number,
  by: number,
): Partial<SheetProperties> {
  const move = (range: Range): Range | undefined => moveRange(range, nameAlong[axis], indexMoveOf(at, by));
  const { filter, validities } = properties;
  const changes: Partial<SheetProperties> = {};
  if (filter) {
    const range = move(filter.range);
    const leftOut = Object.fromEntries(
      Object.entries(filter.leftOut).flatMap(([column, texts]) => {
        // The keys are column numbers, so rows leave them alone. With columns 1 and 2 removed, "3"
        // becomes 1 and "2" is dropped.
        const moved = axis === 'columns' ? moveIndex(Number(column), at, by) : column;
        return moved === undefined ? [] : [[moved, texts]];
      }),
    );
    changes.filter = range && { range, leftOut };
  }
  if (validities.length > 0)
    changes.validities = validities.flatMap((validity) => {
      const range = move(validity.range);
      return range ? [{ ...validity, range }] : [];
    });
  return changes;
}
