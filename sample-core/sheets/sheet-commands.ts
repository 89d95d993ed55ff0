import type { OfficeCommand } from '../protocol/office-command';
import { type Command, commonCommands } from '../shared/commands';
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

/** What one can do with a spreadsheet, each with what its button shows. */
const commands = new Map<string, SheetCommand>([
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

export const sheetCommands = new Map<string, Command<SheetSession, SheetView>>([
  ...commonCommands,
  ...Array.from(commands.keys(), (name): [string, typeof runCommand] => [name, runCommand]),
]);

export function runCommand(session: SheetSession, view: SheetView, officeCommand: OfficeCommand): void {
  const { name } = officeCommand;
  const command = commands.get(name);
  if (!command) return;
  if (isAllowed(command, view)) command.run(session, view, officeCommand);
  // The page may show what was asked for already, so it needs to hear what has come of it.
  view.forget(stateNameOf(name));
  session.update();
}

/** What the buttons of all commands show for a user, by the names of their states. */
export function statesOf(session: SheetSession, view: SheetView): Record<string, unknown> {
  return Object.fromEntries([
    ...Array.from(commands, ([name, command]) => [
      stateNameOf(name),
      isAllowed(command, view) || command.hasValue
        ? (command.state?.(session, view) ?? 'enabled')
        : 'disabled',
    ]),
  ]);
}

function isAllowed({ isForReaders }: SheetCommand, { permission }: SheetView): boolean {
  return isForReaders || permission === 'edit';
}

function stateNameOf(name: string): string {
  return name.replace('.vyn:', '');
}
