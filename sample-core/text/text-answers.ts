/*
 * Turns the messages of a page into changes of a text session and of the view that sent them. The
 * first word of a message picks its handler, which reads the numbers and words it needs and passes
 * them on to the caret, typing, table, list or command code. Keys go through several takers in a
 * fixed order, and the first one that wants a key ends its way. Handlers keep nothing between
 * messages: caret and visible area live in the view, the text and its layout in the session.
 */
import { digitKey, Key, letterKey, Modifier, parseKey, type PressedKey } from '../protocol/keys';
import { OfficeCommand } from '../protocol/office-command';
import { answerWith, type Incoming } from '../shared/answers';
import { selectionOf } from './caret';
import { openLink } from './commands/links';
import { pressInList } from './commands/lists';
import { applyBrush } from './commands/paintbrush';
import { pressInTable } from './commands/table-commands';
import { tellContextMenu } from './context-menu';
import { chooseValue } from './form-fields';
import { answerTextCommand, runCommand } from './text-commands';
import { deletionStart, editOf, moveCaret, stepCharacters } from './text-editing';
import { pageInSight } from './text-news';
import { dragHandle, pointCaret } from './text-pointing';
import type { TextSession } from './text-session';
import type { TextView } from './text-view';
import { breakParagraph, insertText, removeText } from './typing';

type TextIncoming = Incoming<TextSession, TextView>;
/**
 * Modifiers are bits: a shortcut adds them to the code of its key, and a mouse message is tested
 * for each with "&".
 */
const { control, shift } = Modifier;

/** Keys that stand for a command, with their modifiers. */
const shortcuts = new Map<number, string>([
  [letterKey('A') + control, '.vyn:SelectAll'],
  [letterKey('B') + control, '.vyn:Bold'],
  [letterKey('B') + control + shift, '.vyn:SubScript'],
  [letterKey('D') + control, '.vyn:UnderlineDouble'],
  [letterKey('E') + control, '.vyn:CenterPara'],
  [letterKey('H') + control, '.vyn:SearchDialog'],
  [letterKey('I') + control, '.vyn:Italic'],
  [letterKey('J') + control, '.vyn:JustifyPara'],
  [letterKey('L') + control, '.vyn:LeftPara'],
  [letterKey('P') + control + shift, '.vyn:SuperScript'],
  [letterKey('R') + control, '.vyn:RightPara'],
  [letterKey('U') + control, '.vyn:Underline'],
  [letterKey('M') + control, '.vyn:ResetAttributes'],
  ...['Text body', 'Heading 1', 'Heading 2', 'Heading 3'].map((style, digit): [number, string] => [
    digitKey(digit) + control,
    `.vyn:StyleApply?Style:string=${style}&FamilyName:string=ParagraphStyles`,
  ]),
  [Key.enter + control, '.vyn:InsertPagebreak'],
  [Key.space + control + shift, '.vyn:InsertNonBreakingSpace'],
  [Key.hyphen + control, '.vyn:InsertSoftHyphen'],
  [Key.hyphen + control + shift, '.vyn:InsertHardHyphen'],
  [Key.paste, '.vyn:Paste'],
]);

/**
 * The handlers are function declarations, so they can be named here before they appear.
 * "resetselection" keeps the moving end of the selection and drops its anchor.
 */
export const answerText = answerWith<TextIncoming>([
  ['clientvisiblearea', look],
  ['vyn', answerTextCommand],
  ['formfieldevent', ({ request, session, view }) => chooseValue(session, view, request.rest)],
  ['textinput', typeText],
  ['removetextcontext', removeAround],
  ['key', pressKey],
  ['mouse', pressMouse],
  ['selecttext', moveHandle],
  ['resetselection', ({ session, view }) => session.moveCaret(view, { offset: view.caret.offset })],
  ['setpage', goToPage],
]);

/** Who scrolls to another page wants to know which one it is. */
function look({ request, session, view }: TextIncoming): void {
  // Has to be read before the new area is set, or there would be nothing to compare with.
  // Scrolling within a page causes no update.
  const before = pageInSight(session, view);
  view.setVisibleArea(request);
  if (pageInSight(session, view) !== before) session.update();
}

