import { Bounds, Point, readRectangles, type LatLng } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import type { TileCoordData } from '../base/tile-coords';
import type { DocumentMap } from '../map/map';
import type { DocumentLayerOptions, DocumentType, SplitPanes } from './document-layer';
import type { SheetGeometry } from '../sheet/geometry/sheet-geometry';
import type { TileShape } from './view-messages';

/** Tells of a tile where it lies and how much of the document it covers, in twips. */
export interface TilePlace {
  x: number;
  y: number;
  tileWidth: number;
  tileHeight: number;
}

/**
 * Where things are in the document:
 *
 * - twips, in which the core counts, are the same at every zoom level;
 * - core pixels are those of the canvas and of the tiles, from the document's corner at the current zoom level;
 * - CSS pixels are those of the page: core pixels divided by `app.dpiScale`;
 * - map positions (`LatLng`) are what the map and its markers use.
 *
 * All of them meet in one number: the twips that a tile of 256 core pixels covers at the current zoom level.
 */
export abstract class DocumentUnits {
  /** The map, once the layer is on it. */
  map!: DocumentMap;
  docType: DocumentType;
  /** The edge of a tile in core pixels. */
  tileSize = globalThis.tileSize ?? 256;
  /** The zoom level of the tiles in use, always a whole one; absent before the first view. */
  tileZoom: number | undefined;
  /** Whole numbers, since the core takes no others. */
  tileWidthTwips: number;
  tileHeightTwips: number;
  /** The sheet runs from right to left. */
  layoutIsRTL = false;
  /** Where the rows and columns of a sheet lie, once the core has told. */
  sheetGeometry?: SheetGeometry;

  constructor(readonly options: DocumentLayerOptions) {
    this.docType = options.docType;
    this.tileWidthTwips = Math.round(options.tileWidthTwips);
    this.tileHeightTwips = Math.round(options.tileHeightTwips);
  }

  isText(): boolean {
    return this.docType === 'text';
  }

  isSpreadsheet(): boolean {
    return this.docType === 'spreadsheet';
  }

  isSheetRTL(): boolean {
    return this.isSpreadsheet() && this.layoutIsRTL;
  }

  // ---- From one unit to another. Nothing is rounded. --------------------------------------------------------

  corePixelsToCss(point: Point): Point {
    return point.divideBy(app.dpiScale);
  }

  cssPixelsToCore(point: Point): Point {
    return point.multiplyBy(app.dpiScale);
  }

  twipsToCorePixels({ x, y }: Point): Point {
    return new Point((x / this.tileWidthTwips) * this.tileSize, (y / this.tileHeightTwips) * this.tileSize);
  }

  twipsToCorePixelsBounds({ min, max }: Bounds): Bounds {
    return new Bounds(this.twipsToCorePixels(min), this.twipsToCorePixels(max));
  }

  corePixelsToTwips({ x, y }: Point): Point {
    return new Point((x / this.tileSize) * this.tileWidthTwips, (y / this.tileSize) * this.tileHeightTwips);
  }

  twipsToCssPixels(point: Point): Point {
    return this.twipsToCorePixels(point)._divideBy(app.dpiScale);
  }

  cssPixelsToTwips(point: Point): Point {
    return this.corePixelsToTwips(this.cssPixelsToCore(point));
  }

  twipsToLatLng(point: Point): LatLng {
    return this.map.unproject(this.twipsToCssPixels(point));
  }

  twipsToLatLngBounds({ min, max }: Bounds): LatLngBounds {
    return new LatLngBounds(this.twipsToLatLng(min), this.twipsToLatLng(max));
  }

  latLngToTwips(position: LatLng): Point {
    return this.cssPixelsToTwips(this.map.project(position));
  }

  latLngToCorePixels(position: LatLng): Point {
    return this.cssPixelsToCore(this.map.project(position));
  }

  // ---- Tiles ------------------------------------------------------------------------------------------------

  get tileShape(): TileShape {
    const { tileSize: pixels, tileWidthTwips: widthTwips, tileHeightTwips: heightTwips } = this;
    return { pixels, widthTwips, heightTwips };
  }

