import { Point } from '../base/geometry';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import { SmoothScroll } from './smooth-scroll';

export const edgeCssPixels = 50;
/** A pointer can't get past the edge of the screen, and a finger hardly gets there. */
const brinkCssPixels = 2;
const fingerBrinkCssPixels = 20;
const stepCssPixels = 50;
const stepMs = 100;
/** Each step goes on during the next one, so that the view gathers speed and then moves evenly. */
const glideMs = 2 * stepMs;

/** Scrolls on while something is dragged past an edge of the view. */
export class AutoScroll {
  private readonly glide: SmoothScroll;
  private timer: ReturnType<typeof setInterval> | undefined;
  private velocity: MapEvents['scrollvelocity'] = { vx: 0, vy: 0 };
  /** Where the drag began, in CSS pixels of the document. */
  private began: Point | undefined;

  constructor(
    scrollBy: (xCssPixels: number, yCssPixels: number) => void,
    /** How much of that the view can go. */
    private readonly reach: (distance: MapEvents['scrollby']) => Point,
    private readonly onStep: (velocity: MapEvents['scrollvelocity']) => void,
    private readonly onEnd: () => void,
  ) {
    this.glide = new SmoothScroll(scrollBy, 1);
  }

  /** Distances for each step. */
  setVelocity(velocity: MapEvents['scrollvelocity']): void {
    this.velocity = velocity;
    if (!velocity.vx && !velocity.vy) {
      this.stop();
      this.onEnd();
      return;
    }
    // A hand that moves on, as it does past an edge, goes on with the same steps.
    if (this.timer !== undefined) return;
    this.timer = setInterval(() => {
      this.glide.add(this.velocity.vx, this.velocity.vy, glideMs);
      this.onStep(this.velocity);
    }, stepMs);
  }

  /** What was dragged is let go. */
  end(): void {
    this.began = undefined;
    this.setVelocity({ vx: 0, vy: 0 });
  }

  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
    this.glide.stop();
  }

  followPointer({ pos, map }: MapEvents['handleautoscroll']): void {
    const place = new Point(map.docLayer?.isSheetRTL() ? map.getSize().x - pos.x : pos.x, pos.y);
    this.began ??= place.add(map.getPixelBounds().min);
    const { vx, vy } = this.velocity;
    this.setVelocity({
      vx: this.velocityAt(map, 'x', place.x, vx),
      vy: this.velocityAt(map, 'y', place.y, vy),
    });
  }

  /**
   * What is in full view is reached without anything moving under the pointer: only past the edge, and where the edge cuts off cells, the
   * view moves on. `place` counts from where the view begins.
   */
  private velocityAt(map: DocumentMap, axis: 'x' | 'y', place: number, before: number): number {
    const length = map.getSize()[axis];
    for (const way of [1, -1] as const) {
      const velocity = way * stepCssPixels;
      const room = way > 0 ? length - place : place;
      if (room >= edgeCssPixels || !this.reach({ x: velocity, y: velocity })[axis]) continue;
      const drag = { axis, place, way, began: this.began![axis], isMoving: velocity === before };
      // There are bars above and below a document, but at its side, a finger gets no further.
      const isFingerAtSide = axis === 'x' && !mode.isDesktop();
      const goesOn = map.docLayer?.sheets?.cells.view.isCutOff(drag) ?? isFingerAtSide;
      if (room < (isFingerAtSide ? fingerBrinkCssPixels : brinkCssPixels) || goesOn) return velocity;
    }
    return 0;
  }
}
