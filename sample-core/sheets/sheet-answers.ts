/*
 * Maps the messages of a page to what they do in a sheet, by the name that each begins with. Most
 * handlers live in other modules; those here delete text, reduce the selection to its cursor and
 * follow the page to another sheet. What a message means often depends on whether the view has an
 * edit open. The geometry of a sheet is described here as well.
 */
import { decodeOrKeep } from '../protocol/request';
import { answerWith, type Incoming } from '../shared/answers';
import { beginEdit, deleteInCell, endEdit, typeInCell } from './cell-editing';
import { pressKey } from './cell-keys';
import { pressMouse } from './cell-mouse';
import { clearSelection } from './commands/clear-commands';
import { toggleOutline } from './commands/outline-commands';
import { resizeWindow, selectTextInWindow } from './formula-line/formula-window-answers';
import { completeFunction } from './formula-line/function-list';
import { canPoint } from './formula-line/pointing';
import { forgetWindow } from './list-window';
import { rangeOf } from './model/places';
import type { Sheet } from './model/sheet';
import { paintWindow, pressKeyInWindow, pressMouseInWindow } from './painted-windows';
import { deletePicture, tellPreview } from './pictures';
import { dragSelection } from './range-handles';
import { answerSheetCommand } from './sheet-commands';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

export type SheetIncoming = Incoming<SheetSession, SheetView>;

export const answerSheets = answerWith<SheetIncoming>([
  ['vyn', answerSheetCommand],
  ['key', pressKey],
  ['windowkey', pressKeyInWindow],
  ['mouse', pressMouse],
  ['selecttext', dragSelection],
  ['resetselection', selectCursorOnly],
  ['rendershapeselection', tellPreview],
  ['windowmouse', pressMouseInWindow],
  ['windowselecttext', selectTextInWindow],
  ['paintwindow', paintWindow],
  ['resizewindow', resizeWindow],
  ['windowcommand', forgetWindow],
  [
    'textinput',
    ({ request, session, view }) => typeInCell(session, view, decodeOrKeep(request.textOf('text'))),
  ],
  ['removetextcontext', deleteText],
  [
    'completefunction',
    ({ request, session, view }) => completeFunction(session, view, request.textOf('name')),
  ],
  ['setclientpart', ({ request, session, view }) => follow(session, view, request.numberOf('part'))],
  ['outlinestate', toggleOutline],
]);

/** Pages send this for Backspace and Delete, which mean the whole cell while nobody writes in it. */
function deleteText({ request, session, view }: SheetIncoming): void {
  const [before, after] = [request.numberOf('before'), request.numberOf('after')];
  // The order decides what is meant: text in an open edit, then a selected picture, then the
  // cells. Without an edit, Delete clears the whole selection, while Backspace opens the cursor's
  // cell with empty text.
  if (view.edit) deleteInCell(session, view, before, after);
  else if (deletePicture(session, view)) return;
  else if (after > 0) clearSelection(session, view);
  else if (before > 0) beginEdit(session, view, '');
}

/**
 * Does nothing during an edit, so the selection stays as it is while somebody writes.
 */
function selectCursorOnly({ session, view }: SheetIncoming): void {
  if (!view.edit) session.select(view, rangeOf(view.selectionOn(session.sheetOf(view)).cursor));
}

/** The page has gone there already. */
function follow(session: SheetSession, view: SheetView, part: number): void {
  // A number without a sheet is dropped before the edit or the view is touched.
  if (!session.document.sheets[part]) return;
  // A formula can take cells from other sheets. The caret waits above the sheet meanwhile.
  if (view.edit && canPoint(view)) view.edit.isInWindow = true;
  else endEdit(session, view);
  view.part = part;
  // Pictures are looked up by id on the sheet in view, so the selection of the old sheet has no
  // meaning on the new one.
  view.selectedPicture = undefined;
  view.forget('cursor', 'address', 'formula', 'selection', 'freeze', 'status', 'formula window caret');
  view.send(`setpart: part=${part}`);
  session.update();
}

/** Which columns and rows there are, as far as the command asks for it. */
export function describeGeometry({ properties }: Sheet, command: string): object {
  // Collects each name that is followed by =1. A command without any such name asks for
  // everything.
  const asked = new Set(Array.from(command.matchAll(/(\w+)=1/g), ([, name]) => name));
  const isAsked = (name: string): boolean => asked.size === 0 || asked.has(name);
  const { columns, rows } = properties;
  // The same names choose the fields within an axis, so "columns=1" needs the wanted fields named
  // beside it, and a field named without its axis brings nothing.
  const pick = (axis: typeof columns): object =>
    Object.fromEntries(Object.entries(axis.encoded).filter(([name]) => isAsked(name)));
  // The highest indexes, counted from 0 and written as text: 1048576 rows give "1048575". An axis
  // that wasn't asked for is left out altogether.
  return {
    commandName: '.vyn:SheetGeometryData',
    maxtiledcolumn: String(columns.count - 1),
    maxtiledrow: String(rows.count - 1),
    ...(isAsked('columns') && { columns: pick(columns) }),
    ...(isAsked('rows') && { rows: pick(rows) }),
  };
}
