import type { Bounds, LatLng, Point, Rectangle } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import type { TileCoordData } from '../base/tile-coords';
import type { PaintedDocument } from '../canvas/painted-document';
import { PaneGeometry } from '../canvas/pane-geometry';
import { ScrollSection } from '../canvas/scroll-section';
import { SplitterLines } from '../canvas/splitter-lines';
import { TileSectionManager } from '../canvas/tile-section-manager';
import type { DecodedImage } from '../channel/incoming-message';
import type { WidgetNode } from '../map/events';
import type { Map } from '../map/map';
import { CanvasOverlay } from '../overlay/canvas-overlay';
import { CReferences } from '../overlay/references';
import type { CSelections } from '../overlay/selections';
import { CSplitterLine } from '../overlay/splitter-line';
import { readCaretRectangle, type CaretMessage } from './caret-message';
import { CommandValues } from './command-values';
import { DocumentBounds } from './document-bounds';
import type { DocumentLayer, MouseMessageType } from './document-layer';
import { DragAndDrop } from './drag-and-drop';
import { FileBasedView } from './file-based-view';
import { GraphicSelection } from './graphic-selection';
import { GraphicViewSelections } from './graphic-view-selections';
import { HyperlinkPopup } from './hyperlink-popup';
import { createNewMouseEvent, InputForwarding, type PointerSource } from './input-forwarding';
import { LayerElements } from './layer-elements';
import { followMap } from './layer-events';
import { dispatch } from './message-table';
import { OwnCaret } from './own-caret';
import { PaintedWindows } from './painted-windows';
import { PreviewRefresh } from './preview-refresh';
import { Replay } from './replay';
import { SearchResults } from './search-results';
import { SelectionHandles } from './selection-handles';
import { readSelectionRectangles } from './selection-outline';
import { CStyleData } from './style-data';
import { TextSelections } from './text-selections';
import type { Tile } from './tile';
import { TileDebugging } from './tile-debugging';
import { TilesPreFetcher } from './tile-prefetch';
import { TileRequests } from './tile-requests';
import { TileStore } from './tile-store';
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
 * for the core. It is thin: each concern is a class of its own, made in `onAdd` in the order in which they need each
 * other. `message-table.ts` tells who handles which message.
 */
export abstract class CanvasTileLayer extends DocumentBounds implements DocumentLayer, PaintedDocument {
  /** Everything that the layer listens to ends with this. */
  readonly ended = new AbortController();

  // What the status says, each kind of document in its own way.
  /** The part that is shown, from 0. */
  _selectedPart = 0;
  _parts = 1;
  _prevSelectedPart = -1;
  /** The preview of the previous part has yet to show how the user left it. */
  _prevSelectedPartNeedsUpdate = false;
  _viewId = -1;
  /** The page of a text, from 0. */
  _currentPage = 0;

  // For those who read a presentation, its slides stand below each other.
  _partWidthTwips = 0;
  _partHeightTwips = 0;
  /** The gap below each slide, in twips. */
  readonly _spaceBetweenParts = 300;

  // ---- What the layer is made of, in the order in which it is made ------------------------------------------
  elements!: LayerElements;
  replay!: Replay;
  tileStore!: TileStore;
  tileRequests!: TileRequests;
  fileBasedView!: FileBasedView;
  tilesPreFetcher!: TilesPreFetcher;
  previewRefresh!: PreviewRefresh;
  ownCaret!: OwnCaret;
  viewCursors!: ViewCursors;
  viewList!: ViewList;
  graphicSelection!: GraphicSelection;
  graphicViewSelections!: GraphicViewSelections;
  inputForwarding!: InputForwarding;
  dragAndDrop!: DragAndDrop;
  searchResults!: SearchResults;
  paintedWindows!: PaintedWindows;
  commandValues!: CommandValues;
  hyperlinkPopup!: HyperlinkPopup;
  tileDebugging!: TileDebugging;
  paneGeometry!: PaneGeometry;
  /** These draw on the canvas and so come after the painter. */
  _painter!: TileSectionManager;
  _canvasOverlay!: CanvasOverlay;
  splitterLines!: SplitterLines;
  selectionHandles!: SelectionHandles;
  textSelections!: TextSelections;
  viewSelections!: ViewSelections;
  _references!: CReferences;

