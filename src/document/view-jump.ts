import { Point } from '../base/geometry';
import type { LatLngBounds } from '../base/lat-lng-bounds';
import type { DocumentMap } from '../map/map';

/** Brings the beginning of an area to the middle of what scrolls in the view, or as near as the document's corner allows. */
export function jumpTo(map: DocumentMap, area: LatLngBounds): void {
  // Frozen cells cover the rest.
  const covered = map.docLayer?.getSplitPanesContext()?.getSplitPos() ?? new Point(0, 0);
  const middle = map.getSize().add(covered)._divideBy(2);
  const { x, y } = map.project(area.getNorthWest())._subtract(middle);
  map.fire('scrollto', { x: Math.round(Math.max(0, x)), y: Math.round(Math.max(0, y)) });
}
