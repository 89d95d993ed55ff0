import { breakLines, lineHeightOf, paddingTwips, widthOf } from '../cell-looks';
import type { Range, Span } from '../model/places';
import { type Sheet, usualRowTwips } from '../model/sheet';
import type { Editor, SheetDocument } from '../model/sheet-document';

/** So that a text does not touch the line beside it. */
const spareTwips = 60;

/** As wide as the longest text in each column. Empty columns, and texts that break by themselves, stay as they are. */
export function fitColumns(
  editor: Editor,
  document: SheetDocument,
  sheet: Sheet,
  { first, last }: Span,
): void {
  const widths = new Map<number, number>();
  for (const [place, { input, format }] of sheet.cellsIn(rangeOf(sheet, { first, last }, 'column'))) {
    if (!input || format.wrap) continue;
    const lines = document.textAt(sheet, place).split('\n');
    const width = Math.max(...lines.map((line) => widthOf(line, format))) + (format.indent ?? 0);
    widths.set(place.column, Math.max(widths.get(place.column) ?? 0, width));
  }
  for (const [column, width] of widths) {
    const size = Math.ceil(width + 2 * paddingTwips + spareTwips);
    editor.setElements(sheet, 'columns', { first: column, last: column }, { sizes: size });
  }
}

/** As high as the highest text in each row. */
export function fitRows(editor: Editor, document: SheetDocument, sheet: Sheet, { first, last }: Span): void {
  editor.setElements(sheet, 'rows', { first, last }, { sizes: usualRowTwips });
  setHeights(editor, sheet, [...heightsIn(document, sheet, { first, last })]);
}

/** Rows that were just high enough for their texts are so afterwards, and those that somebody has set stay. */
export function keepRowsFitting(
  editor: Editor,
  document: SheetDocument,
  sheet: Sheet,
  span: Span,
  change: () => void,
): void {
  const before = heightsIn(document, sheet, span);
  change();
  const { sizes } = sheet.properties.rows;
  const isFitting = ([row, height]: [number, number]): boolean => {
    const needed = before.get(row) ?? usualRowTwips;
    return height !== needed && sizes.at(row) === needed;
  };
  setHeights(editor, sheet, [...heightsIn(document, sheet, span)].filter(isFitting));
}

/** In one go for neighbours of the same height, since a long table has thousands of rows. */
function setHeights(editor: Editor, sheet: Sheet, heights: [row: number, height: number][]): void {
  let run: (Span & { height: number }) | undefined;
  const end = (): void => {
    if (run) editor.setElements(sheet, 'rows', run, { sizes: run.height });
  };
  for (const [row, height] of heights.sort(([one], [other]) => one - other)) {
    if (run?.height === height && run.last === row - 1) run.last = row;
    else {
      end();
      run = { first: row, last: row, height };
    }
  }
  end();
}

function heightsIn(document: SheetDocument, sheet: Sheet, span: Span): Map<number, number> {
  const heights = new Map<number, number>();
  const { columns } = sheet.properties;
  for (const [place, { input, format }] of sheet.cellsIn(rangeOf(sheet, span, 'row'))) {
    if (!input) continue;
    let lineCount = input.split('\n').length;
    if (format.wrap) {
      const room = columns.sizes.at(place.column)! - 2 * paddingTwips;
      lineCount = breakLines(document.textAt(sheet, place), format, room).length;
    }
    const height = Math.max(usualRowTwips, lineCount * lineHeightOf(format) + 20);
    heights.set(place.row, Math.max(heights.get(place.row) ?? 0, height));
  }
  return heights;
}

function rangeOf({ properties }: Sheet, { first, last }: Span, name: 'column' | 'row'): Range {
  const end = { column: properties.columns.count - 1, row: properties.rows.count - 1 };
  return { start: { column: 0, row: 0, [name]: first }, end: { ...end, [name]: last } };
}
