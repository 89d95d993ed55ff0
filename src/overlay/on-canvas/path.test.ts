import { afterEach, expect, test, vi } from 'vitest';
import { Bounds, Point } from '../../base/geometry';
import { CPath } from './path';
import { CRectangle } from './rectangle';
import { createTestOverlay } from './test-overlay';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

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
  path.on('add', listener);
  path.on('add', listener);
  path.fire('add');
  expect(listener).toHaveBeenCalledOnce();
});

test('a name shows when the path comes and while the pointer is on it, and goes with the path', () => {
  vi.useFakeTimers();
  const { map, overlay } = createTestOverlay();
  const path = new CRectangle(new Bounds([10, 10], [110, 30]), {
    toCompatUnits: (pixels) => map.unproject(pixels),
  });
  const shown = (): string[] =>
    [...document.querySelectorAll('.map-popup')].map((popup) => popup.textContent);
  path.bindPopup('<i>Ann</i>');
  overlay.initPath(path);
  expect(shown()).toEqual(['<i>Ann</i>']);
  // Whoever follows Ann binds her name again at each of her steps.
  path.bindPopup('Ann', { color: 'white' });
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
  path.setBounds(new Bounds());
  expect(shown()).toEqual([]);
  path.setBounds(new Bounds([0, 0], [9, 9]));
  path.onMouseEnter(new Point(5, 5));
  overlay.removePath(path);
  expect(shown()).toEqual([]);
});
