/*
 * Shows users the help and the choices that belong to the cell under the cursor. Both come from
 * the first validity whose range holds the cell. `tellListButton` keeps the page's button in step
 * with the cursor through `cellWithList` on the view, and `openList` puts the choices in a dialog
 * on phones and in a window elsewhere.
 */
import { endEdit } from './cell-editing';
import { ListDialog } from './list-dialog';
import { ListWindow } from './list-window';
import { isWithin, type Place } from './model/places';
import type { Sheet, Validity } from './model/sheet';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

function validityAt(sheet: Sheet, place: Place): Validity | undefined {
  return sheet.properties.validities.find(({ range }) => isWithin(place, range));
}

/** The page takes the help away with each move of the cursor, so it follows right behind it. */
export function inputHelpAt(sheet: Sheet, place: Place): string[] {
  const { title = '', help = '' } = validityAt(sheet, place) ?? {};
  return title || help ? [`validityinputhelp: ${JSON.stringify({ title, content: help })}`] : [];
}

/** The button beside a cell that has a list. */
export function tellListButton(session: SheetSession, view: SheetView): void {
  const sheet = session.sheetOf(view);
  const { cursor } = view.selectionOn(sheet);
  const hasList = view.permission === 'edit' && validityAt(sheet, cursor)?.list !== undefined;
  const cell = hasList ? `${cursor.column}, ${cursor.row}` : '';
  const before = view.cellWithList;
  // Going from column 1, row 2 to row 4 of that column, with lists in both, gives `1, 2, 0` and
  // then `1, 4, 1`. On the same cell nothing is taken away.
  const messages = before && before !== cell ? [`validitylistbutton: ${before}, 0`] : [];
  if (cell) messages.push(`validitylistbutton: ${cell}, 1`);
  view.tell('list button', messages, cell);
  view.cellWithList = cell;
}

export function openList(session: SheetSession, view: SheetView): void {
  endEdit(session, view);
  const sheet = session.sheetOf(view);
  const { cursor } = view.selectionOn(sheet);
  const { list, title = '' } = validityAt(sheet, cursor) ?? {};
  // An open list closes even where the cell has no choices to show.
  view.list?.close(view);
  if (!list?.length) return;
  if (view.isPhone) {
    new ListDialog(session, view, title, list).open();
    return;
  }
  const width = view.layoutOf(sheet).columns.sizeOf(cursor.column);
  view.list = new ListWindow(list, sheet, cursor, width, session.document.textAt(sheet, cursor));
  view.list.open(view);
}
