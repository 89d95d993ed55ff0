/*
 * Runs office commands, whether they come by name or as a key, saves the document and answers
 * questions about command values. Names and keys lead to one table of commands, which act on the
 * session for the view that asked. Saving stands apart, since its outcome is known only later and
 * is reported then. The import from the answers is of a type alone, so the two modules do not load
 * each other in a circle.
 */
import type { Incoming } from './answers';
import { FileConflict } from './document-file';
import type { DocumentSession } from './document-session';
import { Key, Modifier } from './protocol/keys';
import { fontName, textStyle } from './text/text-style';
import type { View } from './view';

type Command = (session: DocumentSession, view: View) => void;

/**
 * A command added here can be called by name at once; a key for it needs an entry in the shortcuts
 * as well.
 */
const commands = new Map<string, Command>([
  ['.vyn:Undo', (session, view) => session.undo(view)],
  ['.vyn:Redo', (session, view) => session.redo(view)],
  ['.vyn:Copy', (session, view) => session.copy(view)],
  ['.vyn:Cut', (session, view) => session.cut(view)],
  ['.vyn:Paste', (session, view) => session.pasteFromClipboard(view)],
  ['.vyn:PasteSpecial', (session, view) => session.pasteFromClipboard(view)],
  ['.vyn:SelectAll', (session, view) => session.moveCaret(view, { anchor: 0, offset: session.text.length })],
  ['.vyn:Bold', (session, view) => session.toggleBold(view)],
]);

/** Keys that stand for a command, with their modifiers. */
const shortcuts = new Map([
  [Key.a + Modifier.control, '.vyn:SelectAll'],
  [Key.b + Modifier.control, '.vyn:Bold'],
  [Key.paste, '.vyn:Paste'],
]);

/** Tells whether the key is one. */
export function runShortcut(keyCode: number, session: DocumentSession, view: View): boolean {
  // A key without a command looks up '', which is no name in the table, and so gives false. Unlike
  // runCommand, this sends no result to the page.
  const command = commands.get(shortcuts.get(keyCode) ?? '');
  command?.(session, view);
  return command !== undefined;
}

/** Office commands, such as "vyn .vyn:Undo". */
export function runCommand(incoming: Incoming): void {
  const { request, session, view } = incoming;
  // Arguments may follow after a space or a "?": ".vyn:Paste?x=1" gives ".vyn:Paste".
  const [name = ''] = request.rest.split(/[\s?]/);
  // Saving is not in the table, so the function ends below without claiming success. The result
  // comes from save itself.
  if (name === '.vyn:Save') save(incoming);
  const command = commands.get(name);
  if (!command) return;
  command(session, view);
  view.send(`vyncommandresult: ${JSON.stringify({ commandName: name, success: true })}`);
}

/** Does not wait for the disk, since the user types on meanwhile. */
export function save({ request, session, view }: Incoming): void {
  if (request.numberOf('dontSaveIfUnmodified') === 1 && !session.isModified) {
    view.send(`commandresult: ${JSON.stringify({ command: 'save', success: true, result: 'unmodified' })}`);
    return;
  }
  // The failure handler is the second argument of then, not a catch after it: an error while
  // telling the pages is not reported as a failed save.
  session.save(request.numberOf('force') === 1).then(
    () => {
      view.send(`commandresult: ${JSON.stringify({ command: 'save', success: true })}`);
      view.send(`vyncommandresult: ${JSON.stringify({ commandName: '.vyn:Save', success: true })}`);
      // The file's new time concerns all who have it open, not only the one who saved.
      for (const present of session.presentViews) present.send(session.modificationTime);
    },
    (error: unknown) => {
      // A conflict has a kind of its own, so that the page can tell it from other failures.
      const kind = error instanceof FileConflict ? 'documentconflict' : 'savefailed';
      console.error(`"${session.file.name}" could not be saved: ${String(error)}`);
      view.send(`commandresult: ${JSON.stringify({ command: 'save', success: false, result: kind })}`);
      view.send(`vyncommandresult: ${JSON.stringify({ commandName: '.vyn:Save', success: false })}`);
      view.send(`error: cmd=storage kind=${kind}`);
    },
  );
}

export function tellCommandValues({ request, view }: Incoming): void {
  const commandName = request.textOf('command');
  // The table is searched by the part before "?". For an unknown command the full name goes back
  // with empty values, so the page still gets an answer.
  const values = commandValues.get(commandName.split('?')[0] ?? '') ?? { commandName, commandValues: {} };
  view.send(`commandvalues: ${JSON.stringify(values)}`);
}

/**
 * Fixed answers, sent as they stand. The font size is divided by 20, from twips to points: 240
 * would be told as "12".
 */
const commandValues = new Map<string, object>([
  ['.vyn:ViewAnnotations', { comments: [] }],
  ['.vyn:AcceptTrackedChanges', { redlines: [] }],
  [
    '.vyn:StyleApply',
    {
      commandName: '.vyn:StyleApply',
      commandValues: { Commands: [], ParagraphStyles: ['Text'], CellStyles: [] },
    },
  ],
  [
    '.vyn:CharFontName',
    { commandName: '.vyn:CharFontName', commandValues: { [fontName]: [String(textStyle.size / 20)] } },
  ],
  [
    '.vyn:LanguageStatus',
    { commandName: '.vyn:LanguageStatus', commandValues: ['English (USA);en-US', 'German (Germany);de-DE'] },
  ],
]);
