import { Bounds, Point } from '../base/geometry';
import { togetherMs } from '../channel/aims';
import { untilTold } from '../channel/answers';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';

type Band = MapEvents['repainted'];

/** Another user's caret has gone to another line. */
interface Step {
  before: Bounds;
  now: Bounds;
}

/**
 * Keeps the text under the eyes of who reads it while others write further up. Of a caret below them, the core tells where it has gone, and
 * the view goes along with that. All others go by the writer's own caret: when all from there down to the view is painted anew, the
 * text has moved as far.
 */
export class TextAbove {
  /** What the core has just told. Timers forget it: on a busy page, they are as late as the news that belongs to it. */
  private painted: Band[] = [];
  private step: Step | undefined;
  /** The last one with which the view has gone along. Who takes back what they have just pasted goes the same way back. */
  private followed: Step | undefined;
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
    this.painted.push(band);
    setTimeout(() => (this.painted = this.painted.filter((other) => other !== band)), togetherMs);
    this.follow();
  }

  /** The places are in twips. */
  onCaret(viewId: number, before: Bounds | undefined, now: Bounds): void {
    if (!before || before.min.y === now.min.y || this.isCatchingUp) return;
    const hasSelected = Boolean(this.layer.viewSelections.all[viewId]?.areas.length);
    const isNear = before.min.y - now.max.y < now.max.y - now.min.y;
    const isWayBack = this.followed?.before.min.equals(now.min) && this.followed.now.min.equals(before.min);
    // Without having selected what lies between, nobody deletes their way further up. They have taken back something there.
    const step = hasSelected || isNear || isWayBack ? { before, now } : undefined;
    this.step = step;
    setTimeout(() => this.step === step && (this.step = undefined), togetherMs);
    this.follow();
  }

  /** Who has selected text from its end upwards, and deletes it, is where they were. What stood below has come there. */
  onDeselected(viewId: number): void {
    const last = this.layer.viewSelections.all[viewId]?.areas.at(-1);
    const caret = this.layer.viewCursors.placeHere(viewId);
    if (!last || !caret) return;
    const { y: height } = caret.getSize();
    this.onCaret(viewId, new Bounds([last.min.x, last.max.y - height], last.max), caret);
  }

  /** Cores tell the two in any order. */
  private follow(): void {
    const { map, layer, step, painted } = this;
    if (!step || !layer.isText() || layer.following) return;
    const { before, now } = step;
    const by = now.min.y - before.min.y;
    const [first, last] = by > 0 ? [before, now] : [now, before];
    const { y: viewTop } = layer.corePixelsToTwips(map.getPixelBoundsCore().min);
    // Who only goes to another place changes nothing there. A new paragraph begins some way below the line before it.
    const { y: lineHeight } = first.getSize();
    const isWritten = painted.some(
      ({ top }) => top >= first.min.y - lineHeight && top <= first.max.y + lineHeight,
    );
    const hasMovedView = painted.some(({ bottom }) => bottom > viewTop);
    if (last.max.y > viewTop || !isWritten || !hasMovedView || isOverEdge(first, last)) return;
    this.followed = step;
    this.step = undefined;
    this.painted = [];
    if (layer.ownCaret.isBelow(first)) return;
    const { y } = layer.twipsToCorePixels(new Point(0, by));
    const topBefore = map.getPixelBoundsCore().min.y;
    layer.painter.followText(y);
    // The view ends with the document.
    const isFollowed = Math.abs(map.getPixelBoundsCore().min.y - topBefore - y) <= app.dpiScale;
    map.fire('textmoved', { top: last.max.y, by, isFollowed });
  }
}

/** A few lines that go on at the next page are a long way, and hardly any text. */
function isOverEdge({ min: { y: first } }: Bounds, { min: { y: last } }: Bounds): boolean {
  return app.file.prosel.pageRectangleList.some(
    ([, top, , height]) => first < top && last >= top && last - first < height / 2,
  );
}
