import { Point, type Bounds } from '../base/geometry';

/** On which sides a point lies outside an area. */
const left = 1;
const right = 2;
const top = 4;
const bottom = 8;

let lastCode = 0;

export const CLineUtil = {
  /** The line without the points that lie within the tolerance of what remains. */
  simplify(points: readonly Point[], tolerance = 0): Point[] {
    if (!tolerance || points.length === 0) return [...points];
    const squaredTolerance = tolerance * tolerance;
    return dropPointsOnLine(dropClosePoints(points, squaredTolerance), squaredTolerance);
  },

  /**
   * The piece of a segment that lies in the area. An end that is inside comes back as the very same point. With
   * `useLastCode`, `a` must be the `b` of the last call.
   */
  clipSegment(
    a: Point,
    b: Point,
    area: Bounds,
    useLastCode = false,
    round = false,
  ): [a: Point, b: Point] | undefined {
    let codeA = useLastCode ? lastCode : codeOf(a, area);
    let codeB = codeOf(b, area);
    lastCode = codeB;
    // Rounding may move a point out of the area again, but each end has no more than two sides to be cut at.
    for (let cuts = 0; codeA | codeB; cuts += 1) {
      if (codeA & codeB) return undefined;
      if (cuts === 4) break;
      if (codeA) {
        a = cut(a, b, codeA, area, round);
        codeA = codeOf(a, area);
      } else {
        b = cut(a, b, codeB, area, round);
        codeB = codeOf(b, area);
      }
    }
    return [a, b];
  },
};

function codeOf({ x, y }: Point, { min, max }: Bounds): number {
  const horizontal = x < min.x ? left : x > max.x ? right : 0;
  const vertical = y < min.y ? top : y > max.y ? bottom : 0;
  return horizontal | vertical;
}

/** Where the segment meets the side that the code's highest bit names. */
function cut(a: Point, b: Point, code: number, { min, max }: Bounds, round: boolean): Point {
  const dx = b.x - a.x;
  const dy = b.y - a.y;
  if (code & (top | bottom)) {
    const y = code & bottom ? max.y : min.y;
    return new Point(a.x + (dx * (y - a.y)) / dy, y, round);
  }
  const x = code & right ? max.x : min.x;
  return new Point(x, a.y + (dy * (x - a.x)) / dx, round);
}

function dropClosePoints(points: readonly Point[], squaredTolerance: number): Point[] {
  let last = points[0]!;
  const kept = [last];
  for (const point of points) {
    if (squaredDistance(point, last) <= squaredTolerance) continue;
    kept.push(point);
    last = point;
  }
  const end = points.at(-1)!;
  if (last !== end) kept.push(end);
  return kept;
}

/** Keeps the point that is furthest off the straight line between the ends, and goes on with both halves. */
function dropPointsOnLine(points: readonly Point[], squaredTolerance: number): Point[] {
  const isKept = new Uint8Array(points.length);
  isKept[0] = isKept[points.length - 1] = 1;
  const ranges: [first: number, last: number][] = [[0, points.length - 1]];
  for (let range = ranges.pop(); range; range = ranges.pop()) {
    const [first, last] = range;
    let furthest = 0;
    let greatest = squaredTolerance;
    for (let i = first + 1; i < last; i += 1) {
      const distance = squaredDistanceToSegment(points[i]!, points[first]!, points[last]!);
      if (distance <= greatest) continue;
      furthest = i;
      greatest = distance;
    }
    if (!furthest) continue;
    isKept[furthest] = 1;
    ranges.push([first, furthest], [furthest, last]);
  }
  return points.filter((_point, i) => isKept[i]);
}

function squaredDistance(a: Point, b: Point): number {
  return (a.x - b.x) ** 2 + (a.y - b.y) ** 2;
}

function squaredDistanceToSegment({ x, y }: Point, a: Point, b: Point): number {
  const dx = b.x - a.x;
  const dy = b.y - a.y;
  const squaredLength = dx * dx + dy * dy;
  const along = squaredLength ? ((x - a.x) * dx + (y - a.y) * dy) / squaredLength : 0;
  const fraction = Math.max(0, Math.min(1, along));
  return (x - a.x - dx * fraction) ** 2 + (y - a.y - dy * fraction) ** 2;
}
