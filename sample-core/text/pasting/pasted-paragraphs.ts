import type { Format, LetterFormat, ParagraphFormat } from '../../shared/format';
import { StyledText } from '../../shared/styled-text';
import { paragraphLookOf } from '../layout/looks';

export interface PastedParagraph {
  format: ParagraphFormat;
  pieces: StyledText[];
}

/** An item of a list. Only its first paragraph has a mark. */
export interface PastedItem {
  list: 'bullet' | 'number';
  level: number;
  isMarked: boolean;
}

/** Puts paragraphs together from the texts and the ends of lines that a page has, one after the other. */
export class PastedParagraphs {
  readonly all: PastedParagraph[] = [];
  private open: PastedParagraph | undefined;
  /** Counts only when a text comes behind it on the same line. */
  private blank: StyledText | undefined;
  /** A line that was ended within its paragraph, so that the next one stays close. */
  private broken: PastedParagraph | undefined;
  private hasBlocks = false;

  /** A piece of a line, and no paragraph of its own. */
  get isPiece(): boolean {
    return !this.hasBlocks && this.all.length <= 1;
  }

  write(text: string, letters: LetterFormat, format: ParagraphFormat, item?: PastedItem): void {
    const shown = text.replace(/[ \t\r\n\f]+/g, ' ');
    const words = shown.replace(/^ | $/g, '');
    const blank = StyledText.of(' ', letters);
    const isAtEdge = this.all.length === 0 && !this.hasBlocks;
    if (shown.startsWith(' ') && (this.open || isAtEdge)) this.blank ??= blank;
    if (!words) return;
    // A browser writes a blank at the edge of what is copied so that it is not lost.
    if (words === '\u00a0') {
      this.begin(format, item);
      this.blank ??= blank;
      return;
    }
    this.writeExactly(words, letters, format, item);
    if (shown.endsWith(' ')) this.blank = blank;
  }

  writeExactly(text: string, letters: Format, format: ParagraphFormat, item?: PastedItem): void {
    const { pieces } = this.begin(format, item);
    if (this.blank) pieces.push(this.blank);
    this.blank = undefined;
    pieces.push(StyledText.of(text, letters));
  }

  breakLine(format: ParagraphFormat, item?: PastedItem): void {
    this.broken = this.begin(format, item);
    this.open = undefined;
    this.blank = undefined;
  }

  /** Before and behind everything that has lines of its own. */
  endParagraph(): void {
    this.hasBlocks = true;
    this.open = undefined;
    this.blank = undefined;
    this.broken = undefined;
  }

  /** What comes next belongs to a new cell, which has a paragraph in any case. */
  writeCell(format: ParagraphFormat, write: () => void): void {
    this.endParagraph();
    const count = this.all.length;
    write();
    this.endParagraph();
    if (this.all.length === count) this.all.push({ format, pieces: [] });
    const first = this.all[count]!;
    first.format = { ...first.format, begins: format.begins };
  }

  finish(): void {
    if (this.open && this.blank && this.isPiece) this.open.pieces.push(this.blank);
  }

  private begin(format: ParagraphFormat, item?: PastedItem): PastedParagraph {
    if (this.open) return this.open;
    const own = { ...format };
    if (item) {
      const { list, level, isMarked } = item;
      Object.assign(own, { list, level: level || undefined, bullet: isMarked ? '' : undefined });
      item.isMarked = true;
    }
    if (this.broken) {
      if (paragraphLookOf(this.broken.format).below > 0) this.broken.format.below = 0;
      if (paragraphLookOf(own).above > 0) own.above = 0;
      this.broken = undefined;
    }
    this.open = { format: own, pieces: [] };
    this.all.push(this.open);
    return this.open;
  }
}
