import { type Bounds, Point } from '../base/geometry';
import { togetherMs } from '../channel/aims';
import { untilTold } from '../channel/answers';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';

type Band = MapEvents['repainted'];

/**
 * Keeps the text under the eyes of who reads it while others write further up. Of a caret below them, the core tells where it has gone, and
 * the view goes along with that. All others go by the writer's own caret: when all from there down to the view is painted anew, the
 * text has moved as far.
 */
export class TextAbove {
  private painted: { band: Band; toldMs: number }[] = [];
  /** Another user's caret has gone to another line. */
  private step: { before: Bounds; now: Bounds; toldMs: number } | undefined;

  private isCatchingUp = false;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {
    map.on('repainted', (band) => this.onPaint(band), layer.ended.signal);
  }

  /** While the page rested, others may have written and gone elsewhere. All that is told as one step then. */
  async catchUp(): Promise<void> {
    this.isCatchingUp = true;
    await untilTold();
    this.isCatchingUp = false;
  }

  private onPaint(band: Band): void {
    this.painted = [...this.painted, { band, toldMs: Date.now() }].filter(isRecent);
    this.follow();
  }

  /** The places are in twips. */
  onCaret(viewId: number, before: Bounds | undefined, now: Bounds): void {
    if (!before || before.min.y === now.min.y || this.isCatchingUp) return;
    const hasSelected = Boolean(this.layer.viewSelections.all[viewId]?.areas.length);
    const isNear = before.min.y - now.max.y < now.max.y - now.min.y;
    // Without having selected what lies between, nobody deletes their way further up. They have taken back something there.
    this.step = hasSelected || isNear ? { before, now, toldMs: Date.now() } : undefined;
    this.follow();
  }

  /** Cores tell the two in any order. */
  private follow(): void {
    const { map, layer, step } = this;
    if (!step || !isRecent(step) || !layer.isText() || layer.following) return;
    const { before, now } = step;
    const by = now.min.y - before.min.y;
    const [first, last] = by > 0 ? [before, now] : [now, before];
    const { y: viewTop } = layer.corePixelsToTwips(map.getPixelBoundsCore().min);
    const bands = this.painted.filter(isRecent).map(({ band }) => band);
    // Who only goes to another place changes nothing there.
    const isWritten = bands.some(({ top }) => top >= 2 * first.min.y - first.max.y && top <= first.max.y);
    const hasMovedView = bands.some(({ bottom }) => bottom > viewTop);
    if (last.max.y > viewTop || !isWritten || !hasMovedView) return;
    this.step = undefined;
    this.painted = [];
    if (layer.ownCaret.isBelow(first)) return;
    const { y } = layer.twipsToCorePixels(new Point(0, by));
    const topBefore = map.getPixelBoundsCore().min.y;
    app.sectionContainer?.getSectionWithName('scroll')?.scrollWithin(0, y);
    // The view ends with the document.
    const isFollowed = Math.abs(map.getPixelBoundsCore().min.y - topBefore - y) <= app.dpiScale;
    map.fire('textmoved', { top: last.max.y, by, isFollowed });
  }
}

function isRecent({ toldMs }: { toldMs: number }): boolean {
  return Date.now() - toldMs < togetherMs;
}
