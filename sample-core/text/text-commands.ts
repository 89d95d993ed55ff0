import { CommandTable } from '../shared/command-table';
import { answerCommands } from '../shared/commands';
import { enabledIf } from '../shared/news';
import { selectionOf } from './caret';
import { caseCommands } from './change-case';
import { commentCommands } from './comments';
import { dialogCommands } from './dialog-commands';
import { insertCommands } from './insert-commands';
import { languageCommands } from './language-commands';
import { letterCommands } from './letter-commands';
import { linkCommands } from './links';
import { moveCommands } from './move-paragraphs';
import { paintbrushCommands } from './paintbrush';
import { paragraphCommands } from './paragraph-commands';
import { resizeSelected } from './pictures';
import { repairCommands } from './repair';
import { rulerCommands } from './ruler';
import { SelectedLooks } from './selected-looks';
import { spellingCommands } from './spelling';
import { tableBorderCommands } from './table-borders';
import { tableCommands } from './table-commands';
import { copy, cut, pasteAsPlainText, pasteFromClipboard } from './text-clipboard';
import type { CommandEntry, TextCommand } from './text-command';
import type { TextSession } from './text-session';
import type { TextView } from './text-view';
import { trackingCommands } from './tracked-changes';

const editCommands: CommandEntry[] = [
  ['.vyn:Copy', { run: copy, state: hasSelection, isForReaders: true }],
  ['.vyn:Cut', { run: cut, state: hasSelection }],
  ['.vyn:Paste', { run: pasteFromClipboard }],
  ['.vyn:PasteSpecial', { run: pasteAsPlainText }],
  ['.vyn:PasteUnformatted', { run: pasteAsPlainText }],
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
  ...moveCommands,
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

export const answerTextCommand = answerCommands([...repairCommands, ...table.entries]);
export const runCommand = table.run;

export function statesOf(session: TextSession, view: TextView): Record<string, unknown> {
  const looks = new SelectedLooks(session, view);
  return table.statesFor(session, view, (command) => command.state?.(looks, session, view));
}

function hasSelection(_looks: unknown, _session: TextSession, { caret }: TextView): string {
  const { start, end } = selectionOf(caret);
  return enabledIf(start < end);
}

export function selectAll(session: TextSession, view: TextView): void {
  session.moveCaret(view, { anchor: 0, offset: session.text.length });
}
