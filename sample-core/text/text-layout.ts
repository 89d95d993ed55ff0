import { measureText, textStyle } from './text-style';

/** Everything here is in twips, 1440 to the inch. */
export const page = { width: 12240, height: 15840, margin: 1440, gap: 300 };

export interface Rectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface Line {
  /** Offset in the document's text. */
  start: number;
  text: string;
  endsParagraph: boolean;
  top: number;
}

const textWidth = page.width - 2 * page.margin;
const linesPerPage = Math.floor((page.height - 2 * page.margin) / textStyle.lineHeight);

/** A text broken into lines and pages. It never changes: an edited text gets a new layout. */
export class TextLayout {
  readonly lines: Line[] = [];
  readonly pages: Rectangle[];
  readonly height: number;
  /** How each paragraph broke, so that the next layout only measures the ones that changed. */
  private readonly breaks = new Map<string, string[]>();

  constructor(text: string, previous?: TextLayout) {
    let start = 0;
    for (const paragraph of text.split('\n')) {
      const parts =
        previous?.breaks.get(paragraph) ?? this.breaks.get(paragraph) ?? breakParagraph(paragraph);
      this.breaks.set(paragraph, parts);
      for (const [index, part] of parts.entries()) {
        const endsParagraph = index === parts.length - 1;
        this.lines.push({ start, text: part, endsParagraph, top: lineTop(this.lines.length) });
        start += part.length;
      }
      start += 1;
    }
    const count = Math.ceil(this.lines.length / linesPerPage);
    this.pages = Array.from({ length: count }, (_page, index) => ({
      x: 0,
      y: index * (page.height + page.gap),
      width: page.width,
      height: page.height,
    }));
    this.height = count * (page.height + page.gap) - page.gap;
  }

  pageOf(offset: number): number {
    return Math.floor(this.lineIndexOf(offset) / linesPerPage);
  }

  lineIndexOf(offset: number): number {
    let low = 0;
    let high = this.lines.length - 1;
    while (low < high) {
      const middle = Math.ceil((low + high) / 2);
      if (this.lineAt(middle).start <= offset) low = middle;
      else high = middle - 1;
    }
    return low;
  }

  /** The line at an index; beyond the first or last one, that one. */
  lineAt(index: number): Line {
    const line = this.lines[Math.max(0, Math.min(index, this.lines.length - 1))];
    if (!line) throw new Error('A layout always has a line.');
    return line;
  }

  caretAt(offset: number): Rectangle {
    const line = this.lineAt(this.lineIndexOf(offset));
    const x = page.margin + measureText(line.text.slice(0, offset - line.start));
    // Blanks at a line's end hang over the margin; the caret stays on the page.
    const visibleX = Math.min(Math.round(x), page.width - page.margin / 2);
    return { x: visibleX, y: line.top, width: 0, height: textStyle.lineHeight };
  }

  /** The offset nearest to a point. */
  offsetAt(x: number, y: number): number {
    return this.offsetInLine(this.lineIndexAt(y), x);
  }

  offsetInLine(index: number, x: number): number {
    const line = this.lineAt(index);
    let best = line.start;
    let bestDistance = Infinity;
    for (const offset of caretStops(line)) {
      const distance = Math.abs(page.margin + measureText(line.text.slice(0, offset)) - x);
      if (distance > bestDistance) break;
      best = line.start + offset;
      bestDistance = distance;
    }
    return best;
  }

  endOfLine(index: number): number {
    const line = this.lineAt(index);
    return line.start + (caretStops(line).at(-1) ?? 0);
  }

  /** What a selection covers, line by line. */
  rectanglesBetween(start: number, end: number): Rectangle[] {
    if (start === end) return [];
    const first = this.lineIndexOf(start);
    return this.lines.slice(first, this.lineIndexOf(end) + 1).flatMap((line, index) => {
      const left = index === 0 ? this.caretAt(start).x : page.margin;
      const lineEnd = line.start + line.text.length;
      // A selected line end shows as a narrow blank.
      const right = end > lineEnd ? this.rightOf(line) + textStyle.size / 2 : this.caretAt(end).x;
      return right > left
        ? [{ x: left, y: line.top, width: right - left, height: textStyle.lineHeight }]
        : [];
    });
  }

