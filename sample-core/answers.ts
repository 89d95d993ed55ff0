import { runCommand, save, tellCommandValues } from './commands';
import type { DocumentSession } from './document-session';
import { Key, Modifier, parseKey } from './protocol/keys';
import type { Request } from './protocol/request';
import { editOf, moveCaret, selectionOf, stepCharacters } from './text/text-editing';
import type { View } from './view';

export interface Incoming {
  request: Request;
  /** The bytes behind the first line of a byte frame. */
  content: Buffer;
  session: DocumentSession;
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
  ['paste', pasteContent],
  ['gettextselection', tellSelection],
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
  await answers.get(incoming.request.name)?.(incoming);
}

function typeText({ request, session, view }: Incoming): void {
  if (request.numberOf('id') !== 0) return;
  session.insert(view, request.decodedTextOf('text'));
}

function removeText({ request, session, view }: Incoming): void {
  if (request.numberOf('id') !== 0) return;
  const { offset } = view.caret;
  if (session.selectionAsText(view)) {
    session.insert(view, '');
    return;
  }
  const start = stepCharacters(session.text, offset, -request.numberOf('before'));
  const end = stepCharacters(session.text, offset, request.numberOf('after'));
  session.replace(view, start, end, '');
}

function pressKey({ request, session, view }: Incoming): void {
  if (request.textOf('type') !== 'input') return;
  const key = parseKey(request.numberOf('key'));
  const caret = moveCaret(session.text, session.layout, view.caret, key);
  const edit = editOf(session.text, view.caret.offset, key, request.numberOf('char'));
  const { start, end } = selectionOf(view.caret);
  if (caret) {
    const { anchor = view.caret.offset } = view.caret;
    session.moveCaret(view, key.withShift ? { ...caret, anchor } : caret);
  } else if (key.code === Key.paste) session.pasteFromClipboard(view);
  else if (edit && start < end) session.replace(view, start, end, edit.inserted);
  else if (edit) session.replace(view, edit.start, edit.end, edit.inserted);
}

function pressMouse({ request, session, view }: Incoming): void {
  const offset = session.layout.offsetAt(request.numberOf('x'), request.numberOf('y'));
  const type = request.textOf('type');
  const extendsSelection =
    (type === 'move' && request.numberOf('buttons') === 1) ||
    (request.numberOf('modifier') & Modifier.shift) !== 0;
  const { anchor = view.caret.offset } = view.caret;
  if (type === 'buttondown' || extendsSelection)
    session.moveCaret(view, extendsSelection ? { offset, anchor } : { offset });
}

function pasteContent({ request, content, session, view }: Incoming): void {
  session.paste(view, request.textOf('mimetype'), content);
}

function tellSelection({ request, session, view }: Incoming): void {
  const isHtml = request.textOf('mimetype').startsWith('text/html');
  const content = isHtml ? session.selectionAsHtml(view) : session.selectionAsText(view);
  view.send(`textselectioncontent: ${content}`);
}

/** Someone else changed the file, and this user prefers that version. */
async function discardChanges({ session }: Incoming): Promise<void> {
  await session.reload();
  for (const view of session.presentViews) view.send('close: documentconflict');
}

function comeBack({ session, view }: Incoming): void {
  view.setActive(true);
  session.update();
}
