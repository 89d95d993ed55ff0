import type { OfficeCommand } from '../protocol/office-command';
import { answerCommands, type Command, commonCommands } from '../shared/commands';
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

const commands = new Map<string, TextCommand>([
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

export const answerTextCommand = answerCommands(
  new Map<string, Command<TextSession, TextView>>([
    ...commonCommands,
    ...repairCommands,
    ...Array.from(commands.keys(), (name): [string, typeof runCommand] => [name, runCommand]),
  ]),
);

export function runCommand(session: TextSession, view: TextView, officeCommand: OfficeCommand): void {
  const { name } = officeCommand;
  const command = commands.get(name);
  if (!command) return;
  if (isAllowed(command, session, view)) command.run(session, view, officeCommand);
  // The page may show what was asked for already, so it needs to hear what has come of it.
  view.forget(stateNameOf(name));
  session.update();
}

/** What the buttons of all commands show for a user, by the names of their states. */
export function statesOf(session: TextSession, view: TextView): Record<string, unknown> {
  const looks = new SelectedLooks(session, view);
  return Object.fromEntries([
    ...Array.from(commands, ([name, command]) => [
      stateNameOf(name),
      isAllowed(command, session, view) || showsValue(command, session, view)
        ? (command.state?.(looks, session, view) ?? 'enabled')
        : 'disabled',
    ]),
  ]);
}

function isAllowed(
  { isForReaders, isAboutFormats }: TextCommand,
  session: TextSession,
  view: TextView,
): boolean {
  return isAboutFormats ? session.canFormat(view) : Boolean(isForReaders) || session.canEdit(view);
}

/** Readers see the values of what they read. Whoever writes a plain text could take a font for one to choose. */
function showsValue({ hasValue }: TextCommand, session: TextSession, view: TextView): boolean {
  return Boolean(hasValue) && !session.canEdit(view);
}

function stateNameOf(name: string): string {
  return name.replace('.vyn:', '');
}

function hasSelection(_looks: unknown, _session: TextSession, { caret }: TextView): string {
  const { start, end } = selectionOf(caret);
  return enabledIf(start < end);
}

export function selectAll(session: TextSession, view: TextView): void {
  session.moveCaret(view, { anchor: 0, offset: session.text.length });
}
