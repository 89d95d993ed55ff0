import type { LatLng } from '../../base/geometry';
import type { Map } from '../../map/map';

const glideFrames = 10;

/** What is shown in place of the map's view while a zoom goes on. */
export interface ZoomFrame {
  center: LatLng;
  zoom: number;
}

/**
 * Shows every step of a zoom as the map would at that level. The last frame is therefore where the view will be,
 * and nothing jumps when it is set.
 */
export class ZoomAnimation {
  frame: ZoomFrame | undefined;
  private isFinishing = false;

  constructor(
    private readonly map: Map,
    private readonly redraw: () => void,
  ) {}

  /** `fixedPoint` keeps its place on the screen. */
  step(zoom: number, fixedPoint: LatLng): void {
    if (this.isFinishing) return;
    this.show(zoom, fixedPoint);
  }

  end(
    zoom: number,
    fixedPoint: LatLng,
    updateView: (center: LatLng) => void,
    finish: () => void,
    noGap = false,
  ): void {
    if (!this.frame || this.isFinishing) return;
    this.isFinishing = true;
    const from = this.frame.zoom;
    // A hidden page has no display frames.
    let framesLeft = noGap || document.hidden ? 1 : glideFrames;
    const glide = (): void => {
      framesLeft -= 1;
      const { center } = this.show(zoom + ((from - zoom) * framesLeft) / glideFrames, fixedPoint);
      if (framesLeft > 0) {
        requestAnimationFrame(glide);
        return;
      }
      this.frame = undefined;
      this.isFinishing = false;
      updateView(center);
      finish();
    };
    glide();
  }

  private show(zoom: number, fixedPoint: LatLng): ZoomFrame {
    const { map } = this;
    const center = map.getCenter();
    const scale = map.getZoomScale(zoom);
    const moved = {
      lat: fixedPoint.lat + (center.lat - fixedPoint.lat) / scale,
      lng: fixedPoint.lng + (center.lng - fixedPoint.lng) / scale,
    };
    this.frame = { center: map._limitCenter(moved, zoom), zoom };
    this.redraw();
    return this.frame;
  }
}
