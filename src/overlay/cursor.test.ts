/*
 * Puts real carets on a test overlay and reads back what the browser makes of them: inline
 * position, computed visibility and animation. The style sheet is imported because blinking and
 * hiding depend on its classes. The tests drive a caret through its own methods, map events and
 * window events, and go through placing, the name's timer, focus, and coming on and off the page.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Point } from '../base/geometry';
import '../../page/styles/carets.css';
import { Cursor, type CursorOptions } from './cursor';
import { createTestOverlay, type OverlayOptions } from './on-canvas/test-overlay';

// One test below fakes the timers; without this, the tests after it would run on a clock that
// stands still.
afterEach(() => void vi.useRealTimers());

const ann: CursorOptions = { color: '#c69200', headerName: '<b>Ann</b>', zIndex: 3 };

function createCaret(position: Point, options: CursorOptions = {}, overlayOptions: OverlayOptions = {}) {
  const { map, cursorOverlay } = createTestOverlay(overlayOptions);
  const caret = new Cursor(position, new Point(1, 20), map, options);
  caret.add();
  return {
    map,
    caret,
    cursorOverlay,
    element: cursorOverlay.querySelector<HTMLElement>('.caret')!,
    line: cursorOverlay.querySelector<HTMLElement>('.caret-line')!,
    name: cursorOverlay.querySelector<HTMLElement>('.caret-name')!,
  };
}

// The view starts at (1000, 1000), so 1100 lands at 100. At 1899 a caret one pixel wide ends at
// 1900 and still fits; at 1900 it would end at 1901. Frozen columns keep their x of 50 while y
// scrolls: 1200 - 1000 = 200. The scrolled pane begins behind the 100 frozen pixels, at 1100, so
// 1050 is covered. From right to left, x counts from the other edge: 900 - 100 = 800.
test.each<[name: string, position: Point, options: OverlayOptions, place: string | undefined]>([
  ['in the view', new Point(1100, 1050), {}, '100px 50px'],
  ['as far right as there is room', new Point(1899, 1050), {}, '899px 50px'],
  ['that would stick out', new Point(1900, 1050), {}, undefined],
  ['above the view', new Point(1100, 990), {}, undefined],
  ['in frozen columns', new Point(50, 1200), { split: new Point(100, 100) }, '50px 200px'],
  [
    'that has scrolled below frozen columns',
    new Point(1050, 1200),
    { split: new Point(100, 100) },
    undefined,
  ],
  ['in a sheet from right to left', new Point(1100, 1050), { isRightToLeft: true }, '800px 50px'],
])('a caret %s shows there, or not at all', (_name, position, options, place) => {
  const { caret, element } = createCaret(position, {}, { view: new Point(1000, 1000), ...options });
  const { left, top, visibility } = element.style;
  // A hidden caret keeps its last left and top, so these count only while it is visible.
  expect(visibility === 'visible' ? `${left} ${top}` : undefined).toBe(place);
  expect(caret.isVisible()).toBe(place !== undefined);
});

test('on a sharp display, the caret stands on the same pixel as the text', () => {
  const { caret, element, line } = createCaret(new Point(0, 0));
  app.dpiScale = 1.5;
  // 100.4 is rounded to display pixel 100 before it is divided by 1.5, and the height of 30
  // becomes 20 CSS pixels.
  caret.setPositionSize(new Point(100.4, 31), new Point(1, 30));
  expect(parseFloat(element.style.left) * 1.5).toBeCloseTo(100);
  expect(parseFloat(element.style.top) * 1.5).toBeCloseTo(31);
  expect(line.getBoundingClientRect().height).toBeCloseTo(20);
});

test("another user's name shows as text, and for a moment after each move of their caret or the view", () => {
  vi.useFakeTimers();
  const { map, caret, name } = createCaret(new Point(10, 50), ann);
  expect(name.textContent).toBe('<b>Ann</b>');
  const isShown = () => getComputedStyle(name).visibility === 'visible';
  expect(isShown()).toBe(true);
  vi.advanceTimersByTime(2999);
  // The move at 2999 ms starts the 3000 ms anew, so the name is still there 2999 ms later and goes
  // with the one after.
  caret.setPositionSize(new Point(20, 50), new Point(1, 20));
  vi.advanceTimersByTime(2999);
  expect(isShown()).toBe(true);
  vi.advanceTimersByTime(1);
  expect(isShown()).toBe(false);
  map.fire('move', {});
  expect(isShown()).toBe(true);
  // This is a move too, but to a place out of sight, where the name must not appear.
  caret.setPositionSize(new Point(5000, 50), new Point(1, 20));
  expect(isShown()).toBe(false);
});

test('our caret is seen right after each move, and not at all while the user is elsewhere', () => {
  const { caret, line } = createCaret(new Point(10, 10), { blink: true });
  const animation = () => getComputedStyle(line).animationName;
  // The page under test may not have the focus, and the caret would then begin hidden.
  window.dispatchEvent(new Event('focus'));
  const before = animation();
  caret.setPositionSize(new Point(20, 10), new Point(1, 20));
  // Each move switches to another animation of the same look, which begins again with the line
  // visible.
  expect(animation()).not.toBe(before);
  window.dispatchEvent(new Event('blur'));
  // A move while the focus is elsewhere must not bring the line back.
  caret.setPositionSize(new Point(30, 10), new Point(1, 20));
  expect(getComputedStyle(line).display).toBe('none');
  window.dispatchEvent(new Event('focus'));
  expect(getComputedStyle(line).display).toBe('block');
});

test('a caret that was taken off and put back listens once, and one off the page not at all', () => {
  const { map, caret, cursorOverlay } = createCaret(new Point(10, 10), { blink: true });
  // Each update of a caret on the page asks for the frames once, so the calls count its listeners.
  const findPlace = vi.spyOn(map.painter!, 'paneFrames');
  caret.remove();
  expect([caret.isDomAttached(), cursorOverlay.childElementCount]).toEqual([false, 0]);
  map.fire('move', {});
  expect(findPlace).not.toHaveBeenCalled();
  caret.add();
  caret.add();
  // Adding updates the caret as well; that call must not count.
  findPlace.mockClear();
  map.fire('move', {});
  expect(findPlace).toHaveBeenCalledOnce();
});

test('a caret that comes back while its place is out of sight does not show where it was', () => {
  const { caret, element } = createCaret(new Point(10, 50));
  caret.remove();
  // Off the page, only the new place is stored. The style still says visible from before, until
  // adding looks for the place again.
  caret.setPositionSize(new Point(10, 5000), new Point(1, 20));
  caret.add();
  expect(element.style.visibility).toBe('hidden');
});

test('a pointer that is a picture tells where it points', () => {
  Cursor.imagePath = 'cursors';
  expect(Cursor.getCustomCursor('fill')).toBe('url(cursors/fill.png) 7 16, default');
  expect(Cursor.getCustomCursor('text')).toBeUndefined();
});
