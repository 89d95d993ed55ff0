/*
 * Turns key presses into work on the sheet. pressKey tries its cases in a fixed order: shortcut
 * commands, then keys that work with or without an open edit, then the keys of the edit itself,
 * and last those for a picture, the selection or the cursor. During an edit, pressArrow gets the
 * key before pressKeyInCell, and both answer whether they used it, so a character is typed only
 * when neither did.
 */
import { digitKey, Key, letterKey, Modifier, parseKey, type PressedKey } from '../protocol/keys';
import { OfficeCommand } from '../protocol/office-command';
import { beginEdit, deleteInCell, endEdit, moveCaret, typeInCell } from './cell-editing';
import { clearSelection } from './commands/clear-commands';
import { selectWhole } from './commands/select-commands';
import { tellContextMenu } from './context-menu';
import { FilterPopup } from './filter-popup';
import { hasFilterButton } from './filtering';
import { canPoint, pointAt } from './formula-line/pointing';
import { arrowStep, goOn, moveByKey, stepFrom } from './moving';
import { deletePicture, nudgePicture } from './pictures';
import type { SheetIncoming } from './sheet-answers';
import { runCommand } from './sheet-commands';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';
import { openList } from './validity';

const { alt, control, shift } = Modifier;

/** Keys that stand for a command, with their modifiers. */
const shortcuts = new Map<number, string>([
  [Key.paste, '.vyn:Paste'],
  [letterKey('A') + control, '.vyn:SelectAll'],
  [letterKey('B') + control, '.vyn:Bold'],
  [letterKey('E') + control, '.vyn:AlignHorizontalCenter'],
  [letterKey('I') + control, '.vyn:Italic'],
  [letterKey('J') + control, '.vyn:AlignBlock'],
  [letterKey('L') + control, '.vyn:AlignLeft'],
  [letterKey('M') + control, '.vyn:ResetAttributes'],
  [letterKey('R') + control, '.vyn:AlignRight'],
  [letterKey('U') + control, '.vyn:Underline'],
  [digitKey(1) + control, '.vyn:FormatCellDialog'],
  [digitKey(1) + control + shift, '.vyn:NumberFormatDecimal'],
  [digitKey(3) + control + shift, '.vyn:NumberFormatDate'],
  [digitKey(4) + control + shift, '.vyn:NumberFormatCurrency'],
  [digitKey(5) + control + shift, '.vyn:NumberFormatPercent'],
  [digitKey(6) + control + shift, '.vyn:NumberFormatStandard'],
]);

/** A key in the document, or in the formula's window. Either can have the keyboard while one writes in a cell. */
export function pressKey({ request, session, view }: SheetIncoming): void {
  if (request.textOf('type') !== 'input') return;
  const key = parseKey(request.numberOf('key'));
  const char = request.numberOf('char');
  // The lookup takes the whole number, modifiers included, so control with B matches and control
  // with shift and B does not. Where modifiers must not decide, the cases below compare key.code
  // instead.
  const shortcut = shortcuts.get(request.numberOf('key'));
  if (shortcut) runCommand(session, view, new OfficeCommand(shortcut));
  else if (key.code === Key.contextMenu) tellContextMenu(session, view);
  else if (request.numberOf('key') === Key.down + alt) openChoices(session, view);
  else if (key.code === Key.enter) {
    // In a cell, only control makes Enter a line break, and shift leaves upwards. In the formula's
    // window, shift breaks the line too. Without an edit, Enter moves on even with control.
    if (view.edit && (key.withControl || (view.edit.isInWindow && key.withShift)))
      typeInCell(session, view, '\n');
    else leaveCell(session, view, [0, key.withShift ? -1 : 1]);
  } else if (key.code === Key.tab) leaveCell(session, view, [key.withShift ? -1 : 1, 0]);
  else if (key.code === Key.escape) {
    view.selectedPicture = undefined;
    endEdit(session, view, false);
  } else if (view.edit) {
    // The order matters: pressArrow may end the edit or point at a cell, and only keys that it
    // declines move the caret. Character codes up to 31 are control characters and are never typed
    // as text.
    if (!pressArrow(session, view, key) && !pressKeyInCell(session, view, key) && char > 31)
      typeInCell(session, view, String.fromCodePoint(char));
  } else if (key.code === Key.delete) clearSelection(session, view);
  else if (key.code === Key.backspace && deletePicture(session, view)) return;
  else if (key.code === Key.backspace) beginEdit(session, view, '');
  else if (key.code === Key.f2) beginEdit(session, view);
  else if (key.code === Key.space && (key.withControl || key.withShift)) {
    // With both modifiers held, both calls run, the columns first and then the rows.
    if (key.withControl) selectWhole(session, view, 'columns');
    if (key.withShift) selectWhole(session, view, 'rows');
  } else if (nudgePicture(session, view, key)) return;
  else if (!moveByKey(session, view, key) && char > 31 && !key.withControl)
    typeInCell(session, view, String.fromCodePoint(char));
}

