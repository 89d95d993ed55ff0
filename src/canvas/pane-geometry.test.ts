/*
 * Checks what becomes of the canvas, the map and the view when the room for the document changes.
 * Each test opens a painted document, may set a caret or scroll, resizes the room and then reads
 * where the view has ended up. Sizes are synced by direct calls, so the results can be read right
 * after each resize.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Point } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import type { DocumentMap } from '../map/map';
import { createTestSection } from './test-container';
import { openPaintedDocument } from './test-painted-document';

let removeLast: (() => void) | undefined;
// Disposes the painter of the latest `open`, so a test should open no more than one document.
afterEach(() => removeLast?.());

function open(...options: Parameters<typeof openPaintedDocument>) {
  const opened = openPaintedDocument(...options);
  removeLast = () => opened.painter.dispose();
  const grown = vi.fn();
  // Listens before the first sync, so that an event from that one would be counted too.
  opened.map.on('sizeincreased', grown);
  opened.geometry.syncSize();
  return {
    ...opened,
    grown,
    resize(width: number, height: number): void {
      const room = document.getElementById('document-container')!;
      Object.assign(room.style, { width: `${width}px`, height: `${height}px` });
      // Called by hand, as the painter's `ResizeObserver` would report the new size later than the
      // test reads it.
      opened.geometry.syncSize();
    },
  };
}

test('the canvas fills the room for the document, and the map lies over the tiles', () => {
  const { map, container, resize, grown } = open({ dpiScale: 2 });
  container.addSection(
    createTestSection('row header', { size: [60, 100], expand: 'top bottom', processingOrder: 40 }),
  );
  resize(1000, 500);
  expect(container.getViewSize()).toEqual([2000, 1000]);
  const { left, width, height } = map.getContainer().getBoundingClientRect();
  // At a scale of 2, the header's 60 canvas pixels are 30 CSS pixels. The map starts at 31 and
  // gets the remaining 969 of 1000.
  expect([left, width, height]).toEqual([31, 969, 500]);
  expect(map.getSize()).toMatchObject({ x: 969, y: 500 });
  expect(grown).toHaveBeenCalledOnce();
  resize(1000, 400);
  // The room got lower, which does not count as an increase.
  expect(grown).toHaveBeenCalledOnce();
});

// Each row gives the caret's height in the document, the growth of the window, the new height of
// the room and the calls expected on the caret and on the keyboard. The last row also changes the
// window's width, which is how a turned phone differs from one whose keyboard goes.
test.each([
  [
    'the keyboard comes, the caret stays in sight',
    400,
    -200,
    300,
    { shown: [[{ keepsView: false }]], keyboard: [] },
  ],
  [
    'the keyboard comes, the view stays where one has scrolled',
    1600,
    -200,
    300,
    { shown: [[{ keepsView: true }]], keyboard: [] },
  ],
  ['the keyboard goes, it is not expected back', 400, 200, 700, { shown: [], keyboard: [[false]] }],
  ['a panel goes, the keyboard may stay', 400, 0, 700, { shown: [], keyboard: [] }],
  ['it is turned, the keyboard may stay', 400, 200, 700, { shown: [], keyboard: [] }, 300],
])('on a phone, when %s', (_, caretY, windowGrowth, height, expected, width = innerWidth) => {
  const { map, layer, resize } = open();
  const caret = map.unproject(new Point(100, caretY));
  const follow = vi.fn();
  Object.assign(layer.ownCaret, {
    bounds: new LatLngBounds(caret, caret),
    isVisible: () => true,
    update: follow,
  });
  map.docLoadedOnce = true;
  vi.stubGlobal('mode', { isDesktop: () => false, isMobile: () => true });
  map.setAcceptInput = vi.fn();
  // The window has to change before the room, because `resize` syncs at once.
  vi.stubGlobal('innerHeight', innerHeight + windowGrowth);
  vi.stubGlobal('innerWidth', width);
  vi.stubGlobal('visualViewport', undefined);
  resize(900, height);
  expect(follow.mock.calls).toEqual(expected.shown);
  expect(vi.mocked(map.setAcceptInput).mock.calls).toEqual(expected.keyboard);
});

test('the whole caret stays in sight, however low the view gets for a moment', () => {
  const { map, layer, resize } = open();
  const [top, bottom] = [400, 448].map((y) => map.unproject(new Point(100, y)));
  Object.assign(layer.ownCaret, { bounds: new LatLngBounds(top!, bottom!) });
  Object.assign(map, { docLoadedOnce: true, isCursorVisible: true });
  map.isPermissionEdit = () => true;
  // The caret is 48 pixels high, so at 28 it cannot fit and nothing is checked. The step to 110
  // then shows that the view recovers from that.
  for (const height of [300, 28, 110]) {
    resize(900, height);
    const { min, max } = map.getPixelBounds();
    if (height > 48) expect([min.y <= 400, max.y >= 448]).toEqual([true, true]);
  }
});

test('the view keeps its place when the room for it changes', () => {
  const { map, resize } = open();
  map.panBy([200, 1000]);
  resize(800, 700);
  expect(map.getPixelBounds().min).toMatchObject({ x: 200, y: 1000 });
});

test.each([
  ['the window has another size', (): unknown => vi.stubGlobal('innerWidth', innerWidth + 100)],
  [
    'the zoom was fitted',
    (map: DocumentMap, signal: AbortSignal) => map.on('resize', () => map.setZoom(map.getZoom() - 1), signal),
  ],
])('once %s, notices leave the view where that has moved it', (_, change) => {
  const { map, resize } = open();
  map.panBy([0, 1000]);
  // Ends the listeners before the second resize, so that whatever moves the view then is the sync
  // itself.
  const hooks = new AbortController();
  change(map, hooks.signal);
  map.on('resize', () => map.panBy([0, 300]), hooks.signal);
  resize(700, 500);
  hooks.abort();
  const { y } = map.getTopLeftPoint();
  resize(700, 450);
  expect(map.getTopLeftPoint().y).toBe(y);
});

test('what a notice hides for a while comes into sight, and goes back with it', () => {
  const { map, layer, resize } = open();
  const [top, bottom] = [460, 480].map((y) => map.unproject(new Point(100, y)));
  Object.assign(layer.ownCaret, { bounds: new LatLngBounds(top!, bottom!) });
  Object.assign(map, { docLoadedOnce: true, isCursorVisible: true });
  map.isPermissionEdit = () => true;
  const places = [465, 430, 465, 500].map((height) => {
    resize(900, height);
    return map.getTopLeftPoint().y;
  });
  // The view ends at 500 each time, 20 below the caret: 500 - 465 is 35, and 500 - 430 is 70. At a
  // height of 500 it is back at the top.
  expect(places).toEqual([35, 70, 35, 0]);
  resize(900, 465);
  map.panBy([0, 10]);
  resize(900, 500);
  // The room at 465 had moved the view to 35, and scrolling by 10 made it 45. After that, the
  // larger room no longer takes it back to 0.
  expect(map.getTopLeftPoint().y, 'where one has scrolled meanwhile').toBe(45);
});
