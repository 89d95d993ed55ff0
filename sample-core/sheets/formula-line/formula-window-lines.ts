import { familiesOf, Ruler } from '../../shared/fonts';
import type { Rectangle } from '../../shared/rectangle';
import { firstIndexWhere } from '../model/runs';

/** A line of the text as it is broken in the formula's window: offsets in the text. */
interface FormulaLine {
  start: number;
  end: number;
  /** The last place for the caret. Where the next line goes on with the same paragraph, the end is that line's start. */
  last: number;
}

export const formulaFont = `13px ${familiesOf('DejaVu Sans', false, false)}`;
export const lineHeight = 20;
const caretHeight = 17;
const ruler = new Ruler(formulaFont);

/** Where the letters of a text are, when it is broken to a width. In pixels from the first line's corner. */
export class FormulaLines {
  readonly all: FormulaLine[] = [];

  constructor(
    readonly text: string,
    private readonly width: number,
  ) {
    let start = 0;
    for (const paragraph of text.split('\n')) {
      this.breakParagraph(start, start + paragraph.length);
      start += paragraph.length + 1;
    }
  }

  private breakParagraph(start: number, end: number): void {
    let lineStart = start;
    let next = start;
    // Formulas have few blanks, but may be broken where something new begins.
    for (const piece of this.text.slice(start, end).split(/(?<=[\s,;()+*/&])/)) {
      const pieceEnd = next + piece.length;
      if (next > lineStart && this.widthOf(lineStart, pieceEnd) > this.width) {
        this.all.push({ start: lineStart, end: next, last: next - 1 });
        lineStart = next;
      }
      for (;;) {
        const fitting = this.countFitting(lineStart, pieceEnd);
        if (lineStart + fitting >= pieceEnd) break;
        const from = lineStart;
        lineStart = this.wholeLetter(from + Math.max(1, fitting));
        this.all.push({ start: from, end: lineStart, last: lineStart - 1 });
      }
      next = pieceEnd;
    }
    this.all.push({ start: lineStart, end, last: end });
  }

  /** How many letters fit into a line. It looks only a little further than that, since a word can have any length. */
  private countFitting(start: number, end: number): number {
    let count = 64;
    while (start + count < end && this.widthOf(start, start + count) <= this.width) count *= 2;
    return firstIndexWhere(
      Math.min(count, end - start),
      (length) => this.widthOf(start, start + length + 1) > this.width,
    );
  }

  private widthOf(start: number, end: number): number {
    return ruler.measure(this.text.slice(start, end));
  }

  /** Some letters are two units long. */
  private wholeLetter(offset: number): number {
    return /[\udc00-\udfff]/.test(this.text.charAt(offset)) ? offset + 1 : offset;
  }

  lineOf(offset: number): number {
    return this.all.findLastIndex(({ start }) => start <= offset);
  }

  caretAt(offset: number): Rectangle {
    const line = this.lineOf(offset);
    const x = Math.round(this.widthOf(this.all[line]!.start, offset));
    return { x, y: line * lineHeight + 1, width: 0, height: caretHeight };
  }

  /** The place between two letters that is nearest to a point. */
  offsetAt(x: number, y: number): number {
    const index = Math.max(0, Math.min(this.all.length - 1, Math.floor(y / lineHeight)));
    return this.offsetInLine(index, x);
  }

  offsetInLine(index: number, x: number): number {
    const { start, last } = this.all[index]!;
    const isBehind = (letters: number): boolean =>
      (this.widthOf(start, start + letters) + this.widthOf(start, start + letters + 1)) / 2 > x;
    return this.wholeLetter(start + firstIndexWhere(last - start, isBehind));
  }

  /** One for each line that a stretch of the text is in. */
  areasOf(start: number, end: number): Rectangle[] {
    return this.all.flatMap((line, index) => {
      const from = Math.max(start, line.start);
      const to = Math.min(end, line.end);
      if (from >= to) return [];
      const x = Math.round(this.widthOf(line.start, from));
      const width = Math.max(1, Math.round(this.widthOf(line.start, to)) - x);
      return [{ x, y: index * lineHeight + 1, width, height: caretHeight }];
    });
  }
}
