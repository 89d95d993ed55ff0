/*
 * Builds the popup in which one picks the size of a new table from a grid of 10 by 10 cells.
 * Pointing at a cell lights up the rectangle up to it and writes its size below; choosing one
 * clears the marks, closes the popup and sends the insert command.
 */
import { createCellGrid, type GridCell } from '../../kit/cell-grid';
import type { DocumentMap } from '../../map/map';
import { closePopup, wrapPopup } from './grid-popup';

const mostRows = 10;
const mostColumns = 10;

/** The size of a table that is to be inserted: the last cell that one is at marks its corner. */
export function createTableGrid(map: DocumentMap): HTMLElement {
  const status = document.createElement('div');
  status.id = 'inserttable-status';
  const rows = Array.from({ length: mostRows }, (_row, row) =>
    Array.from({ length: mostColumns }, (_column, column) => createCell(row + 1, column + 1)),
  );
  const mark = (at?: { row: number; column: number }): void => {
    grid.querySelectorAll('.row').forEach((row, rowIndex) =>
      row.querySelectorAll('.col').forEach((cell, columnIndex) => {
        // `at` counts from one and the indexes from zero, hence the strict comparison: row 2,
        // column 3 lights rows 0 and 1 in columns 0 to 2, and the line reads "3x2".
        const isInside = at !== undefined && rowIndex < at.row && columnIndex < at.column;
        cell.classList.toggle('bright', isInside);
      }),
    );
    // The line keeps its room.
    status.textContent = at ? `${at.column}x${at.row}` : '\u00a0';
  };
  const grid = createCellGrid({
    label: _('Insert table'),
    className: 'inserttable-grid',
    rows,
    onPoint: mark,
    // The cell is found by identity in `rows`, so the grid must hand back the very object it was
    // given.
    onChoose: (cell) => {
      const row = rows.findIndex((cells) => cells.includes(cell));
      mark();
      closePopup(map);
      insertTable(rows[row]!.indexOf(cell) + 1, row + 1);
    },
  });
  // `mark` reads `grid`, so it can't run before the grid is assigned.
  mark();
  return wrapPopup('inserttable', grid, status);
}

function createCell(row: number, column: number): GridCell {
  return { name: _('%0 x %1 table').replace('%0', String(column)).replace('%1', String(row)) };
}

export function insertTable(columns: number, rows: number): void {
  const size = { Columns: { type: 'long', value: columns }, Rows: { type: 'long', value: rows } };
  app.socket?.sendMessage(`vyn .vyn:InsertTable ${JSON.stringify(size)}`);
}
