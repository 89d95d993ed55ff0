/*
 * Gathers the parts of a document layer as typed fields, so that code holding the layer reaches
 * any of them by name, as the message table does with `layer.ownCaret` or `layer.tileRequests`.
 * The class is abstract and makes none of the parts itself; a subclass has to assign them before
 * anything reads them. `DocumentBounds` is imported as a value because `extends` needs it at run
 * time. The other imports are types and leave no trace at run time, so a part's module can import
 * the layer without closing a loop here.
 */
import type { PaneGeometry } from '../canvas/pane-geometry';
import type { SplitterLines } from '../overlay/on-canvas/splitter-lines';
import type { Painter } from '../canvas/painter';
import type { CanvasOverlay } from '../overlay/on-canvas/canvas-overlay';
import type { CommandValues } from './command-values';
import { DocumentBounds } from './document-bounds';
import type { DragAndDrop } from './drag-and-drop';
import type { FileBasedView } from './file-based-view';
import type { GraphicSelection } from './graphic-selection';
import type { GraphicViewSelections } from './graphic-view-selections';
import type { HyperlinkPopup } from './hyperlink-popup';
import type { InputForwarding } from './input-forwarding';
import type { LayerElements } from './layer-elements';
import type { OwnCaret } from './own-caret';
import type { OwnSteps } from './own-steps';
import type { PaintedWindows } from './painted-windows';
import type { PreviewRefresh } from './preview-refresh';
import type { Replay } from './replay';
import type { SearchResults } from './search-results';
import type { SelectionHandles } from './selection-handles';
import type { TableSelection } from './table-selection';
import type { TextAbove } from './text-above';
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

/** The layer's parts, which everybody calls by these names. `canvas-tile-layer.ts` makes them. */
export abstract class LayerParts extends DocumentBounds {
  // ---- Canvas -----------------------------------------------------------------------------------------------

  elements!: LayerElements;
  /**
   * The `!` on these fields only quiets the compiler. A part that is read before it is assigned is
   * undefined, and the error shows up at the first call on it.
   */
  painter!: Painter;
  canvasOverlay!: CanvasOverlay;
  paneGeometry!: PaneGeometry;
  splitterLines!: SplitterLines;

  // ---- Tiles ------------------------------------------------------------------------------------------------

  toldView!: ToldView;
  tileGrid!: TileGrid;
  tileStore!: TileStore;
  /**
   * Gets each "tile:" message together with its decoded image.
   */
  tileRequests!: TileRequests;
  fileBasedView!: FileBasedView;
  tilePrefetch!: TilePrefetch;
  previewRefresh!: PreviewRefresh;
  tileDebugging!: TileDebugging;

  // ---- Carets and other views -------------------------------------------------------------------------------

  ownSteps!: OwnSteps;
  /**
   * Fed by "invalidatecursor:" for the place and by "cursorvisible:" for whether the caret shows
   * at all; the two can come in either order.
   */
  ownCaret!: OwnCaret;
  textAbove!: TextAbove;
  viewCursors!: ViewCursors;
  viewList!: ViewList;

  // ---- Selections and shapes --------------------------------------------------------------------------------

  textSelections!: TextSelections;
  selectionHandles!: SelectionHandles;
  viewSelections!: ViewSelections;
  /**
   * Is told with each message whether a replay is under way, so it depends on `replay` being there
   * too.
   */
  graphicSelection!: GraphicSelection;
  graphicViewSelections!: GraphicViewSelections;
  searchResults!: SearchResults;
  tableSelection!: TableSelection;

  // ---- Input ------------------------------------------------------------------------------------------------

  inputForwarding!: InputForwarding;
  dragAndDrop!: DragAndDrop;

  // ---- Messages and what they open --------------------------------------------------------------------------

  replay!: Replay;
  commandValues!: CommandValues;
  /**
   * Takes "windowpaint:" with an image and "window:" without one.
   */
  paintedWindows!: PaintedWindows;
  hyperlinkPopup!: HyperlinkPopup;
}
