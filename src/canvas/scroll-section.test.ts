/*
 * Drives a scroll section as a page would, and judges it by where the map's view ends up.
 * `openDocument` joins a test map, a canvas container and the section, and passes the map's moves
 * back to the container, from which the bars and their limits learn where the view is. The tests
 * then send DOM events to the map's element or fire events on the map, advance the fake clock, and
 * read `position()`. Sizes go in as core pixels while positions come out as CSS pixels, so the two
 * differ wherever `dpiScale` is not 1.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Point } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import { giveLayer, type LayerMembers } from '../channel/test-layer';
import { createTestMap } from '../map/test-map';
import type { Pair } from './canvas-section';
import { CanvasSectionContainer } from './section-container';
import { ScrollSection } from './scroll-section';
import { createTestSection } from './test-container';

// At the right and the bottom edge, in CSS pixels.
const verticalBar = 885;
/**
 * Both places are about 15 pixels from their edge. A bar without a rail is drawn between 10 and 22
 * pixels from it, so a press there meets the bar.
 */
const horizontalBar = 485;

interface PageOptions {
  /** Of the document, in core pixels. */
  size?: Pair;
  /**
   * Core pixels for each CSS pixel: with 2, a `size` of [1800, 10000] fills 900 by 5000 CSS
   * pixels.
   */
  dpiScale?: number;
  layer?: LayerMembers;
}

/**
 * Holds just the latest container, so a test should call `openDocument` once; an earlier container
 * would not be disposed of.
 */
let removeLast: (() => void) | undefined;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  removeLast?.();
  vi.useRealTimers();
});

/** A document under a map of 900 by 500 CSS pixels. */
function openDocument({ size = [900, 5000], dpiScale = 1, layer = {} }: PageOptions = {}) {
  const { map } = createTestMap();
  const canvas = document.createElement('canvas');
  document.querySelector('#document-container')!.append(canvas);
  // With the canvas and the map's element both fixed at the window's corner, `clientX` and
  // `clientY` are also places on the canvas, and need no conversion.
  Object.assign(canvas.style, { position: 'fixed', left: '0', top: '0' });
  Object.assign(map.getContainer().style, { position: 'fixed', left: '0', top: '0' });
  Object.defineProperty(window, 'devicePixelRatio', { value: dpiScale, configurable: true });
  Object.assign(app, {
    view: { size: { pixels: size } },
    file: { viewedRectangle: [0, 0, 0, 0], fileBasedView: false },
    pixelsToTwips: 15,
  });
  giveLayer(map, layer);
  const end = map.unproject([size[0] / dpiScale, size[1] / dpiScale]);
  map.options.maxBounds = new LatLngBounds(map.unproject([0, 0]), end);
  const container = new CanvasSectionContainer(canvas);
  container.onResize(900, 500);
  container.addSection(createTestSection('tiles', { size: [900 * dpiScale, 500 * dpiScale] }));
  container.setDocumentAnchorSection('tiles');
  container.reNewAllSections();
  container.mirrorInputOf(map.getContainer());
  // This has to listen before the pan below, which takes the view to the document's start;
  // otherwise the container would not hear of that move.
  map.on('move', () => {
    const { min, max } = map.getPixelBoundsCore();
    container.setDocumentBounds([min.x, min.y, max.x, max.y]);
  });
  map.panBy(map.getPixelBounds().min.multiplyBy(-1));
  const section = new ScrollSection(map);
  container.addSection(section);
  removeLast = () => container.dispose();

  let buttons = 0;
  // Remembers the button between calls, so a `mousemove` after a `mousedown` counts as a drag
  // until the `mouseup`. Returns false when a listener has prevented the default action.
  const mouse = (type: string, x: number, y: number, init: WheelEventInit = {}): boolean => {
    if (type === 'mousedown' || type === 'mouseup') buttons = Number(type === 'mousedown');
    const options = { clientX: x, clientY: y, buttons, bubbles: true, cancelable: true, ...init };
    const Event = type === 'wheel' ? WheelEvent : MouseEvent;
    return map.getContainer().dispatchEvent(new Event(type, options));
  };
  map.getContainer().dispatchEvent(new MouseEvent('mouseenter'));
  /** Where the view begins, in CSS pixels. */
  const position = (): Pair => {
    const { x, y } = map.getPixelBounds().min;
    return [x, y];
  };
  return { map, container, section, mouse, position };
}

