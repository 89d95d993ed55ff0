/*
 * Moves the pane of a view over 250 ms, one animation frame after the other, starting on creation
 * and ending with one moveend.
 */
import type { Point } from '../base/geometry';
import type { MovableView } from './movable-view';

const durationMs = 250;

/** A pan that takes a moment and slows down towards its end. */
export class Glide {
  isUnderWay = true;
  private readonly start = performance.now();
  private readonly from: Point;
  private frame = requestAnimationFrame(() => this.step());

  constructor(
    private readonly view: MovableView,
    private readonly distance: Point,
  ) {
    this.from = view.getMapPanePos();
  }

  /** Ends it where it is. */
  stop(): void {
    if (!this.isUnderWay) return;
    cancelAnimationFrame(this.frame);
    this.isUnderWay = false;
    this.view.fire('moveend', {});
  }

  private step(): void {
    const progress = Math.min(1, (performance.now() - this.start) / durationMs);
    // Reckoned from the start, so roundings don't add up and a late frame catches up. After 125
    // ms, 1 - 0.5 ** 3 = 0.875 of the way is covered.
    const covered = this.distance.multiplyBy(1 - (1 - progress) ** 3)._round();
    this.view.movePaneTo(this.from.subtract(covered));
    this.view.fire('move', {});
    if (progress === 1) this.stop();
    else this.frame = requestAnimationFrame(() => this.step());
  }
}