  shiftKeyPressed = false;
  /** In which the user can download the document, for the host page. */
  readonly _exportFormats: ExportFormat[] = [];
  /** From the map's `zoomstart` to its `zoomend`; no caret shows meanwhile. */
  _isZooming = false;
  /** Sheets only: where the cell cursor was before it moved. */
  _prevCellCursor: LatLngBounds | undefined;
  /** Sheets only: from now on they are drawn. */
  _gotFirstCellCursor = false;
  /** What the core says of a sheet's background, such as "ffffff". */
  coreDocBGColor: string | undefined;
  /** The next request for tiles lets those under way come. */
  _masterPageChanged = false;
  /** The view whose user edits at the moment, or -1. */
  _editorId = -1;
  _followUser = false;
  _followEditor = false;
  /** The followed view, or -1. */
  _followThis = -1;

  // ---- What each kind of document does in its own way -------------------------------------------------------

  abstract _onStatusMsg(message: string): void;
  abstract _onSetPartMsg(message: string): void;
  abstract _onInvalidateTilesMsg(message: string): void;

  _onCommandValuesMsg(message: string): void {
    this.commandValues.onCommandValuesMsg(message);
  }

  _onTextSelectionMsg(message: string): void {
    this.textSelections.onTextSelectionMsg(message);
  }

  // Sheets read places in their own way.
  _getEditCursorRectangle(message: CaretMessage): Bounds | undefined {
    return readCaretRectangle(message);
  }

  _getTextSelectionRectangles(text: string): Bounds[] {
    return readSelectionRectangles(text);
  }

  /** The presentation's layer shows more than the tree. */
  _openMobileWizard(data: WidgetNode): void {
    this._map.fire('mobilewizard', { data });
  }

  // These are for sheets only.
  _onCellCursorMsg?(message: string): void;
  _onCellAddressMsg?(address: string): void;
  _onCellFormulaMsg?(formula: string): void;
  _onReferencesMsg?(message: string): void;
  _onCellSelectionAreaMsg?(message: string): void;
  _onCellAutoFillAreaMsg?(message: string): void;
  _onCellViewCursorMsg?(message: string): void;
  _onValidityListButtonMsg?(message: string): void;
  _onValidityInputHelpMsg?(message: string): void;
  /** For tables in texts and presentations. */
  _onTableSelectedMsg?(message: string): void;

  // ---- From the first to the last moment --------------------------------------------------------------------

  onAdd(map: Map): void {
    this._map = map;
    map.uiManager?.initializeSpecializedUI(this._docType);
    this.createParts(map);
    this.createCanvas(map);
    this._getToolbarCommandsValues();
    this.createSelections(map);
    app.socket?.sendMessage('commandvalues command=.vyn:AcceptTrackedChanges');
    this._viewReset(true);
    followMap(this, map);
    if (map.options.debug) this.tileDebugging.init();

    map.setPermission(this.options.permission);
    map.fire('statusindicator', { statusType: 'mivoloaded' });
    map.sendInitVYNCommands();
    this._resetClientVisArea();
    this._requestNewTiles();
    map.setZoom();
  }

  onRemove(_map: Map): void {
    this.ended.abort();
    this._painter.dispose();
    this.tilesPreFetcher.clearPreFetch();
    this.previewRefresh.cancel();
    this.tileRequests.remove();
    this.tileDebugging.remove();
    this.textSelections.remove();
    this.selectionHandles.remove();
    this.splitterLines._removeSplitters();
    this.graphicSelection.remove();
    this.ownCaret.remove();
    this.elements.remove();
  }

  private createParts(map: Map): void {
    this.elements = new LayerElements(map);
    this.replay = new Replay(this);
    this.tileStore = new TileStore();
    this.tileRequests = new TileRequests(map, this, this.tileStore);
    this.fileBasedView = new FileBasedView(map, this, this.tileRequests);
    this.tilesPreFetcher = new TilesPreFetcher(map, this, this.tileRequests);
    this.previewRefresh = new PreviewRefresh(map, this);
    this.ownCaret = new OwnCaret(map, this);
    this.viewCursors = new ViewCursors(map, this);
    this.viewList = new ViewList(map, this);
    this.graphicSelection = new GraphicSelection(map, this);
    this.graphicViewSelections = new GraphicViewSelections(map, this);
    this.inputForwarding = new InputForwarding(map, this);
    this.dragAndDrop = new DragAndDrop(map, this);
    this.searchResults = new SearchResults(map, this);
    this.paintedWindows = new PaintedWindows(map);
    this.commandValues = new CommandValues(map);
    this.hyperlinkPopup = new HyperlinkPopup(map);
    this.tileDebugging = new TileDebugging(map, this);
  }

