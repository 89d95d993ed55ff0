/*
 * Gathers the commands of all parts of the text editor into one table, which both runs them and
 * tells the state of their buttons. Messages from the page come in through answerTextCommand,
 * while keys with a shortcut use runCommand directly. States are worked out from the selection of
 * one view, so two users of a text can see different ones.
 */
import { CommandTable } from '../shared/command-table';
import { answerCommands } from '../shared/commands';
import { enabledIf } from '../shared/news';
import { selectionOf } from './caret';
import { caseCommands } from './commands/change-case';
import { dialogCommands } from './commands/dialog-commands';
import { insertCommands } from './commands/insert-commands';
import { languageCommands } from './commands/language-commands';
import { letterCommands } from './commands/letter-commands';
import { linkCommands } from './commands/links';
import { paintbrushCommands } from './commands/paintbrush';
import { paragraphCommands } from './commands/paragraph-commands';
import { repairCommands } from './commands/repair';
import { rulerCommands } from './commands/ruler';
import { SelectedLooks } from './commands/selected-looks';
import { spellingCommands } from './commands/spelling';
import { tableBorderCommands } from './commands/table-borders';
import { tableCommands } from './commands/table-commands';
import type { CommandEntry, TextCommand } from './commands/text-command';
import { commentCommands } from './comments';
import { resizeSelected } from './pictures';
import { copy, cut, pasteAsPlainText, pasteFromClipboard } from './text-clipboard';
import type { TextSession } from './text-session';
import type { TextView } from './text-view';
import { trackingCommands } from './tracked-changes';

/**
 * Entries without a state are offered whatever is selected, and only those marked for readers stay
 * open to them.
 */
const editCommands: CommandEntry[] = [
  ['.vyn:Copy', { run: copy, state: hasSelection, isForReaders: true }],
  ['.vyn:Cut', { run: cut, state: hasSelection }],
  ['.vyn:Paste', { run: pasteFromClipboard }],
  ['.vyn:PasteSpecial', { run: pasteAsPlainText }],
  ['.vyn:MoveShapeHandle', { run: resizeSelected }],
  ['.vyn:SelectAll', { run: selectAll, isForReaders: true }],
];

const table = new CommandTable<TextSession, TextView, TextCommand>([
  ...editCommands,
  ...letterCommands,
  ...caseCommands,
  ...languageCommands,
  ...paintbrushCommands,
  ...paragraphCommands,
  ...insertCommands,
  ...linkCommands,
  ...spellingCommands,
  ...tableCommands,
  ...tableBorderCommands,
  ...rulerCommands,
  ...dialogCommands,
  ...commentCommands,
  ...trackingCommands,
]);

/**
 * Repair commands are answered but are not in the table, so runCommand does not find them and they
 * have no state.
 */
export const answerTextCommand = answerCommands([...repairCommands, ...table.entries]);
/**
 * Handed on without its table, so it has to work without "this".
 */
export const runCommand = table.run;

export function statesOf(session: TextSession, view: TextView): Record<string, unknown> {
  // Shared by all commands of one call, and made anew for the next, when the selection may be
  // another.
  const looks = new SelectedLooks(session, view);
  return table.statesFor(session, view, (command) => command.state?.(looks, session, view));
}

function hasSelection(_looks: unknown, _session: TextSession, { caret }: TextView): string {
  // A caret without a selection has start equal to end, which disables the button.
  const { start, end } = selectionOf(caret);
  return enabledIf(start < end);
}

export function selectAll(session: TextSession, view: TextView): void {
  // The caret ends up behind the last letter. In an empty text both ends are 0, and nothing is
  // selected.
  session.moveCaret(view, { anchor: 0, offset: session.text.length });
}
