import { Point } from './geometry';

/** Which tile of the document: where it starts in core pixels of its zoom level, and in which part. */
export class TileCoordData {
  constructor(
    readonly x: number,
    readonly y: number,
    readonly z: number,
    readonly part: number,
  ) {}

  static parseKey(key: string): TileCoordData {
    app.console.assert(typeof key === 'string', 'key should be a string');
    const fields = String(key).split(':');
    app.console.assert(fields.length >= 4, 'invalid key format');
    const [x = NaN, y = NaN, z = NaN, part = NaN] = fields.map(Number);
    return new TileCoordData(x, y, z, part);
  }

  getPos(): Point {
    return new Point(this.x, this.y);
  }

  key(): string {
    return `${this.x}:${this.y}:${this.z}:${this.part}`;
  }
}
