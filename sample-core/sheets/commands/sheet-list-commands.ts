/*
 * Carries out the commands on whole sheets that pages send. It translates what a command holds,
 * such as positions that count from 1 or a missing Index, into a sheet and an index from 0, and
 * leaves naming, moving and copying to the helpers it imports. Where a command lacks a place to
 * move to, a dialog takes over. Removing and hiding share one check that keeps a sheet visible,
 * and the same check sets the state of their buttons.
 */
import type { OfficeCommand } from '../../protocol/office-command';
import { translate } from '../../shared/dialogs/translation';
import { Sheet } from '../model/sheet';
import type { SheetDocument } from '../model/sheet-document';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { MoveSheetDialog } from './move-sheet-dialog';
import { copySheet, freeName, isFreeName, moveSheet } from './place-sheet';
import { renameSheet } from './rename-sheet';
import type { CommandEntry } from './sheet-command';

/** What one can do with whole sheets. Pages count them from 1, but for the one that they hide. */
export const sheetListCommands: CommandEntry[] = [
  ['.vyn:Insert', { run: insertSheet }],
  ['.vyn:Remove', { run: removeSheet, state: ifDispensable }],
  ['.vyn:Name', { run: askedToRename }],
  ['.vyn:Show', { run: (session, view, command) => show(session, view, command.textOf('aTableName')) }],
  ['.vyn:Hide', { run: hideSheet, state: ifDispensable }],
  ['.vyn:Move', { run: moveOrCopySheet }],
];

function ifDispensable(session: SheetSession, view: SheetView): string {
  return isDispensable(session.document, session.sheetOf(view)) ? 'enabled' : 'disabled';
}

function insertSheet(session: SheetSession, view: SheetView, command: OfficeCommand): void {
  const { document } = session;
  const asked = command.textOf('Name');
  const word = translate(view.language, 'Sheet');
  // Without a usable name, the word for a sheet in the viewer's language gets a number, starting
  // at 3 when there are two sheets.
  const name = isFreeName(document, asked) ? asked : freeName(document, word, document.sheets.length + 1);
  // Place 1 becomes index 0; clamping to the length lets a new sheet come last, even if the number
  // given is too large.
  const at = clamp(command.numberOf('Index') - 1, document.sheets.length);
  const sheet = Sheet.named(name);
  session.edit(view, (editor) => editor.insertSheet(sheet, at));
  // The index is looked up after the edit, when the sheet is in the list.
  session.goTo(view, document.sheets.indexOf(sheet));
}

function removeSheet(session: SheetSession, view: SheetView, command: OfficeCommand): void {
  const sheet = sheetAt(session, view, command);
  // No sheet at that index, or no other one in sight: the command ends without an edit.
  if (sheet && isDispensable(session.document, sheet))
    session.edit(view, (editor) => editor.removeSheet(sheet));
}

function askedToRename(session: SheetSession, view: SheetView, command: OfficeCommand): void {
  const sheet = sheetAt(session, view, command);
  // The name is passed on unchecked, since renameSheet trims it and asks again if it cannot be
  // used.
  if (sheet) renameSheet(session, view, sheet, command.textOf('Name'));
}

function show(session: SheetSession, view: SheetView, name: string): void {
  const sheet = session.document.sheetNamed(name);
  // A sheet that is already visible, or a name that none has, leaves the view where it is.
  if (!sheet?.properties.isHidden) return;
  session.edit(view, (editor) => editor.set(sheet, { isHidden: false }));
  session.goTo(view, session.document.sheets.indexOf(sheet));
}

function hideSheet(session: SheetSession, view: SheetView, command: OfficeCommand): void {
  // Taken directly as an index from 0; the other commands subtract one from theirs.
  const sheet = command.has('nTabNumber')
    ? session.document.sheets[command.numberOf('nTabNumber')]
    : session.sheetOf(view);
  if (sheet && isDispensable(session.document, sheet))
    session.edit(view, (editor) => editor.set(sheet, { isHidden: true }));
}

/** Puts the sheet that one looks at before another one, or a copy of it; without a place, it asks for one. */
function moveOrCopySheet(session: SheetSession, view: SheetView, command: OfficeCommand): void {
  if (!command.has('Index')) {
    new MoveSheetDialog(session, view).open();
    return;
  }
  const { length } = session.document.sheets;
  const index = command.numberOf('Index');
  // 0 stands for the end of the list.
  const to = index === 0 ? length : clamp(index - 1, length);
  // Both take a place in the list as it is now, with the sheet still in it. moveSheet makes up for
  // the gap itself, so nothing may be subtracted here.
  const act = command.textOf('Copy') === 'true' ? copySheet : moveSheet;
  act(session, view, session.sheetOf(view), to);
}

function sheetAt(session: SheetSession, view: SheetView, command: OfficeCommand): Sheet | undefined {
  // Falls back to the sheet in view when the command names none; an Index outside the list yields
  // undefined.
  return command.has('Index')
    ? session.document.sheets[command.numberOf('Index') - 1]
    : session.sheetOf(view);
}

/** One sheet always stays in sight. */
function isDispensable({ sheets }: SheetDocument, sheet: Sheet): boolean {
  // Looks for another visible sheet, so a hidden one may go as long as any is in sight.
  return sheets.some((other) => other !== sheet && !other.properties.isHidden);
}

function clamp(index: number, last: number): number {
  // Callers pass the length as the upper bound: with three sheets, 7 becomes 3, the place behind
  // the last one.
  return Math.min(Math.max(index, 0), last);
}
