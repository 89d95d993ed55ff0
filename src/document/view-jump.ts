import type { LatLngBounds } from '../base/lat-lng-bounds';
import type { DocumentMap } from '../map/map';

/** Brings the beginning of an area to the middle of the view, or as near as the document's corner allows. */
export function jumpTo(map: DocumentMap, area: LatLngBounds): void {
  const { x, y } = map.project(area.getNorthWest())._subtract(map.getSize()._divideBy(2));
  map.fire('scrollto', { x: Math.round(Math.max(0, x)), y: Math.round(Math.max(0, y)) });
}
