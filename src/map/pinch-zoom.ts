import type { LatLng } from '../base/geometry';
import type { Gesture } from '../kit/gestures';
import type { Map } from './map';

interface Pinch {
  /** Between the fingers when it began, in client pixels. */
  start: { x: number; y: number };
  zoom: number;
  /** The middle of the view for that level, and for the level that the map still has. */
  center: LatLng;
  currentCenter: LatLng;
}

/** Zooms with two fingers. The core is asked for the new level only when they are lifted. */
export class PinchZoom {
  private pinch: Pinch | undefined;

  constructor(private readonly map: Map) {}

  readonly start = ({ center: start }: Gesture): void => {
    const { map } = this;
    const center = map.getCenter();
    this.pinch = { start, zoom: map.getZoom(), center, currentCenter: center };
    map._docLayer?.preZoomAnimation();
  };

  readonly move = ({ center: { x, y }, scale }: Gesture): void => {
    const { map, pinch } = this;
    if (!pinch) return;
    // Mirrored at where the fingers began, so that the document follows them.
    const position = map.mouseEventToLatLng({
      clientX: 2 * pinch.start.x - x,
      clientY: 2 * pinch.start.y - y,
    });
    pinch.zoom = map._limitZoom(map.getScaleZoom(scale));
    pinch.center = map._limitCenter(position, pinch.zoom);
    pinch.currentCenter = map._limitCenter(position, map.getZoom());
    map._docLayer?.zoomStep(pinch.zoom, pinch.currentCenter);
  };

  readonly end = (): void => {
    const { map, pinch } = this;
    if (!pinch) return;
    this.pinch = undefined;
    const round = pinch.zoom > map.getZoom() ? Math.ceil : Math.floor;
    const zoom = map._limitZoom(round(pinch.zoom));
    map._docLayer?.zoomStepEnd(
      zoom,
      pinch.currentCenter,
      (center) => map.setView(center ?? pinch.center, zoom),
      () => map._docLayer?.postZoomAnimation(),
    );
  };
}
