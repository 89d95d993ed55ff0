import type { Rectangle } from '../shared/rectangle';
import { lineHeightOf, paddingTwips, textTop, widthOf } from './cell-looks';
import type { CellFormat } from './model/cell';
import { rangeOf } from './model/places';
import { firstIndexWhere } from './model/runs';
import type { SheetSession } from './sheet-session';
import type { CellEdit, SheetView } from './sheet-view';

function formatOf({ sheet, place }: CellEdit): CellFormat {
  return sheet.cellAt(place)?.format ?? {};
}

/** Where the text begins. One that fits stays as high in the cell as it will be when it is entered. */
function topOfText(edit: CellEdit): number {
  const rowHeight = edit.sheet.properties.rows.layoutAt().sizeOf(edit.place.row);
  const free = Math.max(0, rowHeight - edit.text.split('\n').length * lineHeightOf(formatOf(edit)));
  return Math.round(textTop(formatOf(edit), free));
}

/** In twips, from the cell's corner. */
export function caretIn(edit: CellEdit, offset = edit.caret): Rectangle {
  const format = formatOf(edit);
  const lines = edit.text.slice(0, offset).split('\n');
  // Where a sheet runs from right to left, the text ends at the cell's first edge.
  const beside = edit.sheet.properties.isRightToLeft
    ? edit.text.slice(offset).split('\n')[0]!
    : lines.at(-1)!;
  const height = lineHeightOf(format);
  return {
    x: Math.round(paddingTwips + widthOf(beside, format)),
    y: topOfText(edit) + (lines.length - 1) * height,
    width: 0,
    height,
  };
}

/** What is selected of the text, line by line. */
export function selectedAreasIn(edit: CellEdit): Rectangle[] {
  const [start, end] = selectedIn(edit);
  return [...edit.text.matchAll(/.+/g)].flatMap(({ index, 0: line }) => {
    const from = Math.max(start, index);
    const to = Math.min(end, index + line.length);
    if (from >= to) return [];
    const [first, last] = [caretIn(edit, from), caretIn(edit, to)];
    return [{ ...first, x: Math.min(first.x, last.x), width: Math.abs(last.x - first.x) }];
  });
}

/** The place in the text at a point of the sheet; undefined beside the text that is being written. */
export function offsetInCell(
  session: SheetSession,
  view: SheetView,
  x: number,
  y: number,
): number | undefined {
  const edit = view.edit!;
  if (session.sheetOf(view) !== edit.sheet) return undefined;
  const format = formatOf(edit);
  const lineHeight = lineHeightOf(format);
  const lines = edit.text.split('\n');
  const area = view.areaOf(edit.sheet, rangeOf(edit.place));
  const isWithin =
    x >= area.x &&
    y >= area.y &&
    x < area.x + Math.max(area.width, editedWidth(edit)) &&
    y < area.y + Math.max(area.height, lines.length * lineHeight);
  if (!isWithin) return undefined;
  const index = Math.min(lines.length - 1, Math.floor((y - area.y) / lineHeight));
  const start = lines.slice(0, index).reduce((sum, { length }) => sum + length + 1, 0);
  const letters = [...lines[index]!];
  const widthTo = (count: number): number => widthOf(letters.slice(0, count).join(''), format);
  const fromEdge = x - area.x - paddingTwips;
  const inLine = edit.sheet.properties.isRightToLeft ? widthTo(letters.length) - fromEdge : fromEdge;
  const isBehind = (count: number): boolean => (widthTo(count) + widthTo(count + 1)) / 2 > inLine;
  return start + letters.slice(0, firstIndexWhere(letters.length, isBehind)).join('').length;
}

/** The room that the whole text needs, with some to go on. */
export function editedWidth(edit: CellEdit): number {
  const format = formatOf(edit);
  const widths = edit.text.split('\n').map((line) => widthOf(line, format));
  return Math.max(...widths) + 4 * paddingTwips;
}

