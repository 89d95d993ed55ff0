/*
 * Reads the key values of the visible rows, sorts the rows by them and writes the moved cells back
 * in a single `setCells` call, so that no cell is overwritten before it has been read. `compare`
 * decides between two values of one key.
 */
import type { CellContent } from './model/cell';
import { copyFormula } from './model/formulas/references';
import { compareValues, isError, type Value } from './model/formulas/values';
import type { Place, Range } from './model/places';
import type { Sheet } from './model/sheet';
import type { Editor, SheetDocument } from './model/sheet-document';

export interface SortKey {
  column: number;
  isDescending: boolean;
}

/**
 * Sorts the rows of a range that can be seen. Rows that are the same stay in their order, and empty cells come last
 * either way.
 */
export function sortRows(
  document: SheetDocument,
  editor: Editor,
  sheet: Sheet,
  range: Range,
  keys: readonly SortKey[],
): void {
  const { start, end } = range;
  const rows: { row: number; values: Value[] }[] = [];
  for (let { row } = start; row <= end.row; row += 1)
    if (sheet.properties.rows.isVisible(row))
      rows.push({ row, values: keys.map(({ column }) => document.valueAt(sheet, { column, row })) });
  const sorted = rows.toSorted((one, other) => {
    // A later key counts only where the earlier ones are equal.
    for (const [i, { isDescending }] of keys.entries()) {
      const order = compare(one.values[i], other.values[i], isDescending);
      if (order !== 0) return order;
    }
    return 0;
  });
  const changes: [Place, CellContent | undefined][] = [];
  for (const [i, { row }] of sorted.entries()) {
    // Targets are the visible rows themselves: with row 3 hidden, rows 2 and 4 trade places around
    // it.
    const target = rows[i]!.row;
    if (row === target) continue;
    for (let { column } = start; column <= end.column; column += 1) {
      const cell = sheet.cellAt({ column, row });
      // An empty cell moves as undefined, which clears what the target held. `=B2*2` going from
      // row 2 to row 3 is shifted by 1 and becomes `=B3*2`.
      const moved = cell && { ...cell, input: copyFormula(cell.input, 0, target - row) };
      changes.push([{ column, row: target }, moved]);
    }
  }
  editor.setCells(sheet, changes, range);
}

/** Empty cells and errors come last, whatever the direction. */
export function compare(one: Value, other: Value, isDescending = false): number {
  const order = lastness(one) - lastness(other);
  // Two errors or two empty cells tie at 0, so `compareValues` gets neither.
  if (order !== 0 || lastness(one) > 0) return order;
  return isDescending ? compareValues(other, one) : compareValues(one, other);
}

function lastness(value: Value): number {
  return value === undefined ? 2 : Number(isError(value));
}
