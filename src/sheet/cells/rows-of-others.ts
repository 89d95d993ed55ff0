import type { Bounds, Rectangle } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';

/** All that the core tells of one entry is here by then. */
const newsMs = 50;
/** A picture that takes longer may never come. */
const longestPaintingMs = 2000;

/**
 * Notices when others have sorted, so that the row of the user's cell belongs to somebody else now. The core only tells that it has painted
 * several rows anew. It does so, too, when somebody enters a number from which they are calculated, but then goes on to another cell; and
 * when others change how cells look, which seldom are those beside the user's.
 */
export class RowsOfOthers {
  /** By view id. */
  private readonly cursors = new Map<number, string>();
  /** When something has come that explains it. */
  private explainedMs = 0;

  constructor(
    private readonly map: DocumentMap,
    signal: AbortSignal,
  ) {
    map.on('cellsmoved', () => (this.explainedMs = Date.now()), signal);
  }

  onCursor(viewId: number, rectangle: string): void {
    if (this.cursors.get(viewId) !== rectangle) this.explainedMs = Date.now();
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
    this.map.fire('rowschanged', { findOutIfSorted: async () => isHere && this.findOutIfSorted(cell) });
  }

  /** Only the picture tells, once it has come. */
  private async findOutIfSorted({ min, max }: Bounds): Promise<boolean> {
    const { map } = this;
    const toldMs = Date.now();
    const { selectedPart, tileRequests } = map.docLayer!;
    const height = max.y - min.y;
    // The lines around it belong to others, too.
    const stretch = (left: number, right: number): Rectangle => [
      left,
      min.y + height / 8,
      right - left,
      (height * 3) / 4,
    ];
    const front = stretch(0, min.x);
    const behind = stretch(max.x + height / 8, max.x + 10 * (max.x - min.x));
    const watch = new AbortController();
    const change = new Promise<boolean>((resolve) => {
      map.on(
        'tilechanged',
        ({ isOther }) => {
          // A row begins with what it is about.
          const isAnother = isOther(front) || (isOther(behind) && !tileRequests.showsText(front));
          if (isAnother) resolve(map.docLayer!.selectedPart === selectedPart);
        },
        watch.signal,
      );
      setTimeout(() => resolve(false), longestPaintingMs);
    });
    const news = new Promise((resolve) => setTimeout(resolve, newsMs));
    const [hasChanged] = await Promise.all([change, news]);
    watch.abort();
    return hasChanged && Math.abs(this.explainedMs - toldMs) > newsMs;
  }
}
