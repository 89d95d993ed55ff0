import { Point } from '../../base/geometry';
import { PointSet } from './point-set';

/** Four corners in any order. */
export type Corners = readonly Point[];
/** Corners that are no further apart than this count as one. It is a point in print. */
const toleranceTwips = 20;

/**
 * The outlines around rectangles that touch, such as the lines of a selected text. Moves the given corners together where
 * they nearly touch.
 */
export function outlineRectangles(
  rectangles: readonly Corners[],
  convert: (twips: Point) => Point,
): PointSet {
  return PointSet.fromSetArray(
    findOutlines(rectangles).map((ring) => PointSet.fromPointArray(ring.map(convert))),
  );
}

/** Each ring ends with a copy of its first point. Rectangles that overlap don't become one. */
function findOutlines(rectangles: readonly Corners[]): Point[][] {
  moveTogether(rectangles, 'x');
  moveTogether(rectangles, 'y');
  const corners = findOuterCorners(rectangles);
  const acrossFrom = pairUp(corners.sort((a, b) => a.x - b.x || a.y - b.y));
  const besides = pairUp(corners.sort((a, b) => a.y - b.y || a.x - b.x));

  const outlines: Point[][] = [];
  const used = new Set<Point>();
  for (const start of corners) {
    if (used.has(start)) continue;
    const ring: Point[] = [];
    let corner = start;
    do {
      const next = acrossFrom.get(corner)!;
      ring.push(corner, next);
      corner = besides.get(next)!;
    } while (corner !== start);
    for (const point of ring) used.add(point);
    ring.push(start.clone());
    outlines.push(ring);
  }
  return outlines;
}

/** Where an even number of rectangles meet in a corner, no outline has one. */
function findOuterCorners(rectangles: readonly Corners[]): Point[] {
  const corners = new Map<string, Point>();
  for (const corner of rectangles.flat()) {
    const key = `${corner.x} ${corner.y}`;
    if (!corners.delete(key)) corners.set(key, corner);
  }
  return [...corners.values()];
}

/** The edges between sorted corners, in both directions: from the first to the second, the third to the fourth. */
function pairUp(corners: readonly Point[]): Map<Point, Point> {
  const ends = new Map<Point, Point>();
  for (let i = 0; i + 1 < corners.length; i += 2) {
    ends.set(corners[i]!, corners[i + 1]!);
    ends.set(corners[i + 1]!, corners[i]!);
  }
  return ends;
}

/** Corners that are at the same place on an axis, and so will always move as one. */
interface Group {
  at: number;
  corners: Point[];
}

/**
 * Each rectangle in turn draws the corners of later ones to its own where they are close. A long selection has
 * thousands of rectangles, so we don't compare each with each, but keep corners by where they are.
 */
function moveTogether(rectangles: readonly Corners[], axis: 'x' | 'y'): void {
  const groupOf = new Map<Point, Group>();
  const cells = new Map<number, Group[]>();
  const cellOf = (at: number): number => Math.floor(at / toleranceTwips);
  const addToCell = (group: Group): void => {
    const cell = cells.get(cellOf(group.at));
    if (cell) cell.push(group);
    else cells.set(cellOf(group.at), [group]);
  };
  const groupAt = (at: number): Group | undefined => cells.get(cellOf(at))?.find((group) => group.at === at);

  for (const corner of rectangles.flat()) {
    let group = groupAt(corner[axis]);
    if (!group) addToCell((group = { at: corner[axis], corners: [] }));
    group.corners.push(corner);
    groupOf.set(corner, group);
  }

  const draw = (at: number): void => {
    const close: Group[] = [];
    for (let cell = cellOf(at) - 1; cell <= cellOf(at) + 1; cell += 1)
      for (const group of cells.get(cell) ?? [])
        if (Math.abs(group.at - at) < toleranceTwips) close.push(group);
    if (close.length === 1 && close[0]!.at === at) return;
    for (const group of close) {
      const cell = cells.get(cellOf(group.at))!;
      cell.splice(cell.indexOf(group), 1);
    }
    // The largest takes in the others, so that few corners change their group.
    const [largest, ...others] = close.sort((a, b) => b.corners.length - a.corners.length);
    for (const corner of others.flatMap(({ corners }) => corners)) {
      largest!.corners.push(corner);
      groupOf.set(corner, largest!);
    }
    largest!.at = at;
    addToCell(largest!);
  };
  for (const corners of rectangles) {
    for (const corner of corners) corner[axis] = groupOf.get(corner)!.at;
    for (const corner of corners) draw(corner[axis]);
  }
}
