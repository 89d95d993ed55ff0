/*
 * Carries out what a page asks for by office command: a table leads from the command's name to a
 * function that works on the session and the view. Kinds of documents pass their own entries to
 * answerCommands, which gives back one function for all incoming messages. Scripts leave this path
 * before the table is consulted, and saving also has its own way, since its outcome is known only
 * later. What comes of a command goes back to the page through view.send.
 */
import { OfficeCommand } from '../protocol/office-command';
import type { Answer, Incoming } from './answers';
import { Folibar } from './dialogs/folibar';
import { findSidebar } from './dialogs/sidebar';
import { FileConflict } from './document-file';
import type { DocumentSession } from './document-session';
import { writeRectangle } from './rectangle';
import { runScript, scriptPrefix } from './scripts';
import { readSearch } from './search';
import type { View } from './view';

export type Command<Session = DocumentSession, KindOfView = View> = (
  session: Session,
  view: KindOfView,
  command: OfficeCommand,
) => void;

/** What one can do with any kind of document. */
const commonCommands: [name: string, command: Command][] = [
  ['.vyn:Undo', (session, view) => session.undo(view)],
  ['.vyn:Redo', (session, view) => session.redo(view)],
  ['.vyn:Copy', (session, view) => session.copy(view)],
  ['.vyn:ExecuteSearch', search],
  ['.vyn:Sidebar', toggleSidebar],
  ['.vyn:SidebarShow', (session, view) => session.canFormat(view) && showSidebar(session, view)],
  ['.vyn:SidebarHide', (_session, view) => findSidebar(view)?.close()],
  ['.vyn:ToolbarMode', switchFolibar],
];

/** Carries out office commands, such as "vyn .vyn:Undo": those of a kind of document, and what all can do. */
export function answerCommands<Session extends DocumentSession, KindOfView extends View>(
  own: [name: string, command: Command<Session, KindOfView>][],
): Answer<Incoming<Session, KindOfView>> {
  // Later entries of a Map win, so a kind of document replaces a common command by giving its own
  // under the same name.
  const commands = new Map<string, Command<Session, KindOfView>>([...commonCommands, ...own]);
  return (incoming) => {
    const { request, session, view } = incoming;
    const command = new OfficeCommand(request.rest);
    const { name } = command;
    if (name.startsWith(scriptPrefix)) return runScript(incoming, command);
    // Saving reports its own result once the promise settles. The look-up below still follows, so
    // an entry named ".vyn:Save" in a kind's own table would run as well.
    if (name === '.vyn:Save') save(incoming);
    const run = commands.get(name);
    if (!run) return undefined;
    run(session, view, command);
    // Success means only that the command is in the table and did not throw. A sidebar that the
    // user may not open is reported in this way, too.
    view.send(`vyncommandresult: ${JSON.stringify({ commandName: name, success: true })}`);
    return undefined;
  };
}

/**
 * Closing needs no right, but opening needs canFormat.
 */
function toggleSidebar(session: DocumentSession, view: View): void {
  const sidebar = findSidebar(view);
  if (sidebar) sidebar.close();
  else if (session.canFormat(view)) showSidebar(session, view);
}

export function showSidebar(session: DocumentSession, view: View): void {
  (findSidebar(view) ?? session.createSidebar(view)).open();
}

/** Pages say when they show the toolbar in tabs, and when it goes. */
function switchFolibar(session: DocumentSession, view: View, command: OfficeCommand): void {
  // Folibar.open does not close an earlier one, unlike Dialog.open, so the old ones must go first
  // or they would keep getting news. Deleting from a Map during its own iteration is allowed.
  for (const [id, dialog] of view.dialogs) if (dialog instanceof Folibar) view.dialogs.delete(id);
  if (command.textOf('Mode') === 'folibar_online.ui') session.createFolibar(view).open();
}

function search(session: DocumentSession, view: View, command: OfficeCommand): void {
  const { phrase, findsAll, ...place } = readSearch(command);
  const found = session.find(view, { phrase, findsAll, ...place });
  if (found.length === 0) {
    view.send(`searchnotfound: ${phrase}`);
    return;
  }
  // The page has forgotten the place before, which may be the same.
  view.forget('selection');
  const answer = {
    searchString: phrase,
    highlightAll: findsAll,
    searchResultSelection: found.map(({ part, rectangles }) => ({
      part: String(part),
      rectangles: rectangles.map(writeRectangle).join('; '),
    })),
  };
  view.send(`searchresultselection: ${JSON.stringify(answer)}`);
}

/** Does not wait for the disk, since the user works on meanwhile. */
export function save({ request, session, view }: Incoming): void {
  if (view.permission !== 'edit') return;
  // This has to come before isModified is read, so that writing just finished can count as a
  // change.
  if (request.numberOf('dontTerminateEdit') !== 1) session.finishWriting(view);
  if (request.numberOf('dontSaveIfUnmodified') === 1 && !session.isModified) {
    view.send(`commandresult: ${JSON.stringify({ command: 'save', success: true, result: 'unmodified' })}`);
    return;
  }
  // Both handlers go to one "then", so the second hears of a failed save but not of an error
  // thrown in the first.
  session.save(request.numberOf('force') === 1).then(
    () => {
      view.send(`commandresult: ${JSON.stringify({ command: 'save', success: true })}`);
      view.send(`vyncommandresult: ${JSON.stringify({ commandName: '.vyn:Save', success: true })}`);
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
