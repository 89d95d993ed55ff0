import type { TileCoordData } from '../document/tile-coords';
import { CanvasSection } from './canvas-section';
import type { PaintedDocument, PaintedTile } from './painted-document';
import { CSections } from './sections-table';
import type { PaintContext, TileSectionManager } from './tile-section-manager';

/** Shows the document: its tiles, and the pages below them. */
export class TilesSection extends CanvasSection {
  override sectionProperties: { docLayer: PaintedDocument; tsManager: TileSectionManager };

  constructor(docLayer: PaintedDocument, tsManager: TileSectionManager) {
    super(CSections.Tiles);
    this.sectionProperties = { docLayer, tsManager };
  }

  /** Draws one tile on top of what is there. */
  paint(_tile: PaintedTile, _context?: PaintContext): void {}

  /** Goes on for as long as `visit` returns true. */
  forEachTileInView(
    _zoom: number,
    _part: number,
    _context: PaintContext,
    _visit: (tile: PaintedTile | undefined, coords: TileCoordData) => boolean,
  ): void {}

  haveAllTilesInView(_zoom?: number, _part?: number, _context?: PaintContext): boolean {
    return false;
  }
}
