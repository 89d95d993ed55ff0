/*
 * Proposes a SUM formula by walking from the cell over adjoining numbers, first upwards and, if
 * there are none, to the left. The first cell without a number ends the walk.
 */
import { nameOf, type Place } from '../model/places';
import type { Sheet } from '../model/sheet';
import type { SheetDocument } from '../model/sheet-document';

/** The sum of the numbers right above a cell, or else of those before it. */
export function sumFormula(document: SheetDocument, sheet: Sheet, { column, row }: Place): string {
  const isNumber = (place: Place): boolean => typeof document.valueAt(sheet, place) === 'number';
  let first = row;
  // For B5 with numbers in B2 to B4 and a text in B1, `first` goes from 4 down to 1, which gives
  // `=SUM(B2:B4)`.
  while (first > 0 && isNumber({ column, row: first - 1 })) first -= 1;
  if (first < row) return `=SUM(${nameOf({ column, row: first })}:${nameOf({ column, row: row - 1 })})`;
  first = column;
  while (first > 0 && isNumber({ column: first - 1, row })) first -= 1;
  if (first < column) return `=SUM(${nameOf({ column: first, row })}:${nameOf({ column: column - 1, row })})`;
  return '=SUM()';
}
