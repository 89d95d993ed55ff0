import { Point, type Bounds, type LatLng } from '../base/geometry';
import type { TileCoordData } from '../document/tile-coords';
import type { Map as DocumentMap } from '../map/map';
import type { CanvasOverlay } from '../overlay/canvas-overlay';
import type { PaintedDocument } from './painted-document';
import type { CanvasSectionContainer } from './section-container';
import type { TilesSection } from './tiles-section';
import { paneAtRest, paneInZoom, type PaneFrame } from './zoom-frame';
import { ZoomState } from './zoom-state';

/** Where things are at the moment, in core pixels. Made once for each time that the canvas is drawn. */
export interface PaintContext {
  tileSize: Point;
  viewBounds: Bounds;
  /** The parts of the document that are in sight. The one that scrolls in both directions comes last. */
  paneBoundsList: Bounds[];
  /** The document can have frozen panes, whether or not it has some now. */
  paneBoundsActive: boolean;
  splitPos: Point;
}

/**
 * The painter: makes the canvas sections that show the document, and has them drawn while the view moves and zooms.
 * The document's layer owns it.
 */
export class TileSectionManager {
  readonly _map: DocumentMap;
  readonly zoomState = new ZoomState();
  _sectionContainer!: CanvasSectionContainer;
  _tilesSection: TilesSection | undefined;

  constructor(readonly _layer: PaintedDocument) {
    this._map = _layer._map;
  }

  // ---- Sections ---------------------------------------------------------------------------------------------
  _addTilesSection(): void {}
  /** The layer makes the overlay, with the context of `_sectionContainer`, and keeps it as `_canvasOverlay`. */
  _addOverlaySection(_overlay: CanvasOverlay): void {}
  /** Spreadsheets only. */
  _addGridSection(): void {}
  _addSplitsSection(): void {}
  _addTilePixelGridSection(): void {}

  // ---- Drawing ----------------------------------------------------------------------------------------------
  /** From now on draws once on each display frame. Tells whether it did not do so already. */
  startUpdates(): boolean {
    return false;
  }

  stopUpdates(): boolean {
    return false;
  }

  update(): void {
    this._sectionContainer.requestReDraw();
  }

  /** Ends everything that would go on without the layer. */
  dispose(): void {}

  // ---- Where things are, in core pixels ---------------------------------------------------------------------
  getSplitPos(): Point {
    return new Point(0, 0);
  }

  _paintContext(): PaintContext {
    throw new Error('Not there yet.');
  }

  /** Give the context along to ask for many tiles at once. */
  coordsIntersectVisible(_coords: TileCoordData, _context?: PaintContext): boolean {
    return false;
  }

  /**
   * Where on the canvas a pane shows its part of the document, also in the frames of a zoom. Whatever is drawn over
   * the tiles goes by this and so stays in its place.
   */
  paneFrame(pane: Bounds, context = this._paintContext()): PaneFrame {
    const { _zoomFrameScale: scale, _newCenter: fixedPoint } = this.zoomState;
    if (!scale || !fixedPoint) return paneAtRest(pane, context);
    const documentSize = this._layer.isTabulo() ? undefined : new Point(...app.view.size.pixels);
    return paneInZoom(pane, context, { scale, fixedPoint, documentSize });
  }

  /** Where the tiles section stands on the canvas. */
  getTileSectionPos(): Point {
    return new Point(0, 0);
  }

  shouldDrawTabuloGrid(): boolean {
    return true;
  }

  // ---- Zoom -------------------------------------------------------------------------------------------------
  get _inZoomAnim(): boolean {
    return this.zoomState._inZoomAnim;
  }

  get _zoomFrameScale(): number | undefined {
    return this.zoomState._zoomFrameScale;
  }

  get _newCenter(): Point | undefined {
    return this.zoomState._newCenter;
  }

  waitForTiles(): boolean {
    return this.zoomState.waitForTiles;
  }

  zoomStep(_zoom: number, _center: LatLng): void {}

  zoomStepEnd(
    _zoom: number,
    _center: LatLng,
    _updateView: (center: LatLng) => void,
    _finish: () => void,
    _noGap?: boolean,
  ): void {}

  /** From the zoom that is shown now to another one. */
  runZoomAnimation(
    _zoom: number,
    _center: LatLng,
    _updateView: (center: LatLng) => void,
    _finish: () => void,
  ): void {}
}
