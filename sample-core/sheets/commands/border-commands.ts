/*
 * Sets the lines around and inside the selected ranges. readBorders turns the command's arguments
 * into colours, and setBorders has bordersAt choose the four edges of a cell by where it stands in
 * its range.
 */
import type { OfficeCommand } from '../../protocol/office-command';
import type { CellFormat } from '../model/cell';
import type { Place, Range } from '../model/places';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { writeColour } from '../../shared/colour-argument';
import type { CommandEntry } from './sheet-command';

/** The colours of the lines around and in a range; undefined for none. */
export interface Borders {
  left?: string;
  right?: string;
  bottom?: string;
  top?: string;
  /** Between its rows, and between its columns. */
  horizontal?: string;
  vertical?: string;
}

export const borderCommands: CommandEntry[] = [
  [
    '.vyn:SetBorderStyle',
    { run: (session, view, command) => setBorders(session, view, readBorders(command)) },
  ],
];

interface LineRecord {
  value?: { Color?: { value?: number }; OuterLineWidth?: { value?: number } };
}

function readBorders(command: OfficeCommand): Borders {
  // A line with no width, or a width of 0, counts as none, and one with a width but no colour gets
  // colour 0. An argument that isn't a list gives an empty one, which leaves its edges undefined.
  const read = (name: string): (string | undefined)[] => {
    const lines = command.valueOf(name);
    return (Array.isArray(lines) ? (lines as LineRecord[]) : []).map(({ value }) =>
      value?.OuterLineWidth?.value ? writeColour(value.Color?.value ?? 0) : undefined,
    );
  };
  // The lines are known only by their order in the list, so these names must keep it.
  const [left, right, bottom, top] = read('OuterBorder');
  const [horizontal, vertical] = read('InnerBorder');
  return { left, right, bottom, top, horizontal, vertical };
}

export function setBorders(session: SheetSession, view: SheetView, borders: Borders): void {
  const sheet = session.sheetOf(view);
  session.edit(view, (editor) => {
    // Each range gets outer lines of its own, even where several are selected.
    for (const range of view.selectionOn(sheet).ranges)
      editor.format(sheet, range, (_format, place) => bordersAt(place, range, borders));
  });
}

/**
 * In B2 to D4, cell B3 gets the left outer line, the vertical one on its right, and horizontal
 * ones above and below. In a range of one row, top and bottom are both outer.
 */
function bordersAt({ column, row }: Place, { start, end }: Range, borders: Borders): CellFormat {
  return {
    borderLeft: column === start.column ? borders.left : borders.vertical,
    borderRight: column === end.column ? borders.right : borders.vertical,
    borderTop: row === start.row ? borders.top : borders.horizontal,
    borderBottom: row === end.row ? borders.bottom : borders.horizontal,
  };
}
