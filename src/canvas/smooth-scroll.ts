import type { Pair } from './canvas-section';

const usualFrameMs = 1000 / 60;

/** Spreads distances over display frames. What comes while an earlier one is under way joins it. */
export class SmoothScroll {
  private distance: Pair = [0, 0];
  private lastFrameMs = 0;
  private endsMs = 0;
  private frame = 0;

  /** An exponent of 1 moves evenly, a higher one slows down towards the end. */
  constructor(
    private readonly moveBy: (x: number, y: number) => void,
    private readonly exponent: number,
  ) {}

  add(x: number, y: number, durationMs: number): void {
    this.distance = [this.distance[0] + x, this.distance[1] + y];
    const now = performance.now();
    this.endsMs = now + durationMs;
    if (this.frame) return;
    // The next frame already shows a first piece of the way.
    this.lastFrameMs = now - usualFrameMs;
    this.frame = requestAnimationFrame(this.onFrame);
  }

  /** Leaves out the rest of the way. */
  stop(): void {
    cancelAnimationFrame(this.frame);
    this.frame = 0;
    this.distance = [0, 0];
  }

  private readonly onFrame = (frameMs: number): void => {
    const now = Math.max(frameMs, this.lastFrameMs);
    const timeLeft = Math.max(0, this.endsMs - now) / (this.endsMs - this.lastFrameMs);
    const covered = 1 - timeLeft ** this.exponent;
    const [x, y] = this.distance;
    this.distance = [x * (1 - covered), y * (1 - covered)];
    this.lastFrameMs = now;
    // Ask first, so that we also move first in the next frame, and the canvas is drawn after us.
    this.frame = timeLeft > 0 ? requestAnimationFrame(this.onFrame) : 0;
    this.moveBy(x * covered, y * covered);
  };
}
