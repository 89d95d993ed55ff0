/*
 * Turns commands and header clicks into selections: a given range, everything, or whole columns
 * and rows. Each path builds a range with inclusive ends that count from 0 and hands it to
 * session.select, mostly together with a cursor so that the view need not jump. Going to a cell or
 * picking a header first ends an open cell edit, while selecting all stays inside it.
 */
import { parseKey } from '../../protocol/keys';
import type { OfficeCommand } from '../../protocol/office-command';
import { endEdit, moveCaret } from '../cell-editing';
import { type Place, type Range, readRange } from '../model/places';
import { type AxisName, nameAlong } from '../model/moved-index';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import type { CommandEntry, SheetCommand } from './sheet-command';

export const selectCommands: CommandEntry[] = [
  ['.vyn:GoToCell', { run: goToCell, isForReaders: true }],
  ['.vyn:SelectAll', { run: selectAll, isForReaders: true }],
  ['.vyn:SelectColumn', { run: selectElement('columns', ['Col', 'Column']), isForReaders: true }],
  ['.vyn:SelectRow', { run: selectElement('rows', ['Row']), isForReaders: true }],
];

function goToCell(session: SheetSession, view: SheetView, command: OfficeCommand): void {
  // Read before the edit ends, so a target that cannot be read leaves the open edit alone.
  const range = readRange(command.textOf('ToPoint'));
  if (!range) return;
  endEdit(session, view);
  view.line = undefined;
  session.select(view, range);
}

/** The text of the cell while one writes in it. */
function selectAll(session: SheetSession, view: SheetView): void {
  if (view.edit) {
    moveCaret(session, view, 0, false);
    moveCaret(session, view, view.edit.text.length, true);
    return;
  }
  const { cursor } = view.selectionOn(session.sheetOf(view));
  session.select(view, { start: { column: 0, row: 0 }, end: lastPlace(session, view) }, cursor);
}

/** With Shift, all from the cursor to there; with Ctrl, one more. */
function selectElement(axis: AxisName, parameters: string[]): SheetCommand['run'] {
  const name = nameAlong[axis];
  return (session, view, command) => {
    endEdit(session, view);
    const sheet = session.sheetOf(view);
    // The index may come under several names; the first one that the command has counts.
    const index = command.numberOf(parameters.find((parameter) => command.has(parameter)) ?? '');
    // Written as a negation so that NaN is turned away as well, since comparisons with it are
    // false.
    if (!(index >= 0 && index < sheet.properties[axis].count)) return;
    const { withShift, withControl } = parseKey(command.numberOf('Modifier'));
    const { cursor } = view.selectionOn(sheet);
    // Shift stretches from the cursor in either direction: with the cursor in column 4, a click on
    // column 1 selects 1 to 4, hence the min and max below.
    const from = withShift ? cursor[name] : index;
    const range = {
      start: { column: 0, row: 0, [name]: Math.min(from, index) },
      end: { ...lastPlace(session, view), [name]: Math.max(from, index) },
    };
    // A cursor in the first row would scroll the view away from where one has clicked.
    const { visibleArea: area, split } = view;
    // The first cell in sight behind the split; the new cursor takes its place along the other
    // axis.
    const first = view.placeAt(sheet, area.x + split.x, area.y + split.y);
    const next = withShift ? cursor : { ...first, [name]: index };
    // Shift wins when both keys are held: the range is then not added to the others.
    session.select(view, range, next, withControl && !withShift);
  };
}

/** Stretches what is selected to whole columns or rows. */
export function selectWhole(session: SheetSession, view: SheetView, axis: AxisName): void {
  const { cursor, ranges } = view.selectionOn(session.sheetOf(view));
  // Of several selected ranges, the last one is what gets stretched.
  const { start, end } = ranges.at(-1)!;
  const name = nameAlong[axis];
  const range: Range = {
    start: { column: 0, row: 0, [name]: start[name] },
    end: { ...lastPlace(session, view), [name]: end[name] },
  };
  session.select(view, range, cursor);
}

function lastPlace(session: SheetSession, view: SheetView): Place {
  const { columns, rows } = session.sheetOf(view).properties;
  // Places count from 0, so the last one is the count less one.
  return { column: columns.count - 1, row: rows.count - 1 };
}
