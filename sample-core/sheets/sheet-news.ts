import { tellComments } from '../shared/comments';
import { enabledIf, tellStates, tellUsers } from '../shared/news';
import { writeRectangle } from '../shared/rectangle';
import { fillCornerOf } from './auto-fill';
import { caretIn, selectedAreasIn } from './cell-editing';
import { describeSelection } from './commands/status-functions';
import { referencesIn } from './formula-line/formula-references';
import { tellFormulaWindow } from './formula-line/formula-window-news';
import { cellCountOf, nameOf, rangeOf } from './model/places';
import type { Sheet } from './model/sheet';
import { withPictureEnds } from './model/sheet-pictures';
import { tellPicture } from './pictures';
import { printedArea } from './printed-area';
import { statesOf } from './sheet-commands';
import type { SheetSession } from './sheet-session';
import type { CellEdit, SheetView } from './sheet-view';
import { inputHelpAt, tellListButton } from './validity';

/** One can always scroll so far beyond what is in use. */
const spareColumns = 20;
const spareRows = 100;

/** Tells all pages what they do not know yet. */
export function tellSheetNews(session: SheetSession): void {
  const views = session.presentViews;
  for (const view of views) {
    tellUsers(session, view);
    session.tellStatus(view);
    tellFrozen(session, view);
    tellCursor(session, view);
    // While there is a caret, pages take what is selected for text.
    tellCaret(view);
    tellSelection(session, view);
    tellPicture(session, view);
    view.tell('context', `context: tabulo ${view.edit ? 'EditCell' : 'Cell'}`);
    tellReferences(session, view);
    tellComments(session, view);
    for (const other of views) if (other !== view) tellCursorOf(session, other, view);
    // Pages need these two together, before the cursor, and have got them.
    const { FreezePanesColumn: _column, FreezePanesRow: _row, ...states } = statesOf(session, view);
    tellStates(session, view, {
      Copy: 'enabled',
      InsertGraphic: enabledIf(view.permission === 'edit'),
      ...states,
      RowColSelCount: selectionCounts(session, view),
      StateTableCell: describeSelection(session, view),
      StatusSelectionMode: 0,
      StatusDocPos: `Sheet ${view.part + 1} of ${session.document.sheets.length}`,
    });
    for (const dialog of view.dialogs.values()) dialog.onNews();
  }
}

/** The fields of "status:", and below them the name of each sheet. The size is in tile twips. */
export function statusOf({ document }: SheetSession, view: SheetView): string {
  const { sheets } = document;
  const sheet = sheets[view.part]!;
  const { columns, rows } = sheet.properties;
  const used = withPictureEnds(sheet, sheet.usedRange.end);
  const { cursor } = view.selectionOn(sheet);
  const end = {
    column: Math.min(columns.count - 1, roomFor(Math.max(used.column, cursor.column), spareColumns)),
    row: Math.min(rows.count - 1, roomFor(Math.max(used.row, cursor.row), spareRows)),
  };
  const { width, height } = view.areaOf(sheet, { start: { column: 0, row: 0 }, end });
  const listed = (name: string, isListed: (sheet: Sheet) => boolean): string => {
    const parts = sheets.flatMap((each, part) => (isListed(each) ? [part] : []));
    return parts.length > 0 ? ` ${name}=${parts.join(',')}` : '';
  };
  return [
    `type=spreadsheet parts=${sheets.length} current=${view.part} width=${width} height=${height}` +
      ` viewid=${view.id}${listed('hiddenparts', ({ properties }) => properties.isHidden)}` +
      listed('rtlparts', ({ properties }) => properties.isRightToLeft),
    ...sheets.map(({ name }) => name),
  ].join('\n');
}

/** In large steps, or each step of the cursor would make the sheet larger. */
function roomFor(last: number, spare: number): number {
  return (Math.floor(last / spare) + 2) * spare;
}

/** Both, also when nothing is frozen: pages wait for that. */
function tellFrozen(session: SheetSession, view: SheetView): void {
  const { column, row } = session.sheetOf(view).properties.frozen;
  view.tell('freeze', [
    `statechanged: .vyn:FreezePanesColumn=${column}`,
    `statechanged: .vyn:FreezePanesRow=${row}`,
  ]);
}

/** The answer to ".vyn:CellCursor" is the same text. */
export function cursorOf(session: SheetSession, view: SheetView): string {
  const sheet = session.sheetOf(view);
  const { cursor } = view.selectionOn(sheet);
  return `${writeRectangle(printedArea(sheet, rangeOf(cursor)))}, ${cursor.column}, ${cursor.row}`;
}

