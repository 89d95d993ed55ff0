import { Key, type PressedKey } from '../protocol/keys';
import type { AxisLayout } from './model/axis-layout';
import { isWithin, keyOf, type Place, type Range, rangeOf } from './model/places';
import type { Sheet } from './model/sheet';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

type Step = [columns: number, rows: number];

const arrows = new Map<number, Step>([
  [Key.down, [0, 1]],
  [Key.up, [0, -1]],
  [Key.left, [-1, 0]],
  [Key.right, [1, 0]],
]);

/** Where an arrow key leads. Who presses the left one means the cell that is seen there. */
export function arrowStep({ properties }: Sheet, key: number): Step | undefined {
  const step = arrows.get(key);
  return step && properties.isRightToLeft ? [-step[0], step[1]] : step;
}

/** The next cell that can be seen; the same one at the sheet's edge. */
export function stepFrom({ properties }: Sheet, from: Place, [columns, rows]: Step): Place {
  const place = { ...from };
  for (;;) {
    const next = { column: place.column + columns, row: place.row + rows };
    const isOnSheet =
      next.column >= 0 &&
      next.row >= 0 &&
      next.column < properties.columns.count &&
      next.row < properties.rows.count;
    if (!isOnSheet) return isVisible(properties, place) ? place : from;
    Object.assign(place, next);
    if (isVisible(properties, place)) return place;
    skipHidden(properties, place, [columns, rows]);
  }
}

function isVisible({ columns, rows }: Sheet['properties'], { column, row }: Place): boolean {
  return columns.isVisible(column) && rows.isVisible(row);
}

/** Goes to the last of the hidden ones at once, however many they are. */
function skipHidden(properties: Sheet['properties'], place: Place, [columns, rows]: Step): void {
  const [axis, name] =
    columns === 0 ? ([properties.rows, 'row'] as const) : ([properties.columns, 'column'] as const);
  for (const runs of [axis.hidden, axis.filtered]) {
    const run = runs.runAt(place[name]);
    if (run?.value) place[name] = columns + rows > 0 ? run.end : run.start;
  }
}

/** To the end of what is filled, or over an empty stretch to the next cell. */
function leapFrom(sheet: Sheet, from: Place, step: Step): Place {
  const isFilled = (place: Place): boolean => Boolean(sheet.cellAt(place)?.input);
  let place = from;
  let next = stepFrom(sheet, from, step);
  if (!isFilled(from) || !isFilled(next)) return nextFilled(sheet, from, step);
  while (isFilled(next) && !isSame(next, place)) {
    place = next;
    next = stepFrom(sheet, place, step);
  }
  return place;
}

/** Or the sheet's edge. Looks at cells that exist, since there may be a million empty ones on the way. */
function nextFilled(sheet: Sheet, from: Place, [columns, rows]: Step): Place {
  const { properties } = sheet;
  const beyond = {
    column: columns === 0 ? from.column : columns > 0 ? properties.columns.count : -1,
    row: rows === 0 ? from.row : rows > 0 ? properties.rows.count : -1,
  };
  let nearest = stepFrom(sheet, beyond, [-columns, -rows]);
  const distanceTo = ({ column, row }: Place): number => Math.abs(column - from.column + row - from.row);
  for (const [place, { input }] of sheet.cellsIn(rangeOf(from, nearest)))
    if (
      input &&
      !isSame(place, from) &&
      distanceTo(place) < distanceTo(nearest) &&
      isVisible(properties, place)
    )
      nearest = place;
  return nearest;
}

function isSame(one: Place, other: Place): boolean {
  return one.column === other.column && one.row === other.row;
}

/** Moves the cursor, or with Shift the end of the selection. Tells whether the key was for that. */
export function moveByKey(session: SheetSession, view: SheetView, key: PressedKey): boolean {
  const { withShift } = key;
  const sheet = session.sheetOf(view);
  const { cursor, ranges } = view.selectionOn(sheet);
  const from = withShift ? farCorner(ranges.at(-1)!, cursor) : cursor;
  const to = targetOf(session, view, from, key);
  if (!to) return false;
  if (withShift) session.select(view, rangeOf(cursor, to), cursor);
  else session.select(view, rangeOf(to));
  return true;
}

