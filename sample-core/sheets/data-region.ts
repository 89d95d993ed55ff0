import { cellCountOf, placesIn, type Place, type Range } from './model/places';
import type { Sheet } from './model/sheet';
import type { SheetDocument } from './model/sheet-document';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

/** The table around a cell: as far as there is something in the next row or column. */
export function regionAround(sheet: Sheet, place: Place): Range {
  const { columns, rows } = sheet.properties;
  const range = { start: { ...place }, end: { ...place } };
  const isFilled = (start: Place, end: Place): boolean => {
    for (const each of placesIn({ start, end })) if (sheet.cellAt(each)?.input) return true;
    return false;
  };
  const { start, end } = range;
  const hasRow = (row: number): boolean =>
    isFilled({ column: Math.max(0, start.column - 1), row }, { column: end.column + 1, row });
  const hasColumn = (column: number): boolean =>
    isFilled({ column, row: start.row }, { column, row: end.row });
  // As far as it goes in each direction before the next: a long table has many rows to look through for a column.
  for (let count = 0; count !== cellCountOf(range);) {
    count = cellCountOf(range);
    while (end.row < rows.count - 1 && hasRow(end.row + 1)) end.row += 1;
    while (start.row > 0 && hasRow(start.row - 1)) start.row -= 1;
    while (end.column < columns.count - 1 && hasColumn(end.column + 1)) end.column += 1;
    while (start.column > 0 && hasColumn(start.column - 1)) start.column -= 1;
  }
  // Somebody may stand just beside the table.
  while (end.column > start.column && !hasColumn(end.column)) end.column -= 1;
  while (start.column < end.column && !hasColumn(start.column)) start.column += 1;
  while (end.row > start.row && !isFilled({ ...start, row: end.row }, end)) end.row -= 1;
  while (start.row < end.row && !isFilled(start, { ...end, row: start.row })) start.row += 1;
  return range;
}

/** What is selected, without the empty rest of whole columns; or the table with the cursor. */
export function selectedData(session: SheetSession, view: SheetView): Range {
  const sheet = session.sheetOf(view);
  const { cursor, ranges } = view.selectionOn(sheet);
  const range = ranges.at(-1)!;
  if (cellCountOf(range) === 1) return regionAround(sheet, cursor);
  const { end } = sheet.usedRange;
  return {
    start: range.start,
    end: {
      column: Math.max(range.start.column, Math.min(range.end.column, end.column)),
      row: Math.max(range.start.row, Math.min(range.end.row, end.row)),
    },
  };
}

/**
 * The same for sorting. Whoever selects a column by its header wants to sort the table by it, and not to tear its rows
 * apart. Among several tables, the longest is meant.
 */
export function dataToSort(session: SheetSession, view: SheetView): Range {
  const sheet = session.sheetOf(view);
  const { cursor, ranges } = view.selectionOn(sheet);
  const data = selectedData(session, view);
  if (!isWholeColumns(sheet, ranges.at(-1)!)) return data;
  let longest = data;
  let rowCount = 0;
  for (let { row } = data.start; row <= data.end.row; row += 1) {
    if (!sheet.cellAt({ ...cursor, row })?.input) continue;
    const table = regionAround(sheet, { ...cursor, row });
    const count = table.end.row - table.start.row + 1;
    if (count > rowCount) [longest, rowCount] = [table, count];
    row = table.end.row;
  }
  return longest;
}

function isWholeColumns({ properties }: Sheet, { start, end }: Range): boolean {
  return start.row === 0 && end.row === properties.rows.count - 1;
}

/** The first row names the columns: it is all text, and there is something else below. */
export function hasHeading(document: SheetDocument, sheet: Sheet, { start, end }: Range): boolean {
  if (start.row === end.row) return false;
  let isDifferentBelow = false;
  for (let { column } = start; column <= end.column; column += 1) {
    const first = document.valueAt(sheet, { column, row: start.row });
    if (first !== undefined && typeof first !== 'string') return false;
    const below = document.valueAt(sheet, { column, row: start.row + 1 });
    if (first !== undefined && below !== undefined && typeof below !== 'string') isDifferentBelow = true;
  }
  return (
    isDifferentBelow ||
    Boolean(sheet.cellAt(start)?.format.bold && !sheet.cellAt({ ...start, row: start.row + 1 })?.format.bold)
  );
}
