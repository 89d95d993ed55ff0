import { columnName, isOnSheet, type Place, readColumn } from '../places';
import { readTokens } from './tokens';

interface Corner extends Place {
  /** With a dollar sign: it stays when the formula is copied. */
  isColumnFixed: boolean;
  isRowFixed: boolean;
}

/** The cells that a formula names, such as "Costs!$B2:C4". */
export interface Reference {
  /** Undefined for the sheet of the formula. */
  sheetName: string | undefined;
  start: Corner;
  end: Corner;
}

export function readReference(text: string): Reference {
  const mark = text.lastIndexOf('!');
  const sheet = mark < 0 ? undefined : text.slice(0, mark);
  const [start, end = start] = text
    .slice(mark + 1)
    .split(':')
    .map(readCorner);
  const sheetName = sheet?.startsWith("'") ? sheet.slice(1, -1).replaceAll("''", "'") : sheet;
  return { sheetName, start: start!, end: end! };
}

function readCorner(text: string): Corner {
  const [, columnMark, letters, rowMark, digits] = /^(\$?)([A-Z]+)(\$?)(\d+)$/i.exec(text)!;
  return {
    column: readColumn(letters!),
    row: Number(digits) - 1,
    isColumnFixed: columnMark === '$',
    isRowFixed: rowMark === '$',
  };
}

export function writeReference({ sheetName, start, end }: Reference): string {
  const isPlain = sheetName === undefined || /^[\p{L}_][\p{L}\p{N}_.]*$/u.test(sheetName);
  const sheet = isPlain ? sheetName : `'${sheetName.replaceAll("'", "''")}'`;
  const cells = [writeCorner(start), writeCorner(end)];
  return `${sheet === undefined ? '' : `${sheet}!`}${cells[0] === cells[1] ? cells[0] : cells.join(':')}`;
}

function writeCorner({ column, row, isColumnFixed, isRowFixed }: Corner): string {
  return `${isColumnFixed ? '$' : ''}${columnName(column)}${isRowFixed ? '$' : ''}${row + 1}`;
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
    const changed = change(readReference(text));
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
