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
    // Bars come and go beside the map, which no event of the page's own window tells.
    const onResize = (): void => this.map._onResize();
    if (mode.isDesktop()) this.addDetector(onResize, signal);
    else window.addEventListener('resize', onResize, { signal });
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
    if (!map._loaded) {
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
      if (pan) map._rawPanBy(offset);
      map.fire('move', {});
      clearTimeout(this.timer);
      if (debounceMoveend) this.timer = setTimeout(() => map.fire('moveend', {}), settledMs);
      else map.fire('moveend', {});
    }
    map.fire('resize', { oldSize, newSize });
  }

  /** An empty frame as large as the map: its window hears of every change. */
  private addDetector(onResize: () => void, signal: AbortSignal): void {
    const detector = document.createElement('iframe');
    detector.className = 'resize-detector';
    detector.title = 'Intentionally blank';
    detector.ariaHidden = 'true';
    detector.tabIndex = -1;
    // Some browsers give the frame another window when it has loaded.
    detector.addEventListener('load', () => {
      const { contentWindow } = detector;
      contentWindow?.addEventListener('resize', onResize, { signal });
      // Safari asks the frame for its menu, though the press went through to the document.
      contentWindow?.addEventListener('contextmenu', (event) => event.preventDefault(), { signal });
    });
    this.map.getContainer().append(detector);
    signal.addEventListener('abort', () => detector.remove());
  }
}

function measure({ clientWidth, clientHeight }: HTMLElement): Point {
  return new Point(clientWidth, clientHeight);
}
