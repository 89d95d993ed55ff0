import { Point } from '../base/geometry';
import type { Coordinates } from './coordinates';

const settledMs = 200;

export interface SizeChangeOptions {
  animate?: boolean;
  /** Move the view, so that its middle stays where it was. */
  pan?: boolean;
  /** Fire `moveend` only once the size has settled. */
  debounceMoveend?: boolean;
}

/** Knows how large the map is, and tells when that changes. */
export class SizeWatcher {
  private size: Point | undefined;
  private frame = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly map: Coordinates,
    signal: AbortSignal,
  ) {
    const onResize = (): void => this.map.onResize();
    if (mode.isDesktop()) {
      // Bars come and go beside the map, which no event of the page's window tells.
      const observer = new ResizeObserver(onResize);
      observer.observe(map.getContainer());
      signal.addEventListener('abort', () => observer.disconnect());
    } else window.addEventListener('resize', onResize, { signal });
    signal.addEventListener('abort', () => {
      cancelAnimationFrame(this.frame);
      clearTimeout(this.timer);
    });
  }

  /** Remembered until the next change, since measuring may cost a layout. */
  getSize(): Point {
    this.size ??= measure(this.map.getContainer());
    return this.size.clone();
  }

  /** The next check will find a change. */
  forget(): void {
    this.size = new Point(0, 0);
  }

  /** Several changes before the next display frame count as one. */
  checkSoon(): void {
    cancelAnimationFrame(this.frame);
    this.frame = requestAnimationFrame(() => this.invalidate({ debounceMoveend: true }));
  }

  invalidate({ animate = false, pan = false, debounceMoveend = false }: SizeChangeOptions): void {
    const { map } = this;
    if (!map.isViewSet) {
      // Nothing depends on it yet.
      this.size = undefined;
      return;
    }
    const oldSize = this.getSize();
    const newSize = measure(map.getContainer());
    this.size = newSize.clone();
    const offset = oldSize.divideBy(2)._round()._subtract(newSize.divideBy(2)._round());
    if (!offset.x && !offset.y) return;

    if (animate && pan) map.panBy(offset, { animate });
    else {
      if (pan) map.rawPanBy(offset);
      map.fire('move', {});
      clearTimeout(this.timer);
      if (debounceMoveend) this.timer = setTimeout(() => map.fire('moveend', {}), settledMs);
      else map.fire('moveend', {});
    }
    map.fire('resize', { oldSize, newSize });
  }
}

function measure({ clientWidth, clientHeight }: HTMLElement): Point {
  return new Point(clientWidth, clientHeight);
}
