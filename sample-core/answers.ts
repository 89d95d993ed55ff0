/*
 * Carries out what a page asks of its open document. The first word of a message picks a handler
 * from a table, and the handler reads its arguments from the request. Changes to text and caret go
 * through the session, which other views may share, while replies go to the view that asked.
 * Handlers for keys and the mouse work out a new caret or edit with the text helpers first, and
 * pass it on only if there is one.
 */
import { runCommand, runShortcut, save, tellCommandValues } from './commands';
import type { DocumentSession } from './document-session';
import { Modifier, parseKey } from './protocol/keys';
import type { Request } from './protocol/request';
import { selectionOf } from './text/caret';
import { editOf, moveCaret, stepCharacters } from './text/text-editing';
import { dragHandle, pointCaret } from './text/text-pointing';
import type { View } from './view';

export interface Incoming {
  request: Request;
  /** The bytes behind the first line of a byte frame. */
  content: Buffer;
  session: DocumentSession;
  /**
   * The sender's own view, with its caret and permission. News for everyone goes through
   * session.presentViews instead.
   */
  view: View;
}

type Answer = (incoming: Incoming) => void | Promise<void>;

/** What a page sends once its document is open, by the first word. */
const answers = new Map<string, Answer>([
  ['clientvisiblearea', ({ request, view }) => view.setVisibleArea(request)],
  ['clientzoom', ({ request, view }) => view.setZoom(request)],
  ['tilecombine', ({ request, view }) => view.requestTiles(request)],
  ['canceltiles', ({ view }) => view.cancelTiles()],
  ['textinput', typeText],
  ['removetextcontext', removeText],
  ['key', pressKey],
  ['mouse', pressMouse],
  ['selecttext', moveHandle],
  ['resetselection', ({ session, view }) => session.moveCaret(view, { offset: view.caret.offset })],
  ['gettextselection', tellSelection],
  [
    'paste',
    ({ request, content, session, view }) => session.paste(view, request.textOf('mimetype'), content),
  ],
  ['vyn', runCommand],
  ['commandvalues', tellCommandValues],
  ['save', save],
  ['savetostorage', save],
  ['closedocument', discardChanges],
  ['useractive', comeBack],
  ['userinactive', ({ view }) => view.setActive(false)],
  ['ping', ({ view }) => view.send(`pong rendercount=${view.renderedTiles}`)],
]);

/** Messages that we do not know ask for something that this core does not do. */
export async function answer(incoming: Incoming): Promise<void> {
  // An unknown name does nothing. Waiting matters for handlers that return a promise: their
  // failure then reaches the caller.
  await answers.get(incoming.request.name)?.(incoming);
}

function typeText({ request, session, view }: Incoming): void {
  // Only input with id 0 goes into the document; with any other id the message is dropped.
  if (request.numberOf('id') !== 0) return;
  session.insert(view, request.decodedTextOf('text'));
}

/**
 * A selection is removed as a whole, and the counts in the request are then ignored. Without one
 * they reach out from the caret: at offset 5, with before 2 and after 1, the range from 3 to 6
 * goes, if each character is one unit long.
 */
function removeText({ request, session, view }: Incoming): void {
  if (request.numberOf('id') !== 0) return;
  const { start, end } = selectionOf(view.caret);
  if (start < end) {
    session.replace(view, start, end, '');
    return;
  }
  const before = stepCharacters(session.text, start, -request.numberOf('before'));
  const after = stepCharacters(session.text, start, request.numberOf('after'));
  session.replace(view, before, after, '');
}

function pressKey(incoming: Incoming): void {
  const { request, session, view } = incoming;
  const code = request.numberOf('key');
  // The type is tested first, since runShortcut already carries out the command when it knows the
  // key. Such a key must not move the caret or type as well.
  if (request.textOf('type') !== 'input' || runShortcut(code, session, view)) return;
  const { text, layout } = session;
  const key = parseKey(code);
  const caret = moveCaret(text, layout, view.caret, key, view.screenHeightTwips);
  if (caret) session.moveCaret(view, caret);
  // The caret is read from the view again here, since the move above may have changed it.
  const edit = editOf(text, view.caret, key, request.numberOf('char'));
  if (edit) session.replace(view, edit.start, edit.end, edit.inserted);
}

function pressMouse({ request, session, view }: Incoming): void {
  // The modifier is a sum of flags, so shift is tested by its bit and is found beside other keys
  // too.
  const caret = pointCaret(session.layout, view.caret, {
    type: request.textOf('type'),
    x: request.numberOf('x'),
    y: request.numberOf('y'),
    count: request.numberOf('count'),
    buttons: request.numberOf('buttons'),
    withShift: (request.numberOf('modifier') & Modifier.shift) !== 0,
  });
  if (caret) session.moveCaret(view, caret);
}

function moveHandle({ request, session, view }: Incoming): void {
  const handle = request.textOf('type');
  // Any other type leaves the selection as it is.
  if (handle !== 'start' && handle !== 'end') return;
  const offset = session.layout.offsetAt(request.numberOf('x'), request.numberOf('y'));
  session.moveCaret(view, dragHandle(view.caret, handle, offset));
}

/** Pages hold what is selected, so that the browser can copy it at once. They fetch more than this on request. */
const longestHeldSelection = 100_000;

/**
 * Without a selection nothing is sent. From 1 to 100,000 units the content goes out, and above
 * that only the notice that there is more. The type is compared by its beginning, so
 * "text/html;charset=utf-8" asks for HTML too.
 */
function tellSelection({ request, session, view }: Incoming): void {
  const { start, end } = selectionOf(view.caret);
  const isHtml = request.textOf('mimetype').startsWith('text/html');
  if (end - start > longestHeldSelection) view.send('complexselection:');
  else if (start < end)
    view.send(
      `textselectioncontent: ${isHtml ? session.selectionAsHtml(view) : session.selectionAsText(view)}`,
    );
}

/** Someone else changed the file, and this user prefers that version. */
async function discardChanges({ session, view }: Incoming): Promise<void> {
  if (view.permission !== 'edit') return;
  await session.reload();
  // Everyone is told, the one who asked included. If the reload fails, this line is not reached
  // and no page is told to close.
  for (const present of session.presentViews) present.send('close: documentconflict');
}

function comeBack({ session, view }: Incoming): void {
  view.setActive(true);
  session.update();
}
