import type { Place, Range } from './places';

export type AxisName = 'columns' | 'rows';

/** What a place counts along an axis. */
export const nameAlong = { columns: 'column', rows: 'row' } as const;

/**
 * Where something is after rows or columns have come or gone before it; undefined when it went with them. `by` is
 * negative for those that go.
 */
export function moveIndex(index: number, at: number, by: number): number | undefined {
  if (index < at) return index;
  return by < 0 && index < at - by ? undefined : index + by;
}

/** Where a column or a row is after others have come or gone. If it has gone itself, the range that it ended is shorter. */
export type IndexMove = (index: number, isLast: boolean) => number;

export function indexMoveOf(at: number, by: number): IndexMove {
  return (index, isLast) => moveIndex(index, at, by) ?? (isLast ? at - 1 : at);
}

/** Undefined when all of it has gone. */
export function moveRange<Moved extends Range>(
  range: Moved,
  along: keyof Place,
  move: IndexMove,
): Moved | undefined {
  const first = move(range.start[along], false);
  const last = move(range.end[along], true);
  if (last < first) return undefined;
  return { ...range, start: { ...range.start, [along]: first }, end: { ...range.end, [along]: last } };
}
