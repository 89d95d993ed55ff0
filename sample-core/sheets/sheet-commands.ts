/*
 * Joins the command lists of the sheet's features into one table and derives three things from it:
 * the answer to command requests, a way to run a command, and the states of the commands for one
 * view. A command has to stand in one of the spread lists to be in that table. The news of a sheet
 * reads the states again for each present view.
 */
import { CommandTable } from '../shared/command-table';
import { answerCommands } from '../shared/commands';
import { alignmentCommands } from './commands/alignment-commands';
import { borderCommands } from './commands/border-commands';
import { cellStyleCommands } from './commands/cell-styles';
import { clearCommands } from './commands/clear-commands';
import { clipboardCommands } from './commands/clipboard-commands';
import { dataCommands } from './commands/data-commands';
import { dialogCommands } from './commands/dialog-commands';
import { elementCommands } from './commands/element-commands';
import { formulaCommands } from './commands/formula-commands';
import { frozenCommands } from './commands/frozen-commands';
import { letterCommands } from './commands/letter-commands';
import { numberCommands } from './commands/number-commands';
import { outlineCommands } from './commands/outline-commands';
import { selectCommands } from './commands/select-commands';
import type { SheetCommand } from './commands/sheet-command';
import { sheetListCommands } from './commands/sheet-list-commands';
import { statusCommands } from './commands/status-functions';
import { commentCommands } from './comments';
import { pictureCommands } from './pictures';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

const table = new CommandTable<SheetSession, SheetView, SheetCommand>([
  ...selectCommands,
  ...sheetListCommands,
  ...elementCommands,
  ...frozenCommands,
  ...outlineCommands,
  ...formulaCommands,
  ...letterCommands,
  ...cellStyleCommands,
  ...alignmentCommands,
  ...borderCommands,
  ...numberCommands,
  ...clearCommands,
  ...dialogCommands,
  ...statusCommands,
  ...dataCommands,
  ...clipboardCommands,
  ...commentCommands,
  ...pictureCommands,
]);

export const answerSheetCommand = answerCommands(table.entries);
/**
 * Handed out without its table, so run is called with no receiver and must not depend on one.
 */
export const runCommand = table.run;

export function statesOf(session: SheetSession, view: SheetView): Record<string, unknown> {
  // A command without a state function yields undefined here, and the table decides what becomes
  // of that.
  return table.statesFor(session, view, (command) => command.state?.(session, view));
}
