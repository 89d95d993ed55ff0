import type { Rectangle } from '../shared/rectangle';
import type { StyledText } from '../shared/styled-text';
import type { Change } from './text-document';
import { measureText, textStyle } from './text-style';

/** Everything here is in twips, 1440 to the inch. */
export const page = { width: 12240, height: 15840, margin: 1440, gap: 300 };

export interface Line {
  /** Offset in the document's text. */
  start: number;
  content: StyledText;
  endsParagraph: boolean;
  top: number;
}

interface Paragraph {
  content: StyledText;
  /** Where its lines begin in it; the first one at 0. */
  lineStarts: number[];
}

const textWidth = page.width - 2 * page.margin;
export const linesPerPage = Math.floor((page.height - 2 * page.margin) / textStyle.lineHeight);

/** A text broken into lines and pages. It never changes: an edit makes a new one, which shares all other paragraphs. */
export class TextLayout {
  readonly lineCount: number;
  readonly pages: Rectangle[];
  readonly height: number;
  /** For each paragraph its offset in the text, and the index of its first line. */
  private readonly starts: number[] = [];
  private readonly firstLines: number[] = [];

  private constructor(private readonly paragraphs: Paragraph[]) {
    let start = 0;
    let lineCount = 0;
    for (const { content, lineStarts } of paragraphs) {
      this.starts.push(start);
      this.firstLines.push(lineCount);
      start += content.length + 1;
      lineCount += lineStarts.length;
    }
    this.lineCount = lineCount;
    const pageCount = Math.ceil(lineCount / linesPerPage);
    this.pages = Array.from({ length: pageCount }, (_page, index) => ({
      x: 0,
      y: index * (page.height + page.gap),
      width: page.width,
      height: page.height,
    }));
    this.height = pageCount * (page.height + page.gap) - page.gap;
  }

  static of(text: StyledText): TextLayout {
    return new TextLayout(layOut(text));
  }

  after({ start, removed, inserted }: Change): TextLayout {
    const end = start + removed.length;
    const first = this.paragraphIndexOf(start);
    const last = this.paragraphIndexOf(end);
    const changed = this.contentOf(first)
      .slice(0, start - this.startOf(first))
      .plus(inserted)
      .plus(this.contentOf(last).slice(end - this.startOf(last)));
    return new TextLayout([
      ...this.paragraphs.slice(0, first),
      ...layOut(changed),
      ...this.paragraphs.slice(last + 1),
    ]);
  }

  /** The smallest rectangle that holds all that looks different than it did. */
  changesSince(before: TextLayout): Rectangle | undefined {
    const mine = this.paragraphs;
    const theirs = before.paragraphs;
    const isSame = (line: number): boolean =>
      line < Math.min(this.lineCount, before.lineCount) &&
      this.lineAt(line).content.equals(before.lineAt(line).content);

    let shared = 0;
    while (shared < mine.length && mine[shared] === theirs[shared]) shared++;
    let first = this.firstLines[shared] ?? this.lineCount;
    while (isSame(first)) first++;
    if (first >= this.lineCount && first >= before.lineCount) return undefined;

    let last = Math.max(this.lineCount, before.lineCount) - 1;
    // The top of a line follows from its index, so lines that moved count as changed.
    if (this.lineCount === before.lineCount) {
      for (let back = 1; mine.at(-back) === theirs.at(-back); back++)
        last -= mine.at(-back)?.lineStarts.length ?? 0;
      while (last > first && isSame(last)) last--;
    }

    const top = lineTop(first);
    const bottom = lineTop(last) + textStyle.lineHeight;
    if (before.pages.length !== this.pages.length)
      return { x: 0, y: top, width: page.width, height: Math.max(before.height, this.height) - top };
    // Typing at the end of a line leaves the tiles left of it as they are.
    const x = first === last ? unchangedWidth(before.lineAt(first).content, this.lineAt(first).content) : 0;
    return { x, y: top, width: page.width - x, height: bottom - top };
  }

  pagesBetween(top: number, bottom: number): Rectangle[] {
    const stride = page.height + page.gap;
    return this.pages.slice(Math.max(0, Math.floor(top / stride)), Math.max(0, Math.ceil(bottom / stride)));
  }

  pageOf(offset: number): number {
    return Math.floor(this.lineIndexOf(offset) / linesPerPage);
  }

  paragraphAt(offset: number): { start: number; text: string } {
    const index = this.paragraphIndexOf(offset);
    return { start: this.startOf(index), text: this.contentOf(index).text };
  }

  lineIndexOf(offset: number): number {
    const index = this.paragraphIndexOf(offset);
    const lineStarts = this.paragraphs[index]?.lineStarts ?? [];
    return (this.firstLines[index] ?? 0) + lastAtMost(lineStarts, offset - this.startOf(index));
  }

  /** The line at an index; beyond the first or last one, that one. */
  lineAt(index: number): Line {
    const existing = Math.max(0, Math.min(index, this.lineCount - 1));
    const paragraphIndex = lastAtMost(this.firstLines, existing);
    const content = this.contentOf(paragraphIndex);
    const lineStarts = this.paragraphs[paragraphIndex]?.lineStarts ?? [];
    const lineInParagraph = existing - (this.firstLines[paragraphIndex] ?? 0);
    const start = lineStarts[lineInParagraph] ?? 0;
    const end = lineStarts[lineInParagraph + 1];
    return {
      start: this.startOf(paragraphIndex) + start,
      content: content.slice(start, end),
      endsParagraph: end === undefined,
      top: lineTop(existing),
    };
  }