test('a wheel glides by its notches, a touchpad moves at once, and both end with the document', () => {
  const { mouse, position } = openDocument({ size: [1500, 5000] });
  mouse('wheel', 100, 100, { deltaY: 100 });
  vi.advanceTimersByTime(50);
  expect(position()[1]).toBeGreaterThan(10);
  expect(position()[1]).toBeLessThan(90);
  vi.advanceTimersByTime(500);
  expect(position()).toEqual([0, 100]);
  mouse('wheel', 100, 100, { deltaY: -3 });
  expect(position()).toEqual([0, 97]);
  // Across it goes with Shift, or where that is the main direction.
  mouse('wheel', 100, 100, { deltaY: 5, shiftKey: true });
  // Equal distances count as horizontal: x goes from 5 to 12, and y stays at 97.
  mouse('wheel', 100, 100, { deltaX: 7, deltaY: 7 });
  expect(position()).toEqual([12, 97]);
  mouse('wheel', 100, 100, { deltaY: 5, ctrlKey: true });
  vi.advanceTimersByTime(500);
  // Far more than is left, so the view stops at 5000 - 500 = 4500.
  mouse('wheel', 100, 100, { deltaY: 9000 });
  vi.advanceTimersByTime(500);
  expect(position()).toEqual([12, 4500]);
});

test('a wheel goes as far where the display has more pixels than the page', () => {
  const { mouse, position } = openDocument({ dpiScale: 2, size: [1800, 10000] });
  mouse('wheel', 100, 100, { deltaY: 30 });
  expect(position()).toEqual([0, 30]);
});

test('slow moves get lost in neither direction where the display has more pixels than the page', () => {
  const { section, position } = openDocument({ dpiScale: 2, size: [1800, 10000] });
  // Each step is half a CSS pixel, which a map that moves by whole ones can't show. Only if the
  // rest is carried over do 20 steps make exactly 10, and lead back to exactly 0.
  for (let i = 0; i < 20; i += 1) section.scrollWithin(0, 1);
  expect(position()).toEqual([0, 10]);
  for (let i = 0; i < 20; i += 1) section.scrollWithin(0, -1);
  expect(position()).toEqual([0, 0]);
});

test('many small steps are one move of the map', () => {
  const { map, section } = openDocument();
  const heard: string[] = [];
  for (const type of ['movestart', 'move', 'moveend'] as const) map.on(type, () => heard.push(type));
  for (let i = 0; i < 3; i += 1) section.onScrollBy({ x: 0, y: 20 });
  vi.advanceTimersByTime(1000);
  expect(heard).toEqual(['movestart', 'move', 'move', 'move', 'moveend']);
});

test('a press on the rail brings the bar, which then follows the pointer and keeps it from the document', () => {
  const { map, mouse, position } = openDocument();
  const heard = vi.fn();
  map.on('mousedown', heard);
  map.on('dblclick', heard);
  // The bar is 68 pixels long on a way of 470, so each of its pixels stands for more than ten of the document.
  const isFocusLeft = !mouse('mousedown', verticalBar, 240);
  // The bar starts at 6 and is 68 long, so its middle is at 40. The press at 240 moves it by 200,
  // and 200 * 5000 / 470 is about 2128.
  const [, pressed] = position();
  expect(pressed).toBeGreaterThan(2000);
  expect(pressed).toBeLessThan(2500);
  expect(isFocusLeft).toBe(true);
  expect(map.scrollingIsHandled).toBe(true);
  mouse('mousemove', verticalBar, 260);
  // A precision of -1 allows a difference of less than 5 pixels, which leaves room for the
  // rounding to whole pixels.
  expect(position()[1]).toBeCloseTo(pressed + (20 * 5000) / 470, -1);

  // It stays at the end until the pointer comes back to where it holds the bar.
  mouse('mousemove', verticalBar, 900);
  // Two moves are needed: the first takes the view to its end, and only the second, which finds it
  // there, marks the bar as left behind.
  mouse('mousemove', verticalBar, 950);
  expect(position()[1]).toBe(4500);
  // At the end the bar starts at 429 and was grabbed 34 pixels into it, so it waits for the
  // pointer to come back above 463. 480 is still beyond that; 400 is 63 pixels past it and scrolls
  // back by about 670.
  mouse('mousemove', verticalBar, 480);
  expect(position()[1]).toBe(4500);
  mouse('mousemove', verticalBar, 400);
  expect(position()[1]).toBeLessThan(4100);
  mouse('mouseup', verticalBar, 400);
  expect(map.scrollingIsHandled).toBe(false);
  mouse('dblclick', verticalBar, 400);
  expect(heard).not.toHaveBeenCalled();
  expect(map.getContainer().className).toBe('over-scroll-bar');
  mouse('mousemove', 400, 400);
  expect(map.getContainer().className).toBe('');
});

