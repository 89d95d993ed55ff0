/** A cell; both count from 0. */
export interface Place {
  column: number;
  row: number;
}

/** Cells from one corner to the other, both included. */
export interface Range {
  start: Place;
  end: Place;
}

export const columnCount = 16_384;
export const rowCount = 1_048_576;

/** The same cell has the same key; in the order of rows, then of columns. */
export function keyOf({ column, row }: Place): number {
  return row * columnCount + column;
}

export function placeOf(key: number): Place {
  return { column: key % columnCount, row: Math.floor(key / columnCount) };
}

export function isOnSheet({ column, row }: Place): boolean {
  return column >= 0 && column < columnCount && row >= 0 && row < rowCount;
}

/** Whichever corners are given. */
export function rangeOf(one: Place, other: Place = one): Range {
  return {
    start: { column: Math.min(one.column, other.column), row: Math.min(one.row, other.row) },
    end: { column: Math.max(one.column, other.column), row: Math.max(one.row, other.row) },
  };
}

export function isWithin({ column, row }: Place, { start, end }: Range): boolean {
  return column >= start.column && column <= end.column && row >= start.row && row <= end.row;
}

export function cellCountOf({ start, end }: Range): number {
  return (end.column - start.column + 1) * (end.row - start.row + 1);
}

export function* placesIn({ start, end }: Range): Iterable<Place> {
  for (let row = start.row; row <= end.row; row += 1)
    for (let column = start.column; column <= end.column; column += 1) yield { column, row };
}

/** "B12" for the second column and the twelfth row. */
export function nameOf({ column, row }: Place): string {
  return `${columnName(column)}${row + 1}`;
}

export function columnName(column: number): string {
  let name = '';
  for (let rest = column + 1; rest > 0; rest = Math.floor((rest - 1) / 26))
    name = String.fromCharCode(65 + ((rest - 1) % 26)) + name;
  return name;
}

/** "B12" or "B2:C4"; undefined for what is no place on a sheet. */
export function readRange(text: string): Range | undefined {
  const [one, other = one] = text.split(':').map(readPlace);
  return one && other && text.split(':').length < 3 ? rangeOf(one, other) : undefined;
}

export function readPlace(text: string): Place | undefined {
  const [, letters, digits] = /^\$?([a-z]{1,3})\$?(\d{1,7})$/i.exec(text.trim()) ?? [];
  if (letters === undefined) return undefined;
  const column = readColumn(letters);
  const row = Number(digits) - 1;
  return column < columnCount && row >= 0 && row < rowCount ? { column, row } : undefined;
}

export function readColumn(letters: string): number {
  let number = 0;
  for (const letter of letters.toUpperCase()) number = number * 26 + letter.charCodeAt(0) - 64;
  return number - 1;
}

/** Columns or rows from the first to the last, both included. */
export interface Span {
  first: number;
  last: number;
}
