import type { Pair } from './canvas-section';
import { SmoothScroll } from './smooth-scroll';

const glideMs = 200;
/** A touchpad begins with less than this. */
const notchPixels = 40;
/** After a longer pause, another device may be in use. */
const pauseMs = 150;

/** A mouse wheel goes in notches, and we glide from one to the next. What a touchpad tells is smooth already. */
export class WheelScroll {
  private readonly glide: SmoothScroll;
  private hasNotches = false;
  private lastWheelMs = -Infinity;
  private readonly calmMotion = matchMedia('(prefers-reduced-motion: reduce)');

  constructor(private readonly moveBy: (x: number, y: number) => void) {
    this.glide = new SmoothScroll(moveBy, 2);
  }

  scroll([x, y]: Readonly<Pair>): void {
    const wheelMs = performance.now();
    if (wheelMs - this.lastWheelMs > pauseMs)
      this.hasNotches = Math.max(Math.abs(x), Math.abs(y)) >= notchPixels;
    this.lastWheelMs = wheelMs;
    if (this.hasNotches && !this.calmMotion.matches) this.glide.add(x, y, glideMs);
    else this.moveBy(x, y);
  }

  stop(): void {
    this.glide.stop();
  }
}
