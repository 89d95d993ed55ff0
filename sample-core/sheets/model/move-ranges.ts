import type { Range } from './places';
import type { Sheet, SheetProperties } from './sheet';
import { type AxisName, moveIndex, nameAlong } from './steps';

/** What belongs to certain cells goes with them when rows or columns come and go; `by` is negative for those that go. */
export function moveRanges(
  { properties }: Sheet,
  axis: AxisName,
  at: number,
  by: number,
): Partial<SheetProperties> {
  const name = nameAlong[axis];
  const move = ({ start, end }: Range): Range | undefined => {
    const first = moveIndex(start[name], at, by) ?? at;
    const last = moveIndex(end[name], at, by) ?? at - 1;
    return last < first ? undefined : { start: { ...start, [name]: first }, end: { ...end, [name]: last } };
  };
  const { filter, validities } = properties;
  const changes: Partial<SheetProperties> = {};
  if (filter) {
    const range = move(filter.range);
    const leftOut = Object.fromEntries(
      Object.entries(filter.leftOut).flatMap(([column, texts]) => {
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
