import type { LatLng, Point } from '../base/geometry';
import type { LatLngBounds } from '../base/lat-lng-bounds';
import type { PaneGeometry } from '../canvas/pane-geometry';
import type { SplitterLines } from '../overlay/on-canvas/splitter-lines';
import type { TileSectionManager } from '../canvas/tile-section-manager';
import type { CanvasOverlay } from '../overlay/on-canvas/canvas-overlay';
import type { CReferences } from '../overlay/on-canvas/references';
import type { CSelections } from '../overlay/on-canvas/selections';
import type { CommandValues } from './command-values';
import { DocumentBounds } from './document-bounds';
import type { DocumentLayer } from './document-layer';
import type { DragAndDrop } from './drag-and-drop';
import type { FileBasedView } from './file-based-view';
import type { GraphicSelection } from './graphic-selection';
import type { GraphicViewSelections } from './graphic-view-selections';
import type { HyperlinkPopup } from './hyperlink-popup';
import { createNewMouseEvent, type InputForwarding, type PointerSource } from './input-forwarding';
import type { LayerElements } from './layer-elements';
import type { OwnCaret } from './own-caret';
import type { PaintedWindows } from './painted-windows';
import type { PreviewRefresh } from './preview-refresh';
import type { Replay } from './replay';
import type { SearchResults } from './search-results';
import type { SelectionHandles } from './selection-handles';
import type { TableSelection } from './table-selection';
import type { TextSelections } from './text-selections';
import type { TileDebugging } from './tile-debugging';
import type { TileGrid } from './tile-grid';
import type { TilePrefetch } from './tile-prefetch';
import type { TileRequests } from './tile-requests';
import type { TileStore } from './tile-store';
import type { ToldView } from './told-view';
import type { ViewCursors } from './view-cursors';
import type { ViewList } from './view-list';
import type { ViewSelections } from './view-selections';

/**
 * The layer's parts, and below each group of them the names under which the rest of the page, and the layers of sheets
 * and slides, call them. Nothing is done here: follow a name to the part that does it.
 */
export abstract class LayerFacade extends DocumentBounds {
  // ---- Canvas -----------------------------------------------------------------------------------------------

  elements!: LayerElements;
  painter!: TileSectionManager;
  canvasOverlay!: CanvasOverlay;
  paneGeometry!: PaneGeometry;
  splitterLines!: SplitterLines;

  // ---- Tiles ------------------------------------------------------------------------------------------------

  toldView!: ToldView;
  tileGrid!: TileGrid;
  tileStore!: TileStore;
  tileRequests!: TileRequests;
  fileBasedView!: FileBasedView;
  tilePrefetch!: TilePrefetch;
  previewRefresh!: PreviewRefresh;
  tileDebugging!: TileDebugging;

  // ---- Carets and other views -------------------------------------------------------------------------------

  ownCaret!: OwnCaret;
  viewCursors!: ViewCursors;
  viewList!: ViewList;

  // ---- Selections and shapes --------------------------------------------------------------------------------

  textSelections!: TextSelections;
  selectionHandles!: SelectionHandles;
  viewSelections!: ViewSelections;
  graphicSelection!: GraphicSelection;
  graphicViewSelections!: GraphicViewSelections;
  searchResults!: SearchResults;
  tableSelection!: TableSelection;
  _references!: CReferences;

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

  containsSelection(position: LatLng): boolean {
    return this.textSelections.containsSelection(position);
  }

  _clearSelections(isFromPartSwitch?: boolean): void {
    this.textSelections.clearSelections(isFromPartSwitch);
  }

  _postSelectTextEvent(type: string, xTwips: number, yTwips: number): void {
    this.textSelections.postSelectTextEvent(type, xTwips, yTwips);
  }

  get _selectionHandles(): SelectionHandles['markers'] {
    return this.selectionHandles.markers;
  }

  get _graphicSelection(): LatLngBounds {
    return this.graphicSelection.bounds;
  }

  set _graphicSelection(bounds: LatLngBounds) {
    this.graphicSelection.bounds = bounds;
  }

  get _graphicMarker(): GraphicSelection['marker'] {
    return this.graphicSelection.marker;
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

  /** The core has told of a table that holds the caret or the selection. */
  hasTableSelection(): boolean {
    return this.tableSelection.isAny;
  }

  _onTableSelectedMsg(message: string): void {
    this.tableSelection.onTableSelectedMsg(message);
  }

  _clearSearchResults(): void {
    this.searchResults.clearSearchResults();
  }

  _clearReferences(): void {
    this._references.clear();
  }

  // ---- Input ------------------------------------------------------------------------------------------------

  inputForwarding!: InputForwarding;
  dragAndDrop!: DragAndDrop;

  postKeyboardEvent(...key: Parameters<DocumentLayer['postKeyboardEvent']>): void {
    this.inputForwarding.postKeyboardEvent(...key);
  }

  _postMouseEvent(...message: Parameters<DocumentLayer['_postMouseEvent']>): void {
    this.inputForwarding.postMouseEvent(...message);
  }

  _createNewMouseEvent(type: string, input: PointerSource): MouseEvent {
    return createNewMouseEvent(type, input);
  }

  // ---- Messages and what they open --------------------------------------------------------------------------

  replay!: Replay;
  commandValues!: CommandValues;
  paintedWindows!: PaintedWindows;
  hyperlinkPopup!: HyperlinkPopup;

  /** Others' messages are kept only once they were handled, by the view that they are about. */
  _saveMessageForReplay(message: string, viewId?: number): void {
    this.replay.save(message, viewId);
  }

  activateCursor(): void {
    this.replay.own('invalidatecursor');
  }

  /** Nothing yet for a bar that asks while the layer is being put together. */
  get _toolbarCommandValues(): CommandValues['toolbar'] | undefined {
    return (this.commandValues as CommandValues | undefined)?.toolbar;
  }

  _getToolbarCommandsValues(): void {
    this.commandValues.askForToolbar();
  }

  _showURLPopUp(position: LatLng, url: string): void {
    this.hyperlinkPopup.show(position, url);
  }

  _closeURLPopUp(): void {
    this.hyperlinkPopup.close();
  }
}
