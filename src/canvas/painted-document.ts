import type { TileCoordData } from '../base/tile-coords';
import type { DocumentType, SplitPanes } from '../document/document-layer';
import type { SheetGeometry } from '../sheet/geometry/sheet-geometry';
import type { FileBasedView } from '../document/file-based-view';
import type { LayerElements } from '../document/layer-elements';
import type { OwnCaret } from '../document/own-caret';
import type { TileCrop } from '../document/tile';
import type { TileDebugging } from '../document/tile-debugging';
import type { TileGrid } from '../document/tile-grid';
import type { DocumentMap } from '../map/map';
import type { PaneGeometry } from './pane-geometry';
import type { Painter } from './painter';

export interface PaintedTile {
  readonly coords: TileCoordData;
  /** The core has answered at least once. */
  readonly loaded: boolean;
  /** And has painted anew whatever it has said to look different since. */
  readonly isValid: boolean;
  /** Undefined while there is nothing to draw. */
  readonly picture?: unknown;
  /** Nothing that lies below it can be seen. */
  readonly isOpaque: boolean;
  draw(
    context: CanvasRenderingContext2D,
    crop: TileCrop,
    x: number,
    y: number,
    width?: number,
    height?: number,
  ): void;
}

/** The first and the last column and row, all included. */
export type PrintRange = readonly [
  firstColumn: number,
  firstRow: number,
  lastColumn: number,
  lastRow: number,
];

/** What the canvas needs to know of the document's layer in order to paint it. */
export interface PaintedDocument {
  readonly map: DocumentMap;
  readonly elements: Pick<LayerElements, 'canvas'>;
  readonly painter?: Painter;
  readonly docType: DocumentType;
  readonly selectedPart: number;
  readonly tileDebugging: Pick<TileDebugging, 'isOn'>;
  isText(): boolean;
  isSpreadsheet(): boolean;
  /** The sheet runs from right to left. */
  isSheetRTL(): boolean;

  // ---- Size and zoom ----------------------------------------------------------------------------------------
  readonly paneGeometry: Pick<PaneGeometry, 'syncSize'>;
  updateMaxBounds(isNewSize?: boolean): void;
  readonly ownCaret: OwnCaret;
  preZoomAnimation(): void;
  postZoomAnimation(): void;

  // ---- Tiles ------------------------------------------------------------------------------------------------
  readonly tileStore: {
    /** By the key of their coordinates. */
    readonly tiles: ReadonlyMap<string, PaintedTile>;
    /** Those that went out of sight, of any zoom level. */
    readonly cache: ReadonlyMap<string, PaintedTile>;
  };
  readonly tileGrid: Pick<TileGrid, 'contains'>;
  /** What a tile covers at a zoom level. */
  tileTwipsAt(zoom: number): { width: number; height: number };

  /** Of a slide, if there is one in the strip. */
  smallPictureOf?(part: number): CanvasImageSource | undefined;

  // ---- Where all parts stand below each other ---------------------------------------------------------------
  readonly partCount: number;
  readonly partWidthTwips?: number;
  readonly partHeightTwips?: number;
  readonly spaceBetweenPartsTwips?: number;
  readonly fileBasedView: Pick<FileBasedView, 'tilesInSight'>;

  // ---- Spreadsheets -----------------------------------------------------------------------------------------
  getSplitPanesContext(): SplitPanes | undefined;
  readonly sheetGeometry?: SheetGeometry;
  /** What the core says of the sheet's background, such as "ffffff". */
  readonly coreDocBGColor?: string;
  /** By sheet. */
  readonly printRanges?: readonly (readonly PrintRange[] | undefined)[];
}
