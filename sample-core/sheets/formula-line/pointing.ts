import { replaceText, selectedIn, showEdit } from '../cell-editing';
import { type Reference, writeReference } from '../model/formulas/references';
import { type Place, type Range, rangeOf } from '../model/places';
import type { Sheet } from '../model/sheet';
import type { SheetSession } from '../sheet-session';
import type { CellEdit, SheetView } from '../sheet-view';
import { referencesIn } from './formula-references';

/** Whether a click on a cell puts it into the formula, since something is missing where the caret is. */
export function canPoint({ edit }: SheetView): boolean {
  if (!edit?.text.startsWith('=')) return false;
  if (edit.pointed) return true;
  const [start, end] = selectedIn(edit);
  const before = edit.text.slice(0, start).trimEnd();
  const after = edit.text.slice(end);
  return /[=(,;+\-*/^&<>]$/.test(before) && /^\s*([),;+\-*/^&<>=]|$)/.test(after);
}

/** Puts a range into the formula, or another one in place of the one that was last put there. */
export function pointAt(session: SheetSession, view: SheetView, from: Place, to = from): void {
  const edit = view.edit!;
  const [start, end] = edit.pointed ? [edit.pointed.start, edit.pointed.end] : selectedIn(edit);
  const written = write(edit, session.sheetOf(view), rangeOf(from, to));
  replaceText(edit, start, end, written);
  edit.pointed = { start, end: start + written.length, from, to };
  showEdit(session, view);
}

function write({ sheet }: CellEdit, seen: Sheet, { start, end }: Range): string {
  const corner = (place: Place): Reference['start'] => ({
    ...place,
    isColumnFixed: false,
    isRowFixed: false,
  });
  const sheetName = seen === sheet ? undefined : seen.name;
  return writeReference({ sheetName, start: corner(start), end: corner(end) });
}

/** Somebody pulls at a corner of the last reference, and says which cells it is to have. */
export function changeLastReference(session: SheetSession, view: SheetView, range: Range): void {
  const { edit } = view;
  if (!edit) return;
  const last = referencesIn(edit.text).at(-1);
  if (!edit.pointed && last)
    edit.pointed = { start: last.start, end: last.end, from: range.start, to: range.end };
  if (edit.pointed) pointAt(session, view, range.start, range.end);
}
