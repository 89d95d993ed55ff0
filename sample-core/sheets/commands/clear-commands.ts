/*
 * Empties cells, resets or copies their look, and enters the current date. The brush takes two
 * steps that meet in view.brush: its command picks up the look of the cursor's cell, and
 * applyBrush, which runs when the mouse button is released, puts it onto the selection.
 */
import type { CellFormat } from '../model/cell';
import { deletePicture } from '../pictures';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { formatAtCursor, formatSelected } from './change-formats';
import type { CommandEntry } from './sheet-command';

/** All that a cell can have of its own, each as usual. */
export const usualFormat = {
  font: undefined,
  size: undefined,
  bold: undefined,
  italic: undefined,
  underline: undefined,
  strikeout: undefined,
  color: undefined,
  fill: undefined,
  align: undefined,
  verticalAlign: undefined,
  wrap: undefined,
  indent: undefined,
  borderTop: undefined,
  borderRight: undefined,
  borderBottom: undefined,
  borderLeft: undefined,
  number: undefined,
  currency: undefined,
  decimals: undefined,
  thousands: undefined,
} satisfies Record<keyof CellFormat, undefined>;

export const clearCommands: CommandEntry[] = [
  ['.vyn:Delete', { run: clearSelection }],
  ['.vyn:InsertCurrentDate', { run: insertDate }],
  ['.vyn:ResetAttributes', { run: (session, view) => formatSelected(session, view, usualFormat) }],
  [
    '.vyn:FormatPaintbrush',
    {
      run: (session, view) => {
        // The usual format goes first, so properties that the cell lacks are in the brush as
        // undefined and a plain cell's look can take bold away. Running the command again drops
        // the brush.
        view.brush = view.brush ? undefined : { ...usualFormat, ...formatAtCursor(session, view) };
      },
      state: (_session, view) => view.brush !== undefined,
    },
  ],
];

/** Puts the look that was picked up onto what the user has selected next. */
export function applyBrush(session: SheetSession, view: SheetView): void {
  const { brush } = view;
  if (!brush) return;
  // Emptied before use, so a brush serves for one selection only.
  view.brush = undefined;
  formatSelected(session, view, brush);
}

export function clearSelection(session: SheetSession, view: SheetView): void {
  // A selected picture comes first: when deletePicture answers that it took the command, the cells
  // keep their contents.
  if (deletePicture(session, view)) return;
  const sheet = session.sheetOf(view);
  const { ranges } = view.selectionOn(sheet);
  session.edit(view, (editor) => {
    // Rows that the filter hides are left alone. Only the input is emptied, and the rest of the
    // cell, such as its format, is kept.
    for (const range of ranges)
      editor.setCells(
        sheet,
        [...sheet.cellsIn(range)]
          .filter(([{ row }]) => !sheet.isFiltered(row))
          .map(([place, cell]) => [place, { ...cell, input: '' }]),
      );
  });
}

function insertDate(session: SheetSession, view: SheetView): void {
  const sheet = session.sheetOf(view);
  const { cursor } = view.selectionOn(sheet);
  // The first ten characters of the ISO text are year, month and day, in UTC.
  session.edit(view, (editor) => editor.enter(sheet, cursor, new Date().toISOString().slice(0, 10)));
}
