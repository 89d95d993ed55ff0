import { keyOf, rangeOf } from './model/places';
import type { SheetIncoming } from './sheet-answers';

/** A finger drags a corner of the selected cells. The corner across from it stays, and with it the cursor. */
export function dragSelection({ request, session, view }: SheetIncoming): void {
  if (view.edit) return;
  const sheet = session.sheetOf(view);
  const { cursor, ranges } = view.selectionOn(sheet);
  const { start, end } = ranges.at(-1)!;
  const isEnd = request.textOf('type') === 'end';
  // A corner is a place that belongs to the next cell already.
  const inwards = isEnd ? -1 : 0;
  const place = view.placeAt(sheet, request.numberOf('x') + inwards, request.numberOf('y') + inwards);
  const isAtCorner = keyOf(place) === keyOf(isEnd ? end : start);
  const fixed = isAtCorner ? (isEnd ? start : end) : cursor;
  session.select(view, rangeOf(fixed, place), fixed);
}
