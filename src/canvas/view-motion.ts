import type { Point } from '../base/geometry';
import type { DocumentMap } from '../map/map';

const restMs = 150;

/**
 * Makes one move of the map out of many small ones: meanwhile the canvas is drawn once for each display frame, and
 * tiles are asked for now and then instead of for every place on the way.
 */
export class ViewMotion {
  private isUnderWay = false;
  private restTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly map: DocumentMap,
    signal: AbortSignal,
  ) {
    // Somebody else may have moved the view meanwhile, which ended our move, too.
    map.on('moveend', () => (this.isUnderWay = false), signal);
    signal.addEventListener('abort', () => clearTimeout(this.restTimer));
  }

  moveBy(distance: Point): void {
    const { map } = this;
    map.stop();
    if (!this.isUnderWay) map.fire('movestart', {});
    this.isUnderWay = true;
    map.rawPanBy(distance);
    map.fire('move', {});
    clearTimeout(this.restTimer);
    this.restTimer = setTimeout(() => this.end(), restMs);
  }

  private end(): void {
    if (this.isUnderWay) this.map.fire('moveend', {});
  }
}
