import type { PageMargins } from '../../shared/format';
import type { Rectangle } from '../../shared/rectangle';
import { StyledText } from '../../shared/styled-text';
import type { Change } from '../text-document';
import type { TableRow } from './page-flow';
import { cellPadding, page, pageAt, pageTop, textTop, textWidthOf, usualMargins } from './page-size';
import { letterBreaks, Paragraph } from './paragraph';
import { lastAtMost, placeParagraphs, type Places, startsOf, takeSameRoom } from './places';
import { addCounts, type Count, countParagraphs } from './word-count';

/** A line on its page. */
export interface Line {
  /** Offset in the document's text. */
  start: number;
  content: StyledText;
  paragraph: Paragraph;
  endsParagraph: boolean;
  /** Where its text begins. */
  x: number;
  /** The left edge of its column. */
  columnX: number;
  top: number;
  height: number;
  /** Where its letters stand. */
  baseline: number;
  /** By how much a picture stands out above the letters. */
  roomAboveLetters: number;
  /** By how much each blank is wider, so that the line fills its width. */
  stretch: number;
}

/** A text broken into lines and pages. It never changes: an edit makes a new one, which shares all that it can. */
export class TextLayout {
  private constructor(
    readonly paragraphs: readonly Paragraph[],
    private readonly places: Places,
    /** The offsets of the paragraphs in the text. */
    private readonly starts: Int32Array,
    readonly count: Count,
    /** The same record as long as they are the same. */
    readonly margins: PageMargins,
    /** Of a text that is not on a page. */
    private readonly columnWidth?: number,
  ) {}

  /** Takes the line feed that begins the first paragraph, too. */
  static of(whole: StyledText, columnWidth?: number): TextLayout {
    const margins = marginsOf(whole, columnWidth);
    const paragraphs = layOut(whole, margins);
    return new TextLayout(
      paragraphs,
      placeParagraphs(paragraphs),
      startsOf(paragraphs),
      countParagraphs(paragraphs),
      margins,
      columnWidth,
    );
  }

  get lineCount(): number {
    return this.places.lineCount;
  }

  get pages(): Rectangle[] {
    return this.places.pages;
  }

  get height(): number {
    return pageTop(this.pages.length) - page.gap;
  }

  after({ start, removed, inserted }: Change): TextLayout {
    const end = start + removed.length;
    const first = this.paragraphIndexOf(start);
    const last = this.paragraphIndexOf(end);
    const old = this.paragraphs.slice(first, last + 1);
    const changed = layOut(
      old[0]!.whole
        .slice(0, start - this.startOf(first) + 1)
        .plus(inserted)
        .plus(old.at(-1)!.whole.slice(end - this.startOf(last) + 1)),
      this.margins,
    );
    const paragraphs = this.paragraphs.slice(0, first).concat(changed, this.paragraphs.slice(last + 1));
    if (first === 0 && !areSame(marginsOf(paragraphs[0]!.whole, this.columnWidth), this.margins))
      return TextLayout.of(StyledText.join(paragraphs.map(({ whole }) => whole)), this.columnWidth);
    const count = addCounts(this.count, countParagraphs(old), countParagraphs(changed));
    // Most letters that one types move nothing but what is behind them in their line.
    if (!takeSameRoom(old, changed))
      return new TextLayout(
        paragraphs,
        placeParagraphs(paragraphs),
        startsOf(paragraphs),
        count,
        this.margins,
        this.columnWidth,
      );
    const starts = this.starts.slice();
    for (let index = first + 1; index <= last; index += 1)
      starts[index] = starts[index - 1]! + paragraphs[index - 1]!.whole.length;
    const growth = inserted.length - removed.length;
    for (let index = last + 1; index < starts.length; index += 1) starts[index]! += growth;
    return new TextLayout(paragraphs, this.places, starts, count, this.margins, this.columnWidth);
  }

  // ---- Paragraphs, by their indexes ---------------------------------------------------------------------------

  paragraphIndexOf(offset: number): number {
    return lastAtMost(this.starts, offset);
  }

