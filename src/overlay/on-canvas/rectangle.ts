/*
 * Turns a rectangle into a ring of points that the polygon class draws; each change of bounds
 * builds a new ring.
 */
import type { Bounds } from '../../base/geometry';
import type { PathOptions } from './path';
import { PointSet } from './point-set';
import { CanvasPolygon } from './polygon';

export class CanvasRectangle extends CanvasPolygon {
  constructor(bounds: Bounds, options?: PathOptions) {
    super(CanvasRectangle.boundsToPointSet(bounds), options);
  }

  static boundsToPointSet(bounds: Bounds): PointSet {
    // Invalid bounds give a set without points, so the rectangle then covers nothing.
    if (!bounds.isValid()) return new PointSet();
    const outline = PointSet.fromBounds(bounds);
    outline.getPointArray()!.push(bounds.getTopLeft());
    return outline;
  }

  setBounds(bounds: Bounds): void {
    this.setPointSet(CanvasRectangle.boundsToPointSet(bounds));
  }
}
