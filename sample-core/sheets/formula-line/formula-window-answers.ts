/*
 * Answers what the page sends about the formula's window: its size, mouse presses and pulled
 * selections. A press goes to a button first, and to the text only if it hit none. Pressing the
 * text starts an edit if needed and sets the caret; while the button is held, moves extend the
 * selection. The window object keeps the last press and whether the mouse is held between
 * messages.
 */
import { parseKey } from '../../protocol/keys';
import type { Request } from '../../protocol/request';
import { beginEdit, endEdit, moveCaret } from '../cell-editing';
import type { SheetIncoming } from '../sheet-answers';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { formulaWindowId } from './formula-window';
import { sumFormula } from './sum-formula';

const longestDoubleClickMs = 500;

/** "resizewindow 7 size=800,24". The height is up to us. */
export function resizeWindow({ request, session, view }: SheetIncoming): void {
  const [width = 0] = request.numbersOf('size');
  // A missing size counts as width 0 and is ignored, as is a message for another window.
  if (Number.parseInt(request.rest, 10) !== formulaWindowId || width < 1) return;
  view.formulaWindow.width = Math.min(16_384, Math.round(width));
  // Pages wait for an answer, also when it is the same.
  view.forget('formula window size', 'formula window text');
  session.update();
}

export function pressMouseInFormula({ request, session, view }: SheetIncoming): void {
  const { formulaWindow: window } = view;
  const x = request.numberOf('x');
  const y = request.numberOf('y');
  const type = request.textOf('type');
  if (type === 'buttonup') window.isPressed = false;
  else if (type === 'move') {
    if (window.isPressed && view.edit) moveCaret(session, view, window.offsetAt(x, y), true);
  } else if (type === 'buttondown' && request.numberOf('buttons') === 1) {
    if (!pressButton(session, view, x, y)) pressText(session, view, window.offsetAt(x, y), request);
  }
}

function pressText(session: SheetSession, view: SheetView, offset: number, request: Request): void {
  writeInWindow(session, view);
  const { edit, formulaWindow: window } = view;
  if (!edit) return;
  // A press counts as repeated if it lands on the same offset within 500 ms of the last one.
  const isAgain =
    window.lastPress.offset === offset && Date.now() - window.lastPress.timeMs < longestDoubleClickMs;
  const count = isAgain ? window.lastPress.count + 1 : 1;
  window.lastPress = { timeMs: Date.now(), offset, count };
  // Only a single press can be dragged; otherwise a small move after a double click would shrink
  // the word just selected.
  window.isPressed = count === 1;
  if (count === 1) moveCaret(session, view, offset, parseKey(request.numberOf('modifier')).withShift);
  else {
    // Two presses select the word, three or more the whole text. The first move sets both ends of
    // the selection, the second pulls the caret on.
    const [start, end] = count === 2 ? wordAt(edit.text, offset) : [0, edit.text.length];
    moveCaret(session, view, start, false);
    moveCaret(session, view, end, true);
  }
}

/** The word, the number or the reference around a place. */
export function wordAt(text: string, offset: number): [start: number, end: number] {
  // Both patterns also match nothing, so there is always a result. In "SUM(B2:B5)", offset 5 has
  // "B" before it and "2" after it, which gives 4 to 6; between two signs the range is empty.
  const before = /[\p{L}\p{N}_.$]*$/u.exec(text.slice(0, offset))![0].length;
  const after = /^[\p{L}\p{N}_.$]*/u.exec(text.slice(offset))![0].length;
  return [offset - before, offset + after];
}

function pressButton(session: SheetSession, view: SheetView, x: number, y: number): boolean {
  const { formulaWindow: window } = view;
  // The window is told whether an edit is going on, as its buttons depend on that. The last branch
  // takes the remaining ones, which begin a formula: the sum a ready one, any other a bare "=".
  const button = window.buttonAt(x, y, view.edit !== undefined);
  if (button === 'expand') window.isExpanded = !window.isExpanded;
  else if (button === 'cancel') endEdit(session, view, false);
  else if (button === 'accept') endEdit(session, view);
  else if (button) {
    const sheet = session.sheetOf(view);
    const { cursor } = view.selectionOn(sheet);
    beginEdit(session, view, button === 'sum' ? sumFormula(session.document, sheet, cursor) : '=');
    writeInWindow(session, view);
  }
  session.update();
  // False lets the caller treat the press as one on the text.
  return button !== undefined;
}

/** The caret goes there, whether one was already writing in the cell or not. */
function writeInWindow(session: SheetSession, view: SheetView): void {
  beginEdit(session, view);
  if (view.edit) view.edit.isInWindow = true;
  // The page has just given the keyboard away by itself.
  view.forget('formula window caret');
}

/** A selection is pulled at one of its ends. With "swap", the other end is the one that moves from now on. */
export function selectTextInWindow({ request, session, view }: SheetIncoming): void {
  const { edit, formulaWindow: window } = view;
  if (!edit || request.numberOf('id') !== formulaWindowId) return;
  // Swapping moves nothing by itself, but the next message pulls at the caret, which is now the
  // other end.
  if (request.textOf('swap') === 'true') [edit.caret, edit.anchor] = [edit.anchor, edit.caret];
  else moveCaret(session, view, window.offsetAt(request.numberOf('x'), request.numberOf('y')), true);
}