  startOf(paragraphIndex: number): number {
    return this.starts[paragraphIndex] ?? 0;
  }

  topOf(paragraphIndex: number): number {
    return this.places.flow.tops[paragraphIndex] ?? 0;
  }

  bottomOf(paragraphIndex: number): number {
    const { lines } = this.paragraphs[paragraphIndex]!;
    return this.topOfLine(paragraphIndex, lines.length - 1) + lines.at(-1)!.height;
  }

  /** What stands before a list item. */
  listMarkOf(paragraphIndex: number): string | undefined {
    return this.places.listMarks.get(paragraphIndex);
  }

  /** The row of a table that the paragraph is in. */
  rowOf(paragraphIndex: number): TableRow | undefined {
    return this.places.flow.rows.get(paragraphIndex);
  }

  isInTable(offset: number): boolean {
    return this.rowOf(this.paragraphIndexOf(offset)) !== undefined;
  }

  /** From where to where its lines may reach. */
  columnOf(paragraphIndex: number): { x: number; width: number } {
    const row = this.rowOf(paragraphIndex);
    if (!row) return { x: this.margins.left, width: textWidthOf(this.margins) };
    const cell = row.cells.findIndex(({ end }) => paragraphIndex < end);
    const [left = 0, right = 0] = row.edges.slice(cell);
    return { x: left + cellPadding.x, width: right - left - 2 * cellPadding.x };
  }

  /** What its lines cover, or some of them, with a rectangle for each page. */
  boxesOf(paragraphIndex: number, firstLine = 0, endLine = Infinity): Rectangle[] {
    const { lines } = this.paragraphs[paragraphIndex]!;
    const column = this.columnOf(paragraphIndex);
    const boxes: Rectangle[] = [];
    for (let line = firstLine; line < Math.min(endLine, lines.length); line += 1) {
      const y = this.topOfLine(paragraphIndex, line);
      const { height } = lines[line]!;
      const last = boxes.at(-1);
      if (last && last.y + last.height === y) last.height += height;
      else boxes.push({ ...column, y, height });
    }
    return boxes;
  }

  linesOf(paragraphIndex: number): Line[] {
    const first = this.places.firstLines[paragraphIndex] ?? 0;
    return Array.from({ length: this.paragraphs[paragraphIndex]?.lines.length ?? 0 }, (_line, index) =>
      this.lineAt(first + index),
    );
  }

  /** The first and the last paragraph of which something is between two heights. */
  paragraphsBetween(top: number, bottom: number): [first: number, last: number] {
    const first = this.paragraphIndexAt(top);
    const last = this.paragraphIndexAt(bottom);
    return [this.rowOf(first)?.first ?? first, last];
  }

  // ---- Lines, by their indexes --------------------------------------------------------------------------------

  lineIndexOf(offset: number): number {
    const index = this.paragraphIndexOf(offset);
    const lines = this.paragraphs[index]?.lines ?? [];
    const inParagraph = offset - this.startOf(index);
    return (this.places.firstLines[index] ?? 0) + lines.findLastIndex(({ start }) => start <= inParagraph);
  }

  /** Which line of which paragraph it is. */
  placeOfLine(index: number): { paragraphIndex: number; lineIndex: number } {
    const paragraphIndex = lastAtMost(this.places.firstLines, index);
    return { paragraphIndex, lineIndex: index - (this.places.firstLines[paragraphIndex] ?? 0) };
  }

  /** The line at an index; beyond the first or last one, that one. */
  lineAt(index: number): Line {
    const existing = Math.max(0, Math.min(index, this.lineCount - 1));
    const { paragraphIndex, lineIndex } = this.placeOfLine(existing);
    const paragraph = this.paragraphs[paragraphIndex]!;
    const { start, height, baseline, roomAboveLetters } = paragraph.lines[lineIndex]!;
    const end = paragraph.lines[lineIndex + 1]?.start;
    const content = paragraph.content.slice(start, end);
    const top = this.topOfLine(paragraphIndex, lineIndex);
    const { x: columnX } = this.columnOf(paragraphIndex);
    const { shift, stretch } = align(paragraph, lineIndex, content, end === undefined);
    return {
      start: this.startOf(paragraphIndex) + start,
      content,
      paragraph,
      endsParagraph: end === undefined,
      columnX,
      x: columnX + paragraph.indentOf(lineIndex) + shift,
      top,
      height,
      baseline: top + baseline,
      roomAboveLetters,
      stretch,
    };
  }

