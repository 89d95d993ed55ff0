import type { LatLng, Point } from '../../base/geometry';
import type { Matrix } from '../svg/matrix';
import type { SVGGroup } from './svg-group';

/** A handle of the shape, as the core knows it. */
interface HandleRecord {
  /** Where the handle is. */
  pos: LatLng;
  /** The core's number of the handle. */
  handleId: number;
}

/** What the handles tell the shape around which they stand. */
export interface TransformEvents {
  transformstart: { layer: SVGGroup };
  transform: { layer: SVGGroup };
  transformed: {
    layer: SVGGroup;
    matrix: Matrix;
    scale: Point;
    rotation: number;
    translate?: Point;
  };
  scalestart: HandleRecord & { layer: SVGGroup; scale: Point };
  scale: { layer: SVGGroup; scale: Point };
  /** `ordNum` is the shape that a line was tied to, by its place in the drawing order. */
  scaleend: HandleRecord & { layer?: SVGGroup; ordNum?: number | null };
  rotatestart: { layer: SVGGroup; rotation: number };
  /** In radians, clockwise on the screen. */
  rotate: { layer: SVGGroup; rotation: number };
  /** In radians, counter-clockwise on the screen, from 0 up to a full turn. */
  rotateend: { layer: SVGGroup; rotation: number };
}
