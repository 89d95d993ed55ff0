import type { TileCoordData } from '../base/tile-coords';

/** A piece of a tile in its own pixels, whatever size the picture at hand has. */
export interface TileCrop {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** One square of the document at one zoom level. */
export class Tile {
  /**
   * What there is to paint. Tiles that were out of sight for long have a smaller picture until theirs is decoded
   * again, so paint with `draw`, which makes up for that.
   */
  el: ImageBitmap | undefined;
  /** There is content, from the core or from the cache. */
  loaded = false;
  /** The content has come from the core since somebody wanted the tile. */
  active = false;
  /** The tile belongs to the view of the present zoom level and part. */
  current = true;
  /** How many changes of the document here the core has not yet answered with new content. */
  _invalidCount = 0;

  constructor(readonly coords: TileCoordData) {}

  draw(
    context: CanvasRenderingContext2D,
    crop: TileCrop,
    x: number,
    y: number,
    width = crop.width,
    height = crop.height,
  ): void {
    if (!this.el) return;
    const scale = this.el.width / app.tile.size.pixels[0];
    context.drawImage(
      this.el,
      crop.x * scale,
      crop.y * scale,
      crop.width * scale,
      crop.height * scale,
      x,
      y,
      width,
      height,
    );
  }
}
