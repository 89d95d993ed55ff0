import type { TileCoordData } from '../base/tile-coords';
import type { Tile } from './tile';

/** All tiles that we have or wait for. */
export class TileStore {
  /** `_tiles` of the layer: those that somebody wants, by the key of their coordinates. */
  readonly tiles = new Map<string, Tile>();
  /** `_tileCache` of the layer: what has gone from `tiles` and still has a valid picture, of any zoom level. */
  readonly cache = new Map<string, Tile>();

  /** `_emptyTilesCount` of the layer: exactly those that still wait for their first content. */
  get waitingCount(): number {
    return 0;
  }

  /** `_removeTile` of the layer. */
  remove(_key: string): void {}
  /** `_pruneTiles` of the layer: lets go of what neither the view nor a zoom out of it needs. */
  prune(): void {}
  /** Forgets everything, for a display with another pixel ratio. */
  clear(): void {}
  has(_coords: TileCoordData): boolean {
    return false;
  }
}
