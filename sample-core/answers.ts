import { runCommand, save, tellCommandValues } from './commands';
import type { DocumentSession } from './document-session';
import { Key, parseKey } from './protocol/keys';
import type { Request } from './protocol/request';
import { editOf, moveCaret, stepCharacters } from './text/text-editing';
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
  const start = stepCharacters(session.text, offset, -request.numberOf('before'));
  const end = stepCharacters(session.text, offset, request.numberOf('after'));
  session.replace(view, start, end, '');
}

function pressKey({ request, session, view }: Incoming): void {
  if (request.textOf('type') !== 'input') return;
  const key = parseKey(request.numberOf('key'));
  const caret = moveCaret(session.text, session.layout, view.caret, key);
  const edit = editOf(session.text, view.caret.offset, key, request.numberOf('char'));
  if (caret) session.moveCaret(view, caret);
  else if (key.code === Key.paste) session.insert(view, view.clipboardText);
  else if (edit) session.replace(view, edit.start, edit.end, edit.inserted);
}

function pressMouse({ request, session, view }: Incoming): void {
  if (request.textOf('type') !== 'buttondown') return;
  session.moveCaret(view, { offset: session.layout.offsetAt(request.numberOf('x'), request.numberOf('y')) });
}

function pasteContent({ request, content, session, view }: Incoming): void {
  if (request.textOf('mimetype').startsWith('text/plain')) session.insert(view, content.toString());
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
