/*
 * Reduces the selected ranges to sorted, separate spans along one axis, with both ends inclusive.
 */
import type { Span } from '../model/places';
import { type AxisName, nameAlong } from '../model/moved-index';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';

/** The columns or rows that something selected is in: each once, in their order. */
export function selectedSpans(session: SheetSession, view: SheetView, axis: AxisName): Span[] {
  const name = nameAlong[axis];
  const { ranges } = view.selectionOn(session.sheetOf(view));
  const spans: Span[] = [];
  // Merging looks at the latest span only, which works because of this order. The sorted copy
  // leaves the selection's own order alone.
  for (const { start, end } of ranges.toSorted((one, other) => one.start[name] - other.start[name])) {
    const before = spans.at(-1);
    // Neighbours merge too: 1 to 3 and 4 to 6 become 1 to 6. The maximum keeps 1 to 9 whole when 2
    // to 3 follows.
    if (before && start[name] <= before.last + 1) before.last = Math.max(before.last, end[name]);
    else spans.push({ first: start[name], last: end[name] });
  }
  return spans;
}

export function countOf({ first, last }: Span): number {
  return last - first + 1;
}
