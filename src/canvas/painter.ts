import { Point, type Bounds, type LatLng } from '../base/geometry';
import type { DocumentMap } from '../map/map';
import type { CanvasOverlay } from '../overlay/on-canvas/canvas-overlay';
import { SplitsSection, TilePixelGridSection } from './debug-sections';
import { OverlaySection } from './overlay-section';
import type { PaintedDocument } from './painted-document';
import { CanvasSectionContainer } from './section-container';
import { SheetGridSection } from './sheet-grid';
import { TilesSection } from './tiles-section';
import { ZoomAnimation, type ZoomEnd } from './zoom-animation';
import { paneAtRest, paneInZoom, type PaneFrame } from './zoom-frame';
import { ZoomState } from './zoom-state';

/** Where things are at the moment, in core pixels. Made once for each time that the canvas is drawn. */
export interface PaintContext {
  viewBounds: Bounds;
  /** The parts of the document that are in sight. The one that scrolls in both directions comes last. */
  paneBoundsList: Bounds[];
  splitPos: Point;
}

/**
 * The painter: makes the canvas sections that show the document, and has them drawn while the view moves and zooms.
 * The document's layer owns it.
 */
export class Painter {
  readonly map: DocumentMap;
  readonly sections: CanvasSectionContainer;
  tilesSection: TilesSection | undefined;
  /** Spreadsheets only. */
  gridSection: SheetGridSection | undefined;

  private readonly zoomState = new ZoomState();
  private readonly zoomAnimation: ZoomAnimation;
  private readonly sizeObserver: ResizeObserver;
  private isUpdating = false;
  private displayFrame: number | undefined;
  private drawnFrame: CSSNumberish | null | undefined;

  constructor(readonly layer: PaintedDocument) {
    this.map = layer.map;
    this.zoomAnimation = new ZoomAnimation(layer, this, this.zoomState);
    // A sheet shows nothing until it has its first cell cursor.
    const container = new CanvasSectionContainer(layer.elements.canvas, layer.isSpreadsheet());
    this.sections = container;
    if (layer.isSpreadsheet()) container.setClearColor('white');
    app.sectionContainer = container;
    container.testing = navigator.webdriver;
    const { x, y } = this.map.getSize();
    container.onResize(x, y);
    container.mirrorInputOf(this.map.getContainer());
    this.sizeObserver = new ResizeObserver(() => layer.paneGeometry.syncSize());
    const room = document.getElementById('document-container');
    if (room) this.sizeObserver.observe(room);
  }

  /** Ends everything that would go on without the layer. */
  dispose(): void {
    this.isUpdating = false;
    if (this.displayFrame !== undefined) cancelAnimationFrame(this.displayFrame);
    this.zoomAnimation.dispose();
    this.sizeObserver.disconnect();
    this.sections.dispose();
    if (app.sectionContainer === this.sections) app.sectionContainer = undefined;
  }

  // ---- Sections ---------------------------------------------------------------------------------------------
  addTilesSection(): void {
    this.tilesSection = new TilesSection(this.layer, this);
    this.sections.addSection(this.tilesSection);
    this.sections.setDocumentAnchorSection(this.tilesSection.name);
  }

  /** The layer makes the overlay, with the context of `sections`, and keeps it as `canvasOverlay`. */
  addOverlaySection(overlay: CanvasOverlay): void {
    this.sections.addSection(new OverlaySection(this.layer, overlay));
  }

  addGridSection(): void {
    this.gridSection = new SheetGridSection(this.layer, this);
    this.sections.addSection(this.gridSection);
  }

  addSplitsSection(): void {
    this.sections.addSection(new SplitsSection(this.layer));
  }

  addTilePixelGridSection(): void {
    this.sections.addSection(new TilePixelGridSection());
  }

  // ---- Drawing ----------------------------------------------------------------------------------------------
  /** From now on draws on each display frame. Tells whether it did not do so already. */
  startUpdates(): boolean {
    if (this.isUpdating) return false;
    this.isUpdating = true;
    this.update();
    return true;
  }

