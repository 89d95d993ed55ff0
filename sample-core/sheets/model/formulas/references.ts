import { columnCount, columnName, isOnSheet, type Place, type Range, readColumn, rowCount } from '../places';
import { readTokens } from './tokens';

interface Corner extends Place {
  /** With a dollar sign: it stays when the formula is copied. */
  isColumnFixed: boolean;
  isRowFixed: boolean;
}

const last: Place = { column: columnCount - 1, row: rowCount - 1 };

/** The cells that a formula names, such as "Costs!$B2:C4". Whole columns and rows are named as in "B:C" and "2:4". */
export interface Reference {
  /** Undefined for the sheet of the formula. */
  sheetName: string | undefined;
  start: Corner;
  end: Corner;
}

export function readReference(text: string): Reference {
  const mark = text.lastIndexOf('!');
  const sheet = mark < 0 ? undefined : text.slice(0, mark);
  const [one = '', other = one] = text.slice(mark + 1).split(':');
  const sheetName = sheet?.startsWith("'") ? sheet.slice(1, -1).replaceAll("''", "'") : sheet;
  return { sheetName, start: readCorner(one, { column: 0, row: 0 }), end: readCorner(other, last) };
}

/** `edge` has what the name leaves out. */
function readCorner(text: string, edge: Place): Corner {
  const [, columnMark, letters, rowMark, digits] = /^(?:(\$?)([A-Z]+))?(?:(\$?)(\d+))?$/i.exec(text)!;
  return {
    column: letters ? readColumn(letters) : edge.column,
    row: digits ? Number(digits) - 1 : edge.row,
    isColumnFixed: columnMark === '$',
    isRowFixed: rowMark === '$',
  };
}

export function writeReference({ sheetName, start, end }: Reference): string {
  const isPlain = sheetName === undefined || /^[\p{L}_][\p{L}\p{N}_.]*$/u.test(sheetName);
  const sheet = isPlain ? sheetName : `'${sheetName.replaceAll("'", "''")}'`;
  const range = { start, end };
  const hasColumns = !isWhole(range, 'column') || isWhole(range, 'row');
  const hasRows = !isWhole(range, 'row');
  const cells = [start, end].map(
    (corner) => (hasColumns ? writeColumn(corner) : '') + (hasRows ? writeRow(corner) : ''),
  );
  const isCell = hasColumns && hasRows && cells[0] === cells[1];
  return `${sheet === undefined ? '' : `${sheet}!`}${isCell ? cells[0] : cells.join(':')}`;
}

function isWhole({ start, end }: Range, along: keyof Place): boolean {
  return start[along] === 0 && end[along] === last[along];
}

function writeColumn({ column, isColumnFixed }: Corner): string {
  return `${isColumnFixed ? '$' : ''}${columnName(column)}`;
}

function writeRow({ row, isRowFixed }: Corner): string {
  return `${isRowFixed ? '$' : ''}${row + 1}`;
}

/** Wherever it goes, a whole column has all rows. */
function keepWhole(before: Reference, after: Reference): Reference {
  const kept = { ...after };
  for (const along of ['column', 'row'] as const) {
    if (!isWhole(before, along)) continue;
    kept.start = { ...kept.start, [along]: 0 };
    kept.end = { ...kept.end, [along]: last[along] };
  }
  return kept;
}

/** The formula with other references; where `change` gives none, it says that the cells are gone. */
export function changeReferences(
  input: string,
  change: (reference: Reference) => Reference | undefined,
): string {
  if (!input.startsWith('=')) return input;
  let result = '';
  let end = 0;
  for (const { kind, text, start } of readTokens(input) ?? []) {
    if (kind !== 'reference') continue;
    const before = readReference(text);
    const after = change(before);
    const changed = after && keepWhole(before, after);
    const isThere = changed && isOnSheet(changed.start) && isOnSheet(changed.end);
    result += input.slice(end, start) + (isThere ? writeReference(changed) : '#REF!');
    end = start + text.length;
  }
  return result + input.slice(end);
}

/** As it reads in another cell, so far to the right and below. */
export function copyFormula(input: string, columns: number, rows: number): string {
  const move = (corner: Corner): Corner => ({
    ...corner,
    column: corner.column + (corner.isColumnFixed ? 0 : columns),
    row: corner.row + (corner.isRowFixed ? 0 : rows),
  });
  return changeReferences(input, (reference) => ({
    ...reference,
    start: move(reference.start),
    end: move(reference.end),
  }));
}
