/*
 * Pins down the edge cases of the geometry code: rounding, shared against copied points, numbers
 * read from text, and edges that touch. It starts with points, on which bounds are built, and goes
 * on to bounds, map positions and plain rectangles. Parsing reports bad input through
 * `console.error` and returns undefined or an empty list instead of throwing, so those tests spy
 * on the console and compare its calls.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  Bounds,
  intersectionOf,
  latLngToPoint,
  Point,
  pointToLatLng,
  Transformation,
  type Rectangle,
} from './geometry';

// Gives `console.error` back after the tests that silence it.
afterEach(() => vi.restoreAllMocks());

test('rounds halves upwards, also below zero', () => {
  expect(new Point(2.5, -2.5, true)).toEqual(new Point(3, -2));
  expect(new Point(-2.6, 0.5).round()).toEqual(new Point(-3, 1));
});

test('an operation with an underscore changes its object, its twin does not', () => {
  const point = new Point(1, 2);
  expect(point.add([1, 1]).multiplyBy(2)).toEqual(new Point(4, 6));
  expect(point).toEqual(new Point(1, 2));
  // In numbers: (1 - 1) / 2 = 0 and (2 - 0) / 2 = 1, all in the same object.
  expect(point._subtract({ x: 1, y: 0 })._divideBy(2)).toBe(point);
  expect(point).toEqual(new Point(0, 1));

  const bounds = new Bounds([0, 0], [2, 2]);
  expect(bounds.add(new Point(5, 5)).toRectangle()).toEqual([5, 5, 2, 2]);
  expect(bounds._add(new Point(1, 1))).toBe(bounds);
  expect(bounds.toRectangle()).toEqual([1, 1, 2, 2]);
});

test('points compare within one rounding error, and as sizes by their amounts', () => {
  // The sum is off by about 5.6e-17, below `Number.EPSILON`. That tolerance is absolute, so it
  // doesn't grow with the coordinates.
  expect(new Point(0.1 + 0.2, 0).equals([0.3, 0])).toBe(true);
  expect(new Point(0, 0).equals([0.001, 0])).toBe(false);
  expect(new Point(3, -4).contains([-3, 4])).toBe(true);
  expect(new Point(3, -4).contains([3.5, 0])).toBe(false);
});

test('assigning tells whether anything changed, and takes both coordinates', () => {
  const point = new Point(1, 2);
  expect(point.assign({ x: 1, y: 2 })).toBe(false);
  // Both setters must run before their results are combined; a direct `||` between the calls would
  // skip y and leave it at 2.
  expect(point.assign({ x: 3, y: 4 })).toBe(true);
  expect(point).toEqual(new Point(3, 4));
});

test('converting hands back the same point, but bounds keep copies of theirs', () => {
  const point = new Point(1, 2);
  expect(Point.toPoint(point)).toBe(point);
  expect(Point.toPoint(undefined)).toBeUndefined();
  const bounds = new Bounds([point]);
  // The first point becomes both corners, as two separate clones. Without them this call would
  // move `min` and `max` together, and the caller's point too.
  bounds.extend([5, 0]);
  expect(point).toEqual(new Point(1, 2));
  expect(bounds.toString()).toBe('[Point(1, 0), Point(5, 2)]');
});

test.each([
  ['10, 20, 30, 40', ['10, 20, 30, 40']],
  ['-10, 20, 30, 40', ['10, 20, 30, 40']],
  ['1 2 3 4; 5 6 7 8; 9', ['1, 2, 3, 4', '5, 6, 7, 8']],
  ['99999999999999999999, 20, 30, 40', ['2147483647, 20, 30, 40']],
  ['10, 20, 30', []],
])('reads "%s" as rectangles', (text, expected) => {
  const complaint = vi.spyOn(console, 'error').mockReturnValue();
  // The limit applies to each number as it is read, before corners are computed: x = 2147483647
  // with width 30 still gives a right edge of 2147483677.
  expect(Bounds.parseArray(text)?.map(String)).toEqual(expected.map((core) => String(Bounds.parse(core))));
  expect(Bounds.parse(text)?.toCoreString()).toBe(expected[0]);
  // Only `parse` complains about a missing rectangle; `parseArray` quietly returns an empty list,
  // hence one call and not two.
  expect(complaint.mock.calls).toEqual(expected.length ? [] : [['incomplete rectangle']]);
});

test('a text that gives no point, or no text at all, is complained about', () => {
  const complaint = vi.spyOn(console, 'error').mockReturnValue();
  const noText = undefined as unknown as string;
  expect([Point.parse('7'), Point.parse(noText), Bounds.parse(noText), Bounds.parseArray(noText)]).toEqual([
    undefined,
    undefined,
    undefined,
    undefined,
  ]);
  // The messages come in the order in which the array above evaluates its calls.
  expect(complaint.mock.calls.flat()).toEqual([
    'incomplete point',
    'invalid point string',
    'invalid input type, expected string',
    'invalid input type, expected string',
  ]);
});

test('bounds span a list of points; a point alone, outside a list, leaves them empty', () => {
  expect(
    new Bounds([
      [5, 5],
      [1, 9],
      [3, 0],
    ]).toRectangle(),
  ).toEqual([1, 0, 4, 9]);
  // A lone point is neither a list nor followed by a second corner, so the constructor has nothing
  // to extend by.
  const empty = new Bounds(new Point(1, 1) as unknown as Point[]);
  expect(empty.isValid()).toBe(false);
  expect(empty.clone().isValid()).toBe(false);
});

test('all sides belong to the bounds', () => {
  const bounds = new Bounds([0, 0], [10, 10]);
  expect(bounds.getPointArray().every((corner) => bounds.contains(corner))).toBe(true);
  expect(bounds.contains([10, 10])).toBe(true);
  expect(bounds.contains([10, 10.1])).toBe(false);
  expect(bounds.contains(new Bounds([5, 5], [11, 6]))).toBe(false);
  // They share just the corner (10, 10), which is enough here but not for `intersectionOf`.
  expect(bounds.intersects(new Bounds([10, 10], [20, 20]))).toBe(true);
  expect(bounds.intersectsAny([new Bounds([11, 0], [20, 5])])).toBe(false);
});

test('names the corners in the order that selections are drawn in', () => {
  expect(new Bounds([0, 0], [4, 3]).getPointArray().map(String)).toEqual([
    'Point(0, 3)',
    'Point(4, 3)',
    'Point(0, 0)',
    'Point(4, 0)',
  ]);
});

test('clamps points and bounds', () => {
  const bounds = new Bounds([0, 0], [10, 10]);
  expect(bounds.clamp(new Point(-5, 50))).toEqual(new Point(0, 10));
  // Each corner is clamped by itself: (-5, 3) becomes (0, 3) and (4, 30) becomes (4, 10), so the
  // height is 7.
  expect(bounds.clamp(new Bounds([-5, 3], [4, 30])).toRectangle()).toEqual([0, 3, 4, 7]);
});

test('map positions become document pixels and come back', () => {
  // The factor is 1.2 ** 10, about 6.19; y is turned over, so a latitude of -1 lands at a positive
  // pixel.
  const pixel = latLngToPoint({ lat: -1, lng: 2 }, 10);
  expect(pixel.x).toBeCloseTo(12.3834728, 6);
  expect(pixel.y).toBeCloseTo(6.1917364, 6);
  const position = pointToLatLng(pixel, 10);
  expect(position.lat).toBeCloseTo(-1);
  expect(position.lng).toBeCloseTo(2);
});

test('a scale of 0 counts as 1', () => {
  const transformation = new Transformation(1, 0, -1, 0);
  expect(transformation.transform(new Point(5, 7), 0)).toEqual(new Point(5, -7));
  expect(transformation.untransform(new Point(5, -7), 0)).toEqual(new Point(5, 7));
});

// In the first row the shared width is min(10, 20) - 10 = 0, which counts as nothing shared.
test.each<[Rectangle, Rectangle | null]>([
  [[10, 0, 10, 10], null],
  [
    [9, 9, 10, 10],
    [9, 9, 1, 1],
  ],
  [
    [2, 3, 4, 5],
    [2, 3, 4, 5],
  ],
])('the square of ten shares with %j: %j', (other, shared) => {
  expect(intersectionOf([0, 0, 10, 10], other)).toEqual(shared);
});
