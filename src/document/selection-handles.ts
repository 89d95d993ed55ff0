import type { Map } from '../map/map';
import type { Marker } from '../overlay/marker';
import type { CanvasTileLayer } from './canvas-tile-layer';

export type SelectionEnd = 'start' | 'end';

/** What one drags to make a selection longer or shorter. */
export class SelectionHandles {
  /** `_selectionHandles` of the layer. */
  declare readonly markers: Record<SelectionEnd, Marker & { isDragged?: boolean }>;

  constructor(
    private readonly map: Map,
    private readonly layer: CanvasTileLayer,
  ) {}

  /** `_updateMarkers` of the layer. */
  updateMarkers(): void {}
  remove(): void {}
  setOpacity(_opacity: number): void {}
}
