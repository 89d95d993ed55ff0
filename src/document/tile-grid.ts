import { Bounds, Point } from '../base/geometry';
import { TileCoordData } from '../base/tile-coords';
import type { CanvasTileLayer } from './canvas-tile-layer';

/** The columns and rows of the tiles that an area touches, all included. */
export type TileRange = Bounds;

const everywhere: TileRange = new Bounds([-Infinity, -Infinity], [Infinity, Infinity]);

/** Tells which tiles lie in an area of the document. */
export class TileGrid {
  constructor(private readonly layer: CanvasTileLayer) {}

  /** Whether the tile is in the document. One that only begins where that ends counts. */
  contains(coords: TileCoordData): boolean {
    const { docWidthTwips: width, docHeightTwips: height } = this.layer;
    const { x, y } = this.layer.coordsToTwips(coords);
    return coords.x >= 0 && coords.y >= 0 && x <= width && y <= height;
  }

  tilesIn({ min, max }: TileRange, zoom: number, part: number): TileCoordData[] {
    const { tileSize: side } = this.layer;
    const tiles: TileCoordData[] = [];
    for (let row = min.y; row <= max.y; row += 1)
      for (let column = min.x; column <= max.x; column += 1)
        tiles.push(new TileCoordData(column * side, row * side, zoom, part));
    return tiles.filter((coords) => this.contains(coords));
  }

  /** One for each frozen pane. */
  pxBoundsToTileRanges(bounds: Bounds): TileRange[] {
    const { tileSize: side } = this.layer;
    const panes = this.layer.getSplitPanesContext()?.getPxBoundList(bounds) ?? [bounds];
    return panes.map(({ min, max }) => new Bounds(min.divideBy(side)._floor(), max.divideBy(side)._floor()));
  }

  /**
   * Where an area of the shown zoom level may be seen at this one. Tiles that only touch it are included. The rows and
   * columns of a sheet have whole pixels, so that they lie elsewhere in twips at each other level.
   */
  twipsToTileRange({ min, max }: Bounds, zoom: number): TileRange {
    if (this.layer.isSpreadsheet() && zoom !== this.layer.tileZoom) return everywhere;
    const { width, height } = this.layer.tileTwipsAt(zoom);
    return new Bounds(
      new Point(Math.ceil(min.x / width) - 1, Math.ceil(min.y / height) - 1),
      new Point(Math.floor(max.x / width), Math.floor(max.y / height)),
    );
  }
}

/** Half a view more above and below, as people scroll that way, and a column on each side. */
export function withSurroundings({ min, max }: TileRange): TileRange {
  const rows = Math.ceil((max.y - min.y) / 2);
  return new Bounds(min.subtract([1, rows]), max.add([1, rows]));
}
