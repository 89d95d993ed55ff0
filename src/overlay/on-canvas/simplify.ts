/*
 * Thins out a line in two passes: a cheap one drops points close to the last kept one, then a
 * finer one drops those near a straight line between kept points. Both compare squared distances,
 * which saves the square roots, and both keep the two ends.
 */
import type { Point } from '../../base/geometry';

/** The line without the points that lie within the tolerance of what remains. */
export function simplify(points: readonly Point[], tolerance: number): Point[] {
  // Still a new array, as in the other case; past this line there is at least one point.
  if (!tolerance || points.length === 0) return [...points];
  const squaredTolerance = tolerance * tolerance;
  return dropPointsOnLine(dropClosePoints(points, squaredTolerance), squaredTolerance);
}

function dropClosePoints(points: readonly Point[], squaredTolerance: number): Point[] {
  let last = points[0]!;
  const kept = [last];
  for (const point of points) {
    if (squaredDistance(point, last) <= squaredTolerance) continue;
    kept.push(point);
    last = point;
  }
  // The end may have been dropped as too close; it is put back so that the line keeps its length.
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
    // 0 can stand for "none", as `i` starts at 1 or later.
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
  // Ends at the same place have no direction; the distance to `a` counts then.
  const along = squaredLength ? ((x - a.x) * dx + (y - a.y) * dy) / squaredLength : 0;
  const fraction = Math.max(0, Math.min(1, along));
  return (x - a.x - dx * fraction) ** 2 + (y - a.y - dy * fraction) ** 2;
}
