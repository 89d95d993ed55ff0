import type { Bounds } from '../../base/geometry';
import type { PathOptions } from './path';
import { CPointSet } from './point-set';
import { CPolygon } from './polygon';

export class CRectangle extends CPolygon {
  constructor(bounds: Bounds, options?: PathOptions) {
    super(CRectangle.boundsToPointSet(bounds), options);
  }

  static boundsToPointSet(bounds: Bounds): CPointSet {
    if (!bounds.isValid()) return new CPointSet();
    const outline = CPointSet.fromBounds(bounds);
    outline.getPointArray()!.push(bounds.getTopLeft());
    return outline;
  }

  setBounds(bounds: Bounds): void {
    this.setPointSet(CRectangle.boundsToPointSet(bounds));
  }
}
