import type { LatLng } from '../base/geometry';
import type { ZoomEnd } from '../canvas/zoom-animation';
import type { Gesture } from '../kit/gestures';
import type { DocumentMap } from './map';

interface Pinch {
  /** Between the fingers when it began, in client pixels. */
  start: { x: number; y: number };
  /** The last zoom may still be on its way there. */
  fromZoom: number;
  zoom: number;
  /** Keeps its place on the screen. */
  fixedPoint: LatLng;
}

/** Zooms with two fingers. The core is asked for the new level only when they are lifted. */
export class PinchZoom {
  private pinch: Pinch | undefined;

  constructor(private readonly map: DocumentMap) {}

  readonly start = ({ center: start }: Gesture): void => {
    const { map } = this;
    const fromZoom = map.painter?.zoomTarget ?? map.getZoom();
    this.pinch = { start, fromZoom, zoom: fromZoom, fixedPoint: map.getCenter() };
    map.docLayer?.preZoomAnimation();
  };

  readonly move = ({ center: { x, y }, scale }: Gesture): void => {
    const { map, pinch } = this;
    if (!pinch) return;
    pinch.zoom = map.limitZoom(map.getScaleZoom(scale, pinch.fromZoom));
    // Mirrored at where the fingers began, so that the document follows them.
    pinch.fixedPoint = map.mouseEventToLatLng({
      clientX: 2 * pinch.start.x - x,
      clientY: 2 * pinch.start.y - y,
    });
    map.docLayer?.painter.zoomStep(pinch.zoom, pinch.fixedPoint);
  };

  /** Ends at a whole level, and at another one than before: who pinches wants to see a difference. */
  readonly end = (): void => {
    const { map, pinch } = this;
    if (!pinch) return;
    this.pinch = undefined;
    const round = pinch.zoom > pinch.fromZoom ? Math.ceil : Math.floor;
    const zoom = map.limitZoom(round(pinch.zoom));
    const end: ZoomEnd = {
      zoom,
      center: pinch.fixedPoint,
      updateView: (center) => map.setView(center, zoom),
      finish: () => map.docLayer?.postZoomAnimation(),
    };
    const { painter } = map;
    // Quick fingers are done before the last zoom is, and theirs comes after it. If that has ended under them, they may have
    // shown no step of their own.
    const isLastOver = painter?.zoomTarget === undefined;
    if (isLastOver && (painter?.isZooming || zoom === map.getZoom())) painter?.zoomStepEnd(end);
    else painter?.runZoomAnimation(end);
  };
}