  private createCanvas(map: Map): void {
    this.paneGeometry = new PaneGeometry(this);
    this._painter = new TileSectionManager(this);
    const container = this._painter._sectionContainer;
    container.onPixelRatioChange = () => this.onPixelRatioChange();
    this._painter._addTilesSection();
    this._canvasOverlay = new CanvasOverlay(map, container.getContext());
    this._painter._addOverlaySection(this._canvasOverlay);
    container.addSection(new ScrollSection(map));
    if (this.isTabulo()) this._painter._addGridSection();
    this.paneGeometry._syncTileContainerSize();
  }

  private createSelections(map: Map): void {
    this.splitterLines = new SplitterLines(this, CSplitterLine);
    this.selectionHandles = new SelectionHandles(map, this);
    this.textSelections = new TextSelections(map, this);
    this.viewSelections = new ViewSelections(map, this);
    this._references = new CReferences(this._canvasOverlay);
  }

  // ---- Messages from the core -------------------------------------------------------------------------------

  _onMessage(message: string, image?: DecodedImage): void {
    this.replay.save(message);
    dispatch(this, message, image);
  }

  /** Others' messages are kept only once they were handled, by the view that they are about. */
  _saveMessageForReplay(message: string, viewId?: number): void {
    this.replay.save(message, viewId);
  }

  get _toolbarCommandValues(): CommandValues['toolbar'] {
    return this.commandValues.toolbar;
  }

  /** The menus call this for each of their entries that downloads the document. */
  registerExportFormat(label: string, format: string): void {
    const isKnown = this._exportFormats.some((known) => known.label === label && known.format === format);
    if (!isKnown) this._exportFormats.push({ label, format });
  }

  _getToolbarCommandsValues(): void {
    this.commandValues.askForToolbar();
  }

  // ---- View and zoom ----------------------------------------------------------------------------------------

  /** The view was set anew (`isHard`), perhaps at another zoom level. */
  _viewReset(isHard: boolean): void {
    const tileZoom = Math.round(this._map.getZoom());
    const isNewZoom = tileZoom !== this._tileZoom;
    if (!isHard && !isNewZoom) return;
    this._resetClientVisArea();
    this._tileZoom = tileZoom;
    if (isNewZoom) {
      this.updateTileTwips();
      this._updateMaxBounds();
    }
    this._update(this._map.getCenter(), tileZoom);
  }

  /** The view has moved. */
  _move(): void {
    this._update();
    this._resetPreFetching(true);
    this.updateCurrentPage();
  }

  /** For documents that have pages. */
  protected updateCurrentPage(): void {}

  _onZoomStart(): void {
    this._isZooming = true;
    this.isZoomChosen = true;
  }

  _onZoomEnd(): void {
    this._isZooming = false;
    // A sheet waits for the places that its rows and columns have at the new level.
    if (!this.isTabulo()) this.replay.all();
    this.graphicSelection.onZoomEnd();
    this._onUpdateCursor(undefined, true);
    this.viewCursors.updateAllViewCursors();
  }

  /** Hides what would stand in the wrong place while a zoom goes on. */
  preZoomAnimation(): void {
    this.isZoomChosen = true;
    this.setMarkerOpacity(0);
    for (const { marker } of Object.values(this.viewCursors.all)) marker?.setOpacity(0);
  }

  /** The others' carets come back by themselves. */
  postZoomAnimation(): void {
    this.setMarkerOpacity(1);
  }

  protected setMarkerOpacity(opacity: number): void {
    if (this.isCursorVisible()) this.ownCaret.marker?.setOpacity(opacity);
    this._map._textInput._cursorHandler?.setOpacity(opacity);
    this.selectionHandles.setOpacity(opacity);
    // The frame around a selected shape.
    this._map.setOverlaysOpacity(opacity);
  }

  /** The page was zoomed, or its window moved to another display. */
  private onPixelRatioChange(): void {
    this.updatePixelRatio();
    this.tileStore.clear();
    this._tileZoom = undefined;
    this._viewReset(true);
    // All that is drawn over the document has other places on the canvas, as after a zoom.
    this._map.fire('zoomend');
  }

  setZoomChanged(isChanged: boolean): void {
    this._painter._sectionContainer.setZoomChanged(isChanged);
  }

  zoomStep(zoom: number, center: LatLng): void {
    this._painter.zoomStep(zoom, center);
  }