/** The corner that moves while the cursor stays. */
function farCorner({ start, end }: Range, cursor: Place): Place {
  return {
    column: cursor.column === start.column ? end.column : start.column,
    row: cursor.row === start.row ? end.row : start.row,
  };
}

function targetOf(
  session: SheetSession,
  view: SheetView,
  from: Place,
  { code, withControl }: PressedKey,
): Place | undefined {
  const sheet = session.sheetOf(view);
  const arrow = arrowStep(sheet, code);
  if (arrow) return withControl ? leapFrom(sheet, from, arrow) : stepFrom(sheet, from, arrow);
  const { columns, rows } = view.layoutOf(sheet);
  if (code === Key.home) return { column: columns.indexAt(0), row: withControl ? rows.indexAt(0) : from.row };
  if (code === Key.end) {
    const { column, row } = sheet.usedRange.end;
    return { column: lastSeen(columns, column), row: withControl ? lastSeen(rows, row) : from.row };
  }
  if (code !== Key.pageUp && code !== Key.pageDown) return undefined;
  const page =
    ((view.visibleArea.height - view.split.y) / view.twipsPerPixel.y) * (code === Key.pageUp ? -1 : 1);
  return { ...from, row: rows.indexAt(rows.positionOf(from.row) + page) };
}

/** That element or, if it is hidden, the nearest one before it that is not. */
function lastSeen(layout: AxisLayout, index: number): number {
  return layout.indexAt(layout.positionOf(index + 1) - 1);
}

/** Enter and Tab go through a selection from cell to cell, and else on to the next one. */
export function goOn(session: SheetSession, view: SheetView, step: Step): void {
  const sheet = session.sheetOf(view);
  const selection = view.selectionOn(sheet);
  const range = selection.ranges.at(-1)!;
  const isRange = range.start.column !== range.end.column || range.start.row !== range.end.row;
  const next = stepFrom(sheet, selection.cursor, step);
  if (!isRange) goOnInLine(session, view, next, step);
  else if (isWithin(next, range)) session.select(view, range, next);
  else
    session.select(view, range, nextLine(sheet, seenIn(range, view.layoutOf(sheet)), selection.cursor, step));
}

/** Enter goes below where one began with Tab, to write the next line of a table. */
function goOnInLine(session: SheetSession, view: SheetView, next: Place, [columns]: Step): void {
  const sheet = session.sheetOf(view);
  const { cursor } = view.selectionOn(sheet);
  const { line } = view;
  const isGoingOn = line?.sheet === sheet && keyOf(line.cursor) === keyOf(cursor);
  const column = isGoingOn ? line.column : cursor.column;
  view.line = columns === 0 ? undefined : { sheet, column, cursor: next };
  session.select(view, rangeOf(columns === 0 ? { ...next, column } : next));
}

/** The selection without what is hidden at its edges. */
function seenIn({ start, end }: Range, { columns, rows }: ReturnType<SheetView['layoutOf']>): Range {
  const firstSeen = (layout: AxisLayout, index: number): number => layout.indexAt(layout.positionOf(index));
  return {
    start: { column: firstSeen(columns, start.column), row: firstSeen(rows, start.row) },
    end: { column: lastSeen(columns, end.column), row: lastSeen(rows, end.row) },
  };
}

/** Where the next column or row of the selection begins, and after the last one the first. */
function nextLine(sheet: Sheet, range: Range, cursor: Place, [columns, rows]: Step): Place {
  const corner = columns + rows > 0 ? range.start : range.end;
  const next = stepFrom(sheet, cursor, [rows, columns]);
  if (isSame(next, cursor) || !isWithin(next, range)) return corner;
  return rows === 0 ? { ...corner, row: next.row } : { ...corner, column: next.column };
}
