/*
 * Hands resizes, draws and mouse moves of a canvas section on to the overlay, which does the work
 * itself. Constructing the section also registers it with the overlay, so one overlay has to exist
 * first and knows its section from then on.
 */
import type { CanvasOverlay } from '../overlay/on-canvas/canvas-overlay';
import { CanvasSection, type Pair } from './canvas-section';
import type { PaintedDocument } from './painted-document';
import { CSections } from './sections-table';

/** Where carets, selections and shapes are drawn: right over the tiles. */
export class OverlaySection extends CanvasSection {
  override boundToSection = CSections.Tiles.name;

  constructor(
    override readonly docLayer: PaintedDocument,
    private readonly overlay: CanvasOverlay,
  ) {
    super(CSections.Overlays);
    overlay.setOverlaySection(this);
  }

  override onResize(): void {
    this.overlay.onResize();
  }

  override onDraw(): void {
    this.overlay.onDraw();
  }

  override onMouseMove(point: Pair): void {
    this.overlay.onMouseMove(point);
  }
}
