import { Point } from '../base/geometry';
import { throttle } from '../base/throttle';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import type { Pair } from './canvas-section';
import type { CanvasSectionContainer } from './section-container';
import { ViewMotion } from './view-motion';

const refreshMs = 200;

/** Moves the view for whoever asks, and knows where it has to stop. */
export class ScrollRequests {
  /** The last one that came while drawing was not allowed. */
  private pending: MapEvents['scrollto'] | undefined;
  private readonly motion: ViewMotion;
  /** The map moves by whole CSS pixels only; the rest goes into the next step, or slow moves would get lost. */
  private rest = new Point(0, 0);
  /** Asks the core where rows and columns are. */
  private readonly refreshSheet: () => void;

  constructor(
    private readonly map: DocumentMap,
    private readonly container: CanvasSectionContainer,
    /** Of the horizontal and the vertical axis. */
    private readonly rangeOf: (axis: 0 | 1) => [min: number, max: number],
    signal: AbortSignal,
  ) {
    this.motion = new ViewMotion(map, signal);
    this.refreshSheet = throttle(
      () => map.docLayer?.sheets?.geometryUpdates.refreshView(),
      refreshMs,
      signal,
    );
  }

  scrollTo(place: MapEvents['scrollto']): void {
    if (this.container.drawingAllowed()) this.goTo(place);
    else this.pending = place;
  }

  private goTo(place: MapEvents['scrollto']): void {
    const { map } = this;
    if (map.docLayer?.isSpreadsheet()) {
      map.scrollTop(place.y);
      map.scrollLeft(place.x);
      return;
    }
    // The last line can't be in the middle of the view, which ends with the document.
    map.tellOffsetAfterMoves();
    const center = map.unproject(map.getSize()._divideBy(2)._add(place));
    map.panTo(map.limitCenter(center, map.getZoom()));
    if (app.file.fileBasedView) map.docLayer?.fileBasedView.checkSelectedPart();
  }

  completePending(): void {
    const { pending } = this;
    this.pending = undefined;
    if (pending) this.goTo(pending);
  }

  scrollBy(distance: MapEvents['scrollby']): void {
    const { x, y } = distance;
    if (this.map.docLayer?.isSpreadsheet()) {
      const way = this.reach(distance);
      this.move(way.x, way.y);
    } else this.scrollWithin(x * app.dpiScale, y * app.dpiScale);
  }

  /** How much of that the view can go. A sheet has a start, but grows for who goes on at its end. */
  reach({ x, y }: MapEvents['scrollby']): Point {
    const isSheet = this.map.docLayer?.isSpreadsheet();
    const along = (axis: 0 | 1, distance: number): number =>
      isSheet && distance > 0 ? distance : this.limit(axis, distance * app.dpiScale) / app.dpiScale;
    return new Point(along(0, x), along(1, y));
  }

  /** Stops where the document ends. A view that is beyond the end stays there. */
  scrollWithin(xCorePixels: number, yCorePixels: number): void {
    const x = this.limit(0, xCorePixels);
    const y = this.limit(1, yCorePixels);
    this.move(x / app.dpiScale, y / app.dpiScale);
    this.updateSheet();
    if (yCorePixels && app.file.fileBasedView) this.map.docLayer?.fileBasedView.checkSelectedPart();
  }

  updateSheet(): void {
    if (this.map.docLayer?.isSpreadsheet()) this.refreshSheet();
  }

  private limit(axis: 0 | 1, distance: number): number {
    const start: Pair[0 | 1] = this.container.getDocumentTopLeft()[axis];
    const [min, max] = this.rangeOf(axis);
    return distance > 0
      ? Math.max(0, Math.min(distance, max - start))
      : Math.min(0, Math.max(distance, min - start));
  }

  private move(xCssPixels: number, yCssPixels: number): void {
    const exact = this.rest.add([xCssPixels, yCssPixels]);
    const whole = exact.round();
    this.rest = exact.subtract(whole);
    if (whole.x || whole.y) this.motion.moveBy(whole);
  }
}
