import type { Bounds } from '../base/geometry';
import type { PaintedDocument } from '../canvas/painted-document';
import { Painter } from '../canvas/painter';
import { PaneGeometry } from '../canvas/pane-geometry';
import { ScrollSection } from '../canvas/scroll-section';
import type { DecodedImage } from '../channel/incoming-message';
import type { CommentRecord, CoreRecord } from '../comments/records';
import type { DocumentMap } from '../map/map';
import { CanvasOverlay } from '../overlay/on-canvas/canvas-overlay';
import { SplitterLines } from '../overlay/on-canvas/splitter-lines';
import type { SheetLayer } from '../sheet/sheet-layer';
import type { SlideLayer } from '../slides/slide-layer';
import { readCaretRectangle, type CaretMessage } from './caret-message';
import { CommandValues, readAnswer } from './command-values';
import type { DocumentLayer } from './document-layer';
import { DragAndDrop } from './drag-and-drop';
import { FileBasedView } from './file-based-view';
import { GraphicSelection } from './graphic-selection';
import { GraphicViewSelections } from './graphic-view-selections';
import { HyperlinkPopup } from './hyperlink-popup';
import { InputForwarding } from './input-forwarding';
import { LayerElements } from './layer-elements';
import { followMap } from './layer-events';
import { LayerParts } from './layer-parts';
import { dispatch } from './message-table';
import { OwnCaret } from './own-caret';
import { OwnSteps } from './own-steps';
import { PaintedWindows } from './painted-windows';
import { PreviewRefresh } from './preview-refresh';
import { Replay } from './replay';
import { SearchResults } from './search-results';
import { SelectionHandles } from './selection-handles';
import { readSelectionRectangles } from './selection-outline';
import { TableSelection } from './table-selection';
import type { TextLayer } from './text-layer';
import { TextAbove } from './text-above';
import { TextSelections } from './text-selections';
import { TileDebugging } from './tile-debugging';
import { TileGrid } from './tile-grid';
import { TilePrefetch } from './tile-prefetch';
import { TileRequests } from './tile-requests';
import { TileStore } from './tile-store';
import { ToldView } from './told-view';
import { ViewCursors } from './view-cursors';
import { ViewList } from './view-list';
import { ViewSelections } from './view-selections';

export interface ExportFormat {
  /** What the user calls it. */
  label: string;
  format: string;
}

/**
 * The layer that shows the document: it turns what the core tells into a picture, and what the user does into messages
 * for the core. It makes its parts, which do most of the work, and leads them through the document's life and each
 * zoom. The class that it extends lists them.
 */
export abstract class CanvasTileLayer extends LayerParts implements DocumentLayer, PaintedDocument {
  /** Everything that the layer listens to ends with this. */
  readonly ended = new AbortController();
  /** From the map's `zoomstart` to its `zoomend`; no caret shows meanwhile. */
  isZooming = false;

  // ---- What the core has told -------------------------------------------------------------------------------

  /** The part that is shown, from 0. */
  selectedPart = 0;
  partCount = 1;
  previousPart = -1;
  /** The preview of the previous part has yet to show how the user left it. */
  previousPartNeedsUpdate = false;
  /** The size of a slide. */
  partWidthTwips = 0;
  partHeightTwips = 0;
  /** The gap below each slide, where those who only read see them all below each other. */
  readonly spaceBetweenPartsTwips = 300;
  /** What the core says of a sheet's background, such as "ffffff". */
  coreDocBGColor: string | undefined;

  viewId = -1;
  /** The view whose user edits at the moment, or -1. */
  editorId = -1;

  // ---- What others keep here --------------------------------------------------------------------------------

  following: DocumentLayer['following'];
  followedViewId = -1;
  shiftKeyPressed = false;
  masterPageChanged = false;
  /** In which the user can download the document, for the host page. */
  readonly exportFormats: ExportFormat[] = [];

  // ---- What only one kind of document has -------------------------------------------------------------------

  readonly pages?: TextLayer;
  readonly sheets?: SheetLayer;
  readonly slides?: SlideLayer;

  // ---- What each kind of document does in its own way -------------------------------------------------------

