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
 * then, what was on the screen is right, and stays. Otherwise the text would jump by a line and back, and one would click beside what one sees.
 */
export class StillPicture {
  /** What was on the screen, without what lies over the text. */
  readonly canvas = document.createElement('canvas');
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
    return canBegin;
  }

  follow(bounds: Bounds, before: View): void {
    this.bounds = bounds;
    this.outdated = new Set(before.tiles.map((tile) => tile?.picture));
  }

  /** Once it isn't, it has served. A view that has moved on, or has another size, shows something else. */
  isRight(look: () => View): boolean {
    if (this.sinceMs === undefined) return false;
    const { bounds, tiles } = look();
    const isAwaited = tiles.some((tile) => !tile || (!tile.isValid && this.outdated.has(tile.picture)));
    const isLate = Date.now() - this.sinceMs >= longestStillMs;
    if (isAwaited && !isLate && this.bounds?.equals(bounds)) return true;
    if (isAwaited && isLate) this.restsUntilMs = Date.now() + restMs;
    this.sinceMs = undefined;
    return false;
  }
}
