import type { Bounds } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';

/** All that the core tells of one entry is here by then. */
const newsMs = 50;

/**
 * Notices when others have put something else into the rows around the user's cell, as by sorting. The core only tells that it has
 * painted these anew. It does so, too, when somebody enters a number from which they are calculated, but then their cursor goes on.
 */
export class RowsOfOthers {
  /** By view id. */
  private readonly cursors = new Map<number, string>();
  private enteredMs = 0;

  constructor(private readonly map: DocumentMap) {}

  onCursor(viewId: number, rectangle: string): void {
    if (this.cursors.get(viewId) !== rectangle) this.enteredMs = Date.now();
    this.cursors.set(viewId, rectangle);
  }

  /** Both are in twips. */
  onPaint({ min, max }: Bounds, cell: Bounds, isWriting: boolean): void {
    const { x: width, y: height } = cell.getSize();
    const isLarge = max.y - min.y > 1.5 * height && max.x - min.x > 1.5 * width;
    if (this.map.isAlone || !isLarge) return;
    // What one types is painted over the cells beside and below.
    const isOwn = isWriting && min.y > cell.min.y - height / 2;
    const isHere = min.y < cell.max.y && max.y > cell.min.y && !isOwn;
    const toldMs = Date.now();
    const isEntry = new Promise<boolean>((resolve) =>
      setTimeout(() => resolve(this.enteredMs >= toldMs - newsMs), newsMs),
    );
    this.map.fire('rowschanged', { isHere, isEntry });
  }
}
