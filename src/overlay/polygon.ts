import { Bounds, Point } from '../base/geometry';
import type { PaneFrame } from '../canvas/zoom-frame';
import type { PathOptions } from './path';
import type { CPointSet } from './point-set';
import { CPolyline } from './polyline';

/** Closed rings, filled unless the options say otherwise. */
export class CPolygon extends CPolyline {
  constructor(pointSet: CPointSet, options: PathOptions = {}) {
    super(pointSet, { fill: true, ...options });
  }

  /** What is drawn depends on the outline alone, so it is found once and not for each frame. */
  override updateRingsBounds(): void {
    super.updateRingsBounds();
    this.parts = this.rings.map((ring) => (isClosed(ring) ? ring.slice(0, -1) : ring));
    this.simplifyPoints();
  }

  /** The middle of the first ring's area. */
  override getCenter(): Point | undefined {
    const points = CPolyline.getPoints(this.pointSet);
    let x = 0;
    let y = 0;
    let area = 0;
    let before = points.at(-1);
    if (!before) return undefined;
    for (const point of points) {
      const factor = point.y * before.x - before.y * point.x;
      x += (point.x + before.x) * factor;
      y += (point.y + before.y) * factor;
      area += factor * 3;
      before = point;
    }
    return new Point(x / area, y / area);
  }

  /** The canvas cuts off what lies outside the pane. */
  override updatePath(frame: PaneFrame): void {
    this.renderer?.updatePoly(this, true, frame);
  }

  /** Whether the point lies in the rectangle around one of the rings. */
  anyRingBoundContains(point: Point): boolean {
    return this.rings.some((ring) => ring.length > 0 && new Bounds(ring).contains(point));
  }
}

function isClosed(ring: Point[]): boolean {
  return ring.length > 1 && ring[0]!.equals(ring.at(-1)!);
}
