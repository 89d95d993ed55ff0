import type { Filter, Sheet } from './model/sheet';
import { filterRows } from './model/filter-rows';
import { type Place, rangeOf } from './model/places';
import type { Editor, SheetDocument } from './model/sheet-document';
import type { SheetView } from './sheet-view';

/** At most; low rows have smaller ones. */
const buttonTwips = 270;
/** What a thumb hits, of a cell that is twice as wide. */
const thumbTwips = 660;

/** The filter's button in a cell, from its end, in whatever unit the cell is measured. */
export function filterButtonSize(width: number, height: number, twipsPerUnit = 1): number {
  return Math.min(width, height, buttonTwips / twipsPerUnit);
}

/** Only the row with the headings has buttons. */
export function hasFilterButton({ properties }: Sheet, { column, row }: Place): boolean {
  const { filter } = properties;
  return (
    filter !== undefined &&
    row === filter.range.start.row &&
    column >= filter.range.start.column &&
    column <= filter.range.end.column
  );
}

/** The cell whose button is at a point of the sheet. */
export function filterButtonAt(view: SheetView, sheet: Sheet, x: number, y: number): Place | undefined {
  const place = view.placeAt(sheet, x, y);
  if (!hasFilterButton(sheet, place)) return undefined;
  const area = view.areaOf(sheet, rangeOf(place));
  if (view.isTouched)
    return x >= area.x + area.width - Math.min(area.width / 2, thumbTwips) ? place : undefined;
  const size = filterButtonSize(area.width, area.height);
  return x >= area.x + area.width - size && y >= area.y + area.height - size ? place : undefined;
}

export function applyFilter(document: SheetDocument, editor: Editor, sheet: Sheet, filter: Filter): void {
  editor.set(sheet, { filter });
  filterRows(document, editor, sheet);
}

export function removeFilter(editor: Editor, sheet: Sheet): void {
  const { filter } = sheet.properties;
  if (!filter) return;
  editor.filterRows(sheet, filter.range.start.row, filter.range.end.row, () => false);
  editor.set(sheet, { filter: undefined });
}