/** Begins to write in the cell with the cursor, after what is there or in its place. */
export function beginEdit(session: SheetSession, view: SheetView, text?: string): void {
  if (view.edit || view.permission !== 'edit') return;
  const sheet = session.sheetOf(view);
  const place = view.selectionOn(sheet).cursor;
  const start = text ?? sheet.cellAt(place)?.input ?? '';
  const end = start.length;
  view.edit = {
    ...{ sheet, place, text: start, earlier: [], caret: end, anchor: end },
    isTyped: text !== undefined,
  };
  showEdit(session, view);
}

export function typeInCell(session: SheetSession, view: SheetView, text: string): void {
  if (view.permission !== 'edit') return;
  if (!view.edit) beginEdit(session, view, '');
  const edit = view.edit!;
  const [start, end] = selectedIn(edit);
  replaceText(edit, start, end, text);
  showEdit(session, view);
}

export function replaceText(edit: CellEdit, start: number, end: number, inserted: string): void {
  if (edit.earlier.length === 0 || !/^[\p{L}\p{N}]+$/u.test(inserted)) edit.earlier.push(edit.text);
  edit.text = edit.text.slice(0, start) + inserted + edit.text.slice(end);
  edit.caret = edit.anchor = start + inserted.length;
  edit.pointed = undefined;
}

/** One undoes what one is writing, and not something that was done before. */
export function undoTyping(session: SheetSession, view: SheetView, edit: CellEdit): void {
  const text = edit.earlier.pop();
  // Before the first letter, the cell had its own text.
  if (!text && edit.earlier.length === 0) {
    endEdit(session, view, false);
    return;
  }
  edit.text = text ?? '';
  edit.caret = edit.anchor = edit.text.length;
  edit.pointed = undefined;
  showEdit(session, view);
}

/** Counted in whole characters, as pages do. */
export function deleteInCell(session: SheetSession, view: SheetView, before: number, after: number): void {
  const { edit } = view;
  if (!edit) return;
  let [start, end] = selectedIn(edit);
  if (start === end) {
    start -= [...edit.text.slice(0, start)].slice(start === 0 ? 0 : -before || Infinity).join('').length;
    end += [...edit.text.slice(end)].slice(0, after).join('').length;
  }
  replaceText(edit, start, end, '');
  showEdit(session, view);
}

export function selectedIn({ caret, anchor }: CellEdit): [start: number, end: number] {
  return [Math.min(caret, anchor), Math.max(caret, anchor)];
}

export function moveCaret(
  session: SheetSession,
  { edit }: SheetView,
  to: number,
  isSelecting: boolean,
): void {
  if (!edit) return;
  edit.caret = Math.max(0, Math.min(edit.text.length, to));
  if (!isSelecting) edit.anchor = edit.caret;
  edit.pointed = undefined;
  session.update();
}

/** Enters what was written, or with `false` leaves the cell as it was. */
export function endEdit(session: SheetSession, view: SheetView, isKept = true): void {
  const { edit } = view;
  if (!edit) return;
  showEdit(session, view);
  view.edit = undefined;
  // Who went to another sheet for a reference comes back.
  session.goTo(view, session.document.sheets.indexOf(edit.sheet));
  if (isKept && edit.text !== (edit.sheet.cellAt(edit.place)?.input ?? ''))
    session.edit(view, (editor) => editor.enter(edit.sheet, edit.place, edit.text));
  // The cursor brings the keyboard back from the formula's window.
  view.forget('selection', 'text selection', 'cursor');
  session.update();
}

/** Only its own page sees it. */
export function showEdit(session: SheetSession, view: SheetView): void {
  const { edit } = view;
  if (!edit) return;
  const area = view.areaOf(edit.sheet, rangeOf(edit.place));
  const { width } = view.visibleArea;
  view.showChange(session.document.sheets.indexOf(edit.sheet), {
    ...area,
    width: Math.max(area.width, Math.min(width, editedWidth(edit) * 1.3)),
    height: area.height + (edit.text.split('\n').length + 1) * lineHeightOf(formatOf(edit)),
  });
  session.update();
}
