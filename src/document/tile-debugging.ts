import type { Bounds } from '../base/geometry';
import type { Map } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';
import type { Tile } from './tile';

/** Statistics of one kind of waiting. */
export interface TimeRecord {
  count: number;
  ms: number;
  best: number;
  worst: number;
  date: number;
}

/** Shows developers which tiles are asked for, painted and changed, and how long that takes. */
export class TileDebugging {
  /** `_debug` of the layer. */
  isOn = false;

  constructor(
    readonly map: Map,
    readonly layer: CanvasTileLayer,
  ) {}

  /** `_debugInit` of the layer. */
  init(): void {}
  /** `toggleTileDebugMode` of the layer. */
  toggle(): void {}
  /** The layer's tiles have become invalid here; `tiles` are those in sight. */
  onInvalidated(_areaTwips: Bounds, _message: string, _tiles: Tile[]): void {}
  /** For when the layer goes. */
  remove(): void {}
}
