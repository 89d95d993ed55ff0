import { Key, Modifier, parseKey } from '../protocol/keys';
import { type Answer, commonAnswers, type Incoming } from '../shared/answers';
import { answerCommands, type Command, commonCommands } from '../shared/commands';
import { selectionOf } from './caret';
import { editOf, moveCaret, stepCharacters } from './text-editing';
import { dragHandle, pointCaret } from './text-pointing';
import type { TextSession } from './text-session';
import type { TextView } from './text-view';

type TextIncoming = Incoming<TextSession, TextView>;
type TextCommand = Command<TextSession, TextView>;

const commands = new Map<string, TextCommand>([
  ...commonCommands,
  ['.vyn:Cut', (session, view) => session.cut(view)],
  ['.vyn:Paste', (session, view) => session.pasteFromClipboard(view)],
  ['.vyn:PasteSpecial', (session, view) => session.pasteFromClipboard(view)],
  ['.vyn:SelectAll', selectAll],
  ['.vyn:Bold', (session, view) => session.toggleBold(view)],
]);

/** Keys that stand for a command, with their modifiers. */
const shortcuts = new Map<number, (session: TextSession, view: TextView) => void>([
  [Key.a + Modifier.control, selectAll],
  [Key.b + Modifier.control, (session, view) => session.toggleBold(view)],
  [Key.paste, (session, view) => session.pasteFromClipboard(view)],
]);

const answers = new Map<string, Answer<TextIncoming>>([
  ...commonAnswers,
  ['vyn', answerCommands(commands)],
  ['textinput', typeText],
  ['removetextcontext', removeText],
  ['key', pressKey],
  ['mouse', pressMouse],
  ['selecttext', moveHandle],
  ['resetselection', ({ session, view }) => session.moveCaret(view, { offset: view.caret.offset })],
  ['setpage', goToPage],
  [
    'paste',
    ({ request, attachment, session, view }) => session.paste(view, request.textOf('mimetype'), attachment),
  ],
]);

/** Messages that we do not know ask for something that this core does not do. */
export function answerText(incoming: TextIncoming): void | Promise<void> {
  return answers.get(incoming.request.name)?.(incoming);
}

function selectAll(session: TextSession, view: TextView): void {
  session.moveCaret(view, { anchor: 0, offset: session.text.length });
}

function typeText({ request, session, view }: TextIncoming): void {
  if (request.numberOf('id') !== 0) return;
  session.insert(view, request.decodedTextOf('text'));
}

function removeText({ request, session, view }: TextIncoming): void {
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

function pressKey({ request, session, view }: TextIncoming): void {
  const code = request.numberOf('key');
  if (request.textOf('type') !== 'input') return;
  const shortcut = shortcuts.get(code);
  if (shortcut) {
    shortcut(session, view);
    return;
  }
  const { text, layout } = session;
  const key = parseKey(code);
  const caret = moveCaret(text, layout, view.caret, key, view.screenHeightTwips);
  if (caret) session.moveCaret(view, caret);
  const edit = editOf(text, view.caret, key, request.numberOf('char'));
  if (edit) session.replace(view, edit.start, edit.end, edit.inserted);
}

function pressMouse({ request, session, view }: TextIncoming): void {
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

function moveHandle({ request, session, view }: TextIncoming): void {
  const handle = request.textOf('type');
  if (handle !== 'start' && handle !== 'end') return;
  const offset = session.layout.offsetAt(request.numberOf('x'), request.numberOf('y'));
  session.moveCaret(view, dragHandle(view.caret, handle, offset));
}

function goToPage({ request, session, view }: TextIncoming): void {
  const { x, y } = session.layout.pages[request.numberOf('page')] ?? {};
  if (x !== undefined && y !== undefined) session.moveCaret(view, { offset: session.layout.offsetAt(x, y) });
}
