/*
 * Carries out the commands on whole sheets: adding, removing, renaming, showing, hiding, moving
 * and copying. Each command first finds its sheet and checks the request, then changes the
 * document in one session.edit; a request that does not fit ends without an edit. After an insert,
 * a copy or a show, the view goes to that sheet, whose index is looked up after the edit.
 * Positions from commands are turned into indexes from 0 and clamped to the list.
 */
import type { OfficeCommand } from '../../protocol/office-command';
import { changeReferences } from '../model/formulas/references';
import { Sheet } from '../model/sheet';
import type { Editor, SheetDocument } from '../model/sheet-document';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import type { CommandEntry } from './sheet-command';

/** What one can do with whole sheets. Pages count them from 1, but for the one that they hide. */
export const sheetListCommands: CommandEntry[] = [
  ['.vyn:Insert', { run: insertSheet }],
  ['.vyn:Remove', { run: removeSheet, state: ifDispensable }],
  ['.vyn:Name', { run: renameSheet }],
  ['.vyn:Show', { run: (session, view, command) => show(session, view, command.textOf('aTableName')) }],
  ['.vyn:Hide', { run: hideSheet, state: ifDispensable }],
  ['.vyn:Move', { run: moveOrCopySheet }],
];

function ifDispensable(session: SheetSession, view: SheetView): string {
  // The button goes by the sheet in view, while the command itself checks the sheet it is given.
  return isDispensable(session.document, session.sheetOf(view)) ? 'enabled' : 'disabled';
}

function insertSheet(session: SheetSession, view: SheetView, command: OfficeCommand): void {
  const { document } = session;
  const asked = command.textOf('Name');
  // A name that is taken or not allowed is replaced by a numbered one instead of failing the
  // insert.
  const name = isFreeName(document, asked) ? asked : freeName(document);
  // Index 1 means the front. The bound is the length, not the last index, so that a sheet can also
  // be added behind the others.
  const at = clamp(command.numberOf('Index') - 1, document.sheets.length);
  const sheet = Sheet.named(name);
  session.edit(view, (editor) => editor.insertSheet(sheet, at));
  session.goTo(view, document.sheets.indexOf(sheet));
}

function removeSheet(session: SheetSession, view: SheetView, command: OfficeCommand): void {
  const sheet = sheetAt(session, view, command);
  if (sheet && isDispensable(session.document, sheet))
    session.edit(view, (editor) => editor.removeSheet(sheet));
}

function renameSheet(session: SheetSession, view: SheetView, command: OfficeCommand): void {
  const sheet = sheetAt(session, view, command);
  const name = command.textOf('Name').trim();
  // A name that does not fit is dropped silently and the sheet keeps its old one.
  if (!sheet || !isFreeName(session.document, name, sheet)) return;
  session.edit(view, (editor) => {
    // This must run while the sheet still has its old name, which is what the references are
    // compared with.
    renameInFormulas(session.document, editor, sheet.name, name);
    editor.set(sheet, { name });
  });
}

/** Formulas go on meaning the same sheet. */
function renameInFormulas(document: SheetDocument, editor: Editor, before: string, name: string): void {
  // Sheet names in references match whatever their case; a reference without one is left
  // untouched.
  const isMeant = (other = ''): boolean => other.toLowerCase() === before.toLowerCase();
  // The inner loop walks over an array copy of the cells, as setCell writes to the same sheet
  // meanwhile.
  for (const sheet of document.sheets)
    for (const [place, cell] of [...sheet.cellsIn(sheet.usedRange)]) {
      const input = changeReferences(cell.input, (reference) =>
        isMeant(reference.sheetName) ? { ...reference, sheetName: name } : reference,
      );
      if (input !== cell.input) editor.setCell(sheet, place, { ...cell, input });
    }
}

function show(session: SheetSession, view: SheetView, name: string): void {
  const sheet = session.document.sheetNamed(name);
  // Stops for an unknown name and for a sheet already in sight, so the view does not move then.
  if (!sheet?.properties.isHidden) return;
  session.edit(view, (editor) => editor.set(sheet, { isHidden: false }));
  session.goTo(view, session.document.sheets.indexOf(sheet));
}

