import type { LatLngBounds } from '../base/lat-lng-bounds';
import { Point } from '../base/geometry';
import type { DocumentMap } from '../map/map';

/** Where the top left corner of the caret is in the map's element, or the nearest point to it that is in sight. */
export function nearestInSight(map: DocumentMap, caret: LatLngBounds): Point {
  const { x, y } = map.latLngToContainerPoint(caret.getNorthWest());
  const height = map.latLngToContainerPoint(caret.getSouthWest()).y - y;
  const size = map.getSize();
  return new Point(clamp(x, size.x - 1), clamp(y, size.y - height));
}

function clamp(value: number, highest: number): number {
  return Math.max(0, Math.min(value, highest));
}
