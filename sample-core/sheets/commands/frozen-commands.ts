/*
 * Freezes the first columns and rows of a sheet. The commands work out how many they want, and
 * `freeze` limits the numbers, drops requests that change nothing and writes the rest under an
 * author of its own. The result is kept in the properties of the sheet, from which the states are
 * read.
 */
import { enabledIf } from '../../shared/news';
import type { Place } from '../model/places';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import type { CommandEntry, SheetCommand } from './sheet-command';

/**
 * Pages freeze fewer columns by themselves when a window is small. An undo that brought them back would go on for ever,
 * so this is in nobody's history.
 */
const nobody = {};

export const frozenCommands: CommandEntry[] = [
  [
    '.vyn:FreezePanes',
    {
      run: (session, view) => {
        const { cursor } = view.selectionOn(session.sheetOf(view));
        // The cell with the cursor is the first that still scrolls: B3 freezes one column and two
        // rows.
        freeze(session, view, isFrozen(session, view) ? { column: 0, row: 0 } : cursor);
      },
      state: (session, view) => {
        const { column, row } = view.selectionOn(session.sheetOf(view)).cursor;
        // With the cursor in A1 there is nothing before it to freeze, so the command is disabled
        // unless it can release what is frozen.
        return isFrozen(session, view) || (column + row > 0 ? false : enabledIf(false));
      },
    },
  ],
  ['.vyn:FreezePanesColumn', freezeFirst('FreezePanesColumn', 'column')],
  ['.vyn:FreezePanesRow', freezeFirst('FreezePanesRow', 'row')],
];

/** As many as told; without a number, the first one or none. */
function freezeFirst(parameter: string, name: keyof Place): SheetCommand {
  return {
    run: (session, view, command) => {
      const { frozen } = session.sheetOf(view).properties;
      // Without a number it switches: 0 becomes 1, and anything else becomes 0.
      const count = command.has(parameter) ? command.numberOf(parameter) : Number(frozen[name] === 0);
      // The other direction keeps its count.
      freeze(session, view, { ...frozen, [name]: count });
    },
    state: (session, view) => session.sheetOf(view).properties.frozen[name],
    hasValue: true,
  };
}

function isFrozen(session: SheetSession, view: SheetView): boolean {
  const { column, row } = session.sheetOf(view).properties.frozen;
  return column + row > 0;
}

function freeze(session: SheetSession, view: SheetView, { column, row }: Place): void {
  const sheet = session.sheetOf(view);
  const { columns, rows, frozen } = sheet.properties;
  // At least one column and one row stay free to scroll. Fractions are cut off and negative counts
  // become 0.
  const clamp = (count: number, limit: number): number => Math.max(0, Math.min(Math.floor(count), limit - 1));
  const next = { column: clamp(column, columns.count), row: clamp(row, rows.count) };
  // Pages may repeat a count they have already told, and that should not become an edit.
  if (next.column === frozen.column && next.row === frozen.row) return;
  session.edit(view, (editor) => editor.set(sheet, { frozen: next }), nobody);
}
