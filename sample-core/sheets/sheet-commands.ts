import { type Command, commonCommands } from '../shared/commands';
import { readRange } from './model/places';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

type SheetCommand = Command<SheetSession, SheetView>;

/** What one can do with a spreadsheet. */
export const sheetCommands = new Map<string, SheetCommand>([
  ...commonCommands,
  ['.vyn:GoToCell', goToCell],
  ['.vyn:SelectAll', (session, view) => selectElements(session, view, {})],
  [
    '.vyn:SelectColumn',
    (session, view, command) => selectElements(session, view, { column: command.numberOf('Col') }),
  ],
  [
    '.vyn:SelectRow',
    (session, view, command) => selectElements(session, view, { row: command.numberOf('Row') }),
  ],
]);

function goToCell(session: SheetSession, view: SheetView, command: Parameters<SheetCommand>[2]): void {
  const range = readRange(command.textOf('ToPoint'));
  if (range) session.select(view, range);
}

function selectElements(
  session: SheetSession,
  view: SheetView,
  { column, row }: { column?: number; row?: number },
): void {
  const { columns, rows } = session.sheetOf(view).properties;
  const start = { column: column ?? 0, row: row ?? 0 };
  session.select(view, { start, end: { column: column ?? columns.count - 1, row: row ?? rows.count - 1 } });
}
