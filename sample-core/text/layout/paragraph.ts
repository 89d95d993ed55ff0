import { type Format, type LetterPicture, type PageMargins, pictureLetter } from '../../shared/format';
import { fitInto } from '../../shared/pictures';
import type { Run, StyledText } from '../../shared/styled-text';
import { type Look, lookOf, paragraphLookOf, penOf } from './looks';
import { columnWidthOf, highestPicture, usualMargins } from './page-size';

/** A line of a paragraph. Its place is that in the paragraph, in twips. */
export interface ParagraphLine {
  /** Where it begins in the content. */
  start: number;
  top: number;
  height: number;
  /** How far below its top the letters stand. */
  baseline: number;
  /** By how much a picture stands out above the letters. */
  roomAboveLetters: number;
}

/** A paragraph broken into lines. It never changes. */
export class Paragraph {
  readonly format: Format;
  readonly look: Look;
  readonly content: StyledText;
  readonly lines: ParagraphLine[];
  readonly height: number;

  /** Takes the line feed that it begins with, too. */
  constructor(
    readonly whole: StyledText,
    readonly margins: PageMargins = usualMargins,
  ) {
    this.format = whole.formatAt(0);
    this.look = paragraphLookOf(this.format);
    this.content = whole.slice(1);
    this.lines = this.measureLines();
    const { top, height } = this.lines.at(-1)!;
    this.height = top + height;
  }

  /** Where the text begins, seen from the left edge of its column. */
  indentOf(lineIndex: number): number {
    const { indent, firstLine, list, level } = this.look;
    const listIndent = list === 'none' ? 0 : (level + 1) * listStep;
    return indent + listIndent + (lineIndex === 0 ? firstLine : 0);
  }

  widthOf(lineIndex: number): number {
    const width = columnWidthOf(this.format, this.margins) - this.indentOf(lineIndex) - this.look.rightIndent;
    return Math.max(width, narrowest);
  }

  /** Of a piece of its content that begins there, seen from the left edge of the column. */
  measure(text: StyledText, start: number): number {
    let width = 0;
    for (const piece of this.piecesOf(text))
      width += this.widthOfPiece(piece.text, piece.format, start + width);
    return width;
  }

  /** Tabs stand alone where they lead to tab stops. */
  piecesOf({ runs, text }: StyledText): Run[] {
    if (this.look.tabs.length === 0 || !text.includes('\t')) return runs;
    return runs.flatMap((run) =>
      (run.text.match(/\t|[^\t]+/g) ?? []).map((piece) => ({ ...run, text: piece })),
    );
  }

  widthOfPiece(text: string, format: Format, start: number): number {
    if (isPicture(text, format)) return this.sizeOfPicture(format.picture).width * text.length;
    const tabStop = text === '\t' && this.look.tabs.find((place) => place > start + 1);
    return tabStop ? tabStop - start : penOf(lookOf(format, this.format)).measure(text);
  }

  /** No picture is larger than its column, which may have become narrower since. */
  sizeOfPicture(picture: LetterPicture): { width: number; height: number } {
    return fitInto(picture, { width: Math.min(this.widthOf(0), this.widthOf(1)), height: highestPicture });
  }

  private measureLines(): ParagraphLine[] {
    const starts = breakLines(this);
    let top = 0;
    return starts.map((start, index) => {
      const size = this.largestSizeIn(start, starts[index + 1]);
      const lettersHeight = Math.round(size * neededHeight * this.look.lineSpacing);
      const lettersBaseline = Math.round((lettersHeight - size * neededHeight) / 2 + size * ascent);
      const baseline = Math.max(lettersBaseline, this.highestPictureIn(start, starts[index + 1]));
      const roomAboveLetters = baseline - lettersBaseline;
      const height = lettersHeight + roomAboveLetters;
      const line = { start, top, height, baseline, roomAboveLetters };
      top += height;
      return line;
    });
  }

  private highestPictureIn(start: number, end?: number): number {
    if (!this.content.text.includes(pictureLetter)) return 0;
    const heights = this.content
      .slice(start, end)
      .runs.map(({ text, format }) =>
        isPicture(text, format) ? this.sizeOfPicture(format.picture).height : 0,
      );
    return Math.max(0, ...heights);
  }

  private largestSizeIn(start: number, end?: number): number {
    if (this.content.length === 0) return lookOf(this.format, this.format).size * 20;
    const sizes = this.content.slice(start, end).runs.map((run) => lookOf(run.format, this.format).size * 20);
    return Math.max(...sizes);
  }
}

/** Such a piece holds one picture or several of the same. */
export function isPicture(text: string, format: Format): format is Format & { picture: LetterPicture } {
  return format.picture !== undefined && text.startsWith(pictureLetter);
}

const narrowest = 300;

/** By how much the items of a list stand further in than those around it. */
const listStep = 420;

/** In font sizes. */
const neededHeight = 1.2;
const ascent = 0.94;

export const letterBreaks = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

/** No line holds more characters, however narrow they are. */
const longestLine = 1000;

/** With the blanks around them. A picture is a word of its own. */
const words = new RegExp(`\\s*(?:${pictureLetter}|[^\\s${pictureLetter}]+)\\s*|\\s+`, 'g');

function breakLines(paragraph: Paragraph): number[] {
  const { content } = paragraph;
  const starts = [0];
  let lineStart = 0;
  let width = 0;
  let room = paragraph.widthOf(0);
  const measure = (start: number, end: number, before = 0): number =>
    paragraph.measure(content.slice(start, end), paragraph.indentOf(starts.length - 1) + before);
  const beginLine = (start: number): void => {
    starts.push((lineStart = start));
    room = paragraph.widthOf(1);
  };
  for (const { 0: word, index } of content.text.matchAll(words)) {
    const end = index + word.length;
    const visibleEnd = index + word.trimEnd().length;
    if (index > lineStart && width + measure(index, visibleEnd, width) > room) {
      beginLine(index);
      width = 0;
    }
    width += measure(index, end, width);
    while (width > room && measure(lineStart, Math.min(visibleEnd, lineStart + longestLine)) > room) {
      const rest = content.slice(lineStart, lineStart + longestLine);
      beginLine(lineStart + fittingLength(paragraph, rest, room));
      width = measure(lineStart, Math.min(end, lineStart + longestLine));
    }
  }
  return starts;
}

/** How much of a word that is longer than a line fits on one. */
function fittingLength(paragraph: Paragraph, word: StyledText, room: number): number {
  let length = 0;
  for (const letter of letterBreaks.segment(word.text)) {
    const end = letter.index + letter.segment.length;
    if (length > 0 && paragraph.measure(word.slice(0, end), 0) > room) break;
    length = end;
  }
  return length;
}