  caretAt(offset: number): Rectangle {
    const line = this.lineAt(this.lineIndexOf(offset));
    const x = page.margin + measureText(line.content.slice(0, offset - line.start));
    // Blanks at a line's end hang over the margin; the caret stays on the page.
    const visibleX = Math.min(Math.round(x), page.width - page.margin / 2);
    return { x: visibleX, y: line.top, width: 0, height: textStyle.lineHeight };
  }

  /** The offset nearest to a point. */
  offsetAt(x: number, y: number): number {
    return this.offsetInLine(this.lineIndexAt(y), x);
  }

  /** The offset of the letter under a point. */
  letterAt(x: number, y: number): number {
    const line = this.lineAt(this.lineIndexAt(y));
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

  endOfLine(index: number): number {
    const line = this.lineAt(index);
    return line.start + (caretStops(line).at(-1) ?? 0);
  }

  /** What a selection covers: the ends of its first and last line, and on each page one block between them. */
  rectanglesBetween(start: number, end: number): Rectangle[] {
    if (start === end) return [];
    const from = this.caretAt(start);
    const to = this.caretAt(end);
    const right = page.width - page.margin;
    if (from.y === to.y) return [{ ...from, width: to.x - from.x }];

    const rectangles = [{ ...from, width: Math.max(right - from.x, textStyle.size / 2) }];
    const lastLine = this.lineIndexOf(end);
    for (let line = this.lineIndexOf(start) + 1; line < lastLine;) {
      const next = Math.min((Math.floor(line / linesPerPage) + 1) * linesPerPage, lastLine);
      const height = (next - line) * textStyle.lineHeight;
      rectangles.push({ x: page.margin, y: lineTop(line), width: right - page.margin, height });
      line = next;
    }
    return to.x > page.margin
      ? [...rectangles, { ...to, x: page.margin, width: to.x - page.margin }]
      : rectangles;
  }

  /** The lines that show between two heights, those that only reach into it with a long letter included. */
  linesBetween(top: number, bottom: number): Line[] {
    const first = this.lineIndexAt(top - textStyle.lineHeight);
    const count = this.lineIndexAt(bottom) + 1 - first;
    return Array.from({ length: count }, (_line, index) => this.lineAt(first + index));
  }

  lineIndexAt(y: number): number {
    const pageIndex = Math.max(0, Math.floor(y / (page.height + page.gap)));
    const yOnPage = y - pageIndex * (page.height + page.gap) - page.margin;
    const onPage = Math.max(0, Math.min(Math.floor(yOnPage / textStyle.lineHeight), linesPerPage - 1));
    return Math.min(pageIndex * linesPerPage + onPage, this.lineCount - 1);
  }

  private paragraphIndexOf(offset: number): number {
    return lastAtMost(this.starts, offset);
  }

  private startOf(paragraphIndex: number): number {
    return this.starts[paragraphIndex] ?? 0;
  }

  private contentOf(paragraphIndex: number): StyledText {
    const paragraph = this.paragraphs[paragraphIndex];
    if (!paragraph) throw new Error(`There is no paragraph ${paragraphIndex}.`);
    return paragraph.content;
  }
}

/** The index of the last of some rising numbers that is not above a value. */
function lastAtMost(numbers: number[], value: number): number {
  let low = 0;
  let high = numbers.length - 1;
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if ((numbers[middle] ?? Infinity) <= value) low = middle;
    else high = middle - 1;
  }
  return low;
}

function unchangedWidth(before: StyledText, after: StyledText): number {
  // Letters may reach under their neighbours, and the one before may be drawn joined to the next.
  const unchanged = after.slice(0, Math.max(0, after.commonLength(before) - 2));
  return Math.floor(page.margin + measureText(unchanged) - textStyle.size / 4);
}

function lineTop(index: number): number {
  const onPage = index % linesPerPage;
  const pageTop = Math.floor(index / linesPerPage) * (page.height + page.gap);
  return pageTop + page.margin + onPage * textStyle.lineHeight;
}

function placeIn(line: Line, offset: number): number {
  return page.margin + measureText(line.content.slice(0, offset));
}

/** Where the caret can stand in a line: never inside a letter that is made of several characters. */
function caretStops({ content, endsParagraph }: Line): number[] {
  const stops = Array.from(letters.segment(content.text), (letter) => letter.index);
  // The place behind the last letter of a broken line is the beginning of the next line.
  return endsParagraph ? [...stops, content.length] : stops;
}

const letters = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

function layOut(text: StyledText): Paragraph[] {
  return text.lines.map((content) => ({ content, lineStarts: breakParagraph(content) }));
}

/** No line holds more characters, however narrow they are. */
const longestLine = 1000;

function breakParagraph(paragraph: StyledText): number[] {
  const lineStarts = [0];
  let lineStart = 0;
  let width = 0;
  const widthUpTo = (end: number): number =>
    measureText(paragraph.slice(lineStart, Math.min(end, lineStart + longestLine)));
  for (const { 0: word, index } of paragraph.text.matchAll(/\s*\S+\s*|\s+/g)) {
    const end = index + word.length;
    const visibleEnd = index + word.trimEnd().length;
    if (index > lineStart && width + measureText(paragraph.slice(index, visibleEnd)) > textWidth) {
      lineStarts.push((lineStart = index));
      width = 0;
    }
    width += measureText(paragraph.slice(index, end));
    while (width > textWidth && widthUpTo(visibleEnd) > textWidth) {
      lineStart += fittingLength(paragraph.slice(lineStart, lineStart + longestLine));
      lineStarts.push(lineStart);
      width = widthUpTo(end);
    }
  }
  return lineStarts;
}

/** How much of a word that is longer than a line fits on one. */
function fittingLength(word: StyledText): number {
  let length = 0;
  for (const letter of letters.segment(word.text)) {
    const end = letter.index + letter.segment.length;
    if (length > 0 && measureText(word.slice(0, end)) > textWidth) break;
    length = end;
  }
  return length;
}
