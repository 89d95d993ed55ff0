/*
 * Checks paths from the outside: their events, where a pointer hits them, how lines are cut at the
 * view, where their middle lies and when their name shows. Tests of pure geometry need no overlay;
 * those of drawing and names put the path on a test overlay first.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Bounds, Point } from '../base/geometry';
import type { PaneFrame } from '../canvas/zoom-frame';
import { CPath } from './path';
import { CPointSet } from './point-set';
import { CPolygon } from './polygon';
import { CPolyline } from './polyline';
import { CRectangle } from './rectangle';
import { createTestOverlay } from './test-overlay';

// The touch flag is static, so it would change the hit bounds in later tests if it stayed on.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  CPath.isTouchDevice = false;
});

const lineOf = (...points: [x: number, y: number][]): CPointSet =>
  CPointSet.fromPointArray(points.map(([x, y]) => new Point(x, y)));

test('an event that paths do not have is a mistake that shows in the console', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const path = new CPath();
  const listener = vi.fn();
  expect([path.on('click', listener), path.off('remove', listener), path.fire('click')]).toEqual([
    false,
    false,
    false,
  ]);
  expect(warn.mock.calls.flat()).toEqual([
    'Unknown event type: click used to register a handler',
    'Unregistered handler!',
    'Unknown event type: click',
  ]);
  // The same listener registered twice is called once.
  path.on('add', listener);
  path.on('add', listener);
  path.fire('add');
  expect(listener).toHaveBeenCalledOnce();
});

test('fingers hit a path from further away than the mouse', () => {
  const path = new CRectangle(new Bounds([0, 0], [10, 10]), { weight: 2 });
  // The numbers are left, top, width and height. A weight of 2 adds 1 on each side, and a finger
  // 10 more: 10 + 2 * 11 = 32.
  expect(path.getHitBounds().toRectangle()).toEqual([-1, -1, 12, 12]);
  CPath.isTouchDevice = true;
  expect(path.getHitBounds().toRectangle()).toEqual([-11, -11, 32, 32]);
});

test('a line that leaves the view and comes back is drawn in two parts', () => {
  const { overlay } = createTestOverlay();
  const line = new CPolyline(lineOf([10, 10], [20, 10], [20, 200], [40, 200], [40, 10]));
  overlay.initPath(line);
  // The line crosses the lower edge at y = 100, down at x = 20 and up again at x = 40. The stretch
  // at y = 200 is wholly outside and leaves no trace.
  const frame: PaneFrame = { scale: 1, origin: new Point(0, 0), area: new Bounds([0, 0], [100, 100]) };
  line.updatePath(frame);
  expect(line.getParts().map((part) => part.join(' '))).toEqual([
    'Point(10, 10) Point(20, 10) Point(20, 100)',
    'Point(40, 100) Point(40, 10)',
  ]);
});

test('the middle of a line lies halfway along, that of a polygon in the middle of its area', () => {
  // The line is 40 long; of the 20 to its middle, the first segment takes 10, and the other 10
  // lead down the second to (10, 10).
  expect(new CPolyline(lineOf([0, 0], [10, 0], [10, 30])).getCenter()).toEqual(new Point(10, 10));
  // A single point has no length to halve.
  expect(new CPolyline(lineOf([5, 5])).getCenter()).toBeUndefined();
  expect(new CPolygon(lineOf([0, 0], [20, 0], [20, 10], [0, 10])).getCenter()).toEqual(new Point(10, 5));
});

test('a name shows when the path comes and while the pointer is on it, and goes with the path', () => {
  vi.useFakeTimers();
  const { map, overlay } = createTestOverlay();
  const path = new CRectangle(new Bounds([10, 10], [110, 30]), {
    toCompatUnits: (pixels) => map.unproject(pixels),
  });
  const shown = (): string[] =>
    [...document.querySelectorAll('.map-popup')].map((popup) => popup.textContent);
  // Bound before the path is on the overlay, the name waits for `initPath` to show it. The tags
  // come back as text, so they were not read as markup.
  path.bindPopup('<i>Ann</i>');
  overlay.initPath(path);
  expect(shown()).toEqual(['<i>Ann</i>']);
  // Whoever follows Ann binds her name again at each of her steps.
  path.bindPopup('Ann', { color: 'white' });
  expect(shown()).toEqual([]);
  path.onMouseEnter(new Point(20, 20));
  path.onMouseLeave(new Point(0, 0));
  // The name outlives the pointer by 3000 ms: it is there at 2999 and gone one later.
  vi.advanceTimersByTime(2999);
  expect(shown()).toEqual(['Ann']);
  vi.advanceTimersByTime(1);
  expect(shown()).toEqual([]);
  path.onMouseEnter(new Point(20, 20));
  const popup = document.querySelector<HTMLElement>('.map-popup')!;
  const place = popup.style.translate;
  path.setBounds(new Bounds([50, 50], [150, 70]));
  expect(popup.style.translate).not.toBe(place);
  // A path without a place has nowhere to show its name.
  path.setBounds(new Bounds());
  expect(shown()).toEqual([]);
  path.setBounds(new Bounds([0, 0], [9, 9]));
  path.onMouseEnter(new Point(5, 5));
  // The pointer is still on the path here, so only the removal can close the name.
  overlay.removePath(path);
  expect(shown()).toEqual([]);
});
