/*
 * Runs the arithmetic of DocumentBounds against a test map and a stubbed `app`, with no core
 * behind it. A subclass opens up the protected steps: one gives the document its size, the other
 * sets the zoom level and derives the twips of a tile from it. The scroll limits and fitted zoom
 * levels that follow are then read back from the map. Both the units and the limits rest on the
 * fields of `app`, so each test builds that anew along with its map.
 */
import { expect, test, vi } from 'vitest';
import { Bounds, Point } from '../base/geometry';
import { createTestMap } from '../map/test-map';
import { DocumentBounds } from './document-bounds';
import type { DocumentLayer, DocumentType } from './document-layer';

class TestBounds extends DocumentBounds {
  show(widthTwips: number, heightTwips: number): void {
    if (this.setDocumentSize(widthTwips, heightTwips)) this.updateMaxBounds(true);
  }

  goTo(zoom: number): void {
    this.tileZoom = zoom;
    this.updateTileTwips();
    // No new size is announced here, yet the map's bounds are set all the same, because
    // `lastStatusMessage` stays empty in these tests.
    this.updateMaxBounds();
  }
}

/** In a view of 900 by 500 pixels. */
function createBounds(docType: DocumentType = 'text', dpiScale = 1) {
  const { map } = createTestMap();
  // This has to come before the constructor, which reads `app.dpiScale`, and before `goTo`, which
  // writes into `app.tile` and `app.file.size`.
  Object.assign(app, {
    dpiScale,
    file: { size: { pixels: [0, 0], twips: [0, 0] } },
    view: { size: { pixels: [0, 0] } },
    tile: {},
  });
  // At level 10, a CSS pixel is 15 twips at every ratio: at ratio 2, a tile of 256 core pixels
  // covers 1920 twips, or 7.5 for each of them.
  const tileTwips = 3840 / dpiScale;
  const bounds = new TestBounds({
    docType,
    permission: 'edit',
    tileWidthTwips: tileTwips,
    tileHeightTwips: tileTwips,
  });
  bounds.map = map;
  bounds.goTo(10);
  return { map, bounds };
}

// Each level shrinks the twips of a tile by 1.2, rounded to whole twips: 3840 / 1.44 gives 2667.
test.each([
  [1, 10, 3840],
  [1, 11, 3200],
  [1, 12, 2667],
  [2, 10, 1920],
  [1.5, 10, 2560],
])('at a pixel ratio of %d and zoom level %d a tile covers %d twips', (ratio, zoom, tileTwips) => {
  const { map, bounds } = createBounds('text', ratio);
  map.setView(map.getCenter(), zoom);
  bounds.goTo(zoom);
  bounds.show(tileTwips * 10, tileTwips * 20);
  expect([bounds.tileWidthTwips, app.file.size.pixels]).toEqual([tileTwips, [2560, 5120]]);
  expect(app.twipsToPixels * app.pixelsToTwips).toBeCloseTo(1);

  const place = new Point(1500, 3000);
  const back = [
    bounds.corePixelsToTwips(bounds.twipsToCorePixels(place)),
    bounds.cssPixelsToTwips(bounds.twipsToCssPixels(place)),
    bounds.latLngToTwips(bounds.twipsToLatLng(place)),
  ];
  for (const { x, y } of back) expect([x, y]).toEqual([expect.closeTo(1500, 3), expect.closeTo(3000, 3)]);
  expect(bounds.cssPixelsToCore(new Point(2, 4))).toEqual(new Point(2 * ratio, 4 * ratio));
});

// The text holds x, y, width and height, so the far corner is at 400 and 600 twips, and 600 / 15
// is 40.
test.each([
  ['100, 200, 300, 400', new Bounds([100 / 15, 200 / 15], [400 / 15, 40])],
  ['EMPTY', undefined],
  ['100, 200, 300', undefined],
])('"%s" is read as a rectangle in pixels', (text, expected) => {
  const bounds = createBounds().bounds.twipsRectangleToPixelBounds(text);
  expect(bounds?.toString()).toEqual(expected?.toString());
});

test('one can scroll to the end of the document, and everybody hears how far that is', () => {
  const { map, bounds } = createBounds('text', 2);
  const limits: unknown[] = [];
  map.on('scrolllimits', (record) => limits.push(record));
  bounds.show(12240, 30000);
  expect(limits).toEqual([{ x: 816, y: 2000 }]);
  const end = map.project(map.options.maxBounds.getSouthEast());
  expect([end.x, end.y]).toEqual([816, 2000]);
});

