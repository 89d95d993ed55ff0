/*
 * Sets font, size, style and colours of the selected cells. Changes go through `formatSelected`,
 * while states describe the cell with the cursor alone, however mixed the selection is. Where that
 * cell has no font or size of its own, the usual ones are shown.
 */
import { numberOfColour, readColour } from '../../shared/colour-argument';
import { nextSize, readSize } from '../../shared/font-sizes';
import { fontNames } from '../../shared/fonts';
import { usualFont, usualSize } from '../cell-looks';
import type { CellFormat } from '../model/cell';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { formatAtCursor, formatSelected, toggle } from './change-formats';
import type { CommandEntry, SheetCommand } from './sheet-command';

/** How the letters in cells look, and what colour is behind them. */
export const letterCommands: CommandEntry[] = [
  ['.vyn:Bold', toggle({ bold: true })],
  ['.vyn:Italic', toggle({ italic: true })],
  ['.vyn:Underline', toggle({ underline: true })],
  ['.vyn:Strikeout', toggle({ strikeout: true })],
  [
    '.vyn:CharFontName',
    {
      run: (session, view, command) => setFont(session, view, command.textOf('CharFontName.FamilyName')),
      state: (session, view) => formatAtCursor(session, view).font ?? usualFont,
      hasValue: true,
    },
  ],
  [
    '.vyn:FontHeight',
    {
      run: (session, view, command) => setSize(session, view, command.textOf('FontHeight.Height')),
      state: (session, view) => formatAtCursor(session, view).size ?? usualSize,
      hasValue: true,
    },
  ],
  ['.vyn:Grow', { run: (session, view) => changeSize(session, view, 1) }],
  ['.vyn:Shrink', { run: (session, view) => changeSize(session, view, -1) }],
  ['.vyn:Color', colour('color')],
  ['.vyn:FontColor', colour('color')],
  ['.vyn:BackgroundColor', colour('fill')],
];

export function setFont(session: SheetSession, view: SheetView, font: string): void {
  // Names that are not in the list are ignored, and the cells stay as they are.
  if (fontNames.includes(font)) formatSelected(session, view, { font });
}

export function setSize(session: SheetSession, view: SheetView, text: string): void {
  // A comma is read as a decimal point, so `14,5` gives 14.5. A text that yields no size changes
  // nothing.
  const size = readSize(text);
  if (size) formatSelected(session, view, { size });
}

function changeSize(session: SheetSession, view: SheetView, step: -1 | 1): void {
  // A function instead of a fixed format, so that each cell steps from its own size and
  // differences within the selection remain. Cells without a size start from the usual one.
  formatSelected(session, view, ({ size = usualSize }: CellFormat) => ({ size: nextSize(size, step) }));
}

function colour(key: 'color' | 'fill'): SheetCommand {
  return {
    // The key is written even if no colour was read. This is how a `BackgroundColor` of -1 takes
    // the fill away.
    run: (session, view, command) => formatSelected(session, view, { [key]: readColour(command) }),
    state: (session, view) => numberOfColour(formatAtCursor(session, view)[key]),
  };
}
