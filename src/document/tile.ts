import { TileCoordData } from '../base/tile-coords';
import type { TilePicture } from './tile-picture';

/** A piece of a tile in its own pixels, whatever size the picture at hand has. */
export interface TileCrop {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** One square of the document at one zoom level. */
export class Tile {
  /** What there is to paint, maybe with fewer pixels than the tile: paint it with `draw`. */
  picture: TilePicture | undefined;
  /** The core has answered at least once. */
  loaded = false;
  /** How many changes of the document here the core has not yet answered with new content. */
  unansweredChanges = 0;

  /** The key of the coordinates. */
  key: string;

  constructor(public coords: TileCoordData) {
    this.key = coords.key();
  }

  get isValid(): boolean {
    return this.loaded && this.unansweredChanges === 0;
  }

  /** Nothing that lies below it can be seen. */
  get isOpaque(): boolean {
    return this.picture?.coverage === 'all';
  }

  /** Its slide has another number now. */
  moveTo(part: number): void {
    const { x, y, z } = this.coords;
    this.coords = new TileCoordData(x, y, z, part);
    this.key = this.coords.key();
  }

  draw(
    context: CanvasRenderingContext2D,
    crop: TileCrop,
    x: number,
    y: number,
    width = crop.width,
    height = crop.height,
  ): void {
    // Most tiles of a sheet are empty.
    if (!this.picture || this.picture.coverage === 'none') return;
    const { bitmap, scale } = this.picture;
    context.drawImage(
      bitmap,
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
