import type { Bounds, LatLng, Point } from '../base/geometry';
import type { Painter } from '../canvas/painter';
import type { DecodedImage } from '../channel/incoming-message';
import type { Permission } from '../frame/permissions';
import type { DocumentMap } from '../map/map';
import type { SheetGeometry } from '../sheet/geometry/sheet-geometry';
import type { SheetLayer } from '../sheet/sheet-layer';
import type { SlideLayer } from '../slides/slide-layer';
import type { CommandValues } from './command-values';
import type { FileBasedView } from './file-based-view';
import type { GraphicSelection } from './graphic-selection';
import type { HyperlinkPopup } from './hyperlink-popup';
import type { InputForwarding } from './input-forwarding';
import type { LayerElements } from './layer-elements';
import type { OwnCaret } from './own-caret';
import type { Replay } from './replay';
import type { SearchResults } from './search-results';
import type { SelectionHandles } from './selection-handles';
import type { TableSelection } from './table-selection';
import type { TextAbove } from './text-above';
import type { TextLayer } from './text-layer';
import type { TextSelections } from './text-selections';
import type { TileDebugging } from './tile-debugging';
import type { TilePrefetch } from './tile-prefetch';
import type { TileRequests } from './tile-requests';
import type { ToldView } from './told-view';
import type { ViewCursors } from './view-cursors';
import type { ViewList } from './view-list';

export type DocumentType = 'text' | 'spreadsheet' | 'presentation' | 'drawing';

export interface DocumentLayerOptions {
  permission: Permission;
  tileWidthTwips: number;
  tileHeightTwips: number;
  docType: DocumentType;
  /** Spreadsheets only: the core tells where the rows and columns of a sheet lie, so that we need not ask. */
  sheetGeometryDataEnabled?: boolean;
  /** Spreadsheets only: positions come in the twips of the printed sheet. */
  printTwipsMsgsEnabled?: boolean;
}

export type DocumentLayerClass = new (options: DocumentLayerOptions) => DocumentLayer;

/** What the rest of the page needs of the layer that shows a document. */
export interface DocumentLayer {
  readonly options: DocumentLayerOptions;
  readonly docType: DocumentType;
  /** The last status text that was handled; an equal one is ignored. */
  lastStatusMessage: string;
  /** The part that is shown, from 0. */
  readonly selectedPart: number;
  readonly partCount: number;
  /** The size of the document, which for those who only read is that of all slides together. */
  readonly docWidthTwips: number;
  readonly docHeightTwips: number;
  /** The size of a slide. */
  readonly partWidthTwips: number;
  readonly partHeightTwips: number;

  // ---- This same layer with all that it can do, if it shows such a document ---------------------------------
  readonly pages?: TextLayer;
  readonly sheets?: SheetLayer;
  /** Of a presentation or a drawing. */
  readonly slides?: SlideLayer;

  // ---- Parts; `layer-parts.ts` lists them all ---------------------------------------------------------------
  readonly elements: LayerElements;
  readonly painter: Painter;
  readonly toldView: ToldView;
  readonly tileRequests: TileRequests;
  readonly tilePrefetch: TilePrefetch;
  readonly fileBasedView: FileBasedView;
  readonly tileDebugging: TileDebugging;
  readonly ownCaret: OwnCaret;
  readonly textAbove: TextAbove;
  readonly textSelections: TextSelections;
  readonly selectionHandles: SelectionHandles;
  readonly graphicSelection: GraphicSelection;
  readonly tableSelection: TableSelection;
  readonly searchResults: SearchResults;
  readonly viewCursors: ViewCursors;
  readonly viewList: ViewList;
  readonly inputForwarding: InputForwarding;
  readonly replay: Replay;
  readonly commandValues: CommandValues;
  readonly hyperlinkPopup: HyperlinkPopup;

  // ---- Its life ---------------------------------------------------------------------------------------------
  onAdd(map: DocumentMap): void;
  onRemove(map: DocumentMap): void;
  /** Handles a message from the core, or one that somebody replays as if it came from there. */
  onMessage(textMsg: string, image?: DecodedImage): void;
  /** Tells the host page a format that the user can download the document in. */
  registerExportFormat(label: string, format: string): void;
  readonly exportFormats: readonly { label: string; format: string }[];
  isSpreadsheet(): boolean;
  isText(): boolean;
  /** The sheet runs from right to left. */
  isSheetRTL(): boolean;

  // ---- Tiles and drawing ------------------------------------------------------------------------------------
  requestNewTiles(): void;
  /** Slides and their master have just changed places. The next look at the view then cancels no tiles. */
  masterPageChanged: boolean;

  // ---- Zoom -------------------------------------------------------------------------------------------------
  /** The fractional level at which the map's scale is that of the tiles. */
  exactZoom(zoom: number): number;
  /** Hide and show what would stand in the wrong place during a zoom. */
  preZoomAnimation(): void;
  postZoomAnimation(): void;
  /** A sheet that is smaller than the view stays at its headers. */
  checkSpreadSheetBounds(zoom: number): void;
  /** Fires `updatescrolloffset`. */
  updateScrollOffset(): void;

  // ---- Input ------------------------------------------------------------------------------------------------
  latLngToTwips(position: LatLng): Point;
  twipsToLatLng(point: Point): LatLng;
  /** Shapes of a sheet are placed from a corner of the grid; of other documents, the point stays as it is. */
  convertSheetTileTwips(point: Point, offset: Point): Point;
  corePixelsToTwips(point: Point): Point;
  shiftKeyPressed: boolean;

  // ---- Other views ------------------------------------------------------------------------------------------
  readonly viewId: number;
  /** The view of the current editor, or -1. */
  readonly editorId: number;
  /** Whether this view follows one user, or whoever edits. */
  following: 'user' | 'editor' | undefined;
  /** The followed view, or -1. Until somebody edits, there is none. */
  followedViewId: number;

  // ---- Where the cells of a sheet are -----------------------------------------------------------------------
  readonly sheetGeometry?: SheetGeometry;
  /** Where rows and columns are frozen. */
  getSplitPanesContext(): SplitPanes | undefined;
}

export interface SplitPanes {
  /** In CSS pixels; 0 where nothing is frozen. */
  getSplitPos(): Point;
  /** The visible panes in core pixels of the document; the one that scrolls in both directions comes last. */
  getPxBoundList(view?: Bounds): Bounds[];
  /** For the same panes. */
  getPanesProperties?(): { xFixed: boolean; yFixed: boolean }[];
}
