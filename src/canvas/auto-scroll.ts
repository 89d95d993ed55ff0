import type { MapEvents } from '../map/events';
import { SmoothScroll } from './smooth-scroll';

export const edgeCssPixels = 50;
const stepCssPixels = 50;
const stepMs = 100;
/** Each step goes on during the next one, so that the view gathers speed and then moves evenly. */
const glideMs = 2 * stepMs;

/** Scrolls on while something is dragged near an edge of the view. */
export class AutoScroll {
  private readonly glide: SmoothScroll;
  private timer: ReturnType<typeof setInterval> | undefined;

  constructor(
    scrollBy: (xCssPixels: number, yCssPixels: number) => void,
    private readonly onStep: () => void,
    private readonly onEnd: () => void,
  ) {
    this.glide = new SmoothScroll(scrollBy, 1);
  }

  /** Distances for each step. A pointer that still moves holds the next step back. */
  setVelocity({ vx, vy }: MapEvents['scrollvelocity']): void {
    clearInterval(this.timer);
    if (!vx && !vy) {
      this.stop();
      this.onEnd();
      return;
    }
    this.timer = setInterval(() => {
      this.glide.add(vx, vy, glideMs);
      this.onStep();
    }, stepMs);
  }

  stop(): void {
    clearInterval(this.timer);
    this.glide.stop();
  }

  followPointer({ pos, map }: MapEvents['handleautoscroll']): void {
    const size = map.getSize();
    const { min: viewStart } = map.getPixelBounds();
    const x = map.docLayer?.isSheetRTL() ? size.x - pos.x : pos.x;
    this.setVelocity({ vx: velocityAt(x, size.x, viewStart.x), vy: velocityAt(pos.y, size.y, viewStart.y) });
  }
}

function velocityAt(position: number, viewLength: number, viewStart: number): number {
  if (position > viewLength - edgeCssPixels) return stepCssPixels;
  return position < edgeCssPixels && viewStart > 0 ? -stepCssPixels : 0;
}
