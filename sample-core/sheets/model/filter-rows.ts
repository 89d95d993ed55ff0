import type { Sheet } from './sheet';
import type { Editor, SheetDocument } from './sheet-document';

/** Shows the rows of the filter whose texts are not left out in any column. */
export function filterRows(document: SheetDocument, editor: Editor, sheet: Sheet): void {
  const { filter } = sheet.properties;
  if (!filter) return;
  const { start, end } = filter.range;
  const columns = Object.entries(filter.leftOut).map(
    ([column, texts]) => [Number(column), new Set(texts)] as const,
  );
  if (end.row > start.row)
    editor.filterRows(sheet, start.row + 1, end.row, (row) =>
      columns.some(([column, texts]) => texts.has(document.textAt(sheet, { column, row }))),
    );
}