  zoomStepEnd(...end: Parameters<DocumentLayer['zoomStepEnd']>): void {
    this._painter.zoomStepEnd(...end);
  }

  runZoomAnimation(...zoom: Parameters<DocumentLayer['runZoomAnimation']>): void {
    this._painter.runZoomAnimation(...zoom);
  }

  _syncTileContainerSize(): void {
    this.paneGeometry._syncTileContainerSize();
  }

  // ---- Drawing ----------------------------------------------------------------------------------------------

  pauseDrawing(): void {
    this._painter?._sectionContainer?.pauseDrawing();
  }

  resumeDrawing(isTopLevel?: boolean): void {
    this._painter?._sectionContainer?.resumeDrawing(isTopLevel);
  }

  enableDrawing(): void {
    this._painter?._sectionContainer?.enableDrawing();
  }

  get _canvas(): HTMLCanvasElement {
    return this.elements.canvas;
  }

  get _cursorOverlayDiv(): HTMLElement {
    return this.elements.cursorOverlay;
  }

  /** The look of what is selected. */
  readSelectionStyle(): CStyleData {
    return new CStyleData(this.elements.selectionStyle);
  }

  get _splittersStyleData(): CStyleData {
    return new CStyleData(this.elements.splitterStyle);
  }

  /** The bar right of frozen columns; the next one is that below frozen rows. */
  updateHorizPaneSplitter(): void {
    this.splitterLines.updateHorizPaneSplitter();
  }

  updateVertPaneSplitter(): void {
    this.splitterLines.updateVertPaneSplitter();
  }

  hasXSplitter(): boolean {
    return this.splitterLines.hasXSplitter();
  }

  hasYSplitter(): boolean {
    return this.splitterLines.hasYSplitter();
  }

  // ---- Tiles ------------------------------------------------------------------------------------------------

  get _tiles(): ReadonlyMap<string, Tile> {
    return this.tileStore.tiles;
  }

  get _tileCache(): ReadonlyMap<string, Tile> {
    return this.tileStore.cache;
  }

  get _emptyTilesCount(): number {
    return this.tileStore.waitingCount;
  }

  _update(center?: LatLng, zoom?: number): void {
    this.tileRequests.update(center, zoom);
  }

  /** Fetches everything anew. */
  _requestNewTiles(): void {
    this._onMessage('invalidatetiles: EMPTY');
    this.tileRequests.invalidateAll();
    this._update();
  }

  _resetClientVisArea(): void {
    this.tileRequests.resetClientVisArea();
  }

  _sendClientVisibleArea(): void {
    this.tileRequests.sendClientVisibleArea();
  }

  _sendClientZoom(): void {
    this.tileRequests.sendClientZoom();
  }

  _isValidTile(coords: TileCoordData): boolean {
    return this.tileRequests.isValidTile(coords);
  }

  _resetPreFetching(forgetsBorders?: boolean): void {
    this.tilesPreFetcher.resetPreFetching(forgetsBorders);
  }

  _clearPreFetch(): void {
    this.tilesPreFetcher.clearPreFetch();
  }

  _preFetchTiles(computesBorders?: boolean): void {
    this.tilesPreFetcher.preFetchTiles(computesBorders);
  }

  _invalidatePreviews(): void {
    this.previewRefresh.refresh();
  }

  _updateOnChangePart(): void {
    this.tileRequests.updateOnChangePart();
  }

  _updateFileBasedView(checkOnly?: boolean, area?: Rectangle, zoom?: number): TileCoordData[] {
    if (checkOnly) return this.fileBasedView.tilesIn(area, zoom);
    this.fileBasedView.update();
    return [];
  }

  _checkSelectedPart(): void {
    this.fileBasedView.checkSelectedPart();
  }

  get _debug(): boolean {
    return this.tileDebugging.isOn;
  }

  toggleTileDebugMode(): void {
    this.tileDebugging.toggle();
  }

  get _debugKeypressQueue(): number[] {
    return this.tileDebugging.keypressQueue;
  }

  _debugSetPostMessage(direction: string, message: string): void {
    this.tileDebugging.onProtocolMessage(direction, message);
  }

  _debugOnPong(renderCount: number): void {
    this.tileDebugging.onPong(renderCount);
  }

  // ---- Caret and views --------------------------------------------------------------------------------------

  get _cursorMarker(): OwnCaret['marker'] {
    return this.ownCaret.marker;
  }

  get _visibleCursor(): LatLngBounds | undefined {
    return this.ownCaret.bounds;
  }