  /** The lines that show between two heights, those that only reach into it with a long letter included. */
  linesBetween(top: number, bottom: number): Line[] {
    return this.lines.slice(this.lineIndexAt(top - textStyle.lineHeight), this.lineIndexAt(bottom) + 1);
  }

  private rightOf(line: Line): number {
    return Math.round(page.margin + measureText(line.text.trimEnd()));
  }

  private lineIndexAt(y: number): number {
    const pageIndex = Math.max(0, Math.floor(y / (page.height + page.gap)));
    const yOnPage = y - pageIndex * (page.height + page.gap) - page.margin;
    const onPage = Math.max(0, Math.min(Math.floor(yOnPage / textStyle.lineHeight), linesPerPage - 1));
    return Math.min(pageIndex * linesPerPage + onPage, this.lines.length - 1);
  }
}

/** The smallest rectangle that holds all that looks different in the two layouts. */
export function changedArea(before: TextLayout, after: TextLayout): Rectangle | undefined {
  let first = 0;
  while (isSame(before.lines[first], after.lines[first])) first++;
  if (first >= before.lines.length && first >= after.lines.length) return undefined;

  // The top of a line follows from its index, so lines that moved count as changed.
  let last = Math.max(before.lines.length, after.lines.length) - 1;
  while (last > first && isSame(before.lines[last], after.lines[last])) last--;

  const top = lineTop(first);
  const bottom = lineTop(last) + textStyle.lineHeight;
  if (before.pages.length !== after.pages.length) {
    return { x: 0, y: top, width: page.width, height: Math.max(before.height, after.height) - top };
  }
  // Typing at the end of a line leaves the tiles left of it as they are.
  const x = first === last ? unchangedWidth(before.lines[first]?.text, after.lines[first]?.text) : 0;
  return { x, y: top, width: page.width - x, height: bottom - top };
}

function isSame(before: Line | undefined, after: Line | undefined): boolean {
  return before !== undefined && before.text === after?.text;
}

function unchangedWidth(before = '', after = ''): number {
  let length = 0;
  while (length < before.length && before[length] === after[length]) length++;
  // Letters may reach under their neighbours, and the one before may be drawn joined to the next.
  return Math.floor(page.margin + measureText(after.slice(0, Math.max(0, length - 2))) - textStyle.size / 4);
}

function lineTop(index: number): number {
  const onPage = index % linesPerPage;
  const pageTop = Math.floor(index / linesPerPage) * (page.height + page.gap);
  return pageTop + page.margin + onPage * textStyle.lineHeight;
}

/** Where the caret can stand in a line: never inside a letter that is made of several characters. */
function caretStops(line: Line): number[] {
  const stops = Array.from(letters.segment(line.text), (letter) => letter.index);
  // The place behind the last letter of a broken line is the beginning of the next line.
  return line.endsParagraph ? [...stops, line.text.length] : stops;
}

const letters = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

function breakParagraph(paragraph: string): string[] {
  const lines: string[] = [];
  let line = '';
  let width = 0;
  for (const word of paragraph.match(/\s*\S+\s*|\s+/g) ?? []) {
    if (line && width + measureText(word.trimEnd()) > textWidth) {
      lines.push(line);
      line = '';
      width = 0;
    }
    line += word;
    width += measureText(word);
    while (width > textWidth && measureText(line.trimEnd()) > textWidth) {
      const length = fittingLength(line);
      lines.push(line.slice(0, length));
      line = line.slice(length);
      width = measureText(line);
    }
  }
  return [...lines, line];
}

/** How much of a word that is longer than a line fits on one. */
function fittingLength(word: string): number {
  let length = 0;
  for (const letter of letters.segment(word)) {
    const end = letter.index + letter.segment.length;
    if (length > 0 && measureText(word.slice(0, end)) > textWidth) break;
    length = end;
  }
  return length;
}
