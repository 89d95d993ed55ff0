import { Sheet } from '../model/sheet';
import type { SheetDocument } from '../model/sheet-document';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';

/** Before the sheet that is at this place now. */
export function moveSheet(session: SheetSession, view: SheetView, sheet: Sheet, to: number): void {
  const from = session.document.sheets.indexOf(sheet);
  // It leaves a gap behind.
  const place = to > from ? to - 1 : to;
  if (place !== from) session.edit(view, (editor) => editor.moveSheet(sheet, place));
}

export function copySheet(session: SheetSession, view: SheetView, sheet: Sheet, to: number, name = ''): void {
  const { document } = session;
  const copyName = isFreeName(document, name) ? name : freeName(document, `${sheet.name}_`, 2);
  const copy = new Sheet({ ...sheet.properties, name: copyName });
  for (const [key, cell] of sheet.cells) copy.cells.set(key, cell);
  session.edit(view, (editor) => editor.insertSheet(copy, to));
  session.goTo(view, document.sheets.indexOf(copy));
}

/** References in formulas could not hold some signs. */
export function isFreeName(document: SheetDocument, name: string, own?: Sheet): boolean {
  const other = document.sheetNamed(name);
  return name !== '' && !/[[\]*?:/\\]|^'|'$/.test(name) && (!other || other === own);
}

export function freeName(document: SheetDocument, start: string, first: number): string {
  let number = first;
  while (document.sheetNamed(`${start}${number}`)) number += 1;
  return `${start}${number}`;
}
