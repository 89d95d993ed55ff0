/*
 * Checks the affine matrix by taking the point 3, 1 through each case of a table. Each matrix is
 * tried twice: as it is in the browser's `DOMMatrix`, and flipped in its own `transform`, since
 * the two read b and c in opposite order. The last test tells calls that change their object from
 * those that only read it.
 */
import { expect, test } from 'vitest';
import { Point } from '../../base/geometry';
import { Matrix } from './matrix';

const identity = (): Matrix => new Matrix(1, 0, 0, 1, 0, 0);
const quarter = Math.PI / 2;

/** Where a matrix takes the point 3, 1. */
function move(matrix: Matrix): number[] {
  const { x, y } = matrix.transform([3, 1]);
  // The cosine of a quarter turn is not quite 0, hence the rounding. Adding 0 turns -0 into 0,
  // which `toEqual` tells apart.
  return [x, y].map((value) => Math.round(value * 1e9) / 1e9 + 0);
}

/** Where the browser takes it when the matrix is the transform of a node. */
function moveNode({ _matrix: [a, b, c, d, e, f] }: Matrix): number[] {
  const { x, y } = new DOMMatrix([a, b, c, d, e, f]).transformPoint({ x: 3, y: 1 });
  return [x, y].map((value) => Math.round(value * 1e9) / 1e9 + 0);
}

// Order matters: moving by 10 and then adding a scale of 2 gives 3 * 2 + 10 = 16, the reverse (3 +
// 10) * 2 = 26.
test.each([
  ['moves', identity().translate([10, -5]), [13, -4]],
  ['moves as far on both axes', identity().translate(2), [5, 3]],
  ['scales', identity().scale([2, 3]), [6, 3]],
  ['scales around a point, which stays', identity().scale(2, [3, 1]), [3, 1]],
  ['scales around a point', identity().scale([2, -1], [1, 2]), [5, 3]],
  ['turns clockwise', identity().rotate(quarter), [-1, 3]],
  ['turns around a point', identity().rotate(quarter, [3, 0]), [2, 0]],
  ['does what was added last first', identity().translate([10, 0]).scale(2), [16, 2]],
  [
    'takes another matrix',
    identity()
      .scale(2)
      ._add(identity().translate([10, 0])),
    [26, 2],
  ],
])('%s', (_name, matrix, expected) => {
  expect(moveNode(matrix)).toEqual(expected);
  // Points need it the other way round.
  expect(move(matrix.clone().flip())).toEqual(expected);
});

test('a copy and its original do not change each other, nor does a point that is only asked for', () => {
  const original = identity().translate([4, 5]);
  const copy = original.clone().scale(3);
  const point = new Point(1, 1);
  original.transform(point);
  expect([original.translate(), copy.scale(), point]).toEqual([
    { x: 4, y: 5 },
    { x: 3, y: 3 },
    { x: 1, y: 1 },
  ]);
  // The underscored call returns the same point, now moved by 4, 5.
  expect(original._transform(point)).toBe(point);
  expect(point).toEqual({ x: 5, y: 6 });
});
