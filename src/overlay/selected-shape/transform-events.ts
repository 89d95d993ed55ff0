import type { LatLng } from '../../base/geometry';

/** A handle of the shape, as the core knows it. */
interface HandleRecord {
  /** Where the handle is. */
  pos: LatLng;
  /** The core's number of the handle. */
  handleId: number;
}

/** What the handles tell the shape around which they stand. */
export interface TransformEvents {
  scalestart: HandleRecord;
  /** `ordNum` is the shape that a line was tied to, by its place in the drawing order. */
  scaleend: HandleRecord & { ordNum?: number | null };
  rotatestart: void;
  /** In radians, counter-clockwise on the screen, from 0 up to a full turn. */
  rotateend: { rotation: number };
}
