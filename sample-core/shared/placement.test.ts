/*
 * Checks the geometry of placements: turning, hit testing and dragging by handles. The cases share
 * one upright rectangle and the same one tilted by 30 degrees, both with their middle at (3000,
 * 2500), and look up handles by id to compare where they stand before and after.
 */
import { expect, test } from 'vitest';
import { boundsOf, contains, dragHandle, handlesOf, type Placement, turnAbout } from './placement';

const upright = { x: 1000, y: 2000, width: 4000, height: 1000 };
const tilted = { ...upright, angle: 30 };

function handle(placement: Placement, id: number): { x: number; y: number } {
  return handlesOf(placement).find((one) => one.id === id)!.point;
}

test('a quarter turn stands a shape on its end, about its own middle or another point', () => {
  expect(boundsOf(turnAbout(upright, { x: 3000, y: 2500 }, 90))).toEqual({
    x: 2500,
    y: 500,
    width: 1000,
    height: 4000,
  });
  // Counter-clockwise, what was right of the point comes to lie above it.
  expect(boundsOf(turnAbout(upright, { x: 0, y: 2500 }, 90))).toEqual({
    x: -500,
    y: -2500,
    width: 1000,
    height: 4000,
  });
  // Angles wrap at a full turn: 350 + 20 = 370 becomes 10.
  expect(turnAbout(turnAbout(upright, { x: 9, y: 9 }, 350), { x: 9, y: 9 }, 20).angle).toBe(10);
});

test('a click beside a tilted shape misses it, though it is within its bounds', () => {
  const { x, y } = boundsOf(tilted);
  expect(contains(tilted, { x: x + 100, y: y + 100 })).toBe(false);
  expect(contains(tilted, { x: 3000, y: 2500 })).toBe(true);
});

test.each([
  ['a corner of an upright shape', upright, 8, 1, [5000, 2000]],
  ['a corner of a tilted shape', tilted, 8, 1, undefined],
  ['a side of a tilted shape', tilted, 5, 4, undefined],
])('dragging %s leaves the opposite handle where it is', (_what, shape, dragged, opposite, size) => {
  const from = handle(shape, dragged);
  const after = dragHandle(shape, dragged, { x: from.x + 1000, y: from.y + 1000 });
  const [before, now] = [handle(shape, opposite), handle(after, opposite)];
  // Handles and placements are rounded to whole twips, so a tilted shape's fixed handle may shift
  // slightly.
  expect(Math.hypot(now.x - before.x, now.y - before.y)).toBeLessThan(3);
  expect(after).not.toEqual(shape);
  if (size) expect([after.width, after.height]).toEqual(size);
});

test('a corner that is dragged past the opposite one takes the shape to the other side of it', () => {
  // Handle 8 stays at (5000, 3000) and becomes the upper left corner, since the drag ends 1000
  // right of it and 500 below.
  expect(dragHandle(upright, 1, { x: 6000, y: 3500 })).toEqual({
    x: 5000,
    y: 3000,
    width: 1000,
    height: 500,
  });
});