  /** The line nearest to a point. */
  lineIndexAt(x: number, y: number): number {
    // What is above the text of a page belongs to its first line.
    const nearY = Math.max(y, textTop(pageAt(y)));
    let index = this.paragraphIndexAt(nearY);
    const row = this.rowOf(index);
    if (row) {
      const column = row.edges.findLastIndex((edge) => edge <= x);
      const cell = row.cells[Math.max(0, Math.min(column, row.cells.length - 1))]!;
      index = cell.first;
      while (index + 1 < cell.end && this.topOf(index + 1) <= nearY) index += 1;
    }
    const { lines } = this.paragraphs[index]!;
    let line = lines.length - 1;
    while (line > 0 && this.topOfLine(index, line) > nearY) line -= 1;
    return (this.places.firstLines[index] ?? 0) + line;
  }

  /** The line above or below another one, in the same column of a table; undefined where the text ends. */
  lineBeside(index: number, step: -1 | 1): number | undefined {
    const paragraph = lastAtMost(this.places.firstLines, index);
    const next = index + step;
    if (next < 0 || next >= this.lineCount) return this.lineBeyondCell(paragraph, step);
    const nextParagraph = lastAtMost(this.places.firstLines, next);
    const isSamePlace = this.cellOf(paragraph) === this.cellOf(nextParagraph);
    return isSamePlace ? next : this.lineBeyondCell(paragraph, step);
  }

  endOfLine(index: number): number {
    const line = this.lineAt(index);
    return line.start + (caretStops(line).at(-1) ?? 0);
  }

  // ---- Places -------------------------------------------------------------------------------------------------

  /** As high as its line. */
  caretAt(offset: number): Rectangle {
    const line = this.lineAt(this.lineIndexOf(offset));
    const x = placeIn(line, offset - line.start);
    // Blanks at a line's end hang over the margin; the caret stays on the page.
    const end = page.width - this.margins.right;
    const visibleX = Math.min(Math.round(x), end + page.margin / 2);
    return { x: visibleX, y: line.top, width: 0, height: line.height };
  }

  /** As high as the letters, also beside a picture. */
  writingCaretAt(offset: number): Rectangle {
    const { roomAboveLetters } = this.lineAt(this.lineIndexOf(offset));
    const { x, y, width, height } = this.caretAt(offset);
    return { x, y: y + roomAboveLetters, width, height: height - roomAboveLetters };
  }

  /** The offset nearest to a point. */
  offsetAt(x: number, y: number): number {
    return this.offsetInLine(this.lineIndexAt(x, y), x);
  }

  /** The offset of the letter under a point. */
  letterAt(x: number, y: number): number {
    const line = this.lineAt(this.lineIndexAt(x, y));
    const isLeftOf = (offset: number): boolean => placeIn(line, offset) <= x;
    return line.start + (caretStops(line).findLast(isLeftOf) ?? 0);
  }

  offsetInLine(index: number, x: number): number {
    const line = this.lineAt(index);
    let best = 0;
    let bestDistance = Infinity;
    for (const offset of caretStops(line)) {
      const distance = Math.abs(placeIn(line, offset) - x);
      if (distance > bestDistance) break;
      best = offset;
      bestDistance = distance;
    }
    return line.start + best;
  }

  pagesBetween(top: number, bottom: number): Rectangle[] {
    return this.pages.slice(pageAt(top), pageAt(bottom) + 1);
  }

  pageOf(offset: number): number {
    return pageAt(this.lineAt(this.lineIndexOf(offset)).top);
  }

  paragraphAt(offset: number): { start: number; text: string } {
    const index = this.paragraphIndexOf(offset);
    return { start: this.startOf(index), text: this.paragraphs[index]!.content.text };
  }

