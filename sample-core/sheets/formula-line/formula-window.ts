import type { Rectangle } from '../../shared/rectangle';
import type { CellEdit } from '../sheet-view';
import { colouredPieces, type Piece } from './formula-references';
import { FormulaLines, lineHeight } from './formula-window-lines';

/** Pages tell by it which window the user writes in. */
export const formulaWindowId = 100_000;
/** Two buttons stand before the text, and one behind it. */
export const buttonWidth = 24;
const paddingPixels = 6;
const topPixels = 2;
const mostLines = 6;

export type FormulaButton = 'sum' | 'equals' | 'cancel' | 'accept' | 'expand';

/** The line above the sheet that shows what is in the cell, and in which one can write it. In pixels of the page. */
export class FormulaWindow {
  width = 600;
  isExpanded = false;
  /** The user holds the mouse button, and selects by moving. */
  isPressed = false;
  lastPress = { timeMs: 0, offset: 0, count: 0 };
  /** The first line that one sees. */
  private scrolledLines = 0;
  private lines = new FormulaLines('', 0);

  /** Phones have no room for them. */
  constructor(private readonly hasButtons: () => boolean) {}

  get lineCount(): number {
    return this.isExpanded ? mostLines : 1;
  }

  get height(): number {
    return this.lineCount * lineHeight + 2 * topPixels;
  }

  /** Where the text may be. */
  get textArea(): Rectangle {
    const x = this.hasButtons() ? 2 * buttonWidth + paddingPixels : paddingPixels;
    const width = Math.max(40, this.width - x - buttonWidth - paddingPixels);
    return { x, y: topPixels, width, height: this.lineCount * lineHeight };
  }

  /** The text is taken as it is now, and scrolled so that the caret can be seen. */
  show(text: string, edit: CellEdit | undefined): void {
    const { width } = this.textArea;
    this.lines = new FormulaLines(text, width);
    const line = edit ? this.lines.lineOf(edit.caret) : 0;
    const last = Math.max(0, this.lines.all.length - this.lineCount);
    this.scrolledLines = Math.min(last, line, Math.max(this.scrolledLines, line - this.lineCount + 1));
  }

  get shownLines(): Piece[][] {
    const { all, text } = this.lines;
    const shown = all.slice(this.scrolledLines, this.scrolledLines + this.lineCount);
    return shown.map(({ start, end }) => colouredPieces(text, start, end));
  }

  /** Tells where the text stands, for those who want to know if it looks different. */
  get look(): string {
    return JSON.stringify([this.lines.text, this.scrolledLines, this.width, this.lineCount]);
  }

  caretAt(offset: number): Rectangle {
    return this.place(this.lines.caretAt(offset));
  }

  selectionAreas(start: number, end: number): Rectangle[] {
    const { y, height } = this.textArea;
    return this.lines
      .areasOf(start, end)
      .map((area) => this.place(area))
      .filter((area) => area.y >= y && area.y < y + height);
  }

  offsetAt(x: number, y: number): number {
    const area = this.textArea;
    return this.lines.offsetAt(x - area.x, y - area.y + this.scrolledLines * lineHeight);
  }

  /** The place above or below another one; the text's start or end when there is no such line. */
  offsetBeside(offset: number, lines: number): number {
    const line = this.lines.lineOf(offset) + lines;
    if (line < 0) return 0;
    if (line >= this.lines.all.length) return this.lines.text.length;
    return this.lines.offsetInLine(line, this.lines.caretAt(offset).x);
  }

  buttonAt(x: number, y: number, isEdited: boolean): FormulaButton | undefined {
    if (y > lineHeight + 2 * topPixels) return undefined;
    if (x >= this.width - buttonWidth) return 'expand';
    if (!this.hasButtons() || x >= 2 * buttonWidth) return undefined;
    if (x < buttonWidth) return isEdited ? 'cancel' : 'sum';
    return isEdited ? 'accept' : 'equals';
  }

  private place({ x, y, width, height }: Rectangle): Rectangle {
    const area = this.textArea;
    return { x: x + area.x, y: y + area.y - this.scrolledLines * lineHeight, width, height };
  }
}
