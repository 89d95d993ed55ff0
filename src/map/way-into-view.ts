import { Point, type Bounds } from '../base/geometry';

/** Between what one looks at and the edge of the view. */
const edgeRoomPixels = 48;

/**
 * How far the view must go for the area to be in sight: no further than it takes, or one would lose one's place. What was nearer to the
 * end of the view before stays as near.
 */
export function wayIntoView(area: Bounds, view: Bounds, viewBefore?: Bounds): Point {
  const along = (axis: 'x' | 'y'): number => {
    const [before, beyond] = [area.min[axis] - view.min[axis], area.max[axis] - view.max[axis]];
    if (before >= 0 && beyond <= 0) return 0;
    // In a small view, both edges are near.
    const roomBefore = viewBefore && before >= 0 ? viewBefore.max[axis] - area.max[axis] : edgeRoomPixels;
    const room = Math.max(0, Math.min(edgeRoomPixels, (before - beyond) / 2, roomBefore));
    return Math.round(before < 0 ? before - room : Math.min(before, beyond + room));
  };
  return new Point(along('x'), along('y'));
}