  abstract onStatusMessage(message: string): void;
  abstract onSetPartMessage(message: string): void;
  abstract onInvalidateTilesMessage(message: string): void;
  /** The core has heard the zoom. */
  onZoomTold(): void {}

  onCommandValuesMessage(message: string): void {
    const answer = readAnswer(message) as { comments?: CoreRecord[]; redlines?: CoreRecord[] } | undefined;
    if (answer?.comments) this.map.fire('comments', answer.comments);
    else if (answer?.redlines) this.map.fire('trackedchanges', answer.redlines);
    else this.commandValues.onCommandValuesMsg(message);
  }

  /** Gives a comment that is yet to be written its place: where its user is. */
  abstract newAnnotation(comment: CommentRecord): void;

  onTextSelectionMessage(message: string): void {
    this.textSelections.onMessage(message);
  }

  // Sheets read places in their own way.
  getCaretRectangle(message: CaretMessage): Bounds | undefined {
    return readCaretRectangle(message);
  }

  getTextSelectionRectangles(text: string): Bounds[] {
    return readSelectionRectangles(text);
  }

  /** From a status. False when the core takes the page for a new one, and does not know where the user was. */
  protected takeViewId(viewId = String(this.viewId)): boolean {
    const isUserKnown = Number(viewId) === this.viewId;
    this.viewId = Number(viewId);
    return isUserKnown;
  }

  // ---- From the first to the last moment --------------------------------------------------------------------

  onAdd(map: DocumentMap): void {
    this.map = map;
    this.createParts(map);
    map.uiManager.initializeSpecializedUI(this.docType);
    this.createCanvas(map);
    this.commandValues.askForToolbar();
    this.createSelections(map);
    // What one works on is to stay in sight.
    this.paneGeometry.syncSize();
    app.socket?.sendMessage('commandvalues command=.vyn:AcceptTrackedChanges');
    this.onViewReset(true);
    followMap(this, map);
    map.on(
      'partcoming',
      ({ next }) => map.options.documentContainer?.classList.toggle('part-coming', next !== undefined),
      this.ended.signal,
    );
    if (map.options.debug) this.tileDebugging.init();

    map.setPermission(this.options.permission);
    map.fire('statusindicator', { statusType: 'mivoloaded' });
    map.sendInitVYNCommands();
    this.requestNewTiles();
    if (globalThis.earlyRequest) this.tileRequests.expect(globalThis.earlyRequest);
    globalThis.earlyRequest = undefined;
    map.setZoom();
    this.painter.sections.resumeDrawing(true);
  }

  onRemove(_map: DocumentMap): void {
    this.ended.abort();
    this.painter.dispose();
    this.tilePrefetch.cancel();
    this.previewRefresh.cancel();
    this.tileRequests.remove();
    this.tileDebugging.remove();
    this.textSelections.remove();
    this.selectionHandles.remove();
    this.splitterLines.remove();
    this.graphicSelection.remove();
    this.ownCaret.remove();
    this.elements.remove();
  }

  private createParts(map: DocumentMap): void {
    this.elements = new LayerElements(map);
    this.replay = new Replay(this);
    this.toldView = new ToldView(map, this);
    this.tileGrid = new TileGrid(this);
    this.tileStore = new TileStore();
    this.tileRequests = new TileRequests(map, this, this.tileStore);
    this.fileBasedView = new FileBasedView(map, this, this.tileRequests);
    this.tilePrefetch = new TilePrefetch(map, this, this.tileRequests);
    this.previewRefresh = new PreviewRefresh(map, this);
    this.ownSteps = new OwnSteps(map, this.ended.signal);
    this.ownCaret = new OwnCaret(map, this);
    this.textAbove = new TextAbove(map, this);
    this.viewCursors = new ViewCursors(map, this);
    this.viewList = new ViewList(map, this);
    this.graphicSelection = new GraphicSelection(map, this);
    this.graphicViewSelections = new GraphicViewSelections(map, this);
    this.inputForwarding = new InputForwarding(map, this);
    this.dragAndDrop = new DragAndDrop(map, this);
    this.searchResults = new SearchResults(map, this);
    this.paintedWindows = new PaintedWindows(map);
    this.tableSelection = new TableSelection(map);
    this.commandValues = new CommandValues(map);
    this.hyperlinkPopup = new HyperlinkPopup(map);
    this.tileDebugging = new TileDebugging(map, this);
  }

