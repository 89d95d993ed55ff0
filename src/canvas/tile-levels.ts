import { Bounds, Point } from '../base/geometry';
import type { ZoomableView } from '../map/zoomable-view';
import type { PaintedDocument, PaintedTile } from './painted-document';
import { partStride, rowOfTile } from './stacked-parts';

/**
 * What we have of one zoom level for an area of the document. Places are core pixels of the zoom level that the area
 * is in, unless they say otherwise.
 */
export class TileLevel {
  /** `height` is how much of the tile shows, in its own pixels. */
  readonly tiles: { tile: PaintedTile; height: number; place: Bounds }[] = [];
  coveredPixels = 0;
  private readonly scale: number;
  /** The area's corner, in pixels of this level. */
  private readonly corner: Point;
  private readonly stride: number | undefined;

  constructor(
    layer: PaintedDocument,
    private readonly area: Bounds,
    areaZoom: number,
    readonly zoom: number,
  ) {
    const tileTwips = layer.tileTwipsAt(zoom).width;
    this.scale = tileTwips / layer.tileTwipsAt(areaZoom).width;
    // Rows and columns of a sheet have whole pixels at each level, so that they don't just scale.
    this.corner =
      layer.sheetGeometry && zoom !== areaZoom
        ? layer.sheetGeometry.getCorePixelsAtZoom(area.min, (app.tile.size.pixels[0] * 15) / tileTwips)
        : area.min.divideBy(this.scale);
    this.stride = app.file.fileBasedView ? partStride(layer, zoom) : undefined;
  }

  /** Takes the tile if it is in the area. */
  add(tile: PaintedTile): void {
    const { area } = this;
    const { x } = tile.coords;
    const left = this.toAreaX(x);
    const right = this.toAreaX(x + app.tile.size.pixels[0]);
    if (right <= area.min.x || left >= area.max.x) return;
    const { y, height } = rowOfTile(tile.coords, this.stride);
    const top = this.toAreaY(y);
    const bottom = this.toAreaY(y + height);
    if (height === 0 || bottom <= area.min.y || top >= area.max.y) return;
    this.coveredPixels +=
      (Math.min(right, area.max.x) - Math.max(left, area.min.x)) *
      (Math.min(bottom, area.max.y) - Math.max(top, area.min.y));
    this.tiles.push({ tile, height, place: new Bounds([left, top], [right, bottom]) });
  }

  // Where two tiles meet, both get the very same number, so that no seam can open between them.
  private toAreaX(x: number): number {
    return this.area.min.x + (x - this.corner.x) * this.scale;
  }

  private toAreaY(y: number): number {
    return this.area.min.y + (y - this.corner.y) * this.scale;
  }
}

/** For each area, what we have of each zoom level. Looks at every tile once, however many areas there are. */
export function findTileLevels(
  layer: PaintedDocument,
  areas: readonly Bounds[],
  zoom: number,
): TileLevel[][] {
  const found = areas.map(() => new Map<number, TileLevel>());
  const part = app.file.fileBasedView ? undefined : layer.selectedPart;
  for (const tiles of [layer.tileStore.tiles, layer.tileStore.cache])
    for (const tile of tiles.values()) {
      if (!tile.picture || (part !== undefined && tile.coords.part !== part)) continue;
      const { z } = tile.coords;
      for (const [i, levels] of found.entries()) {
        let level = levels.get(z);
        if (!level) levels.set(z, (level = new TileLevel(layer, areas[i]!, zoom, z)));
        level.add(tile);
      }
    }
  return found.map((levels) => [...levels.values()].filter(({ tiles }) => tiles.length > 0));
}

/**
 * The order in which the levels are of use for a frame. Enlarged, the view's own tiles are what one has just seen;
 * otherwise the level that covers most comes first. Levels that cover nearly the same go by their distance from the
 * frame's zoom, and then the lower one wins, since it has fewer tiles.
 */
export function sortLevels(levels: TileLevel[], map: ZoomableView, frameScale: number): TileLevel[] {
  const viewZoom = Math.round(map.getZoom());
  const frameZoom = Math.round(map.getScaleZoom(frameScale));
  const tolerancePixels =
    (10 * app.tile.size.pixels[0] ** 2) / map.getZoomScale(map.getMaxZoom(), viewZoom) ** 2;
  const rank = (level: TileLevel): [isFirst: number, coverage: number, distance: number, zoom: number] => [
    frameScale >= 1 && level.zoom === viewZoom ? 0 : 1,
    -Math.round(level.coveredPixels / tolerancePixels),
    Math.abs(level.zoom - frameZoom),
    level.zoom,
  ];
  return levels.sort((a, b) => {
    const ranksOfB = rank(b);
    return (
      rank(a)
        .map((value, i) => value - ranksOfB[i]!)
        .find(Boolean) ?? 0
    );
  });
}
