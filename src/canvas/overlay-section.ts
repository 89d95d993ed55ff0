import type { CanvasOverlay } from '../overlay/on-canvas/canvas-overlay';
import { CanvasSection, type Pair } from './canvas-section';
import type { PaintedDocument } from './painted-document';
import { CSections } from './sections-table';
import type { TileSectionManager } from './tile-section-manager';

/** Where carets, selections and shapes are drawn: right over the tiles. */
export class OverlaySection extends CanvasSection {
  override boundToSection = CSections.Tiles.name;
  override sectionProperties: { docLayer: PaintedDocument; tsManager: TileSectionManager };

  constructor(
    private readonly overlay: CanvasOverlay,
    docLayer: PaintedDocument,
    tsManager: TileSectionManager,
  ) {
    super(CSections.Overlays);
    this.sectionProperties = { docLayer, tsManager };
    overlay.setOverlaySection(this);
  }

  override onInitialize(): void {
    this.overlay.onInitialize();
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