// Whole twips for a tile add up here: at level 12, counting with 2666.67 instead of 2667 would
// move the end by about 120 pixels.
test('the end of a long document is where one can scroll to at every level', () => {
  const { map, bounds } = createBounds();
  map.docLayer = bounds as unknown as DocumentLayer;
  bounds.show(12240, 10_000_000);
  for (const zoom of [5, 12, 13, 17]) {
    map.setView(map.getCenter(), zoom);
    bounds.goTo(zoom);
    const end = map.project(map.options.maxBounds.getSouthEast());
    expect(end.distanceTo(app.file.size.pixels)).toBeLessThan(1);
  }
});

// Three levels down, 1500 pixels shrink to 868, which fits into 900; two levels would leave 1042.
// A text of 400 pixels is not enlarged.
test.each<[docType: DocumentType, widthPixels: number, zoom: number, zoomInHalf: number]>([
  ['text', 1500, 7, 3],
  ['text', 400, 10, 10],
  ['presentation', 1500, 7, 3],
  ['spreadsheet', 1500, 10, 10],
])('a %s of %d pixels fits into its view until somebody zooms', (docType, widthPixels, zoom, zoomInHalf) => {
  const { map, bounds } = createBounds(docType);
  const size = map.getSize();
  const fitInto = (view: Point): number => {
    map.getSize = () => view.clone();
    bounds.fitZoom();
    return map.getZoom();
  };
  fitInto(size);
  bounds.show(widthPixels * 15, 30000);
  // A view without any width must leave the level alone, or the next fit would start from a wrong
  // one.
  fitInto(size.multiplyBy(0));
  expect(fitInto(size)).toBe(zoom);
  expect(fitInto(size.divideBy(2))).toBe(zoomInHalf);
  // Level 11 is not what the last fit has found, so it counts as somebody's choice and later fits
  // keep away from it.
  map.setZoom(11);
  expect(fitInto(size)).toBe(11);
});

// The first step to 510 remembers 810 as the width that showed full size. Back at 810, level 10
// returns, although 816 pixels are wider than that.
test('a text that has opened at full size in a slightly narrower view is so again after a sidebar', () => {
  const { map, bounds } = createBounds('text');
  bounds.show(816 * 15, 30000);
  const widths = [810, 510, 810, 510, 810];
  const zooms = widths.slice(1).map((width, index) => {
    map.getSize = () => new Point(width, 600);
    bounds.fitZoom(widths[index]);
    return map.getZoom();
  });
  expect(zooms).toEqual([7, 10, 7, 10]);
});

// The slide is 800 pixels square in a view of 900 by 500. Its width fits at level 10, but its
// height only at level 7, with 463 pixels.
test.each<[docType: DocumentType, readingZoom: number, writingZoom: number]>([
  ['presentation', 7, 10],
  ['drawing', 10, 10],
])('on a phone held sideways, who reads sees a whole slide, and who writes a larger one (%s)', (...row) => {
  const [docType, readingZoom, writingZoom] = row;
  const { map, bounds } = createBounds(docType);
  vi.stubGlobal('mode', { isMobile: () => true, isDesktop: () => false });
  bounds.show(800 * 15, 800 * 15);
  const zooms = [false, true, false].map((isWriting) => {
    map.isPermissionEdit = () => isWriting;
    bounds.fitZoom();
    return map.getZoom();
  });
  expect(zooms).toEqual([readingZoom, writingZoom, readingZoom]);
});

test('a sheet that is smaller than the view keeps its corner, and a larger one scrolls to its end', () => {
  const { map, bounds } = createBounds('spreadsheet');
  bounds.show(1000 * 15, 600 * 15);
  const endAt = (zoom: number): number[] => {
    // The units stay at level 10 while the limit is worked out for another one: at level 5 the
    // sheet would be 402 by 241, so the view's 900 by 500 counts.
    bounds.checkSpreadSheetBounds(zoom);
    const { x, y } = map.project(map.options.maxBounds.getSouthEast(), zoom);
    return [Math.round(x), Math.round(y)];
  };
  expect([5, 10, 12].map(endAt)).toEqual([
    [900, 500],
    [1000, 600],
    [1440, 864],
  ]);
});