function hideSheet(session: SheetSession, view: SheetView, command: OfficeCommand): void {
  // This number counts from 0 and is used as it is, unlike Index. Without it, the sheet in view is
  // meant.
  const sheet = command.has('nTabNumber')
    ? session.document.sheets[command.numberOf('nTabNumber')]
    : session.sheetOf(view);
  if (sheet && isDispensable(session.document, sheet))
    session.edit(view, (editor) => editor.set(sheet, { isHidden: true }));
}

/** Puts the sheet that one looks at before another one, or a copy of it. */
function moveOrCopySheet(session: SheetSession, view: SheetView, command: OfficeCommand): void {
  if (!command.has('Index')) return;
  const isCopy = command.textOf('Copy') === 'true';
  moveSheet(session, view, { index: command.numberOf('Index'), isCopy });
}

/** `index` counts from 1 and is that of the sheet behind it; 0 is the end. */
export function moveSheet(
  session: SheetSession,
  view: SheetView,
  { index, isCopy, name }: { index: number; isCopy: boolean; name?: string },
): void {
  const { document } = session;
  const { sheets } = document;
  const sheet = session.sheetOf(view);
  const to = index === 0 ? sheets.length : clamp(index - 1, sheets.length);
  if (isCopy) {
    // A wish for a name that cannot be used falls back to a number: a copy of Costs becomes
    // Costs_2, or Costs_3 if that is taken.
    const copyName = name && isFreeName(document, name) ? name : freeName(document, `${sheet.name}_`);
    const copy = new Sheet({ ...sheet.properties, name: copyName });
    // The copy gets its own entries but shares the cell objects with the original, so a cell must
    // be changed by putting in a new object, as renameInFormulas does.
    for (const [key, cell] of sheet.cells) copy.cells.set(key, cell);
    session.edit(view, (editor) => editor.insertSheet(copy, to));
    session.goTo(view, sheets.indexOf(copy));
    return;
  }
  // It leaves a gap behind.
  const from = sheets.indexOf(sheet);
  // Moving the sheet at 0 before the one at 2 means place 1, since the others close up once it is
  // taken out. Moving it before itself or its next neighbour changes nothing, and no edit is made.
  const place = to > from ? to - 1 : to;
  if (place !== from) session.edit(view, (editor) => editor.moveSheet(sheet, place));
}

function sheetAt(session: SheetSession, view: SheetView, command: OfficeCommand): Sheet | undefined {
  // An Index beyond the list gives undefined, on which the callers do nothing.
  return command.has('Index')
    ? session.document.sheets[command.numberOf('Index') - 1]
    : session.sheetOf(view);
}

/** One sheet always stays in sight. */
function isDispensable({ sheets }: SheetDocument, sheet: Sheet): boolean {
  // Hidden sheets do not count as company, so the last visible one can be neither removed nor
  // hidden.
  return sheets.some((other) => other !== sheet && !other.properties.isHidden);
}

/** References in formulas could not hold some signs. */
function isFreeName(document: SheetDocument, name: string, own?: Sheet): boolean {
  const other = document.sheetNamed(name);
  // Brackets, * ? : and slashes are refused anywhere, an apostrophe only at either end. The
  // sheet's own name passes, which lets its case be changed.
  return name !== '' && !/[[\]*?:/\\]|^'|'$/.test(name) && (!other || other === own);
}

function freeName(document: SheetDocument, start = 'Sheet'): string {
  // New sheets start counting behind the present number of sheets, copies at 2; taken numbers are
  // skipped.
  let number = start === 'Sheet' ? document.sheets.length + 1 : 2;
  while (document.sheetNamed(`${start}${number}`)) number += 1;
  return `${start}${number}`;
}

function clamp(index: number, last: number): number {
  return Math.min(Math.max(index, 0), last);
}
