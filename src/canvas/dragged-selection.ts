import { Bounds } from '../base/geometry';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import { edgeCssPixels } from './auto-scroll';
import type { ScrollRequests } from './scroll-requests';

/**
 * While the document scrolls under a pointer that rests, the mouse has nothing to tell. This tells the core where the
 * pointer is by then, so that what is being selected grows with what comes into view.
 */
export class DraggedSelection {
  /** How the document scrolls under what is being selected; absent while it rests. */
  private velocity: MapEvents['scrollvelocity'] | undefined;
  /** What was in view before that. */
  private seen: Bounds | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly requests: ScrollRequests,
  ) {}

  /** Until then, the mouse itself tells where it is. */
  get isUnderWay(): boolean {
    return this.velocity !== undefined;
  }

  follow(velocity: MapEvents['scrollvelocity']): void {
    const { min, max } = this.map.getPixelBounds();
    this.seen ??= new Bounds(min, max.subtract([1, 1]));
    this.velocity = this.map.mouse?.isPressed ? velocity : undefined;
    this.postMove();
  }

  /** Call it when the document rests again. The core does not know of the release yet. */
  end(): void {
    this.postMove();
    this.velocity = this.seen = undefined;
  }

  private postMove(): void {
    const { map, requests, velocity, seen } = this;
    const { docLayer: layer, mouse } = map;
    if (!velocity || !seen || !layer || !mouse) return;
    const place = map.containerPointToLayerPoint(mouse.draggedTo)._add(map.getPixelOrigin());
    const frozen = map.getSplitPanesContext()?.getSplitPos();
    // At the very edge, the core would select a line that is half out of sight, or the first one of the next page.
    const inset = layer.isSpreadsheet() ? 1 : edgeCssPixels;
    const [x, y] = [velocity.vx && inset, velocity.vy && inset];
    const view = map.getPixelBounds();
    // What was selected up to the edge before that stays so.
    const { min, max } = view.clamp(seen);
    const inner = new Bounds(
      view.min.subtract(requests.reach({ x: -x, y: -y })),
      view.max.subtract(requests.reach({ x, y })),
    );
    inner.extend(min).extend(max);
    for (const axis of ['x', 'y'] as const)
      if (!frozen || place[axis] >= frozen[axis])
        place[axis] = Math.max(inner.min[axis], Math.min(place[axis], inner.max[axis]));
    layer.inputForwarding.postMouse('move', place._multiplyBy(app.dpiScale * app.pixelsToTwips)._round());
  }
}
