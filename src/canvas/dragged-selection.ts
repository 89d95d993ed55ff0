import type { DocumentMap } from '../map/map';
import { edgeCssPixels } from './auto-scroll';
import type { Pair } from './canvas-section';
import type { CanvasSectionContainer } from './section-container';

/**
 * While the document scrolls under a pointer that rests, the mouse has nothing to tell. This tells the core where the
 * pointer is by then, so that what is being selected grows with what comes into view.
 */
export class DraggedSelection {
  private isFollowed = false;

  constructor(
    private readonly map: DocumentMap,
    private readonly container: CanvasSectionContainer,
  ) {}

  follow(pointer: Readonly<Pair>): void {
    const { map, container } = this;
    this.isFollowed = Boolean(map.mouse?.isPressed) && container.draggingSomething;
    if (this.isFollowed) this.postMove(pointer);
  }

  /** Call it when the document rests again. The core does not know of the release yet. */
  end(pointer: Readonly<Pair>): void {
    if (this.isFollowed) this.postMove(pointer);
    this.isFollowed = false;
  }

  private postMove(pointer: Readonly<Pair>): void {
    const { map, container } = this;
    const { docLayer: layer } = map;
    const room = container.getDocumentAnchorSection();
    if (!layer || !room) return;
    // At the very edge the core would select a line that is half out of sight, and the view would jump to its caret.
    const margin = edgeCssPixels * app.dpiScale;
    const viewStart = container.getDocumentTopLeft();
    const [x, y] = ([0, 1] as const).map((axis) => {
      const inView = pointer[axis] - room.myTopLeft[axis];
      const length = room.size[axis];
      const along = axis === 0 && layer.isSheetRTL() ? length - inView : inView;
      // Where the document begins, all lines are whole.
      const least = Math.min(margin, viewStart[axis]);
      return Math.round(
        (viewStart[axis] + Math.max(least, Math.min(along, length - margin))) * app.pixelsToTwips,
      );
    }) as Pair;
    layer.inputForwarding.postMouse('move', { x, y });
  }
}
