import { limitNumber } from '../base/core-numbers';
import { Bounds, Point, readRectangles, readWholeNumbers, type LatLng } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import type { TileCoordData } from '../base/tile-coords';
import type { Map } from '../map/map';
import type { DocumentLayerOptions, DocumentType, SplitPanes } from './document-layer';
import type { SheetGeometry } from '../sheet/geometry/sheet-geometry';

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
  _map!: Map;
  _docType: DocumentType;
  /** The edge of a tile in core pixels. */
  _tileSize = globalThis.tileSize ?? 256;
  /** The zoom level of the tiles in use, always a whole one; absent before the first view. */
  _tileZoom: number | undefined;
  /** Whole numbers, since the core takes no others. */
  _tileWidthTwips: number;
  _tileHeightTwips: number;
  /** The sheet runs from right to left. */
  _layoutIsRTL = false;
  /** Where the rows and columns of a sheet lie, once the core has told. */
  sheetGeometry?: SheetGeometry;

  constructor(readonly options: DocumentLayerOptions) {
    this._docType = options.docType;
    this._tileWidthTwips = Math.round(options.tileWidthTwips);
    this._tileHeightTwips = Math.round(options.tileHeightTwips);
  }

  isProsel(): boolean {
    return this._docType === 'text';
  }

  isTabulo(): boolean {
    return this._docType === 'spreadsheet';
  }

  isLayoutRTL(): boolean {
    return this._layoutIsRTL;
  }

  isTabuloRTL(): boolean {
    return this.isTabulo() && this._layoutIsRTL;
  }

  // ---- From one unit to another. Nothing is rounded. --------------------------------------------------------

  _corePixelsToCss(point: Point): Point {
    return point.divideBy(app.dpiScale);
  }

  _cssPixelsToCore(point: Point): Point {
    return point.multiplyBy(app.dpiScale);
  }

  _twipsToCorePixels({ x, y }: Point): Point {
    return new Point(
      (x / this._tileWidthTwips) * this._tileSize,
      (y / this._tileHeightTwips) * this._tileSize,
    );
  }

  _twipsToCorePixelsBounds({ min, max }: Bounds): Bounds {
    return new Bounds(this._twipsToCorePixels(min), this._twipsToCorePixels(max));
  }

  _corePixelsToTwips({ x, y }: Point): Point {
    return new Point(
      (x / this._tileSize) * this._tileWidthTwips,
      (y / this._tileSize) * this._tileHeightTwips,
    );
  }

  _twipsToCssPixels(point: Point): Point {
    return this._twipsToCorePixels(point)._divideBy(app.dpiScale);
  }

  _twipsToPixels(point: Point): Point {
    return this._twipsToCssPixels(point);
  }

  _cssPixelsToTwips(point: Point): Point {
    return this._corePixelsToTwips(this._cssPixelsToCore(point));
  }

  _pixelsToTwips(point: Point): Point {
    return this._cssPixelsToTwips(point);
  }

  _twipsToLatLng(point: Point, zoom?: number): LatLng {
    return this._map.unproject(this._twipsToCssPixels(point), zoom);
  }

  _twipsToLatLngBounds({ min, max }: Bounds): LatLngBounds {
    return new LatLngBounds(this._twipsToLatLng(min), this._twipsToLatLng(max));
  }

  _latLngToTwips(position: LatLng, zoom?: number): Point {
    return this._cssPixelsToTwips(this._map.project(position, zoom));
  }

  _latLngToCorePixels(position: LatLng, zoom?: number): Point {
    return this._cssPixelsToCore(this._map.project(position, zoom));
  }

  // ---- Tiles ------------------------------------------------------------------------------------------------

  /** What a tile covers at any zoom level: the same whole number that its requests use. */
  _tileTwipsAt(zoom: number): { width: number; height: number } {
    const factor = 1.2 ** (this._map.options.zoom - zoom);
    return {
      width: Math.round(this.options.tileWidthTwips * factor),
      height: Math.round(this.options.tileHeightTwips * factor),
    };
  }

  /** The fractional level at which the map's scale is that of the tiles, so that map positions fit at every level. */
  _exactZoom(zoom: number): number {
    const below = Math.floor(zoom);
    const share = zoom - below;
    const error = this.zoomErrorAt(below);
    return zoom + error + (share && share * (this.zoomErrorAt(below + 1) - error));
  }

  private zoomErrorAt(zoom: number): number {
    const exactTwips = this.options.tileWidthTwips * 1.2 ** (this._map.options.zoom - zoom);
    return Math.log(exactTwips / Math.round(exactTwips)) / Math.log(1.2);
  }

  /** The corner of the nearest tile, in core pixels. */
  _twipsToCoords({ x, y, tileWidth, tileHeight }: TilePlace): Point {
    return new Point(Math.round(x / tileWidth) * this._tileSize, Math.round(y / tileHeight) * this._tileSize);
  }

  _coordsToTwips({ x, y }: TileCoordData): Point {
    return new Point(
      Math.floor(x / this._tileSize) * this._tileWidthTwips,
      Math.floor(y / this._tileSize) * this._tileHeightTwips,
    );
  }

  // ---- Texts from the core ----------------------------------------------------------------------------------

  /** A rectangle in CSS pixels from one in twips, "x, y, width, height"; signs are not read. */
  _twipsRectangleToPixelBounds(text: string): Bounds | undefined {
    const [rectangle] = readRectangles(text);
    if (!rectangle) return undefined;
    const [x, y, width, height] = rectangle;
    return new Bounds(
      this._twipsToPixels(new Point(x, y)),
      this._twipsToPixels(new Point(x + width, y + height)),
    );
  }

  /** The same for several that stand between semicolons. */
  _twipsRectanglesToPixelBounds(text: string): Bounds[] {
    return text
      .split(';')
      .map((piece) => this._twipsRectangleToPixelBounds(piece))
      .filter((bounds) => bounds !== undefined);
  }

  /** "B" of the cell "B12". */
  _getStringPart(text: string): string {
    return text.replace(/\d/g, '');
  }

  /** 12 of the cell "B12"; not a number where there is no digit. */
  _getNumberPart(text: string): number {
    return limitNumber(Number.parseInt(readWholeNumbers(text).join(''), 10));
  }

  // ---- Spreadsheets -----------------------------------------------------------------------------------------

  /** From the twips of a printed sheet to those of the tiles, where rows and columns have whole pixels. */
  _convertToTileTwipsSheetArea<Area>(area: Area): Area | Bounds {
    if (!(area instanceof Bounds) || !this.options.printTwipsMsgsEnabled) return area;
    return this.sheetGeometry?.getTileTwipsSheetAreaFromPrint(area) ?? area;
  }

  _convertTabuloTileTwips(point: Point, offset: Point): Point {
    if (!this.options.printTwipsMsgsEnabled || !this.sheetGeometry) return point;
    return new Point(Math.trunc(point.x) + Math.trunc(offset.x), Math.trunc(point.y) + Math.trunc(offset.y));
  }

  /** Where rows and columns are frozen; only sheets can have that. */
  getSplitPanesContext(): SplitPanes | undefined {
    return undefined;
  }

  hasSplitPanesSupport(): boolean {
    return this.isTabulo() && this.options.sheetGeometryDataEnabled === true;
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
    if (!panes) return [this._map.getBounds()];
    app.console.assert(panes.length > 0, 'number of panes cannot be zero!');
    const toLatLng = (corner: Point): LatLng => this._map.unproject(this._corePixelsToCss(corner));
    return panes.map(({ min, max }) => new LatLngBounds(toLatLng(min), toLatLng(max)));
  }

  /** Nothing is selected where both corners are the document's. */
  _isEmptyRectangle(bounds: LatLngBounds | undefined): boolean {
    return !bounds || (!bounds.south && !bounds.west && !bounds.north && !bounds.east);
  }
}
