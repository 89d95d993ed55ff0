/*
 * Gathers the helper objects of a document layer in one abstract class and passes calls on to
 * them. The fields are only declared, so whoever builds the layer has to assign each one before it
 * is used; until then it is undefined, although its type says otherwise. Helpers also reach each
 * other through these fields: a pressed mouse button, for instance, leads from inputForwarding to
 * toldView, searchResults and ownCaret. The order of assembly therefore matters, above all for
 * helpers that followMap reads once while it subscribes.
 */
import type { LatLng } from '../base/geometry';
import type { PaneGeometry } from '../canvas/pane-geometry';
import type { SplitterLines } from '../overlay/on-canvas/splitter-lines';
import type { Painter } from '../canvas/painter';
import type { CanvasOverlay } from '../overlay/on-canvas/canvas-overlay';
import type { CReferences } from '../overlay/on-canvas/references';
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
  /**
   * followMap takes this out of the layer when it subscribes. It must be assigned by then, and the
   * handlers would go on calling the old one if it were replaced later.
   */
  painter!: Painter;
  /**
   * What is added with initPath stays until removePath gets the same object, so whoever adds a
   * path has to keep hold of it.
   */
  canvasOverlay!: CanvasOverlay;
  /**
   * Also read once by followMap, which subscribes its syncPosition to map moves ahead of the
   * painter's own handler.
   */
  paneGeometry!: PaneGeometry;
  splitterLines!: SplitterLines;

  // ---- Tiles ------------------------------------------------------------------------------------------------

  toldView!: ToldView;
  tileGrid!: TileGrid;
  tileStore!: TileStore;
  tileRequests!: TileRequests;
  fileBasedView!: FileBasedView;
  /**
   * Restarted whenever a move of the map starts. It is looked up anew at each event, unlike the
   * painter.
   */
  tilePrefetch!: TilePrefetch;
  previewRefresh!: PreviewRefresh;
  tileDebugging!: TileDebugging;

  // ---- Carets and other views -------------------------------------------------------------------------------

  ownCaret!: OwnCaret;
  viewCursors!: ViewCursors;
  /**
   * GraphicViewSelections asks it twice: hasOther before it stores a message, and showsPart before
   * it frames a shape or tells of a move.
   */
  viewList!: ViewList;

  // ---- Selections and shapes --------------------------------------------------------------------------------

  textSelections!: TextSelections;
  selectionHandles!: SelectionHandles;
  viewSelections!: ViewSelections;
  /**
   * When the right to edit goes, its isWhole counts as a selection, for which the core is sent
   * resetselection. When the right comes, showFrame is called.
   */
  graphicSelection!: GraphicSelection;
  /**
   * Subscribes to the map in its constructor and reads layer.ended for that, so ended has to exist
   * before this is made.
   */
  graphicViewSelections!: GraphicViewSelections;
  /**
   * Cleared when a mouse button goes down, but not by moves or releases.
   */
  searchResults!: SearchResults;
  tableSelection!: TableSelection;
  _references!: CReferences;

  _clearReferences(): void {
    this._references.clear();
  }

  // ---- Input ------------------------------------------------------------------------------------------------

  inputForwarding!: InputForwarding;
  /**
   * followMap hands its handlers to the map as bare functions, so they must not depend on being
   * called on this object.
   */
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
    // GraphicViewSelections calls replay.save directly, so overriding this method would not catch
    // every message that is kept.
    this.replay.save(message, viewId);
  }

  activateCursor(): void {
    this.replay.own('invalidatecursor');
  }

  /** Nothing yet for a bar that asks while the layer is being put together. */
  get _toolbarCommandValues(): CommandValues['toolbar'] | undefined {
    // The field is typed as if it were always set. The cast adds undefined again, and callers have
    // to cope with it.
    return (this.commandValues as CommandValues | undefined)?.toolbar;
  }

  _getToolbarCommandsValues(): void {
    // Unlike the getter above, this has no fallback and throws if commandValues is not assigned
    // yet.
    this.commandValues.askForToolbar();
  }

  _showURLPopUp(position: LatLng, url: string): void {
    // An address that begins with # opens nothing. Otherwise, the new popup takes its place in
    // map.hyperlinkPopup without a call to close, so one that is still open should be closed
    // first.
    this.hyperlinkPopup.show(position, url);
  }

  _closeURLPopUp(): void {
    // May be called when no popup is open. Either way, map.hyperlinkPopup is undefined afterwards.
    this.hyperlinkPopup.close();
  }
}
