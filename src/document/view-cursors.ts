import type { Bounds } from '../base/geometry';
import type { LatLngBounds } from '../base/lat-lng-bounds';
import type { Map } from '../map/map';
import type { Cursor } from '../overlay/cursor';
import type { CanvasTileLayer } from './canvas-tile-layer';

export interface ViewCursor {
  bounds: LatLngBounds;
  corepxBounds: Bounds;
  part: number;
  visible: boolean;
  marker?: Cursor;
}

/** The carets of everybody else. */
export class ViewCursors {
  /** By view id; `_viewCursors` of the layer. */
  readonly all: Record<number, ViewCursor> = {};

  constructor(
    private readonly map: Map,
    private readonly layer: CanvasTileLayer,
  ) {}

  onInvalidateViewCursorMsg(_message: string): void {}
  onViewCursorVisibleMsg(_message: string): void {}
  onUpdateViewCursor(_viewId: number): void {}
  updateAllViewCursors(): void {}
  goToViewCursor(_viewId: number): void {}
  remove(_viewId: number): void {}
}
