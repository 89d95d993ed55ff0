import { Point, type Bounds } from '../../base/geometry';

/**
 * The outline of a path: one ring of points, or several outlines together, or nothing yet. The lists and points that
 * it is given stay the caller's: nothing is copied.
 */
export class CPointSet {
  private points: Point[] | undefined;
  private pointSets: CPointSet[] | undefined;

  static fromPointArray(points: Point[]): CPointSet {
    const set = new CPointSet();
    set.setPointArray(points);
    return set;
  }

  static fromSetArray(pointSets: CPointSet[]): CPointSet {
    const set = new CPointSet();
    set.setSetArray(pointSets);
    return set;
  }

  static fromBounds(bounds: Bounds): CPointSet {
    return CPointSet.fromPointArray([
      bounds.getTopLeft(),
      bounds.getTopRight(),
      bounds.getBottomRight(),
      bounds.getBottomLeft(),
    ]);
  }

  /** Several outlines together never count as empty, not even when there are none. */
  empty(): boolean {
    return !this.pointSets && !this.points?.length;
  }

  getPointArray(): Point[] | undefined {
    return this.points;
  }

  getSetArray(): CPointSet[] | undefined {
    return this.pointSets;
  }

  setPointArray(points: Point[]): void {
    this.points = points;
    this.pointSets = undefined;
  }

  setSetArray(pointSets: CPointSet[]): void {
    this.pointSets = pointSets;
    this.points = undefined;
  }

  /**
   * Moves the points by minus the offset. With `centroidSymmetry`, those right of the middle or below it go the
   * other way on that axis, so that a negative offset makes the ring smaller and a positive one larger.
   */
  applyOffset(offset: { x: number; y: number }, centroidSymmetry = false, preRound = true): void {
    for (const set of this.pointSets ?? []) set.applyOffset(offset, centroidSymmetry, preRound);
    if (!this.points?.length) return;
    const middle = centroidSymmetry ? meanOf(this.points) : { x: Infinity, y: Infinity };
    for (const point of this.points) {
      if (preRound) point._round();
      point.x += point.x < middle.x ? -offset.x : offset.x;
      point.y += point.y < middle.y ? -offset.y : offset.y;
    }
  }

  clone(): CPointSet {
    if (this.points) return CPointSet.fromPointArray(this.points.map((point) => point.clone()));
    if (this.pointSets) return CPointSet.fromSetArray(this.pointSets.map((set) => set.clone()));
    return new CPointSet();
  }
}

function meanOf(points: Point[]): Point {
  const sum = new Point(0, 0);
  for (const point of points) sum._add(point);
  return sum._divideBy(points.length);
}
