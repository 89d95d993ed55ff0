import { withoutGaps } from '../shared/records';
import { readStyles } from '../text/pasting/pasted-html';
import { colorOnPaper, enterElement, type Styles } from '../text/pasting/pasted-letters';
import {
  attributeOf,
  childrenOf,
  type Element,
  type Node,
  parsePasted,
  spanOf,
} from '../text/pasting/pasted-page';
import type { CellContent, CellFormat } from './model/cell';

/** What is pasted, by rows. Nothing is where a larger cell reaches. */
export type PastedCells = (CellContent | undefined)[][];

/** More can't be meant, and would only fill the memory. */
const mostSpannedCells = 1000;
const mostTakenCells = 100_000;
const usualSize = 10;
const hidden = new Set(['head', 'script', 'style', 'template', 'title']);
const blocks = new Set(
  'address article blockquote div dl dt dd h1 h2 h3 h4 h5 h6 li ol p pre section ul'.split(' '),
);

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
  const reader = new CellReader();
  reader.readAll(parsePasted(html).childNodes, {});
  reader.endLine();
  return reader.rows;
}

class CellReader {
  readonly rows: PastedCells = [];
  private line = '';
  /** To look through the line for each piece of it would take long. */
  private hasLetters = false;
  private lineFormat: CellFormat = {};

  readAll(nodes: Node[], format: CellFormat): void {
    for (const node of nodes) this.read(node, format);
  }

  private read(node: Node, format: CellFormat): void {
    if ('value' in node) {
      if (!this.hasLetters) this.lineFormat = format;
      this.hasLetters ||= node.value.trim() !== '';
      this.line += node.value;
    }
    if (!('tagName' in node) || hidden.has(node.tagName)) return;
    if (node.tagName === 'table') {
      this.endLine();
      this.rows.push(...readTable(node));
      return;
    }
    const isBlock = blocks.has(node.tagName) || node.tagName === 'br';
    if (isBlock) this.endLine();
    this.readAll(node.childNodes, formatIn(node, format));
    if (isBlock) this.endLine();
  }

  endLine(): void {
    const input = tidy(this.line);
    if (input) this.rows.push([{ input, format: this.lineFormat }]);
    this.line = '';
    this.hasLetters = false;
  }
}

function readTable(table: Element): PastedCells {
  const rows: PastedCells = [];
  const taken = new Set<string>();
  const groups = [table, ...childrenOf(table, ['thead', 'tbody', 'tfoot'])];
  for (const [index, row] of groups.flatMap((group) => childrenOf(group, ['tr'])).entries()) {
    const cells: (CellContent | undefined)[] = [];
    let column = 0;
    for (const element of childrenOf(row, ['td', 'th'])) {
      while (taken.has(`${column}:${index}`)) column += 1;
      const content = readCell(element, formatIn(element, formatIn(row, {})));
      const isFull = taken.size > mostTakenCells;
      const width = isFull ? 1 : spanOf(element, 'colspan', mostSpannedCells);
      const height = isFull
        ? 1
        : Math.min(spanOf(element, 'rowspan', mostSpannedCells), Math.ceil(mostSpannedCells / width));
      for (let down = 0; down < height; down += 1)
        for (let right = 0; right < width; right += 1) taken.add(`${column + right}:${index + down}`);
      cells[column] = content;
      column += width;
    }
    rows.push(Array.from(cells));
  }
  return rows;
}

function readCell(cell: Element, around: CellFormat): CellContent {
  let text = '';
  let hasLetters = false;
  let format = around;
  const read = (node: Node, inner: CellFormat): void => {
    if ('value' in node) {
      // The looks of the first letters are those of the cell.
      const isFirst = !hasLetters && node.value.trim() !== '';
      if (isFirst) format = inner;
      hasLetters ||= isFirst;
      text += node.value.replaceAll(/\s+/g, ' ');
    }
    if (!('tagName' in node) || hidden.has(node.tagName)) return;
    const isBlock = blocks.has(node.tagName) || node.tagName === 'tr';
    if (node.tagName === 'br' || (isBlock && hasLetters)) text += '\n';
    if (node.tagName === 'td' && hasLetters) text += ' ';
    for (const child of node.childNodes) read(child, formatIn(node, inner));
  };
  for (const child of cell.childNodes) read(child, around);
  return { input: text.split('\n').map(tidy).join('\n').trim(), format };
}

function tidy(line: string): string {
  return line.replaceAll(/[\s\u00a0]+/g, ' ').trim();
}

function formatIn(element: Element, around: CellFormat): CellFormat {
  const styles = readStyles(element);
  const { bold, italic, underline, strikeout, color, font, textSize, size } = enterElement(
    { textSize: around.size ?? usualSize, bold: around.bold, italic: around.italic },
    element.tagName,
    styles,
    true,
  );
  const letterSize = size ?? textSize;
  return withoutGaps({
    ...around,
    bold,
    italic,
    underline: underline ? true : around.underline,
    strikeout: strikeout ? true : around.strikeout,
    color: color === '#000000' ? around.color : (color ?? around.color),
    font: font ?? around.font,
    size: letterSize === usualSize ? undefined : letterSize,
    fill: groundOf(element, styles) ?? around.fill,
    align: alignmentOf(styles) ?? around.align,
  });
}

function groundOf(element: Element, styles: Styles): string | undefined {
  const color = styles.get('background-color') ?? styles.get('background') ?? attributeOf(element, 'bgcolor');
  const ground = color ? colorOnPaper(color) : '#ffffff';
  return ground === '#ffffff' ? undefined : ground;
}

function alignmentOf(styles: Styles): CellFormat['align'] {
  const align = styles.get('text-align');
  return align === 'left' || align === 'center' || align === 'right' || align === 'justify'
    ? align
    : undefined;
}
