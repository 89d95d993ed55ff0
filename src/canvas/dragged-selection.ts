import { Point } from '../base/geometry';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import { edgeCssPixels } from './auto-scroll';
import type { Pair } from './canvas-section';
import type { ScrollRequests } from './scroll-requests';
import type { CanvasSectionContainer } from './section-container';

/**
 * While the document scrolls under a pointer that rests, the mouse has nothing to tell. This tells the core where the
 * pointer is by then, so that what is being selected grows with what comes into view.
 */
export class DraggedSelection {
  /** How the document scrolls under what is being selected; absent while it rests. */
  private velocity: MapEvents['scrollvelocity'] | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly container: CanvasSectionContainer,
    private readonly requests: ScrollRequests,
  ) {}

  follow(pointer: Readonly<Pair>, velocity: MapEvents['scrollvelocity']): void {
    this.velocity = this.map.mouse?.isPressed ? velocity : undefined;
    this.postMove(pointer);
  }

  /** Call it when the document rests again. The core does not know of the release yet. */
  end(pointer: Readonly<Pair>): void {
    this.postMove(pointer);
    this.velocity = undefined;
  }

  private postMove(pointer: Readonly<Pair>): void {
    const { map, container, requests, velocity } = this;
    const { docLayer: layer } = map;
    const room = container.getDocumentAnchorSection();
    if (!velocity || !layer || !room) return;
    const [left, top] = room.myTopLeft;
    const inView = new Point(pointer[0] - left, pointer[1] - top)._divideBy(app.dpiScale);
    const place = map.containerPointToLayerPoint(inView)._add(map.getPixelOrigin());
    const frozen = map.getSplitPanesContext()?.getSplitPos();
    // At the very edge the core would select a line that is half out of sight, and the view would jump to its caret. Among cells, it stays.
    const inset = layer.isSpreadsheet() ? 1 : edgeCssPixels;
    const [x, y] = [velocity.vx && inset, velocity.vy && inset];
    const { min, max } = map.getPixelBounds();
    min._subtract(requests.reach({ x: -x, y: -y }));
    max._subtract(requests.reach({ x, y }));
    for (const axis of ['x', 'y'] as const)
      if (!frozen || place[axis] >= frozen[axis])
        place[axis] = Math.max(min[axis], Math.min(place[axis], max[axis]));
    layer.inputForwarding.postMouse('move', place._multiplyBy(app.dpiScale * app.pixelsToTwips)._round());
  }
}
