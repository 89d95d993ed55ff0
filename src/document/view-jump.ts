import { Point } from '../base/geometry';
import type { LatLngBounds } from '../base/lat-lng-bounds';
import { edgeCssPixels } from '../canvas/auto-scroll';
import type { DocumentMap } from '../map/map';

/**
 * Brings the beginning of an area to the middle of what scrolls in the view, or as near as the document's corner allows. Where it is in
 * sight from side to side, or from top to bottom, the view stays so.
 */
export function jumpTo(map: DocumentMap, area: LatLngBounds): void {
  const view = map.getPixelBounds();
  const [start, end] = [map.project(area.getNorthWest()), map.project(area.getSouthEast())];
  // Frozen cells cover the rest.
  const covered = map.docLayer?.getSplitPanesContext()?.getSplitPos() ?? new Point(0, 0);
  const along = (axis: 'x' | 'y'): number => {
    const scrolled = view.min[axis] + covered[axis];
    const isFrozen = end[axis] <= covered[axis];
    if (isFrozen || (start[axis] >= scrolled && end[axis] <= view.max[axis])) return view.min[axis];
    return Math.max(0, Math.round(start[axis] - (map.getSize()[axis] + covered[axis]) / 2));
  };
  map.fire('scrollto', { x: along('x'), y: along('y') });
}

/** Brings an area of a text just into sight, past the edge that somebody has dragged to. */
export function goOnTo(map: DocumentMap, area: LatLngBounds, pointer: Point): void {
  const { min, max } = map.getPixelBounds();
  const [start, end] = [map.project(area.getNorthWest()), map.project(area.getSouthEast())];
  const along = (axis: 'x' | 'y'): number => {
    const isAtEdge = Math.min(pointer[axis], max[axis] - min[axis] - pointer[axis]) < edgeCssPixels;
    if (!isAtEdge) return min[axis];
    return Math.round(Math.min(start[axis], min[axis] + Math.max(0, end[axis] - max[axis])));
  };
  map.fire('scrollto', { x: along('x'), y: along('y') });
}
