import { mostColumns, mostRows } from '../commands/table-commands';
import { childrenOf, type Element, spanOf } from './pasted-page';

/**
 * The rows of a table, each with the same number of cells. A cell that is several columns or rows large has empty ones
 * beside and below it, and what is too far to the right shares the last cell.
 */
export function rowsOf(table: Element): Element[][][] {
  const rows: Element[][][] = [];
  for (const [index, row] of rowElementsOf(table).entries()) {
    let column = 0;
    for (const cell of childrenOf(row, ['td', 'th'])) {
      while (column < mostColumns && rows[index]?.[column]) column += 1;
      if (column === mostColumns) {
        rows[index]![column - 1]!.push(cell);
        continue;
      }
      const width = spanOf(cell, 'colspan', mostColumns - column);
      const height = spanOf(cell, 'rowspan', mostRows);
      for (let below = 0; below < height; below += 1)
        for (let beside = 0; beside < width; beside += 1)
          (rows[index + below] ??= [])[column + beside] = below + beside === 0 ? [cell] : [];
    }
  }
  // Cells may reach below the last row.
  while (rows.length > 0 && !rows.at(-1)?.flat().length) rows.pop();
  const columns = rows.reduce((most, cells) => Math.max(most, cells?.length ?? 0), 0);
  return Array.from(rows, (cells = []) =>
    Array.from({ length: columns }, (_cell, column) => cells[column] ?? []),
  );
}

function rowElementsOf(table: Element): Element[] {
  return childrenOf(table, ['thead', 'tbody', 'tfoot']).flatMap((part) => childrenOf(part, ['tr']));
}
