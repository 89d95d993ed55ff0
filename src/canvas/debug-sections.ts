/*
 * Paints two red aids for checking the display, each a section bound to the tiles and not
 * interactable. One asks the document's layer for the split at each draw, the other goes by the
 * size of the canvas alone.
 */
import { CanvasSection } from './canvas-section';
import type { PaintedDocument } from './painted-document';
import { CSections } from './sections-table';

/** Frames the frozen part of a sheet in red. */
export class SplitsSection extends CanvasSection {
  override interactable = false;
  override boundToSection = CSections.Tiles.name;

  constructor(override readonly docLayer: PaintedDocument) {
    super(CSections.Debug.Splits);
  }

  override onDraw(): void {
    const split = this.docLayer.getSplitPanesContext()?.getSplitPos();
    if (!split) return;
    this.context.strokeStyle = 'red';
    // The split is in CSS pixels, the canvas in its own: at a scale of 2, a split at 100, 50 is
    // framed as 200 by 100.
    this.context.strokeRect(0, 0, split.x * app.dpiScale, split.y * app.dpiScale);
  }
}

/** Lines eight pixels apart over the whole canvas: whatever scales it shows in them. */
export class TilePixelGridSection extends CanvasSection {
  override interactable = false;
  override boundToSection = CSections.Tiles.name;

  constructor() {
    super(CSections.Debug.TilePixelGrid);
  }

  override onDraw(): void {
    const [width, height] = this.containerObject.getViewSize();
    const lines = new Path2D();
    // Half a pixel in, a line of width 1 fills one row of pixels instead of blurring over two.
    for (let y = 0.5; y < height; y += 8) {
      lines.moveTo(0.5, y);
      lines.lineTo(width + 0.5, y);
    }
    for (let x = 0.5; x < width; x += 8) {
      lines.moveTo(x, 0.5);
      lines.lineTo(x, height + 0.5);
    }
    this.context.lineWidth = 1;
    this.context.strokeStyle = '#ff0000';
    this.context.stroke(lines);
  }
}