  get _cursorCorePixels(): Bounds | undefined {
    return this.ownCaret.corePixels;
  }

  get _cursorAtMispelledWord(): boolean {
    return this.ownCaret.isAtMisspelledWord;
  }

  hideCaret(): void {
    this.ownCaret.marker?.remove();
  }

  isCursorVisible(): boolean {
    return this.ownCaret.isVisible();
  }

  _setCursorVisible(): void {
    this._map._isCursorVisible = true;
  }

  _onUpdateCursor(scroll?: boolean, zoom?: boolean, keepCaretPositionRelativeToScreen?: boolean): void {
    this.ownCaret.onUpdateCursor(scroll, zoom, keepCaretPositionRelativeToScreen);
  }

  _updateCursorAndOverlay(): void {
    this.ownCaret.updateCursorAndOverlay();
  }

  _updateCursorPos(): void {
    this.ownCaret.updateCursorPos();
  }

  /** Replays the caret's last message. */
  activateCursor(): void {
    this.replay.own('invalidatecursor');
  }

  goToViewCursor(viewId: number): void {
    this.viewCursors.goToViewCursor(viewId);
  }

  removeAllViews(): void {
    this.viewList.removeAllViews();
  }

  // ---- Selections -------------------------------------------------------------------------------------------

  get _textCSelections(): CSelections {
    return this.textSelections.text;
  }

  get _cellCSelections(): CSelections {
    return this.textSelections.cells;
  }

  get _oleCSelections(): CSelections {
    return this.textSelections.ole;
  }

  get _textSelectionStart(): LatLngBounds | undefined {
    return this.textSelections.start;
  }

  get _textSelectionEnd(): LatLngBounds | undefined {
    return this.textSelections.end;
  }

  get _selectedTextContent(): string {
    return this.textSelections.content;
  }

  get _selectionHandles(): SelectionHandles['markers'] {
    return this.selectionHandles.markers;
  }

  containsSelection(position: LatLng): boolean {
    return this.textSelections.containsSelection(position);
  }

  _clearSelections(isFromPartSwitch?: boolean): void {
    this.textSelections.clearSelections(isFromPartSwitch);
  }

  _onUpdateTextSelection(): void {
    this.textSelections.onUpdateTextSelection();
  }

  _postSelectTextEvent(type: string, xTwips: number, yTwips: number): void {
    this.textSelections.postSelectTextEvent(type, xTwips, yTwips);
  }

  _clearReferences(): void {
    this._references.clear();
  }

  _clearSearchResults(): void {
    this.searchResults.clearSearchResults();
  }

  // ---- Shapes -----------------------------------------------------------------------------------------------

  get _graphicSelection(): LatLngBounds {
    return this.graphicSelection.bounds;
  }

  set _graphicSelection(bounds: LatLngBounds) {
    this.graphicSelection.bounds = bounds;
  }

  get _graphicMarker(): GraphicSelection['marker'] {
    return this.graphicSelection.marker;
  }

  get _hasActiveSelection(): boolean {
    return this.graphicSelection.isActive;
  }

  override get _shapeGridOffset(): Point {
    return this.graphicSelection.gridOffsetTwips;
  }

  hasGraphicSelection(): boolean {
    return this.graphicSelection.hasGraphicSelection();
  }

  _onUpdateGraphicSelection(): void {
    this.graphicSelection.onUpdateGraphicSelection();
  }

  /** The core has said that rows or columns of a table are selected. */
  hasTableSelection(): boolean {
    return false;
  }

  // ---- Input ------------------------------------------------------------------------------------------------

  postKeyboardEvent(type: 'input' | 'up', charCode: number, keyCode: number): void {
    this.inputForwarding.postKeyboardEvent(type, charCode, keyCode);
  }

  _postMouseEvent(
    type: MouseMessageType,
    xTwips: number,
    yTwips: number,
    count: number,
    buttons: number,
    modifier: number,
  ): void {
    this.inputForwarding.postMouseEvent(type, xTwips, yTwips, count, buttons, modifier);
  }

  _createNewMouseEvent(type: string, input: PointerSource): MouseEvent {
    return createNewMouseEvent(type, input);
  }

  // ---- Links ------------------------------------------------------------------------------------------------

  _showURLPopUp(position: LatLng, url: string): void {
    this.hyperlinkPopup.show(position, url);
  }

  _closeURLPopUp(): void {
    this.hyperlinkPopup.close();
  }
}