  private createCanvas(map: DocumentMap): void {
    this.paneGeometry = new PaneGeometry(this);
    this.painter = new Painter(this);
    const container = this.painter.sections;
    // Whatever comes onto the canvas would draw it anew, and nobody sees it before the next display frame.
    container.pauseDrawing();
    container.onPixelRatioChange = () => this.onPixelRatioChange();
    this.painter.addTilesSection();
    this.canvasOverlay = new CanvasOverlay(map, container.getContext());
    this.painter.addOverlaySection(this.canvasOverlay);
    container.addSection(new ScrollSection(map));
    if (this.isSpreadsheet()) this.painter.addGridSection();
    for (const section of map.parts.createSections(this)) container.addSection(section);
  }

  private createSelections(map: DocumentMap): void {
    this.splitterLines = new SplitterLines(map, this.canvasOverlay, this.elements.splitterStyle);
    this.selectionHandles = new SelectionHandles(map, this);
    this.textSelections = new TextSelections(map, this);
    this.viewSelections = new ViewSelections(map, this);
  }

  // ---- Messages from the core -------------------------------------------------------------------------------

  onMessage(message: string, image?: DecodedImage): void {
    const restore = this.replay.save(message);
    try {
      dispatch(this, message, image);
    } catch (error) {
      // A broken message would fail again with each zoom, and keep all behind it from being replayed.
      restore();
      throw error;
    }
  }

  /** The menus call this for each of their entries that downloads the document. */
  registerExportFormat(label: string, format: string): void {
    const isKnown = this.exportFormats.some((known) => known.label === label && known.format === format);
    if (!isKnown) this.exportFormats.push({ label, format });
  }

  /** Fetches everything anew. */
  requestNewTiles(): void {
    this.onMessage('invalidatetiles: EMPTY');
    this.tileRequests.invalidateAll();
    this.tileRequests.update();
  }

  // ---- View and zoom ----------------------------------------------------------------------------------------

  /** The view was set anew (`isHard`), perhaps at another zoom level. */
  onViewReset(isHard: boolean): void {
    const tileZoom = Math.round(this.map.getZoom());
    const isNewZoom = tileZoom !== this.tileZoom;
    if (!isHard && !isNewZoom) return;
    this.tileZoom = tileZoom;
    if (isNewZoom) {
      this.updateTileTwips();
      this.updateMaxBounds();
    }
    this.tileRequests.update(this.map.getCenter(), tileZoom);
  }

  /** The view has moved. */
  onMove(): void {
    this.tileRequests.update();
    this.tilePrefetch.restart(true);
    this.updateCurrentPage();
  }

  /** For documents that have pages. */
  protected updateCurrentPage(): void {}

  onZoomStart(): void {
    this.isZooming = true;
  }

  onZoomEnd(): void {
    this.isZooming = false;
    // A sheet waits for the places that its rows and columns have at the new level.
    if (!this.isSpreadsheet()) this.replay.all();
    this.graphicSelection.onZoomEnd();
    this.ownCaret.update({ keepsView: true });
    this.viewCursors.updateAll();
  }

  /** Hides what would stand in the wrong place while a zoom goes on. */
  preZoomAnimation(): void {
    this.setMarkerOpacity(0);
  }

  postZoomAnimation(): void {
    this.setMarkerOpacity(1);
  }

  private setMarkerOpacity(opacity: number): void {
    this.elements.cursorOverlay.style.opacity = String(opacity);
    this.map.textInput.caretHandle.setOpacity(opacity);
    // The frame around a selected shape, and all that stands at a place in the document.
    this.map.setOverlaysOpacity(opacity);
    this.map.setMarkersOpacity(opacity);
  }

  /** The page was zoomed, or its window moved to another display. */
  private onPixelRatioChange(): void {
    this.updatePixelRatio();
    this.tileRequests.startAnew();
    this.tileZoom = undefined;
    this.onViewReset(true);
    // All that is drawn over the document has other places on the canvas, as after a zoom.
    this.map.fire('zoomend');
  }
}
