import type { Rectangle } from '../../shared/rectangle';
import type { Stretch } from '../../shared/search';
import { type Caret, selectionOf } from '../caret';
import { tableAt, textOf } from './tables';
import type { TextLayout } from './text-layout';

/** Of a cell: its text, and its place with the room around that. */
export interface SelectedCell extends Stretch {
  area: Rectangle;
}

/** The cells between the two ends of a selection, if it is one of cells. */
export function selectedCells(layout: TextLayout, caret: Caret): SelectedCell[] {
  const { start, end } = selectionOf(caret);
  if (!caret.isAboutCells || start === end) return [];
  const from = tableAt(layout, start);
  const to = tableAt(layout, end);
  if (!from || !to || from.rows[0] !== to.rows[0]) return [];
  const first = Math.min(from.column, to.column);
  const last = Math.max(from.column, to.column);
  // Within one cell, one selects letters.
  if (first === last && from.row === to.row) return [];
  return from.rows.slice(from.row, to.row + 1).flatMap(({ cells, edges, top, bottom }) =>
    cells.slice(first, last + 1).map((cell, index) => {
      const [left = 0, right = 0] = edges.slice(first + index);
      return {
        ...textOf(layout, cell),
        area: { x: left, y: top, width: right - left, height: bottom - top },
      };
    }),
  );
}
