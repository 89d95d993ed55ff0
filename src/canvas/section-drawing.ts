import type { CanvasSection } from './canvas-section';

/** What one sees around the pages. */
export const groundColor = '#f8f9fa';

/** Draws the sections onto the canvas. */
export class SectionDrawing {
  readonly context: CanvasRenderingContext2D;
  clearColor = groundColor;
  /** The tiles of a new zoom level are awaited. Until they come, the old picture stays under them. */
  isZoomChanged = false;
  private isEmpty = true;

  constructor(private readonly canvas: HTMLCanvasElement) {
    const context = canvas.getContext('2d', { alpha: false });
    if (!context) throw new Error(`The canvas "${canvas.id}" gives no drawing context`);
    this.context = context;
  }

  draw(sections: readonly CanvasSection[], elapsedMs?: number): void {
    if (this.isEmpty && sections.length === 0) return;
    const { context } = this;
    const isFilled = sections.some((section) => section.fillsCanvas && isShown(section));
    if (this.isEmpty || (!this.isZoomChanged && !isFilled)) this.clear();
    context.font = `${20 * app.dpiScale}px Verdana`;
    for (const section of sections) {
      if (!isShown(section)) continue;
      this.movePenTo(section);
      drawBackground(section, context);
      section.onDraw(elapsedMs);
      if (!section.borderColor) continue;
      this.movePenTo(section);
      context.lineWidth = app.dpiScale;
      context.strokeStyle = section.borderColor;
      context.strokeRect(0.5, 0.5, ...section.size);
    }
    context.resetTransform();
  }

  /** A new size empties the canvas, which then is black. */
  resize(width: number, height: number): void {
    Object.assign(this.canvas, { width, height });
    this.isEmpty = true;
  }

  /** For a canvas that isn't drawn yet. */
  clearIfEmpty(): void {
    if (this.isEmpty) this.clear();
  }

  clear(): void {
    this.isEmpty = false;
    const { context, canvas } = this;
    context.save();
    context.resetTransform();
    context.fillStyle = this.clearColor;
    context.fillRect(0, 0, canvas.width, canvas.height);
    context.restore();
  }

  movePenTo(section: CanvasSection): void {
    this.context.setTransform(1, 0, 0, 1, ...section.myTopLeft);
  }
}

/** Whether the section can be seen, and thus pointed at. */
export function isShown(section: CanvasSection): boolean {
  return section.isLocated && section.showSection && (!section.documentObject || section.isVisible);
}

function drawBackground(
  { backgroundColor, backgroundOpacity, size }: CanvasSection,
  context: CanvasRenderingContext2D,
) {
  if (!backgroundColor) return;
  context.globalAlpha = backgroundOpacity;
  context.fillStyle = backgroundColor;
  context.fillRect(0, 0, ...size);
  context.globalAlpha = 1;
}
