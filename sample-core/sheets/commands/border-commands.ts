import type { OfficeCommand } from '../../protocol/office-command';
import type { CellFormat } from '../model/cell';
import type { Place, Range } from '../model/places';
import type { Sheet } from '../model/sheet';
import type { Editor } from '../model/sheet-document';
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
  const read = (name: string): (string | undefined)[] => {
    const lines = command.valueOf(name);
    return (Array.isArray(lines) ? (lines as LineRecord[]) : []).map(({ value }) =>
      value?.OuterLineWidth?.value ? writeColour(value.Color?.value ?? 0) : undefined,
    );
  };
  const [left, right, bottom, top] = read('OuterBorder');
  const [horizontal, vertical] = read('InnerBorder');
  return { left, right, bottom, top, horizontal, vertical };
}

export function setBorders(session: SheetSession, view: SheetView, borders: Borders): void {
  const sheet = session.sheetOf(view);
  session.edit(view, (editor) => {
    for (const range of view.selectionOn(sheet).ranges) {
      clearNeighbours(editor, sheet, range);
      editor.format(sheet, range, (_format, place) => bordersAt(place, range, borders));
    }
  });
}

function bordersAt({ column, row }: Place, { start, end }: Range, borders: Borders): CellFormat {
  return {
    borderLeft: column === start.column ? borders.left : borders.vertical,
    borderRight: column === end.column ? borders.right : borders.vertical,
    borderTop: row === start.row ? borders.top : borders.horizontal,
    borderBottom: row === end.row ? borders.bottom : borders.horizontal,
  };
}

/** A line between two cells may belong to either. The one that is set now counts. */
function clearNeighbours(editor: Editor, sheet: Sheet, { start, end }: Range): void {
  const clear = (range: Range, edge: keyof CellFormat): void => {
    const isOnSheet = range.start.column >= 0 && range.start.row >= 0;
    if (isOnSheet) editor.format(sheet, range, () => ({ [edge]: undefined }));
  };
  const { column: left, row: top } = start;
  const { column: right, row: bottom } = end;
  const cells = (column: number, row: number, lastColumn: number, lastRow: number): Range => ({
    start: { column, row },
    end: { column: lastColumn, row: lastRow },
  });
  clear(cells(left - 1, top, left - 1, bottom), 'borderRight');
  clear(cells(right + 1, top, right + 1, bottom), 'borderLeft');
  clear(cells(left, top - 1, right, top - 1), 'borderBottom');
  clear(cells(left, bottom + 1, right, bottom + 1), 'borderTop');
}
