import type { Pair } from '../../canvas/canvas-section';
import type { HeaderEntry } from './header-info';
import type { HeaderLook } from './header-look';

const gripColor = '#BBBBBB';

/** What a header is like while it is drawn. */
export interface HeaderView {
  readonly context: CanvasRenderingContext2D;
  readonly size: Pair;
  readonly isColumn: boolean;
  /** The first column is at the right. */
  readonly isMirrored: boolean;
  readonly fontPixels: number;
  /** How wide the grip of the current entry is. */
  readonly gripPixels: number;
  readonly hasGrip: (entry: HeaderEntry) => boolean;
}

/** Draws entries. All lines fill whole pixels, so that they are sharp on every display. */
export class HeaderPainter {
  /** In the font of this size. */
  private readonly characterWidths = new Map<string, number>();
  private measuredPixels = 0;

  constructor(
    private readonly look: HeaderLook,
    private readonly labelOf: (index: number) => string,
  ) {}

  /**
   * Draws entries that stand side by side. What looks the same is drawn in one go, since a canvas takes as long for
   * another colour or font as for what it then draws.
   */
  drawEntries(view: HeaderView, entries: Iterable<HeaderEntry>): void {
    const { look } = this;
    const [length, breadth] = view.isColumn ? view.size : [view.size[1], view.size[0]];
    const placed: { entry: HeaderEntry; start: number }[] = [];
    for (const entry of entries) {
      const { size, pos } = entry;
      if (size > 0) placed.push({ entry, start: view.isMirrored ? length - pos : pos - size });
    }
    if (placed.length === 0) return;

    const ground = Math.min(...placed.map(({ start }) => start));
    const groundEnd = Math.max(...placed.map(({ entry, start }) => start + entry.size));
    fill(view, look.backgroundColor, ground, 0, groundEnd - ground, breadth);
    for (const { entry, start } of placed) {
      const background = this.backgroundOf(view, entry, start);
      if (background !== look.backgroundColor) fill(view, background, start, 0, entry.size, breadth);
      if (view.hasGrip(entry)) this.drawGrip(view, start, entry.size, breadth);
    }
    this.prepareText(view);
    for (const { entry, start } of placed) this.drawLabel(view, entry, start);
    // The grid has its lines in the same place.
    const line = app.roundedDpiScale;
    for (const { entry, start } of placed)
      fill(view, look.borderColor, view.isMirrored ? start : start + entry.size - line, 0, line, breadth);
  }

  /** The line between the header and the cells, in the gap that the layout leaves there. */
  drawEdge(view: HeaderView, isCellsSideLeft = false): void {
    const line = app.roundedDpiScale;
    const [length, breadth] = view.isColumn ? view.size : [view.size[1], view.size[0]];
    fill(view, this.look.borderColor, 0, isCellsSideLeft ? -line : breadth, length, line);
  }

  private backgroundOf({ context, isColumn, size }: HeaderView, entry: HeaderEntry, start: number) {
    const { selectionBackgroundGradient: colors, hoverColor, backgroundColor } = this.look;
    if (!isSelected(entry)) return entry.isOver ? hoverColor : backgroundColor;
    const [first, second, third] = colors;
    if (first === second && second === third) return first;
    const gradient = isColumn
      ? context.createLinearGradient(start, 0, start, size[1])
      : context.createLinearGradient(0, start, 0, start + entry.size);
    for (const [i, color] of colors.entries()) gradient.addColorStop(i / 2, color);
    return gradient;
  }

  private drawGrip(view: HeaderView, start: number, size: number, breadth: number): void {
    const pixel = app.roundedDpiScale;
    const half = view.gripPixels / 2;
    const center = Math.round(view.isMirrored ? start + half : start + size - half);
    for (const bar of [center - 3 * pixel, center + pixel])
      fill(view, gripColor, bar, 4 * pixel, 2 * pixel, breadth - 8 * pixel);
  }

  private prepareText({ context, fontPixels }: HeaderView): void {
    context.font = `${fontPixels}px ${this.look.fontFamily}`;
    context.textAlign = 'left';
    context.textBaseline = 'middle';
    if (fontPixels === this.measuredPixels) return;
    this.measuredPixels = fontPixels;
    this.characterWidths.clear();
  }

  private drawLabel(view: HeaderView, entry: HeaderEntry, start: number): void {
    const { context, isColumn, fontPixels, size: section } = view;
    const { size, index } = entry;
    const label = this.labelOf(index);
    const [width, height] = isColumn ? [size, section[1]] : [section[0], size];
    // What is lower than its digits shows none.
    if (height < 0.7 * fontPixels) return;
    context.fillStyle = isSelected(entry) ? this.look.selectionTextColor : this.look.textColor;
    const x = isColumn ? start + width / 2 : width / 2;
    // Digits have nothing below their line, so their middle is a little higher than that of the text.
    const lowered = height > 1.2 * fontPixels ? app.roundedDpiScale : 0;
    const y = Math.round((isColumn ? 0 : start) + height / 2 + lowered);
    const room = isColumn ? Infinity : width - 4 * app.roundedDpiScale;
    // Digits fit into any row that shows them. A clip costs more than the text.
    if (!isColumn || this.widthOf(context, label) <= width) this.drawCentered(context, label, x, y, room);
    else this.drawClipped(view, start, size, () => this.drawCentered(context, label, x, y, room));
  }

  /**
   * The first time that a browser draws a text takes it ten times as long as later, and whoever rushes through a sheet
   * sees new labels in each frame. So each is put together from its end, of which there are few, and what stands before
   * that, which it shares with its neighbours. What needs more than its room moves together.
   */
  private drawCentered(
    context: CanvasRenderingContext2D,
    label: string,
    x: number,
    y: number,
    room: number,
  ): void {
    const cut = label.length - (label < 'A' ? 2 : 1);
    const [head, end] = cut > 0 ? [label.slice(0, cut), label.slice(cut)] : ['', label];
    const headWidth = this.widthOf(context, head);
    const endWidth = this.widthOf(context, end);
    const squeeze = Math.min(1, room / (headWidth + endWidth));
    const start = x - ((headWidth + endWidth) * squeeze) / 2;
    if (head) context.fillText(head, start, y, squeeze < 1 ? headWidth * squeeze : undefined);
    context.fillText(end, start + headWidth * squeeze, y, squeeze < 1 ? endWidth * squeeze : undefined);
  }

  /** Adds up its characters: to measure a new text takes as long as to draw it. */
  private widthOf(context: CanvasRenderingContext2D, text: string): number {
    let width = 0;
    for (const character of text) {
      let known = this.characterWidths.get(character);
      if (known === undefined) {
        known = context.measureText(character).width;
        this.characterWidths.set(character, known);
      }
      width += known;
    }
    return width;
  }

  /** Keeps the letters of a narrow column away from its neighbours. */
  private drawClipped({ context, size }: HeaderView, start: number, length: number, draw: () => void) {
    context.save();
    context.beginPath();
    context.rect(start, 0, length, size[1]);
    context.clip();
    draw();
    context.restore();
  }
}

export function isSelected({ isCurrent, isHighlighted }: HeaderEntry): boolean {
  return isCurrent || isHighlighted;
}

/** Fills a rectangle that is given along the header and across it. */
function fill(
  { context, isColumn }: HeaderView,
  style: string | CanvasGradient,
  start: number,
  startAcross: number,
  length: number,
  breadth: number,
): void {
  context.fillStyle = style;
  if (isColumn) context.fillRect(start, startAcross, length, breadth);
  else context.fillRect(startAcross, start, breadth, length);
}