function tellCursor(session: SheetSession, view: SheetView): void {
  const sheet = session.sheetOf(view);
  const { cursor, ranges } = view.selectionOn(sheet);
  const input = view.edit?.text ?? sheet.cellAt(cursor)?.input ?? '';
  view.tell('formula', `cellformula: ${input}`, `${input}:`);
  const { pointed } = view.edit ?? {};
  const selected = cellCountOf(ranges.at(-1)!) > 1 ? ranges.at(-1)! : rangeOf(cursor);
  // Who points at cells of another sheet sees where these are.
  const shown = pointed && view.edit!.sheet !== sheet ? rangeOf(pointed.from, pointed.to) : selected;
  const address = [shown.start, shown.end].slice(0, cellCountOf(shown)).map(nameOf).join(':');
  view.tell('address', `celladdress: ${address}`);
  // It would take the keyboard away from the formula's window.
  if (!view.edit?.isInWindow || view.edit.sheet !== sheet)
    view.tell('cursor', [`cellcursor: ${cursorOf(session, view)}`, ...inputHelpAt(sheet, cursor)]);
  tellListButton(session, view);
  tellFormulaWindow(view, input);
}

function tellSelection(session: SheetSession, view: SheetView): void {
  if (view.edit) return;
  const sheet = session.sheetOf(view);
  const { ranges } = view.selectionOn(sheet);
  const last = ranges.at(-1)!;
  const isOneCell = ranges.length === 1 && cellCountOf(last) === 1;
  const areas = isOneCell ? [] : ranges.map((range) => writeRectangle(printedArea(sheet, range)));
  view.tell(
    'selection',
    [`cellselectionarea: ${areas.at(-1) ?? 'EMPTY'}`, `textselection: ${areas.join('; ') || 'EMPTY'}`],
    // Also worth telling: the page shows the selection of the sheet before.
    areas.join('; ') || 'none',
  );
  view.tell('auto-fill', `cellautofillarea: ${writeRectangle(fillCornerOf(view, sheet))}`);
}

function tellCaret(view: SheetView): void {
  const { edit } = view;
  const isInCell = edit !== undefined && !edit.isInWindow;
  view.tellState('InsertMode', edit ? 'true' : '');
  view.tell('caret visible', `cursorvisible: ${isInCell}`);
  if (!isInCell) return;
  const record = caretOf(view, edit);
  view.tell('caret', `invalidatecursor: ${JSON.stringify(record)}`);
  const selected = selectedAreasIn(edit).map(writeRectangle).join('; ');
  const place = selected ? `${selected}::${record.refpoint}` : 'EMPTY';
  view.tell('text selection', `textselection: ${place}`, selected);
}

/** By its distance from the corner of its cell. */
function caretOf(view: SheetView, edit: CellEdit) {
  const { x, y } = printedArea(edit.sheet, rangeOf(edit.place));
  const caret = writeRectangle(caretIn(edit));
  return { viewId: String(view.id), rectangle: caret, relrect: caret, refpoint: `${x}, ${y}` };
}

/** The cells that the formula takes its values from, while one writes it. */
function tellReferences({ document }: SheetSession, view: SheetView): void {
  const { edit } = view;
  const marks = referencesIn(edit?.text ?? '').flatMap(({ reference, color }) => {
    const { sheetName, start, end } = reference;
    const sheet = sheetName === undefined ? edit!.sheet : document.sheetNamed(sheetName);
    if (!sheet) return [];
    const rectangle = writeRectangle(printedArea(sheet, rangeOf(start, end)));
    return [{ rectangle, color, part: String(document.sheets.indexOf(sheet)) }];
  });
  const message = `referencemarks: ${JSON.stringify({ marks })}`;
  // Pages keep the list when they clear the marks, and would draw them again on the next sheet.
  if (marks.length > 0) view.tell('references', message);
  else view.tell('references', [message, 'referenceclear:'], '');
}

/** The cell that somebody else is in, and the caret while they write there. Pages that follow them go there. */
function tellCursorOf(session: SheetSession, other: SheetView, reader: SheetView): void {
  const { edit } = other;
  const sheet = session.sheetOf(other);
  const { cursor } = other.selectionOn(sheet);
  const viewId = String(other.id);
  const rectangle = writeRectangle(printedArea(sheet, rangeOf(cursor)));
  const messages = [`cellviewcursor: ${JSON.stringify({ viewId, rectangle, part: String(other.part) })}`];
  const isInCell = edit !== undefined && !edit.isInWindow;
  if (isInCell) {
    const part = String(session.document.sheets.indexOf(edit.sheet));
    messages.push(`invalidateviewcursor: ${JSON.stringify({ ...caretOf(other, edit), part })}`);
  }
  messages.push(`viewcursorvisible: ${JSON.stringify({ viewId, visible: String(isInCell) })}`);
  reader.tell(`caret ${viewId}`, messages);
}

function selectionCounts(session: SheetSession, view: SheetView): string {
  const range = view.selectionOn(session.sheetOf(view)).ranges.at(-1)!;
  if (cellCountOf(range) === 1) return '';
  const count = (first: number, last: number, one: string): string => {
    const number = last - first + 1;
    return `${number.toLocaleString('en-US')} ${one}${number === 1 ? '' : 's'}`;
  };
  const rows = count(range.start.row, range.end.row, 'row');
  return `Selected: ${rows}, ${count(range.start.column, range.end.column, 'column')}`;
}
