/*
 * Checks pixel by pixel that cutting covers out of an area leaves neither gaps nor overlaps, and
 * that adjoining tiles merge.
 */
import { expect, test } from 'vitest';
import type { Rectangle } from '../base/geometry';
import { findUncovered, joinNeighbours } from './uncovered';

test('what is left of an area is each of its uncovered pixels, once', () => {
  const covers: Rectangle[] = [
    [-3, -3, 5, 5],
    [4, 1, 3, 9],
    [6, 6, 9, 2],
    [20, 20, 5, 5],
  ];
  const isIn =
    (x: number, y: number) =>
    ([left, top, width, height]: Rectangle) =>
      x >= left && x < left + width && y >= top && y < top + height;
  const pieces = findUncovered([0, 0, 10, 8], covers);
  // Goes one pixel past each side, so that a piece sticking out of the area fails, too.
  for (let y = -1; y < 9; y += 1)
    for (let x = -1; x < 11; x += 1) {
      const isLeft = isIn(x, y)([0, 0, 10, 8]) && !covers.some(isIn(x, y));
      expect(pieces.filter(isIn(x, y)), `${x},${y}`).toHaveLength(isLeft ? 1 : 0);
    }
});

test('tiles side by side become one rectangle, and a gap keeps them apart', () => {
  // The first four make two rows of 4 by 2, then one square; the last begins at 6, not 4.
  expect(
    joinNeighbours([
      [0, 0, 2, 2],
      [2, 0, 2, 2],
      [0, 2, 2, 2],
      [2, 2, 2, 2],
      [6, 2, 2, 2],
    ]),
  ).toEqual([
    [0, 0, 4, 4],
    [6, 2, 2, 2],
  ]);
});
