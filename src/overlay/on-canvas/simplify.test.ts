/*
 * Runs `simplify` over short lines, each with a tolerance and the points that must remain.
 */
import { expect, test } from 'vitest';
import { Point } from '../../base/geometry';
import { simplify } from './simplify';

type Pairs = [x: number, y: number][];
const toPoints = (pairs: Pairs): Point[] => pairs.map(([x, y]) => new Point(x, y));

// In the fourth line, (5, 1) lies only 1 from the base line, but once the peak (10, 9) is kept, it
// is about 2.6 from the line to that peak, so it stays.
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
  expect(simplify(toPoints(line), tolerance)).toEqual(toPoints(kept));
});
