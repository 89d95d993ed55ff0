/*
 * Checks that exact and pixel values stay in step, and where the two ways of rounding differ.
 */
import { expect, test } from 'vitest';
import { PixelRectangle } from './pixel-rectangle';

test('a new rectangle rounds its size, a changed one its edges', () => {
  const rectangle = new PixelRectangle(0.5, 0, 0.5, 1);
  expect(rectangle.px).toMatchObject({ x1: 1, width: 1, x2: 2 });
  // Now the edges are rounded: 0.5 and 1 both become 1, which leaves no width, though the exact
  // width is still 0.5.
  rectangle.setX2(1);
  expect(rectangle.px).toMatchObject({ x1: 1, width: 0, x2: 1, area: 0 });
  // A clone goes through the constructor, so its size is rounded again and 0.5 becomes 1.
  expect(rectangle.clone().px).toMatchObject({ x1: 1, width: 1, x2: 2 });
});

test.each<[string, (rectangle: PixelRectangle) => void, [x1: number, y1: number, x2: number, y2: number]]>([
  ['setX1', (r) => r.setX1(4), [4, 20, 40, 60]],
  ['setY1', (r) => r.setY1(30), [10, 30, 40, 60]],
  ['setY2', (r) => r.setY2(30), [10, 20, 40, 30]],
  ['setWidth', (r) => r.setWidth(5), [10, 20, 15, 60]],
  ['setArea', (r) => r.setArea(300), [10, 20, 40, 30]],
  ['setArea, keeping the height', (r) => r.setArea(400, true), [10, 20, 20, 60]],
  ['moveBy', (r) => r.moveBy(-10, 5), [0, 25, 30, 65]],
  ['moveTo', (r) => r.moveTo(0, 0), [0, 0, 30, 40]],
])('%s keeps all values in step', (_name, change, [x1, y1, x2, y2]) => {
  // With whole numbers nothing is rounded, so `px` must equal the exact values after every change.
  const rectangle = new PixelRectangle(10, 20, 30, 40);
  change(rectangle);
  const width = x2 - x1;
  const height = y2 - y1;
  const expected = { x1, y1, x2, y2, width, height, area: width * height };
  expect(rectangle).toEqual({ ...expected, px: expected });
});
