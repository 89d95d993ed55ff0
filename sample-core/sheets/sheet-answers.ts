import { Key, parseKey } from '../protocol/keys';
import { decodeOrKeep, type Request } from '../protocol/request';
import { type Answer, commonAnswers, type Incoming } from '../shared/answers';
import { answerCommands, tellCommandValues } from '../shared/commands';
import { beginEdit, deleteInCell, endEdit, moveCaret, typeInCell } from './cell-editing';
import { pressMouseInWindow, resizeWindow, selectTextInWindow } from './formula-window-answers';
import { paintWindow } from './formula-window-painter';
import { rangeOf } from './model/places';
import { goOn, moveByKey } from './moving';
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
  ['windowkey', pressKey],
  ['mouse', pressMouse],
  ['windowmouse', pressMouseInWindow],
  ['windowselecttext', selectTextInWindow],
  ['paintwindow', paintWindow],
  ['resizewindow', resizeWindow],
  [
    'textinput',
    ({ request, session, view }) => typeInCell(session, view, decodeOrKeep(request.textOf('text'))),
  ],
  [
    'removetextcontext',
    ({ request, session, view }) =>
      deleteInCell(session, view, request.numberOf('before'), request.numberOf('after')),
  ],
  ['setclientpart', ({ request, session, view }) => follow(session, view, request.numberOf('part'))],
  ['outlinestate', toggleOutline],
]);

/** Messages that we do not know ask for something that this core does not do. */
export function answerSheets(incoming: SheetIncoming): void | Promise<void> {
  return answers.get(incoming.request.name)?.(incoming);
}

/** The page has gone there already. */
function follow(session: SheetSession, view: SheetView, part: number): void {
  if (!session.document.sheets[part]) return;
  endEdit(session, view);
  view.part = part;
  view.forget('cursor', 'selection', 'freeze', 'status');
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
  } else tellCommandValues(incoming as unknown as Incoming);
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

// ---- Keys -----------------------------------------------------------------------------------------------------

function pressKey({ request, session, view }: SheetIncoming): void {
  if (request.textOf('type') !== 'input') return;
  const key = parseKey(request.numberOf('key'));
  const char = request.numberOf('char');
  if (key.code === Key.enter) {
    if (view.edit && (key.withControl || (view.edit.isInWindow && key.withShift)))
      typeInCell(session, view, '\n');
    else leaveCell(session, view, [0, key.withShift ? -1 : 1]);
  } else if (key.code === Key.tab) leaveCell(session, view, [key.withShift ? -1 : 1, 0]);
  else if (key.code === Key.escape) endEdit(session, view, false);
  else if (view.edit) pressKeyInCell(request, session, view);
  else if (key.code === Key.delete) clearSelection(session, view);
  else if (key.code === Key.backspace) beginEdit(session, view, '');
  else if (key.code === Key.f2) beginEdit(session, view);
  else if (!moveByKey(session, view, key) && char > 31 && !key.withControl)
    typeInCell(session, view, String.fromCodePoint(char));
}

function leaveCell(session: SheetSession, view: SheetView, step: [number, number]): void {
  endEdit(session, view);
  goOn(session, view, step);
}

function pressKeyInCell(request: Request, session: SheetSession, view: SheetView): void {
  const { code, withShift } = parseKey(request.numberOf('key'));
  const char = request.numberOf('char');
  const { caret, text, isInWindow } = view.edit!;
  if (code === Key.backspace) deleteInCell(session, view, 1, 0);
  else if (code === Key.delete) deleteInCell(session, view, 0, 1);
  else if (code === Key.left) moveCaret(session, view, caret - 1, withShift);
  else if (code === Key.right) moveCaret(session, view, caret + 1, withShift);
  else if (isInWindow && (code === Key.up || code === Key.down)) {
    const place = view.formulaWindow.offsetBeside(caret, code === Key.up ? -1 : 1);
    moveCaret(session, view, place, withShift);
  } else if (code === Key.home) moveCaret(session, view, 0, withShift);
  else if (code === Key.end) moveCaret(session, view, text.length, withShift);
  else if (char > 31) typeInCell(session, view, String.fromCodePoint(char));
}

export function clearSelection(session: SheetSession, view: SheetView): void {
  const sheet = session.sheetOf(view);
  const { ranges } = view.selectionOn(sheet);
  session.edit(view, (editor) => {
    for (const range of ranges)
      for (const [place, { format }] of [...sheet.cellsIn(range)])
        editor.setCell(sheet, place, { input: '', format });
  });
}

// ---- Mouse ----------------------------------------------------------------------------------------------------

function pressMouse({ request, session, view }: SheetIncoming): void {
  const sheet = session.sheetOf(view);
  const place = view.placeAt(sheet, request.numberOf('x'), request.numberOf('y'));
  const { withControl, withShift } = parseKey(request.numberOf('modifier'));
  const type = request.textOf('type');
  const { cursor } = view.selectionOn(sheet);
  if (type === 'move') {
    if (request.numberOf('buttons') === 1 && !view.edit) session.select(view, rangeOf(cursor, place), cursor);
  } else if (type === 'buttondown') {
    if (request.numberOf('count') === 2) beginEdit(session, view);
    else {
      endEdit(session, view);
      if (withShift) session.select(view, rangeOf(cursor, place), cursor);
      else session.select(view, rangeOf(place), place, withControl);
    }
  }
}

function toggleOutline({ request, session, view }: SheetIncoming): void {
  const sheet = session.sheetOf(view);
  const axis = request.textOf('type') === 'row' ? 'rows' : 'columns';
  const { groups } = sheet.properties[axis];
  const level = request.numberOf('level');
  const index = request.numberOf('index');
  const isCollapsed = request.textOf('state') === 'hidden';
  session.edit(view, (editor) => {
    const changed = groups.map((level_, at) =>
      level_.map((group, i) => {
        // A level's button shows the levels above it and hides it with all below.
        const isMeant = index < 0 ? true : at === level && i === index;
        return isMeant ? { ...group, isCollapsed: index < 0 ? at >= level : isCollapsed } : group;
      }),
    );
    for (const group of changed.flat())
      editor.setElements(sheet, axis, 'hidden', group.start, group.end, false);
    for (const group of changed.flat())
      if (group.isCollapsed) editor.setElements(sheet, axis, 'hidden', group.start, group.end, true);
    editor.setGroups(sheet, axis, changed);
  });
}