function typeText({ request, session, view }: TextIncoming): void {
  // Only input with id 0 belongs to the text itself; the rest is ignored here, as in removeAround.
  if (request.numberOf('id') !== 0) return;
  insertText(session, view, request.decodedTextOf('text'));
}

function removeAround({ request, session, view }: TextIncoming): void {
  if (request.numberOf('id') !== 0) return;
  const { start, end } = selectionOf(view.caret);
  // A selection goes alone, whatever the counts say: with three letters selected, before=1 removes
  // these three and no fourth.
  if (start < end) {
    removeText(session, view, start, end);
    return;
  }
  const countBefore = request.numberOf('before');
  const countAfter = request.numberOf('after');
  // Pages write for Backspace what it removes.
  if (countBefore === 1 && countAfter === 0 && pressInList(session, view, parseKey(Key.backspace))) return;
  // Start and end are the same from here on. Both borders are found in the unchanged text, so that
  // one removal takes what is before and behind the caret.
  const before = deletionStart(session.text, start, countBefore);
  const after = stepCharacters(session.text, start, countAfter);
  removeText(session, view, before, after);
}

function pressKey({ request, session, view }: TextIncoming): void {
  const code = request.numberOf('key');
  // Other types, such as the release of a key, must not do the work a second time.
  if (request.textOf('type') !== 'input') return;
  // The whole code has to match, so a shortcut with a further modifier is a different key.
  // Shortcuts come first, before the caret or a table can take the key.
  const shortcut = shortcuts.get(code);
  if (shortcut) {
    runCommand(session, view, new OfficeCommand(shortcut));
    return;
  }
  if (code === Key.contextMenu) {
    tellContextMenu(session, view);
    return;
  }
  const { text, layout } = session;
  const key = parseKey(code);
  const caret = moveCaret(text, layout, view.caret, key, view.visibleArea.height);
  // Whatever moves the caret never reaches tables or lists. These may refuse the key, and only
  // then does it edit the text.
  if (caret) session.moveCaret(view, caret);
  else if (!pressInTable(session, view, key) && !pressInList(session, view, key))
    editByKey(session, view, key, request.numberOf('char'));
}

function editByKey(session: TextSession, view: TextView, key: PressedKey, characterCode: number): void {
  // An edit with nothing to insert is a removal, and no edit at all means that the key does
  // nothing here.
  const edit = editOf(session.text, view.caret, key, characterCode);
  if (edit?.inserted === '\n') breakParagraph(session, view);
  else if (edit?.inserted) insertText(session, view, edit.inserted);
  else if (edit) removeText(session, view, edit.start, edit.end);
}

function pressMouse({ request, session, view }: TextIncoming): void {
  const type = request.textOf('type');
  const buttons = request.numberOf('buttons');
  const modifier = request.numberOf('modifier');
  const caret = pointCaret(session.layout, view.caret, {
    type,
    x: request.numberOf('x'),
    y: request.numberOf('y'),
    count: request.numberOf('count'),
    buttons,
    withShift: (modifier & shift) !== 0,
  });
  // The caret moves first, because the menu, the link and the brush below work with the caret of
  // the view.
  if (caret) session.moveCaret(view, caret);
  if (type !== 'buttonup') return;
  if (buttons === rightButton) tellContextMenu(session, view);
  else if ((modifier & control) !== 0) openLink(session, view);
  else applyBrush(session, view);
}

/**
 * Read only when a mouse message arrives, when the module has long been loaded, so it may stand
 * below its use.
 */
const rightButton = 4;

function moveHandle({ request, session, view }: TextIncoming): void {
  const handle = request.textOf('type');
  if (handle !== 'start' && handle !== 'end') return;
  const offset = session.layout.offsetAt(request.numberOf('x'), request.numberOf('y'));
  session.moveCaret(view, dragHandle(view.caret, handle, offset));
}

function goToPage({ request, session, view }: TextIncoming): void {
  // A page that does not exist gives no place, and the caret stays where it is.
  const { x, y } = session.layout.pages[request.numberOf('page')] ?? {};
  if (x !== undefined && y !== undefined) session.moveCaret(view, { offset: session.layout.offsetAt(x, y) });
}
