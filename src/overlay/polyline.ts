/*
 * Keeps a set of points as flat rings with their common bounds, and turns the rings into the parts
 * to draw. New points go through `setPointSet`, which renews rings and bounds, moves the popup and
 * asks for a redraw. For each frame, `updatePath` cuts the rings to the visible area, thins them
 * out and hands them to the renderer. A subclass can prepare its parts along with the rings
 * instead.
 */
import { Bounds, Point } from '../base/geometry';
import type { PaneFrame } from '../canvas/zoom-frame';
import { CLineUtil } from './line-util';
import { CPath, type PathOptions } from './path';
import type { CPointSet } from './point-set';

/** An open line along each ring of its points. */
export class CPolyline extends CPath {
  readonly smoothFactor: number;
  protected pointSet!: CPointSet;
  /** Copies: the caller's points may change without moving the path. */
  protected rings: Point[][] = [];
  protected bounds = new Bounds();
  protected parts: Point[][] = [];

  /**
   * `setPointSet` calls `updateRingsBounds`, so an override of that runs before the subclass has
   * set its own fields.
   */
  constructor(pointSet: CPointSet, options: PathOptions = {}) {
    super(options);
    this.smoothFactor = options.smoothFactor ?? 1;
    this.setPointSet(pointSet);
  }

  /** Adds a copy of each ring in the set, and tells `visit` of each point. */
  static calcRingsBounds(pointSet: CPointSet, rings: Point[][], visit: (point: Point) => void): void {
    const points = pointSet.getPointArray();
    if (points) {
      rings.push(points.map((point) => point.clone()));
      for (const point of points) visit(point);
    }
    // Sets can be nested to any depth; the rings come out in one flat list.
    for (const set of pointSet.getSetArray() ?? []) CPolyline.calcRingsBounds(set, rings, visit);
  }

  /** The points of the first ring. */
  static getPoints(pointSet: CPointSet): Point[] {
    const [first] = pointSet.getSetArray() ?? [];
    return first ? CPolyline.getPoints(first) : (pointSet.getPointArray() ?? []);
  }

  getPointSet(): CPointSet {
    return this.pointSet;
  }

  setPointSet(pointSet: CPointSet): void {
    // Stays as it was, since `updateRingsBounds` puts a new object in its place; the redraw thus
    // learns of the area that was left.
    const oldBounds = this.bounds;
    this.pointSet = pointSet;
    this.updateRingsBounds();
    this.movePopup();
    this.redraw(oldBounds);
  }

  updateRingsBounds(): void {
    this.rings = [];
    this.bounds = new Bounds();
    CPolyline.calcRingsBounds(this.pointSet, this.rings, (point) => this.bounds.extend(point));
  }

  /** The point halfway along the first ring. */
  getCenter(): Point | undefined {
    const points = CPolyline.getPoints(this.pointSet);
    // `slice(1)` shifts the index, so `lengths[i]` is the way from point `i` to point `i + 1`.
    const lengths = points.slice(1).map((point, i) => point.distanceTo(points[i]!));
    let rest = lengths.reduce((sum, length) => sum + length, 0) / 2;
    for (const [i, length] of lengths.entries()) {
      // Being strictly greater, `length` is never 0 in the division below. With two segments of
      // 10, the first uses up the rest, and the middle is the start of the second.
      if (length > rest) {
        const from = points[i]!;
        return points[i + 1]!.subtract(from)
          ._multiplyBy(rest / length)
          ._add(from);
      }
      rest -= length;
    }
    return undefined;
  }

  override getBounds(): Bounds {
    return this.bounds;
  }

  /** Where a pointer hits the path. */
  getHitBounds(): Bounds {
    // Without points there are no corners to widen.
    if (!this.bounds.isValid()) return this.bounds;
    const tolerance = this.clickTolerance();
    const { min, max } = this.bounds;
    return new Bounds([min.x - tolerance, min.y - tolerance], [max.x + tolerance, max.y + tolerance]);
  }

  override empty(): boolean {
    return this.pointSet.empty();
  }

  override getParts(): readonly (readonly Point[])[] {
    return this.parts;
  }

  override updatePath(frame: PaneFrame): void {
    this.clipPoints(frame.area);
    this.simplifyPoints();
    this.renderer?.updatePoly(this, false, frame);
  }

  /** A line that leaves the area and comes back becomes several parts. */
  protected clipPoints(area: Bounds): void {
    // Starts from the whole rings each time, so what one frame cut off is there again for the
    // next.
    this.parts = [];
    for (const ring of this.rings) {
      let part: Point[] | undefined;
      // A ring of one point has no segment and gives no part.
      for (let i = 1; i < ring.length; i += 1) {
        const end = ring[i]!;
        const visible = CLineUtil.clipSegment(ring[i - 1]!, end, area, i > 1, true);
        if (!visible) continue;
        if (!part) this.parts.push((part = []));
        part.push(visible[0]);
        // The very same point means that the end was not cut: the next segment will add it as its
        // start. The last segment has no successor and must add its end itself.
        if (visible[1] === end && i < ring.length - 1) continue;
        part.push(visible[1]);
        part = undefined;
      }
    }
  }

  protected simplifyPoints(): void {
    this.parts = this.parts.map((part) => CLineUtil.simplify(part, this.smoothFactor));
  }
}
