import { EventHub } from '../base/event-hub';
import type { LatLng, Point } from '../base/geometry';
import type { LatLngBounds } from '../base/lat-lng-bounds';
import type { Map as DocumentMap } from '../map/map';
import type { EventTargetOnMap } from '../map/page-events';
import type { Layer } from '../map/parts';

export interface SVGGroupEvents {
  graphicmovestart: { pos: LatLng };
  graphicmoveend: { pos: LatLng };
}

export interface SVGGroupOptions {
  draggable: boolean;
}

/** The frame around the selected shape. */
export class SVGGroup extends EventHub<SVGGroupEvents> implements Layer {
  isDragged = false;
  readonly transform = { getMarker: (_layerPoint: Point): EventTargetOnMap | undefined => undefined };

  constructor(
    private readonly bounds: LatLngBounds,
    readonly options: SVGGroupOptions,
  ) {
    super();
  }

  onAdd(_map: DocumentMap): void {}
  onRemove(): void {}
  getBounds(): LatLngBounds {
    return this.bounds;
  }
  _onDragStart(_event: MouseEvent): void {}
  _onDrag(_event: MouseEvent): void {}
  _onDragEnd(_event: MouseEvent): void {}
}
