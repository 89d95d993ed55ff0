/*
 * Writes a range of cells for other programs, as an HTML table or as lines of text. Both ways take
 * their cells from rowsIn, which drops filtered rows, and their contents from textAt of the
 * document, so they agree on which cells there are and in which order.
 */
import type { Format } from '../shared/format';
import { StyledText } from '../shared/styled-text';
import { writeBody } from '../text/text-html';
import { cellCountOf, type Place, placesIn, type Range } from './model/places';
import type { Sheet } from './model/sheet';
import type { SheetDocument } from './model/sheet-document';

/** The cells of each row that a filter does not leave out. */
function rowsIn(sheet: Sheet, { start, end }: Range): Place[][] {
  const rows: Place[][] = [];
  for (let { row } = start; row <= end.row; row += 1) {
    const line = { start: { ...start, row }, end: { ...end, row } };
    if (!sheet.isFiltered(row)) rows.push([...placesIn(line)]);
  }
  return rows;
}

/** Cells as a table for other programs, as texts write theirs. */
export function writeCellsAsHtml(document: SheetDocument, sheet: Sheet, range: Range): string {
  const columns = range.end.column - range.start.column + 1;
  // The index runs on through all rows, so only the very first cell begins the table. The others
  // begin a cell, and further lines within a cell begin nothing and stay in it.
  const writeCell = (place: Place, index: number): StyledText[] => {
    const { align, underline, fill: highlight, ...looks } = sheet.cellAt(place)?.format ?? {};
    const { font, size, bold, italic, strikeout, color } = looks;
    const letters: Format = { font, size, bold, italic, strikeout, color, highlight };
    if (underline) letters.underline = 'single';
    const lines = document.textAt(sheet, place).split('\n');
    return lines.flatMap((line, at) => {
      const begins = at > 0 ? undefined : index === 0 ? 'table' : 'cell';
      return [StyledText.of('\n', { align, columns, begins }), StyledText.of(line, letters)];
    });
  };
  return writeBody(StyledText.join(rowsIn(sheet, range).flat().flatMap(writeCell)));
}

/** Cells as lines with tabs between them. What would look like more cells stands in quotes. */
export function writeCellsAsText(document: SheetDocument, sheet: Sheet, range: Range): string {
  // A single cell is written as it is, even with tabs or line breaks. Among others, a text with
  // either is quoted and its own quotes are doubled. The count is of the whole range, filtered
  // rows included.
  const isAlone = cellCountOf(range) === 1;
  const writeCell = (place: Place): string => {
    const text = document.textAt(sheet, place);
    return !isAlone && /[\t\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
  };
  return rowsIn(sheet, range)
    .map((row) => row.map(writeCell).join('\t'))
    .join('\n');
}
