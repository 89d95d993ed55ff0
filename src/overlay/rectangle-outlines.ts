import { Point, type LatLng } from '../base/geometry';
import { CPointSet } from './point-set';

/** Four corners in any order. */
export type Corners = readonly Point[];

/** The outlines around rectangles that touch, such as the lines of a selected text. */
export const CPolyUtil = {
  /** Changes the given corners: those that nearly touch are moved together. */
  rectanglesToPointSet(rectangles: readonly Corners[], convert: (twips: Point) => Point): CPointSet {
    return CPointSet.fromSetArray(
      rectangles.map((corners) => CPointSet.fromPointArray(corners.map(convert))),
    );
  },
};

/** The same for shapes on the map. */
export function rectanglesToPolygons(
  rectangles: readonly Corners[],
  layer: { _twipsToLatLng(twips: Point): LatLng },
): LatLng[][] {
  return rectangles.map((corners) => corners.map((corner) => layer._twipsToLatLng(corner)));
}
