/*
 * Checks two helpers for drawing lines: one leaves out points that hardly change the shape, the
 * other cuts a segment to a rectangle. Both are fed plain number pairs, turned into points just
 * before the call.
 */
import { expect, test } from 'vitest';
import { Bounds, Point } from '../base/geometry';
import { CLineUtil } from './line-util';

type Pairs = [x: number, y: number][];
const toPoints = (pairs: Pairs): Point[] => pairs.map(([x, y]) => new Point(x, y));

// In the fourth line, (5, 1) is only 1 away from the straight line between the ends. It stays
// because (10, 9) does: from the line between (0, 0) and (10, 9) it is about 2.6 away, more than
// the tolerance of 2.
test.each<[line: Pairs, tolerance: number, kept: Pairs]>([
  [
    [
      [0, 0],
      [0.5, 0],
      [10, 0],
    ],
    1,
    [
      [0, 0],
      [10, 0],
    ],
  ],
  [
    [
      [0, 0],
      [5, 0.5],
      [10, 0],
    ],
    1,
    [
      [0, 0],
      [10, 0],
    ],
  ],
  [
    [
      [0, 0],
      [5, 0.5],
      [10, 0],
    ],
    0,
    [
      [0, 0],
      [5, 0.5],
      [10, 0],
    ],
  ],
  [
    [
      [0, 0],
      [5, 1],
      [10, 9],
      [15, 1],
      [20, 0],
    ],
    2,
    [
      [0, 0],
      [5, 1],
      [10, 9],
      [15, 1],
      [20, 0],
    ],
  ],
  [[], 1, []],
])('of the line %j, a tolerance of %d leaves %j', (line, tolerance, kept) => {
  expect(CLineUtil.simplify(toPoints(line), tolerance)).toEqual(toPoints(kept));
});

// The last segment passes the corner: it reaches y = 10 at x = -3, still left of the area.
test.each<[segment: Pairs, visible: Pairs | undefined]>([
  [
    [
      [-5, 5],
      [5, 5],
    ],
    [
      [0, 5],
      [5, 5],
    ],
  ],
  [
    [
      [-5, 5],
      [-1, 8],
    ],
    undefined,
  ],
  [
    [
      [5, 5],
      [5, 15],
    ],
    [
      [5, 5],
      [5, 10],
    ],
  ],
  [
    [
      [-5, -5],
      [15, 15],
    ],
    [
      [0, 0],
      [10, 10],
    ],
  ],
  [
    [
      [-5, 8],
      [4, 17],
    ],
    undefined,
  ],
])('of the segment %j, one sees %j', (segment, visible) => {
  const [a, b] = toPoints(segment) as [Point, Point];
  const ends = CLineUtil.clipSegment(a, b, new Bounds([0, 0], [10, 10]), false, true);
  expect(ends).toEqual(visible && toPoints(visible));
});

test('an end that is in sight stays the same point, also where the area ends between pixels', () => {
  const inside = new Point(5, 5);
  const ends = CLineUtil.clipSegment(inside, new Point(30, 5), new Bounds([0, 0], [20.5, 10]), false, true);
  // Identity, not just equal numbers: an end in sight is not copied.
  expect(ends![0]).toBe(inside);
  expect(ends![1]).toEqual(new Point(21, 5));
});
