import type { LatLngBounds } from '../base/lat-lng-bounds';
import type { Map } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';

export interface GraphicViewSelection {
  part: number;
  bounds: LatLngBounds;
}

/** The shapes that everybody else has selected. */
export class GraphicViewSelections {
  /** By view id; `_graphicViewMarkers` of the layer. */
  readonly all: Record<number, GraphicViewSelection> = {};

  constructor(
    private readonly map: Map,
    private readonly layer: CanvasTileLayer,
  ) {}

  onGraphicViewSelectionMsg(_message: string): void {}
  onUpdateGraphicViewSelection(_viewId: number): void {}
  remove(_viewId: number): void {}
}
