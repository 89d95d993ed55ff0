import type { Incoming } from './answers';
import { FileConflict } from './document-file';
import { fontName, textStyle } from './text/text-style';

/** Office commands, such as "vyn .vyn:Undo". */
export function runCommand(incoming: Incoming): void {
  const { request, session, view } = incoming;
  const [name = ''] = request.rest.split(/[\s?]/);
  if (name === '.vyn:Save') {
    save(incoming);
    return;
  }
  if (name === '.vyn:Undo') session.undo(view);
  else if (name === '.vyn:Redo') session.redo(view);
  else if (name === '.vyn:Copy') session.copy(view);
  else if (name === '.vyn:Cut') session.cut(view);
  else if (name === '.vyn:Paste' || name === '.vyn:PasteSpecial') session.pasteFromClipboard(view);
  else return;
  view.send(`vyncommandresult: ${JSON.stringify({ commandName: name, success: true })}`);
}

/** Does not wait for the disk, since the user types on meanwhile. */
export function save({ request, session, view }: Incoming): void {
  if (request.numberOf('dontSaveIfUnmodified') === 1 && !session.isModified) {
    view.send(`commandresult: ${JSON.stringify({ command: 'save', success: true, result: 'unmodified' })}`);
    return;
  }
  session.save(request.numberOf('force') === 1).then(
    () => {
      view.send(`commandresult: ${JSON.stringify({ command: 'save', success: true })}`);
      view.send(`vyncommandresult: ${JSON.stringify({ commandName: '.vyn:Save', success: true })}`);
      for (const present of session.presentViews) present.send(session.modificationTime);
    },
    (error: unknown) => {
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
  const values = commandValues.get(commandName.split('?')[0] ?? '') ?? { commandName, commandValues: {} };
  view.send(`commandvalues: ${JSON.stringify(values)}`);
}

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
