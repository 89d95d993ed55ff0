import type { Bounds, Point, Rectangle } from '../base/geometry';
import type { DocumentType } from '../document/document-layer';
import type { TileCoordData } from '../document/tile-coords';
import type { Map as DocumentMap } from '../map/map';
import type { CanvasOverlay } from '../overlay/canvas-overlay';
import type { TileSectionManager } from './tile-section-manager';

/** What a tile's picture can be drawn from. */
export type TilePicture = CanvasImageSource;

export interface PaintedTile {
  readonly coords: TileCoordData;
  /** Undefined while there is nothing to draw. May have fewer pixels than the tile: draw it with `draw`. */
  readonly el?: TilePicture;
  readonly loaded?: boolean | number;
  /** The crop counts in pixels of the tile from its corner. Without a size, it is drawn as large as it is. */
  draw(
    context: CanvasRenderingContext2D,
    crop: { x: number; y: number; width: number; height: number },
    x: number,
    y: number,
    width?: number,
    height?: number,
  ): void;
}

/** Where the boundaries between the columns, or the rows, of a sheet lie. */
export interface SheetBoundaries {
  /** `index` is the column or row that starts at the boundary. */
  forEachInCorePixelRange(
    start: number,
    end: number,
    callback: (position: number, index: number) => void,
  ): void;
}

export interface PaintedSheet {
  readonly _columns: SheetBoundaries;
  readonly _rows: SheetBoundaries;
  /** The zoom scale is the number of core pixels for 15 twips. */
  getCorePixelsAtZoom(position: Point, zoomScale: number): Point;
}

export interface PaintedPanes {
  /** In CSS pixels; 0 where nothing is frozen. */
  getSplitPos(): Point;
  /** In core pixels of the document; the one that scrolls in both directions comes last. */
  getPxBoundList(view?: Bounds): Bounds[];
}

/** What the canvas needs to know of the document's layer in order to paint it. */
export interface PaintedDocument {
  readonly _map: DocumentMap;
  readonly _canvas: HTMLCanvasElement;
  readonly _painter?: TileSectionManager;
  readonly _canvasOverlay?: CanvasOverlay;
  readonly _docType: DocumentType;
  readonly _selectedPart: number;
  readonly _tileWidthTwips: number;
  readonly _tileHeightTwips: number;
  /** Tiles are being debugged. */
  readonly _debug?: boolean;
  isTabulo(): boolean;
  /** The sheet runs from right to left. */
  isTabuloRTL(): boolean;

  // ---- Tiles ------------------------------------------------------------------------------------------------
  /** By the key of their coordinates. */
  readonly _tiles: ReadonlyMap<string, PaintedTile>;
  /** Pictures of tiles that went out of sight, of any zoom level. */
  readonly _tileCache: ReadonlyMap<string, PaintedTile>;
  /** Whether the tile lies in the document. */
  _isValidTile(coords: TileCoordData): boolean;

  // ---- Where all parts stand below each other ---------------------------------------------------------------
  readonly _parts: number;
  readonly _partWidthTwips?: number;
  readonly _partHeightTwips?: number;
  readonly _spaceBetweenParts?: number;
  /** Only lists the tiles, of the view or of a rectangle in core pixels at another zoom level. */
  _updateFileBasedView(checkOnly: true, area?: Rectangle, zoom?: number): TileCoordData[];

  // ---- Spreadsheets -----------------------------------------------------------------------------------------
  getSplitPanesContext?(): PaintedPanes | undefined;
  readonly sheetGeometry?: PaintedSheet;
  /** What the core said the sheet's background is, such as "ffffff". */
  readonly coreDocBGColor?: string;
  /** By sheet. */
  readonly _printRanges?: readonly (readonly PrintRange[] | undefined)[];
}

export type PrintRange = readonly [
  firstColumn: number,
  firstRow: number,
  lastColumn: number,
  lastRow: number,
];
