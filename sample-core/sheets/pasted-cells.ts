import type { Format } from '../shared/format';
import { withoutGaps } from '../shared/records';
import { readPastedHtml } from '../text/pasted-html';
import type { CellContent, CellFormat } from './model/cell';

/** What is pasted, by rows. */
export type PastedCells = (CellContent | undefined)[][];

/** Lines with tabs between the cells. In quotes, a cell can have several lines. */
export function readPastedText(text: string): PastedCells {
  const cell = /(?:"((?:[^"]|"")*)"(?=[\t\n]|$)|([^\t\n]*))(\t|\n|$)/y;
  const lines = text.replaceAll(/\r\n?/g, '\n').replace(/\n$/, '');
  const rows: PastedCells = [[]];
  while (true) {
    const [, quoted, plain = '', end] = cell.exec(lines) ?? [];
    rows.at(-1)!.push({ input: quoted?.replaceAll('""', '"') ?? plain, format: {} });
    if (!end) return rows;
    if (end === '\n') rows.push([]);
  }
}

/** The tables of a page, and each line of text beside them as a cell of its own. */
export function readPastedHtmlCells(html: string): PastedCells {
  const rows: PastedCells = [];
  let cell: { input: string; format: CellFormat } = { input: '', format: {} };
  for (const paragraph of readPastedHtml(html).whole.paragraphs) {
    const { begins, columns, align } = paragraph.formatAt(0);
    const input = paragraph.text.slice(1);
    if (columns && !begins) {
      cell.input += `\n${input}`;
      continue;
    }
    cell = { input, format: withoutGaps({ ...looksOf(paragraph.formatAt(1)), align }) };
    if (columns && begins === 'cell' && rows.at(-1)!.length < columns) rows.at(-1)!.push(cell);
    else if (columns || input) rows.push([cell]);
  }
  return rows;
}

/** A cell looks like its first letter. */
function looksOf({ underline, highlight, ...letters }: Format): CellFormat {
  const { font, size, bold, italic, strikeout, color } = letters;
  return { font, size, bold, italic, underline: underline && true, strikeout, color, fill: highlight };
}
