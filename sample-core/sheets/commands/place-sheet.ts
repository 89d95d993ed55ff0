import { Sheet } from '../model/sheet';
import type { SheetDocument } from '../model/sheet-document';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';

/** Before the sheet that is at this place now. */
export function moveSheet(session: SheetSession, view: SheetView, sheet: Sheet, to: number): void {
  const from = session.document.sheets.indexOf(sheet);
  // All behind the sheet's old place come one place forward.
  const place = to > from ? to - 1 : to;
  if (place !== from) session.edit(view, (editor) => editor.moveSheet(sheet, place));
}

export function copySheet(session: SheetSession, view: SheetView, sheet: Sheet, to: number, name = ''): void {
  const { document } = session;
  const copyName = isFreeName(document, name) ? name : freeName(document, `${sheet.name}_`, 2);
  const copy = new Sheet({ ...sheet.properties, name: copyName });
  for (const [key, cell] of sheet.cells)
    copy.cells.set(key, cell.comment ? { ...cell, comment: undefined } : cell);
  session.edit(view, (editor) => editor.insertSheet(copy, to));
  session.goTo(view, document.sheets.indexOf(copy));
}

export function isFreeName(document: SheetDocument, name: string): boolean {
  return objectionTo(document, name) === undefined;
}

/** Why a sheet cannot have this name, in the words of our windows. Its own one it may keep. */
export function objectionTo(document: SheetDocument, name: string, own?: Sheet): string | undefined {
  const other = document.sheetNamed(name);
  if (name === '') return 'A sheet needs a name.';
  if (other && other !== own) return 'Another sheet has this name.';
  // References in formulas could not hold them.
  if (/[[\]*?:/\\]/.test(name)) return 'The name must not contain any of [ ] * ? : / \\.';
  return /^'|'$/.test(name) ? 'The name must not begin or end with an apostrophe.' : undefined;
}

export function freeName(document: SheetDocument, start: string, first: number): string {
  let number = first;
  while (document.sheetNamed(`${start}${number}`)) number += 1;
  return `${start}${number}`;
}