  /** What a tile covers at any zoom level: the same whole number that its requests use. */
  tileTwipsAt(zoom: number): { width: number; height: number } {
    const factor = 1.2 ** (this.map.options.zoom - zoom);
    return {
      width: Math.round(this.options.tileWidthTwips * factor),
      height: Math.round(this.options.tileHeightTwips * factor),
    };
  }

  /** The fractional level at which the map's scale is that of the tiles, so that map positions fit at every level. */
  exactZoom(zoom: number): number {
    const below = Math.floor(zoom);
    const share = zoom - below;
    const error = this.zoomErrorAt(below);
    return zoom + error + (share && share * (this.zoomErrorAt(below + 1) - error));
  }

  private zoomErrorAt(zoom: number): number {
    const exactTwips = this.options.tileWidthTwips * 1.2 ** (this.map.options.zoom - zoom);
    return Math.log(exactTwips / Math.round(exactTwips)) / Math.log(1.2);
  }

  /** The corner of the nearest tile, in core pixels. */
  twipsToCoords({ x, y, tileWidth, tileHeight }: TilePlace): Point {
    return new Point(Math.round(x / tileWidth) * this.tileSize, Math.round(y / tileHeight) * this.tileSize);
  }

  coordsToTwips({ x, y }: TileCoordData): Point {
    return new Point(
      Math.floor(x / this.tileSize) * this.tileWidthTwips,
      Math.floor(y / this.tileSize) * this.tileHeightTwips,
    );
  }

  // ---- Texts from the core ----------------------------------------------------------------------------------

  /** A rectangle in CSS pixels from one in twips, "x, y, width, height"; signs are not read. */
  twipsRectangleToPixelBounds(text: string): Bounds | undefined {
    const [rectangle] = readRectangles(text);
    if (!rectangle) return undefined;
    const [x, y, width, height] = rectangle;
    return new Bounds(
      this.twipsToCssPixels(new Point(x, y)),
      this.twipsToCssPixels(new Point(x + width, y + height)),
    );
  }

  /** The same for several that stand between semicolons. */
  twipsRectanglesToPixelBounds(text: string): Bounds[] {
    return text
      .split(';')
      .map((piece) => this.twipsRectangleToPixelBounds(piece))
      .filter((bounds) => bounds !== undefined);
  }

  // ---- Spreadsheets -----------------------------------------------------------------------------------------

  /** From the twips of a printed sheet to those of the tiles, where rows and columns have whole pixels. */
  convertToTileTwipsSheetArea(area: Bounds): Bounds {
    if (!this.options.printTwipsMsgsEnabled) return area;
    return this.sheetGeometry?.getTileTwipsSheetAreaFromPrint(area) ?? area;
  }

  convertSheetTileTwips(point: Point, offset: Point): Point {
    if (!this.options.printTwipsMsgsEnabled || !this.sheetGeometry) return point;
    return new Point(Math.trunc(point.x) + Math.trunc(offset.x), Math.trunc(point.y) + Math.trunc(offset.y));
  }

  /** Where rows and columns are frozen; only sheets can have that. */
  getSplitPanesContext(): SplitPanes | undefined {
    return undefined;
  }

  hasSplitPanesSupport(): boolean {
    return this.isSpreadsheet() && this.options.sheetGeometryDataEnabled === true;
  }

  /** The edge of a row or column where a split position may stand. */
  getSnapDocPosX(position: number): number {
    return position;
  }

  getSnapDocPosY(position: number): number {
    return position;
  }

  /** The map positions in sight; one area for each frozen pane. */
  getPaneLatLngRectangles(): LatLngBounds[] {
    const panes = this.getSplitPanesContext()?.getPxBoundList();
    if (!panes) return [this.map.getBounds()];
    app.console.assert(panes.length > 0, 'number of panes cannot be zero!');
    const toLatLng = (corner: Point): LatLng => this.map.unproject(this.corePixelsToCss(corner));
    return panes.map(({ min, max }) => new LatLngBounds(toLatLng(min), toLatLng(max)));
  }

  /** Both corners at the document's corner mean that there is nothing, such as no selection. */
  isEmptyRectangle(bounds: LatLngBounds | undefined): boolean {
    return !bounds || (!bounds.south && !bounds.west && !bounds.north && !bounds.east);
  }
}
