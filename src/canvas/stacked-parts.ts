import type { TileCoordData } from '../base/tile-coords';
import type { PaintedDocument } from './painted-document';

/** From the start of one part to that of the next, where all stand below each other; in core pixels at a zoom level. */
export function partStride(layer: PaintedDocument, zoom: number): number {
  const { partHeightTwips: height = 0, spaceBetweenPartsTwips: space = 0 } = layer;
  return Math.round(((height + space) * app.tile.size.pixels[1]) / layer.tileTwipsAt(zoom).height);
}

/**
 * Where a tile stands in the document and how much of it shows, in core pixels of its zoom level. Tiles of stacked
 * parts count from their part, and the last ones would reach into the next.
 */
export function rowOfTile(
  { y, part }: TileCoordData,
  stride: number | undefined,
): { y: number; height: number } {
  const height = app.tile.size.pixels[1];
  if (stride === undefined) return { y, height };
  return { y: y + part * stride, height: Math.max(0, Math.min(height, stride - y)) };
}