  /** Draws once more. */
  stopUpdates(): boolean {
    if (!this.isUpdating) return false;
    this.isUpdating = false;
    this.update();
    return true;
  }

  /** The view was moved after we had drawn. So that this isn't always seen one frame late, we draw after it from now on. */
  onMove(): void {
    if (!this.isUpdating || this.drawnFrame !== document.timeline.currentTime) return;
    cancelAnimationFrame(this.displayFrame!);
    this.displayFrame = undefined;
    this.update();
  }

  /** Draws on the next display frame, however often it is called until then. */
  update(): void {
    this.displayFrame ??= requestAnimationFrame(() => {
      this.displayFrame = undefined;
      this.drawnFrame = document.timeline.currentTime;
      this.sections.requestReDraw();
      if (this.isUpdating) this.update();
    });
  }

  /** Everything is being drawn, so that the next display frame has nothing left to do. */
  onDraw(): void {
    if (this.displayFrame === undefined || this.isUpdating) return;
    cancelAnimationFrame(this.displayFrame);
    this.displayFrame = undefined;
  }

  /** Others have moved the text below them by so much. On the screen, it stays where it is. */
  followText(yCorePixels: number, topCorePixels = 0): void {
    this.tilesSection?.stayStill(topCorePixels, () =>
      this.sections.getSectionWithName('scroll')?.scrollWithin(0, yCorePixels),
    );
  }

  // ---- Where things are, in core pixels ---------------------------------------------------------------------
  getSplitPos(): Point {
    const split = this.layer.getSplitPanesContext()?.getSplitPos();
    return split ? split.multiplyBy(app.dpiScale) : new Point(0, 0);
  }

  paintContext(): PaintContext {
    const viewBounds = this.map.getPixelBoundsCore();
    return {
      viewBounds,
      paneBoundsList: this.layer.getSplitPanesContext()?.getPxBoundList(viewBounds) ?? [viewBounds],
      splitPos: this.getSplitPos(),
    };
  }

  /**
   * Where on the canvas a pane shows its part of the document, also in the frames of a zoom. Whatever is drawn over
   * the tiles goes by this and so stays in its place.
   */
  paneFrame(pane: Bounds, context = this.paintContext()): PaneFrame {
    const { frameScale: scale, fixedPoint, isPlanned: mayLieOutside } = this.zoomState;
    if (!scale || !fixedPoint) return paneAtRest(pane, context);
    const documentSize = this.layer.isSpreadsheet() ? undefined : new Point(...app.view.size.pixels);
    return paneInZoom(pane, context, { scale, fixedPoint, mayLieOutside, documentSize });
  }

  /** The same for all panes that are in sight. */
  paneFrames(): PaneFrame[] {
    const context = this.paintContext();
    return context.paneBoundsList.map((pane) => this.paneFrame(pane, context));
  }

  /** Where the tiles section stands on the canvas. */
  getTileSectionPos(): Point {
    return new Point(...(this.tilesSection?.myTopLeft ?? [0, 0]));
  }

  // ---- Zoom -------------------------------------------------------------------------------------------------
  get isZooming(): boolean {
    return this.zoomState.isZooming;
  }

  get frameScale(): number | undefined {
    return this.zoomState.frameScale;
  }

  waitForTiles(): boolean {
    return this.zoomState.waitForTiles;
  }

  /** The level where a zoom that is ending will arrive. */
  get zoomTarget(): number | undefined {
    return this.zoomAnimation.target;
  }

  zoomStep(zoom: number, center: LatLng): void {
    this.zoomAnimation.step(zoom, center);
  }

  zoomStepEnd(end: ZoomEnd): void {
    this.zoomAnimation.end(end);
  }

  /** From the zoom that is shown now to another one. */
  runZoomAnimation(end: ZoomEnd): void {
    this.zoomAnimation.run(end);
  }

  /** The canvas has lost its picture. */
  onCanvasResize(): void {
    this.zoomAnimation.onCanvasResize();
  }
}
