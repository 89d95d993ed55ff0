import { Point, type Bounds } from '../../base/geometry';

/**
 * The outline of a path: one ring of points, or several outlines together, or nothing yet. The lists and points that
 * it is given stay the caller's: nothing is copied.
 */
export class PointSet {
  private points: Point[] | undefined;
  private pointSets: PointSet[] | undefined;

  static fromPointArray(points: Point[]): PointSet {
    const set = new PointSet();
    set.setPointArray(points);
    return set;
  }

  static fromSetArray(pointSets: PointSet[]): PointSet {
    const set = new PointSet();
    set.setSetArray(pointSets);
    return set;
  }

  static fromBounds(bounds: Bounds): PointSet {
    return PointSet.fromPointArray([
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

  getSetArray(): PointSet[] | undefined {
    return this.pointSets;
  }

  setPointArray(points: Point[]): void {
    this.points = points;
    this.pointSets = undefined;
  }

  setSetArray(pointSets: PointSet[]): void {
    this.pointSets = pointSets;
    this.points = undefined;
  }

  /** Half a pixel before the nearest whole one, on both axes. */
  moveBetweenPixels(): void {
    for (const set of this.pointSets ?? []) set.moveBetweenPixels();
    for (const point of this.points ?? []) point._round()._subtract({ x: 0.5, y: 0.5 });
  }

  /** Moves each point of a ring so far towards its middle, on both axes. */
  shrink(distance: number): void {
    for (const set of this.pointSets ?? []) set.shrink(distance);
    if (!this.points?.length) return;
    const middle = meanOf(this.points);
    for (const point of this.points) {
      point.x += point.x < middle.x ? distance : -distance;
      point.y += point.y < middle.y ? distance : -distance;
    }
  }

  clone(): PointSet {
    if (this.points) return PointSet.fromPointArray(this.points.map((point) => point.clone()));
    if (this.pointSets) return PointSet.fromSetArray(this.pointSets.map((set) => set.clone()));
    return new PointSet();
  }
}

function meanOf(points: Point[]): Point {
  const sum = new Point(0, 0);
  for (const point of points) sum._add(point);
  return sum._divideBy(points.length);
}
