import type { Map } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';
import type { TileRequests } from './tile-requests';

/** Fetches what lies around the view while the user is idle, so that scrolling finds it there. */
export class TilesPreFetcher {
  constructor(
    readonly map: Map,
    readonly layer: CanvasTileLayer,
    readonly requests: TileRequests,
  ) {}

  /** `_resetPreFetching` of the layer. */
  resetPreFetching(_forgetsBorders = false): void {}
  /** `_preFetchTiles` of the layer. */
  preFetchTiles(_computesBorders = false): void {}
  /** `_clearPreFetch` of the layer. */
  clearPreFetch(): void {}
}
