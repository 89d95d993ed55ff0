import type { Bounds } from '../base/geometry';
import type { PaintedTile } from './painted-document';

/** Nobody who writes there is kept waiting for longer. */
export const longestStillMs = 600;
/** A core that took longer is busy, as while somebody holds Enter down. */
const restMs = 2000;

export interface View {
  bounds: Bounds;
  /** Undefined stands for one that has yet to come. */
  tiles: readonly (PaintedTile | undefined)[];
}

/**
 * When others write further up, the view goes along with its text at once, but the core paints that in its new place only a moment later. Until
 * then, what was on the screen below them is right, and stays. Otherwise it would jump by a line and back, and one would click beside what one
 * sees.
 */
export class StillPicture {
  /** What was on the screen, without what lies over the text. */
  readonly canvas = document.createElement('canvas');
  /** How far down on the screen the others write. */
  private top = 0;
  /** Since when it stands for the view, if it does. */
  private sinceMs: number | undefined;
  private restsUntilMs = 0;
  /** Where the view has gone along. */
  private bounds: Bounds | undefined;
  /** What the tiles showed before the text moved. */
  private outdated: ReadonlySet<unknown> = new Set();

  /** Tells whether `canvas` is to get this view. It may have that already, as text can move several times in a row. */
  begin({ bounds, tiles }: View): boolean {
    if (this.sinceMs !== undefined && this.bounds?.equals(bounds)) return false;
    const canBegin = Date.now() >= this.restsUntilMs && !tiles.includes(undefined);
    this.sinceMs = canBegin ? Date.now() : undefined;
    this.top = 0;
    return canBegin;
  }

  /** The view has gone along with what stands below this place of it. */
  follow(bounds: Bounds, before: View, topCorePixels: number): void {
    this.bounds = bounds;
    this.outdated = new Set(before.tiles.map((tile) => tile?.picture));
    this.top = Math.max(this.top, Math.min(topCorePixels, this.canvas.height));
  }

  /** Draws it over the view, as long as it is right. A view that has moved on, or has another size, shows something else. */
  draw(context: CanvasRenderingContext2D, look: () => View): void {
    const { canvas, top, sinceMs } = this;
    if (sinceMs === undefined) return;
    const { bounds, tiles } = look();
    const isAwaited = tiles.some((tile) => !tile || (!tile.isValid && this.outdated.has(tile.picture)));
    const isLate = Date.now() - sinceMs >= longestStillMs;
    if (isAwaited && isLate) this.restsUntilMs = Date.now() + restMs;
    if (isAwaited && !isLate && this.bounds?.equals(bounds)) {
      const area = [0, top, canvas.width, canvas.height - top] as const;
      context.drawImage(canvas, ...area, ...area);
    } else this.sinceMs = undefined;
  }
}
