import type { Point } from '../base/geometry';

/**
 * A gesture draws its steps; then frames glide to the level where it ends; the view arrives there; and at last its
 * tiles are awaited.
 */
type ZoomPhase = 'idle' | 'stepping' | 'gliding' | 'arriving' | 'waiting';

/**
 * How far a zoom has come. Whoever draws over the tiles follows its frames by `frameScale` and `fixedPoint`, and
 * draws nothing while `waitForTiles` is true: the last frame then stands in for the tiles to come.
 */
export class ZoomState {
  phase: ZoomPhase = 'idle';
  /** The scale of the frame, relative to the map's zoom. Only while frames are drawn. */
  frameScale: number | undefined;
  /** What keeps its place on the screen, in core pixels at the map's zoom. */
  fixedPoint: Point | undefined;
  /** Where the zoom ends was settled before. What keeps its place may then lie outside the view. */
  isPlanned = false;

  /** Frames are drawn in place of the view. */
  get isZooming(): boolean {
    return this.phase === 'stepping' || this.phase === 'gliding';
  }

  /** No other zoom can start before this one has ended. */
  get isEnding(): boolean {
    return this.phase !== 'idle' && this.phase !== 'stepping';
  }

  get waitForTiles(): boolean {
    return this.phase === 'waiting';
  }
}
