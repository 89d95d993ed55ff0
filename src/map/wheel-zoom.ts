import type { LatLng } from '../base/geometry';
import type { DocumentMap } from './map';

/**
 * Zooms by whole levels, smoothly. Steps that follow each other closely join one animation: each moves its target on
 * and its end back. The core is asked for the new level only once, at the end.
 */
export class WheelZoom {
  /** What stays in its place. */
  center: LatLng = { lat: 0, lng: 0 };
  private state: 'idle' | 'running' | 'finishing' = 'idle';
  private target = 0;
  private shownZoom = 0;
  private endsAt = 0;
  private frame = 0;

  constructor(
    private readonly map: DocumentMap,
    signal: AbortSignal,
  ) {
    signal.addEventListener('abort', () => cancelAnimationFrame(this.frame));
    // The next click or scroll means what the screen shows, but the map stays at the old level until the zoom ends.
    const options = { signal, capture: true, passive: true };
    window.addEventListener('pointerdown', () => this.endNow(), options);
    window.addEventListener('wheel', ({ ctrlKey }) => !ctrlKey && this.endNow(), options);
  }

  step(levels: number): void {
    // The new level is not painted yet, so there is nothing to start from.
    if (this.state === 'finishing') return;
    const { map } = this;
    map.stop();
    const from = this.state === 'running' ? this.target : map.getZoom();
    this.target = map.limitZoom(from + levels);
    this.endsAt = performance.now() + map.options.wheelZoomStepEndAfter;
    if (this.state === 'idle' && this.target !== from) this.start(from);
  }

  private start(zoom: number): void {
    this.state = 'running';
    this.shownZoom = zoom;
    this.map.docLayer?.preZoomAnimation();
    this.frame = requestAnimationFrame(this.onFrame);
  }

  private readonly onFrame = (): void => {
    const { zoomLevelStepSize } = this.map.options;
    const { target, shownZoom } = this;
    this.shownZoom =
      target < shownZoom
        ? Math.max(target, shownZoom - zoomLevelStepSize)
        : Math.min(target, shownZoom + zoomLevelStepSize);
    // The target's frame, too, or the end would come with a jump.
    if (this.shownZoom !== shownZoom) this.map.docLayer?.painter.zoomStep(this.shownZoom, this.center);
    // Frames go on at the target for a while, so that a further step joins in.
    if (performance.now() < this.endsAt) this.frame = requestAnimationFrame(this.onFrame);
    else this.finish();
  };

  private endNow(): void {
    if (this.state !== 'running') return;
    cancelAnimationFrame(this.frame);
    if (this.shownZoom !== this.target) this.map.docLayer?.painter.zoomStep(this.target, this.center);
    this.finish();
  }

  private finish(): void {
    // When another zoom is just ending, this one comes to nothing and nobody calls us back.
    this.state = 'idle';
    const { map, target } = this;
    const center = { ...this.center };
    map.docLayer?.painter.zoomStepEnd({
      zoom: target,
      center,
      updateView: (finalCenter) => {
        this.state = 'finishing';
        map.setView(finalCenter, target);
      },
      finish: () => {
        map.docLayer?.postZoomAnimation();
        this.state = 'idle';
      },
      isAtOnce: true,
    });
  }
}