  /** The last paragraph that begins above a height; of a table's row, the last one of all its cells. */
  private paragraphIndexAt(y: number): number {
    let low = 0;
    let high = this.paragraphs.length - 1;
    while (low < high) {
      const middle = Math.ceil((low + high) / 2);
      if ((this.rowOf(middle)?.top ?? this.topOf(middle)) <= y) low = middle;
      else high = middle - 1;
    }
    return low;
  }

  private cellOf(paragraphIndex: number): unknown {
    return this.rowOf(paragraphIndex)?.cells.find(({ end }) => paragraphIndex < end);
  }

  /** Out of a cell, the way goes to the one above or below it, and from there out of the table. */
  private lineBeyondCell(paragraphIndex: number, step: -1 | 1): number | undefined {
    const row = this.rowOf(paragraphIndex);
    const column = row?.cells.findIndex(({ end }) => paragraphIndex < end) ?? 0;
    const neighbour = step < 0 ? (row?.first ?? paragraphIndex) - 1 : (row?.end ?? paragraphIndex + 1);
    if (neighbour < 0 || neighbour >= this.paragraphs.length) return undefined;
    const cells = this.rowOf(neighbour)?.cells;
    const cell = cells?.[Math.min(column, cells.length - 1)] ?? { first: neighbour, end: neighbour + 1 };
    const firstLine = (index: number): number => this.places.firstLines[index] ?? this.lineCount;
    return step < 0 ? firstLine(cell.end) - 1 : firstLine(cell.first);
  }

  private topOfLine(paragraphIndex: number, line: number): number {
    const { tops, continuations } = this.places.flow;
    const { lines } = this.paragraphs[paragraphIndex]!;
    const inParagraph = lines[line]!.top;
    const continuation = continuations.get(paragraphIndex)?.findLast((from) => from.line <= line);
    if (!continuation) return (tops[paragraphIndex] ?? 0) + inParagraph;
    return continuation.top + inParagraph - lines[continuation.line]!.top;
  }
}

function align(
  paragraph: Paragraph,
  lineIndex: number,
  content: StyledText,
  endsParagraph: boolean,
): { shift: number; stretch: number } {
  const { align } = paragraph.look;
  if (align === 'left' || (align === 'justify' && endsParagraph)) return { shift: 0, stretch: 0 };
  const visible = content.slice(0, content.text.trimEnd().length);
  const room = Math.max(
    0,
    paragraph.widthOf(lineIndex) - paragraph.measure(visible, paragraph.indentOf(lineIndex)),
  );
  if (align === 'justify') return { shift: 0, stretch: room / Math.max(1, blanksIn(visible.text)) };
  return { shift: align === 'center' ? room / 2 : room, stretch: 0 };
}

export function blanksIn(text: string): number {
  return text.split(' ').length - 1;
}

/** Where a letter of a line begins. */
export function placeIn({ x, columnX, paragraph, content, stretch }: Line, offset: number): number {
  const before = content.slice(0, offset);
  return x + paragraph.measure(before, x - columnX) + (stretch && stretch * blanksIn(before.text));
}

/** Where the caret can stand in a line: never inside a letter that is made of several characters. */
function caretStops({ content, endsParagraph }: Line): number[] {
  const stops = Array.from(letterBreaks.segment(content.text), (letter) => letter.index);
  // The place behind the last letter of a broken line is the beginning of the next line.
  return endsParagraph ? [...stops, content.length] : stops;
}

function layOut(whole: StyledText, margins: PageMargins): Paragraph[] {
  return whole.paragraphs.map((paragraph) => new Paragraph(paragraph, margins));
}

function marginsOf(whole: StyledText, columnWidth?: number): PageMargins {
  if (columnWidth === undefined) return whole.formatAt(0).pageMargins ?? usualMargins;
  return { left: page.margin, right: page.width - page.margin - columnWidth };
}

function areSame(margins: PageMargins, others: PageMargins): boolean {
  return margins.left === others.left && margins.right === others.right;
}
