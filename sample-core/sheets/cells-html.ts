import { escapeMarkup } from '../protocol/html';
import type { CellFormat } from './model/cell';
import type { Range } from './model/places';
import type { Sheet } from './model/sheet';
import type { SheetDocument } from './model/sheet-document';

/** Cells as a table for other programs. */
export function writeCellsAsHtml(document: SheetDocument, sheet: Sheet, { start, end }: Range): string {
  const rows: string[] = [];
  for (let { row } = start; row <= end.row; row += 1) {
    if (sheet.isFiltered(row)) continue;
    let cells = '';
    for (let { column } = start; column <= end.column; column += 1) {
      const place = { column, row };
      const style = styleOf(sheet.cellAt(place)?.format ?? {});
      const text = escapeMarkup(document.textAt(sheet, place)).replaceAll('\n', '<br/>');
      cells += `<td${style && ` style="${escapeMarkup(style)}"`}>${text}</td>`;
    }
    rows.push(`<tr>${cells}</tr>`);
  }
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
export function writeCellsAsText(document: SheetDocument, sheet: Sheet, { start, end }: Range): string {
  const lines: string[] = [];
  const isAlone = start.column === end.column && start.row === end.row;
  for (let { row } = start; row <= end.row; row += 1) {
    if (sheet.isFiltered(row)) continue;
    const cells: string[] = [];
    for (let { column } = start; column <= end.column; column += 1) {
      const text = document.textAt(sheet, { column, row });
      cells.push(!isAlone && /[\t\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);
    }
    lines.push(cells.join('\t'));
  }
  return lines.join('\n');
}