test('in a sheet from right to left, both bars are mirrored', () => {
  const { mouse, position } = openDocument({
    size: [5000, 5000],
    layer: { isSpreadsheet: () => true, isSheetRTL: () => true },
  });
  // Mirrored, 300 from the left is 900 - 300 = 600 from where the sheet starts. Read from the
  // left, the same press would end well below 2500. For the same reason, the move to 200 goes
  // forward.
  mouse('mousedown', 300, horizontalBar);
  const [pressed] = position();
  expect(pressed).toBeGreaterThan(2500);
  mouse('mousemove', 200, horizontalBar);
  expect(position()[0]).toBeGreaterThan(pressed + 500);
  mouse('mouseup', 200, horizontalBar);
  // The vertical bar is now at the left edge, so the press is 15 pixels from there.
  mouse('mousedown', 15, 250);
  expect(position()[1]).toBeGreaterThan(2000);
  mouse('mouseup', 15, 250);

  const [before] = position();
  mouse('wheel', 100, 100, { deltaX: -7 });
  expect(position()[0]).toBe(before + 7);
});

test('only the last of the places asked for during a pause comes into view', () => {
  const { map, container, position } = openDocument();
  container.pauseDrawing();
  map.fire('scrollto', { x: 0, y: 100 });
  map.fire('scrollto', { x: 0, y: 200 });
  expect(position()).toEqual([0, 0]);
  container.resumeDrawing();
  expect(position()).toEqual([0, 200]);
});

test('a sheet has a start but no end, and sends its places now and then', () => {
  const refreshView = vi.fn();
  const sheets = { geometryUpdates: { refreshView } };
  const { map, position } = openDocument({
    dpiScale: 2,
    size: [1800, 1000],
    layer: { isSpreadsheet: () => true, sheets } as object,
  });
  // The sheet is exactly as large as the view, 900 by 500 CSS pixels, so another kind of document
  // couldn't move at all. Here 30 goes beyond the end, while -10 is cut to 0 at the start.
  map.fire('scrollby', { x: 30, y: -10 });
  expect(position()).toEqual([30, 0]);
  map.fire('scrollby', { x: 0, y: 70 });
  expect(position()).toEqual([30, 70]);
  map.fire('scrollby', { x: -100, y: -100 });
  expect(position()).toEqual([0, 0]);
  for (let i = 0; i < 5; i += 1) map.fire('updatescrolloffset', { x: 0, y: 0, updateHeaders: true });
  vi.advanceTimersByTime(1000);
  expect(refreshView).toHaveBeenCalledTimes(2);
});

test('what is held past an edge scrolls the view, first slowly, and no further once it is let go', () => {
  const { map, position } = openDocument();
  // `subtract` with a negated y puts the pointer at [450, 500 + yBelow]: a positive number is
  // below the view, a negative one still inside it.
  const hold = (yBelow: number): void =>
    map.fire('handleautoscroll', { pos: map.getSize().subtract([450, -yBelow]), map });
  // The last line is in view.
  hold(-10);
  vi.advanceTimersByTime(500);
  hold(10);
  vi.advanceTimersByTime(99);
  expect(position()).toEqual([0, 0]);
  // Eight rounds of 100 ms each. The pointer is reported every 25 ms, which must neither put off
  // the next step nor start the speeding up anew.
  const covered = [1, 2, 3, 4, 5, 6, 7, 8].map(() => {
    const [, before] = position();
    for (const yBelow of [11, 12, 13, 14]) {
      // The hand never rests.
      hold(yBelow);
      vi.advanceTimersByTime(25);
    }
    return position()[1] - before;
  });
  expect(covered[0]).toBeLessThan(35);
  expect(covered[7]).toBeGreaterThan(42);
  expect(covered[7]).toBeLessThan(58);
  map.fire('scrollvelocity', { vx: 0, vy: 0 });
  const end = position();
  vi.advanceTimersByTime(500);
  expect(position()).toEqual(end);
});

