import { escapeMarkup } from '../protocol/html';
import type { CellFormat } from './model/cell';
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

/** Cells as a table for other programs. */
export function writeCellsAsHtml(document: SheetDocument, sheet: Sheet, range: Range): string {
  const writeCell = (place: Place): string => {
    const style = styleOf(sheet.cellAt(place)?.format ?? {});
    const text = escapeMarkup(document.textAt(sheet, place)).replaceAll('\n', '<br/>');
    return `<td${style && ` style="${escapeMarkup(style)}"`}>${text}</td>`;
  };
  const rows = rowsIn(sheet, range).map((row) => `<tr>${row.map(writeCell).join('')}</tr>`);
  return `<table>\n${rows.join('\n')}\n</table>`;
}

function styleOf(format: CellFormat): string {
  const lines = [format.underline && 'underline', format.strikeout && 'line-through'].filter(Boolean);
  const styles: Record<string, string | undefined | false> = {
    'font-family': format.font,
    'font-size': format.size !== undefined && `${format.size}pt`,
    'font-weight': format.bold && 'bold',
    'font-style': format.italic && 'italic',
    'text-decoration': lines.join(' '),
    color: format.color,
    'background-color': format.fill,
    'text-align': format.align,
  };
  return Object.entries(styles)
    .filter(([, value]) => value)
    .map(([name, value]) => `${name}: ${value || ''}`)
    .join('; ');
}

/** Cells as lines with tabs between them. What would look like more cells stands in quotes. */
export function writeCellsAsText(document: SheetDocument, sheet: Sheet, range: Range): string {
  const isAlone = cellCountOf(range) === 1;
  const writeCell = (place: Place): string => {
    const text = document.textAt(sheet, place);
    return !isAlone && /[\t\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
  };
  return rowsIn(sheet, range)
    .map((row) => row.map(writeCell).join('\t'))
    .join('\n');
}
