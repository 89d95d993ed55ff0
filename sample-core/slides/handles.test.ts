/*
 * Checks which handles a shape offers and what shape comes out when one of them is dragged. The
 * shapes start from one box, 4000 by 2000 at 1000, 1000, so expected places can be worked out by
 * hand. Moved shapes go on into isHit, frameOf, tipOf or another moveHandle.
 */
import { expect, test } from 'vitest';
import { gluePointsFor } from './connecting';
import { describeHandles, moveHandle } from './handles';
import { frameOf, isHit, tipOf } from './outline';
import type { Shape } from './presentation';

const box = { x: 1000, y: 1000, width: 4000, height: 2000 };
const line: Shape = { ...box, kind: 'line' };
const connector: Shape = { ...box, kind: 'connector' };
const roundBox: Shape = { ...box, kind: 'rectangle', corner: 400, fill: '#2f6b4f' };
const bubble: Shape = { ...box, kind: 'bubble', tip: [0.5, 2], angle: 90 };

function kindsOf(shape: Shape): unknown {
  const { kinds } = describeHandles(shape) as { kinds: Record<string, object | ''> };
  // A group without handles is an empty text, which has no keys, so it shows as [].
  return Object.fromEntries(Object.entries(kinds).map(([group, handles]) => [group, Object.keys(handles)]));
}

const around = ['1', '2', '3', '4', '5', '6', '7', '8'];

test.each<[Shape, object]>([
  [roundBox, { rectangle: around, poly: [], custom: ['22'], anchor: [] }],
  [bubble, { rectangle: around, poly: [], custom: [], anchor: ['16'] }],
  [connector, { rectangle: [], poly: ['9'], custom: [], anchor: [] }],
  [
    { ...box, kind: 'slice' },
    { rectangle: around, poly: [], custom: [], anchor: [] },
  ],
])('each kind of shape has its own handles: $kind', (shape, expected) => {
  expect(kindsOf(shape)).toEqual(expected);
});

test('the end of a line goes where it is dragged, also past the other one, which stays', () => {
  // The first end stays at 1000, 1000 and is now to the right of the second, hence its fraction
  // [1, 0].
  const moved = moveHandle(line, { handle: 2, to: { x: 500, y: 4000 } });
  expect(moved).toMatchObject({
    x: 500,
    y: 1000,
    width: 500,
    height: 3000,
    points: [
      [1, 0],
      [0, 1],
    ],
  });
  // At y 2500 the line is at x 750, so 760 is well within the reach of 90. The point after it, a
  // corner of the bounds, is nearly 500 away.
  expect(isHit(moved, { x: 760, y: 2500 })).toBe(true);
  expect(isHit(moved, { x: 500, y: 1000 })).toBe(false);
  // One can still take hold of it when it is level.
  expect(frameOf(moveHandle(line, { handle: 2, to: { x: 5000, y: 1000 } })).height).toBeGreaterThan(100);
});

test('the end of a connector snaps to the shape that it is dropped on, and its bend stays on its way', () => {
  const glue = gluePointsFor(connector, { shapes: [line, roundBox, connector] });
  expect(glue).toMatchObject({ shapes: [{ ordnum: 2, gluepoints: { length: 4 } }] });
  const onto: Shape = { ...roundBox, x: 8000 };
  const tied = moveHandle(connector, { handle: 2, to: { x: 8100, y: 2200 }, onto });
  expect(tied).toMatchObject({ x: 1000, width: 7000, height: 1000 });
  // (2750 - 1000) / 7000 = 0.25. A connector that is wider than high bends along x, so y is
  // ignored.
  expect(moveHandle(tied, { handle: 3, to: { x: 2750, y: 9999 } }).bend).toBe(0.25);
});

test('round corners and tips follow their handles, also on a turned shape', () => {
  // The handle is 8000 from the left edge, but the radius is limited to half the height, 1000.
  expect(moveHandle(roundBox, { handle: 9, to: { x: 9000, y: 0 } }).corner).toBe(1000);
  // Turned by a quarter, the tip that was below the bubble is to its right.
  expect(describeHandles(bubble)).toMatchObject({
    kinds: { anchor: { 16: [{ point: { x: 6000, y: 2000 } }] } },
  });
  // 2000 to the right of the middle is 2000 below it once the turn is taken back.
  expect(tipOf(moveHandle(bubble, { handle: 10, to: { x: 5000, y: 2000 } }))).toEqual({ x: 3000, y: 4000 });
});