test('what is selected grows while the document scrolls under a pointer that rests, up to the release', () => {
  const postMouse = vi.fn();
  const { map, position } = openDocument({
    layer: { inputForwarding: { postMouse } },
  });
  Object.assign(map, { mouse: { isPressed: true, draggedTo: new Point(200, 490) } });
  map.fire('scrollvelocity', { vx: 0, vy: 50 });
  // The place last told to the core, turned from twips back into pixels of the document.
  const told = (): Point => postMouse.mock.lastCall![1].divideBy(15);
  vi.advanceTimersByTime(99);
  // The mouse itself has told that it is there.
  expect(postMouse).not.toHaveBeenCalled();
  vi.advanceTimersByTime(101);
  expect(position()[1]).toBeGreaterThan(0);
  // What was in view stays selected.
  expect(told()).toEqual(new Point(200, 499));
  vi.advanceTimersByTime(150);
  // The button is up before the scrolling stops, and this order makes the last message one about
  // the release. It names a place 50 pixels above the view's lower edge, although the pointer
  // rests at 490.
  Object.assign(map.mouse!, { isPressed: false });
  map.fire('scrollvelocity', { vx: 0, vy: 0 });
  // No line that is half out of sight.
  expect(told()).toEqual(new Point(200, 450 + position()[1]));
  map.fire('scrollvelocity', { vx: 0, vy: 0 });
  // Counts the whole test, so a message sent for the second stop would show up here as a fifth.
  expect(postMouse).toHaveBeenCalledTimes(4);
});

test('a pointer that rests while one selects stays on the last line, and on frozen cells', () => {
  const postMouse = vi.fn();
  const splitPanes = { getSplitPos: () => new Point(100, 0), getPxBoundList: () => [] };
  const { map } = openDocument({
    size: [3000, 5000],
    layer: { inputForwarding: { postMouse }, getSplitPanesContext: () => splitPanes },
  });
  // x = 30 lies within the 100 pixels of frozen columns, which don't scroll along. It must be told
  // as 30, not as 730, although the view begins at 700.
  Object.assign(map, { mouse: { isPressed: true, draggedTo: new Point(30, 490) } });
  // The view is already at the document's end, so the velocity can't take it further, and y stays
  // at 4500 + 490 = 4990.
  map.panBy([700, 4500], { animate: false });
  map.fire('scrollvelocity', { vx: 0, vy: 50 });
  vi.advanceTimersByTime(300);
  expect(postMouse.mock.lastCall).toEqual(['move', { x: 30 * 15, y: 4990 * 15 }]);
});

test('a finger on a phone scrolls at the edge, too, and grips only a bar that it can see, where no handle is', () => {
  const { map, position } = openDocument();
  vi.stubGlobal('mode', { isDesktop: () => false, isMobile: () => true });
  const finger = (type: string, x: number, y: number, target: Element = map.getContainer()): void => {
    const touch = new Touch({ identifier: 0, target, clientX: x, clientY: y });
    // A finger that has been lifted is no longer among `touches`, only among `changedTouches`.
    const touches = type === 'touchend' ? [] : [touch];
    target.dispatchEvent(new TouchEvent(type, { touches, changedTouches: [touch], bubbles: true }));
  };
  const drag = (y: number, target?: Element): boolean => {
    finger('touchstart', verticalBar, y, target);
    // Read between the start and the move, as the grip is over once the finger is lifted.
    const isGripped = map.scrollingIsHandled;
    finger('touchmove', verticalBar, y + 20, target);
    finger('touchend', verticalBar, y + 20, target);
    return isGripped;
  };
  expect([drag(20), ...position()]).toEqual([false, 0, 0]);
  // Now it shows, at the top.
  expect(drag(300)).toBe(false);
  const handle = document.createElement('div');
  map.mapPane.append(handle);
  // The handle listens for itself, so a touch at the very place where the knob is belongs to the
  // handle and must not grip the bar.
  map.eventTargets.set(handle, { listens: () => true, fire: () => {} });
  expect(drag(20, handle)).toBe(false);
  expect(position()).toEqual([0, 0]);
  // The knob's middle is at about [888, 30] and its radius is 24, so a touch at [885, 20] is on
  // it. Dragging by 20 then scrolls by about 212.
  expect(drag(20)).toBe(true);
  expect(position()[1]).toBeGreaterThan(100);
});

test('phones show a bar only at a touch of its edge, and let it fade', () => {
  vi.stubGlobal('mode', { isDesktop: () => true, isMobile: () => false });
  const { container, mouse } = openDocument();
  const phone = { isDesktop: () => false, isMobile: () => true };
  vi.stubGlobal('mode', phone);
  const isDrawn = (): boolean => {
    const { data } = container.getContext().getImageData(0, 0, 900, 500);
    // Every fourth value is the red of a pixel. The bar's colour has 126 there, which at half
    // opacity over white gives about 190.
    return data.some((value, i) => i % 4 === 0 && value < 200);
  };
  container.drawSections();
  expect(isDrawn()).toBe(false);
  mouse('mousemove', 890, 250);
  expect(isDrawn()).toBe(true);
  mouse('mousemove', 400, 250);
  vi.advanceTimersByTime(1500);
  expect(isDrawn()).toBe(true);
  vi.advanceTimersByTime(600);
  expect(isDrawn()).toBe(false);
});
