/*
 * Drags to points of a test sheet and checks whether the view then scrolls by itself. A shared
 * helper opens the sheet, begins a drag in the middle and returns a function that moves the
 * pointer and reads the state of the scroll section. Interval timers are faked, so the scrolling
 * advances only when a test lets time pass.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Point } from '../../base/geometry';
import { openTestSheet, statusOf } from '../test-sheet';

beforeEach(() => void vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] }));
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Columns of 85 pixels and rows of 17, where the edge of the view cuts off the last ones. Tells whether a drag there scrolls. */
function openCells({ isRightToLeft = false, areFrozen = false, scrolledBy = 0 } = {}) {
  const { map, receive, receiveGeometry } = openTestSheet();
  if (isRightToLeft) receive(statusOf(0, 'rtlparts=0'));
  receiveGeometry();
  if (areFrozen) receive('statechanged: .vyn:FreezePanesColumn=1', 'statechanged: .vyn:FreezePanesRow=1');
  map.panBy([scrolledBy, scrolledBy], { animate: false });
  // The cases rest on this size: the last row goes from 459 to 476 while the view ends at 463, and
  // the last column from 765 to 850 while it ends at 834.
  expect(map.getSize()).toMatchObject({ x: 834, y: 463 });
  Object.assign(map, { mouse: { isPressed: true, draggedTo: new Point(400, 200) } });
  map.fire('handleautoscroll', { pos: new Point(400, 200), map });
  const scrolls = (x: number, y: number): boolean => {
    map.fire('handleautoscroll', { pos: new Point(x, y), map });
    // The view itself only moves with the next display frame.
    vi.advanceTimersByTime(100);
    return app.sectionContainer!.getSectionWithName('scroll')!.isAutoScrolling;
  };
  return { map, scrolls };
}

// Scrolled by 40 below a frozen row of 17, place 20 is 60 in the sheet. Its row begins at 51, and
// the frozen one covers it up to 57, so it is cut off.
test.each([
  ['a row in full view', {}, [300, 455], false],
  ['a row that is cut off', {}, [300, 460], true],
  ['the place below the last row', {}, [300, 470], true],
  ['a column that is cut off', {}, [800, 100], true],
  ['a column in full view of a sheet from right to left', { isRightToLeft: true }, [824, 100], false],
  ['one that is cut off there', { isRightToLeft: true }, [30, 100], true],
  ['a frozen row', { areFrozen: true, scrolledBy: 40 }, [300, 10], false],
  ['the row that is half below it', { areFrozen: true, scrolledBy: 40 }, [300, 20], true],
  ['the first whole one', { areFrozen: true, scrolledBy: 40 }, [300, 30], false],
  ['the header, beyond frozen columns', { areFrozen: true, scrolledBy: 40 }, [-5, 100], true],
])('a drag to %s scrolls or not', (_place, options, [x, y], expected) => {
  expect(openCells(options).scrolls(x!, y!)).toBe(expected);
});

test('whoever scrolls by a drag goes on evenly, until the pointer is back among the cells', () => {
  const { map, scrolls } = openCells();
  expect(scrolls(300, 460)).toBe(true);
  // At this moment, the row under the pointer is whole.
  map.panBy([0, 13], { animate: false });
  // The view now ends at 476. Place 458 is 471 in the sheet, less than a row from that edge; 440
  // is 453, which is 23 away, more than a row.
  expect([scrolls(300, 458), scrolls(300, 440)]).toEqual([true, false]);
});

test('who selects along a row that is cut off stays there', () => {
  const { map, scrolls } = openCells();
  map.fire('scrollvelocity', { vx: 0, vy: 0 });
  // All three are in the row where the drag begins, but 470 is beyond the view's height of 463.
  expect([scrolls(300, 460), scrolls(400, 461), scrolls(400, 470)]).toEqual([false, false, true]);
});

test('a finger that takes a handle to the side of the view gets further, though it began at the column that is cut off', () => {
  const { map, scrolls } = openCells();
  vi.stubGlobal('mode', { ...mode, isDesktop: () => false });
  map.fire('scrollvelocity', { vx: 0, vy: 0 });
  // All three are in the column that begins at 765. Only the last, 14 pixels from the edge, is
  // near enough to scroll.
  expect([scrolls(768, 100), scrolls(790, 100), scrolls(820, 100)]).toEqual([false, false, true]);
});
