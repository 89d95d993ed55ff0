/*
 * Checks how a point of the document becomes a spot in the view, and how a box without room flips
 * to the other side.
 */
import { expect, test } from 'vitest';
import { fitInto, placeInView, type SheetInView } from './autofilter-place';

const view: SheetInView = {
  scale: 1.44,
  topLeft: { x: 0, y: 0 },
  split: { x: 0, y: 0 },
  headers: { x: 30, y: 19 },
  rightPixels: 800,
  isRightToLeft: false,
};

// The point (100, 40) at 1.44 is 144 across and 57.6 down. The headers add 30 and 19, and a scroll
// of 100 leaves 44 + 30 = 74.
test.each<[string, Partial<SheetInView>, { x: number; y: number }]>([
  ['beside the headers', {}, { x: 174, y: 76.6 }],
  ['from the right in a sheet from right to left', { isRightToLeft: true }, { x: 656, y: 76.6 }],
  ['where the sheet is scrolled to', { topLeft: { x: 100, y: 50 } }, { x: 74, y: 26.6 }],
  [
    'where it is frozen, however far the rest is scrolled',
    { topLeft: { x: 100, y: 20 }, split: { x: 200, y: 0 } },
    { x: 174, y: 56.6 },
  ],
])('a filter opens %s', (_case, changes, expected) => {
  const place = placeInView({ x: 100, y: 40 }, { ...view, ...changes });
  expect(place.x).toBeCloseTo(expected.x);
  expect(place.y).toBeCloseTo(expected.y);
});

test('a box without room opens to the other side, but not out of the view', () => {
  const room = { width: 400, height: 300 };
  expect(fitInto({ x: 300, y: 250 }, { width: 200, height: 100 }, room)).toEqual({ x: 100, y: 150 });
  // 150 - 300 and 50 - 280 lie before the start, so both end at 0.
  expect(fitInto({ x: 150, y: 50 }, { width: 300, height: 280 }, room)).toEqual({ x: 0, y: 0 });
});