/** Opens the column's filter or the cell's list of values, like a click on the button for it. */
function openChoices(session: SheetSession, view: SheetView): void {
  const sheet = session.sheetOf(view);
  const { cursor } = view.selectionOn(sheet);
  if (view.permission !== 'edit') return;
  // Without a filter button in the cell, the key asks for its list of values, and an edit is not
  // ended here. With a button, the edit ends before the popup opens.
  if (!hasFilterButton(sheet, cursor)) return openList(session, view);
  endEdit(session, view);
  new FilterPopup(session, view, cursor).open();
}

/**
 * The step is columns, then rows: Tab passes [1, 0] and shift with Enter passes [0, -1]. The edit
 * ends before goOn moves the cursor.
 */
function leaveCell(session: SheetSession, view: SheetView, step: [number, number]): void {
  endEdit(session, view);
  goOn(session, view, step);
}

/** While one types, an arrow key points at a cell for the formula, or else enters the text and goes on. */
function pressArrow(session: SheetSession, view: SheetView, key: PressedKey): boolean {
  const edit = view.edit!;
  const sheet = session.sheetOf(view);
  const arrow = arrowStep(sheet, key.code);
  // Once F2 or a click in the text has turned isTyped off, or while one writes in the window,
  // arrows belong to the caret. Answering false hands them to pressKeyInCell.
  if (!arrow || !edit.isTyped || edit.isInWindow) return false;
  if (canPoint(view)) {
    const { pointed, place } = edit;
    // The first arrow starts from the cell being written in, later ones from the end last pointed
    // at. Shift keeps the other end: while writing in C3, up points at C2, and shift with up then
    // gives C2 to C1.
    const to = stepFrom(sheet, pointed?.to ?? place, arrow);
    pointAt(session, view, key.withShift && pointed ? pointed.from : to, to);
  } else {
    endEdit(session, view);
    moveByKey(session, view, key);
  }
  return true;
}

function pressKeyInCell(
  session: SheetSession,
  view: SheetView,
  { code, withShift, withControl }: PressedKey,
): boolean {
  const edit = view.edit!;
  const { caret, text, formulaWindow: window } = { ...edit, formulaWindow: view.formulaWindow };
  // Steps go by whole code points, as some characters take two units of a string. With the caret
  // behind such a character, before is 2, and left doesn't stop in its middle. At either end of
  // the text the step is 0.
  const before = [...text.slice(0, caret)].at(-1)?.length ?? 0;
  const after = [...text.slice(caret)][0]?.length ?? 0;
  // Home and End stay in the caret's line unless control is held. In "ab\ncd" with the caret at 4,
  // Home gives 3 and End gives 5; from 1, End gives 2, just before the line break.
  const places = new Map<number, number>([
    [Key.left, caret - before],
    [Key.right, caret + after],
    [Key.up, edit.isInWindow ? window.offsetBeside(caret, -1) : lineBeside(text, caret, -1)],
    [Key.down, edit.isInWindow ? window.offsetBeside(caret, 1) : lineBeside(text, caret, 1)],
    [Key.home, withControl ? 0 : text.lastIndexOf('\n', caret - 1) + 1],
    [Key.end, withControl || !text.includes('\n', caret) ? text.length : text.indexOf('\n', caret)],
  ]);
  const place = places.get(code);
  // Compared with undefined because 0, the start of the text, is a place as well.
  if (place !== undefined) moveCaret(session, view, place, withShift);
  else if (code === Key.backspace) deleteInCell(session, view, 1, 0);
  else if (code === Key.delete) deleteInCell(session, view, 0, 1);
  // From typing to moving in the text, and back.
  else if (code === Key.f2) edit.isTyped = !edit.isTyped;
  else return false;
  return true;
}

/** The same column in the line above or below. */
function lineBeside(text: string, caret: number, by: -1 | 1): number {
  const lines = text.split('\n');
  const line = text.slice(0, caret).split('\n').length - 1;
  const column = caret - (text.lastIndexOf('\n', caret - 1) + 1);
  const target = lines[line + by];
  // Above the first line the caret goes to the start of the text, below the last line to its end.
  if (target === undefined) return by < 0 ? 0 : text.length;
  // Each line before the target counts one more for its line break. In "abcd\nef" with the caret
  // at 3, going down gives start 5, and column 3 is cut to the length 2, so the result is 7.
  const start = lines.slice(0, line + by).reduce((sum, { length }) => sum + length + 1, 0);
  return start + Math.min(column, target.length);
}
