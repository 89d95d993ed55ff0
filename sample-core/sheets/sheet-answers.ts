import { decodeOrKeep } from '../protocol/request';
import { type Answer, commonAnswers, type Incoming } from '../shared/answers';
import { answerCommands, tellCommandValues } from '../shared/commands';
import { passToDialog } from '../shared/dialogs/dialog';
import { pasteContent } from './cell-clipboard';
import { beginEdit, deleteInCell, endEdit, typeInCell } from './cell-editing';
import { pressKey } from './cell-keys';
import { pressMouse } from './cell-mouse';
import { clearSelection } from './commands/clear-commands';
import { toggleOutline } from './commands/outline-commands';
import { showSidebar } from './dialogs/sheet-sidebar';
import { tellAllComments, tellCommentPlaces } from './comments';
import { resizeWindow, selectTextInWindow } from './formula-window-answers';
import { completeFunction } from './function-list';
import { forgetWindow } from './list-window';
import { paintWindow, pressKeyInWindow, pressMouseInWindow } from './painted-windows';
import { deletePicture, tellPreview } from './pictures';
import { canPoint } from './pointing';
import { dragSelection } from './range-handles';
import { rangeOf } from './model/places';
import { sheetCommands } from './sheet-commands';
import { cursorOf } from './sheet-news';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

export type SheetIncoming = Incoming<SheetSession, SheetView>;

const answers = new Map<string, Answer<SheetIncoming>>([
  ...commonAnswers,
  ['vyn', answerCommands(sheetCommands)],
  ['commandvalues', tellValues],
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
  ['dialogevent', passDialogEvent],
  [
    'paste',
    ({ request, attachment, session, view }) =>
      pasteContent(session, view, request.textOf('mimetype'), attachment),
  ],
  ['setclientpart', ({ request, session, view }) => follow(session, view, request.numberOf('part'))],
  ['outlinestate', toggleOutline],
]);

/** Messages that we do not know ask for something that this core does not do. */
export function answerSheets(incoming: SheetIncoming): void | Promise<void> {
  return answers.get(incoming.request.name)?.(incoming);
}

/** Pages send this for Backspace and Delete, which mean the whole cell while nobody writes in it. */
function deleteText({ request, session, view }: SheetIncoming): void {
  const [before, after] = [request.numberOf('before'), request.numberOf('after')];
  if (view.edit) deleteInCell(session, view, before, after);
  else if (deletePicture(session, view)) return;
  else if (after > 0) clearSelection(session, view);
  else if (before > 0) beginEdit(session, view, '');
}

function selectCursorOnly({ session, view }: SheetIncoming): void {
  if (!view.edit) session.select(view, rangeOf(view.selectionOn(session.sheetOf(view)).cursor));
}

function passDialogEvent({ request, session, view }: SheetIncoming): void {
  // Phones ask so for the sidebar, which they show in a panel.
  if (request.rest.startsWith('-1 ')) showSidebar(session, view);
  else passToDialog(view, request);
}

/** The page has gone there already. */
function follow(session: SheetSession, view: SheetView, part: number): void {
  if (!session.document.sheets[part]) return;
  // A formula can take cells from other sheets. The caret waits above the sheet meanwhile.
  if (view.edit && canPoint(view)) view.edit.isInWindow = true;
  else endEdit(session, view);
  view.part = part;
  view.selectedPicture = undefined;
  view.forget('cursor', 'selection', 'freeze', 'status', 'formula window caret');
  view.send(`setpart: part=${part}`);
  session.update();
}

function tellValues(incoming: SheetIncoming): void {
  const { request, session, view } = incoming;
  const command = request.textOf('command');
  if (command.startsWith('.vyn:SheetGeometryData')) tellGeometry(session, view, command);
  else if (command.startsWith('.vyn:CellCursor')) {
    const answer = { commandName: '.vyn:CellCursor', commandValues: cursorOf(session, view) };
    view.send(`commandvalues: ${JSON.stringify(answer)}`);
  } else if (command === '.vyn:ViewAnnotations') tellAllComments(session, view);
  else if (command === '.vyn:ViewAnnotationsPosition') tellCommentPlaces(session, view);
  else tellCommandValues(incoming as unknown as Incoming);
}

function tellGeometry(session: SheetSession, view: SheetView, command: string): void {
  const asked = new Set(Array.from(command.matchAll(/(\w+)=1/g), ([, name]) => name));
  const { columns, rows } = session.sheetOf(view).properties;
  const pick = (axis: typeof columns): object =>
    Object.fromEntries(Object.entries(axis.encoded).filter(([name]) => asked.size === 0 || asked.has(name)));
  const answer = {
    commandName: '.vyn:SheetGeometryData',
    maxtiledcolumn: String(columns.count - 1),
    maxtiledrow: String(rows.count - 1),
    ...((asked.size === 0 || asked.has('columns')) && { columns: pick(columns) }),
    ...((asked.size === 0 || asked.has('rows')) && { rows: pick(rows) }),
  };
  view.send(`commandvalues: ${JSON.stringify(answer)}`);
}
