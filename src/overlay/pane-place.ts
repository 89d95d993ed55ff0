import { Point, type LatLng } from '../base/geometry';
import type { DocumentMap } from '../map/map';

/** Which way from a corner its cell lies; with both 0, the place itself decides. */
export type Inward = readonly [x: -1 | 0 | 1, y: -1 | 0 | 1];

/**
 * Where an element of the map pane must be to stand at a place of the document. The pane moves with the document, but
 * frozen rows and columns do not. Undefined for what has scrolled under them.
 */
export function placeInPane(map: DocumentMap, position: LatLng, inward: Inward = [0, 0]): Point | undefined {
  const layerPoint = map.latLngToLayerPoint(position);
  const { docLayer: layer } = map;
  if (layer?.docType !== 'spreadsheet') return layerPoint;
  const split = map.getSplitPanesContext()?.getSplitPos() ?? new Point(0, 0);
  const scrolled = map.getTopLeftPoint();
  const place = map.getPixelOrigin()._add(layerPoint);
  for (const [i, axis] of (['x', 'y'] as const).entries()) {
    if (place[axis] + inward[i]! > split[axis]) {
      place[axis] -= scrolled[axis];
      if (split[axis] > 0 && place[axis] + inward[i]! < split[axis]) return undefined;
    }
  }
  if (layer.isSheetRTL()) place.x = map.getSize().x - place.x;
  return map.containerPointToLayerPointIgnoreSplits(place);
}

/** The way back, for an element that was dragged. */
export function positionInPane(map: DocumentMap, place: Point): LatLng {
  if (map.docLayer?.docType !== 'spreadsheet') return map.layerPointToLatLng(place);
  const inContainer = map.layerPointToContainerPointIgnoreSplits(place);
  return map.layerPointToLatLng(map.containerPointToLayerPoint(inContainer));
}
