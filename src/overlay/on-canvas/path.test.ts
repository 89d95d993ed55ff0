/*
 * Follows one popup through the life of its path: appearing, new content, pointer, timeout, move,
 * empty bounds and removal. The steps build on each other, so their order matters.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Bounds, Point } from '../../base/geometry';
import { CanvasRectangle } from './rectangle';
import { createTestOverlay } from './test-overlay';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('a name shows when the path comes and while the pointer is on it, and goes with the path', () => {
  // Must come before the popup first opens, or its closing timer would run in real time.
  vi.useFakeTimers();
  const { overlay } = createTestOverlay();
  const path = new CanvasRectangle(new Bounds([10, 10], [110, 30]));
  const shown = (): string[] =>
    [...document.querySelectorAll('.map-popup')].map((popup) => popup.textContent);
  path.bindPopup('<i>Ann</i>');
  overlay.initPath(path);
  // The tags appear in `textContent`, which shows that the string was not parsed as HTML.
  expect(shown()).toEqual(['<i>Ann</i>']);
  // Whoever follows Ann binds her name again at each of her steps.
  path.bindPopup('Ann', { color: 'white' });
  // Passing options replaces the popup, which closes the one on show; the new one waits for the
  // pointer.
  expect(shown()).toEqual([]);
  path.onMouseEnter(new Point(20, 20));
  path.onMouseLeave(new Point(0, 0));
  vi.advanceTimersByTime(2999);
  expect(shown()).toEqual(['Ann']);
  vi.advanceTimersByTime(1);
  expect(shown()).toEqual([]);
  path.onMouseEnter(new Point(20, 20));
  const popup = document.querySelector<HTMLElement>('.map-popup')!;
  const place = popup.style.translate;
  path.setBounds(new Bounds([50, 50], [150, 70]));
  expect(popup.style.translate).not.toBe(place);
  // Empty bounds leave no place for the popup, so it closes at once.
  path.setBounds(new Bounds());
  expect(shown()).toEqual([]);
  path.setBounds(new Bounds([0, 0], [9, 9]));
  path.onMouseEnter(new Point(5, 5));
  // There is no room above it.
  expect(popup.className).toBe('map-popup is-below');
  overlay.removePath(path);
  expect(shown()).toEqual([]);
});
