import { Point } from './geometry';

/** Which tile of the document: where it starts in core pixels of its zoom level, and in which part. */
export class TileCoordData {
  constructor(
    readonly x: number,
    readonly y: number,
    readonly z: number,
    readonly part: number,
  ) {}

  getPos(): Point {
    return new Point(this.x, this.y);
  }

  key(): string {
    return `${this.x}:${this.y}:${this.z}:${this.part}`;
  }
}
