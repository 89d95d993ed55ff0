import type { Map } from '../map/map';
import type { ViewInfo } from '../map/views';
import type { CanvasTileLayer } from './canvas-tile-layer';

/** Keeps the map's list of views in line with the core's. */
export class ViewList {
  constructor(
    private readonly map: Map,
    private readonly layer: CanvasTileLayer,
  ) {}

  onViewInfoMsg(_message: string): void {}
  addView(_info: ViewInfo): void {}
  removeView(_viewId: number): void {}
  removeAllViews(): void {}
}
