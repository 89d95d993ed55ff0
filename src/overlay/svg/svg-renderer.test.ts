/*
 * Checks shapes by where the browser lays them out and by the attributes of their nodes, which is
 * why the style sheets are loaded. `createMap` fixes the view, so that a document pixel minus 100,
 * 50 gives the place on the map's element. `createSheet` builds on it with a split position, which
 * makes every shape stand in four svg elements, and `seen` tells what of it each pane lets
 * through.
 */
import { expect, test } from 'vitest';
import '../../../page/styles/map.css';
import '../../../page/styles/markers.css';
import { Point, type LatLng } from '../../base/geometry';
import { LatLngBounds } from '../../base/lat-lng-bounds';
import type { DocumentLayer } from '../../document/document-layer';
import { giveLayer } from '../../channel/test-layer';
import { createTestMap } from '../../map/test-map';
import { CircleMarker } from './circle';
import type { SVGPath } from './path';
import { SVGPolyline, SVGRectangle } from './polyline';

/** A map of 900 by 500 pixels whose corner shows the document's pixel 100, 50. */
function createMap(layer?: Partial<DocumentLayer>) {
  const { map } = createTestMap();
  giveLayer(map, layer);
  // The centre is at 550, 300, and half the view is 450 by 250, which leaves 100, 50 for the
  // corner.
  map.setView(map.unproject([550, 300]), 10);
  const at = (x: number, y: number): LatLng => map.unproject([x, y]);
  const add = <Shape extends SVGPath>(shape: Shape): Shape => {
    map.addLayer(shape);
    return shape;
  };
  const paths = () => [...map.getPane('overlayPane').querySelectorAll('path')];
  /** Where the first copy is on the map's element. */
  const place = (node: Element): number[] => {
    const corner = map.getContainer().getBoundingClientRect();
    const { x, y, width, height } = node.getBoundingClientRect();
    return [x - corner.x, y - corner.y, width, height].map(Math.round);
  };
  return { map, at, add, paths, place };
}

test('shapes lie where their positions are, also after the view has moved and zoomed', () => {
  const { map, at, add, paths, place } = createMap();
  add(new SVGRectangle(new LatLngBounds(at(200, 150), at(300, 200))));
  // 200 - 100 and 150 - 50. The box does not count the width of the outline.
  expect(place(paths()[0]!)).toEqual([100, 100, 100, 50]);
  map.panBy([30, 20], { animate: false });
  expect(place(paths()[0]!)).toEqual([70, 80, 100, 50]);
  // The centre 250, 175 puts the corner at -200, -75, so the shape moves to 200 + 200 and 150 +
  // 75.
  map.setView(at(250, 175), 10);
  expect(place(paths()[0]!)).toEqual([400, 225, 100, 50]);
});

test('a shape without points is an empty path, and goes with its node', () => {
  const { map, at, add, paths } = createMap();
  const line = add(new SVGPolyline([]));
  expect(paths()[0]!.getAttribute('d')).toBe('M0 0');
  // Less the corner of 100, 50, the points are 1, 2 and 3, 4 and 5, 6. A ring of one point is only
  // a move.
  line.setLatLngs([[at(101, 52), at(103, 54)], [at(105, 56)]]);
  expect(paths()[0]!.getAttribute('d')).toBe('M1 2L3 4M5 6');
  map.removeLayer(line);
  // The entry that leads pointer events from the node to the shape must go too.
  expect([paths(), map.eventTargets.size]).toEqual([[], 0]);
});

// Only the attributes named in a row are compared. In the second row the inside takes `color`, as
// there is no `fillColor`; in the third `fillColor` wins.
test.each([
  [{ color: 'red' }, { stroke: 'red', fill: 'none', 'pointer-events': 'visiblePainted' }],
  [
    { color: 'red', fill: true, stroke: false },
    { stroke: 'none', fill: 'red' },
  ],
  [
    { fill: true, fillColor: 'blue', interactive: false },
    { fill: 'blue', 'pointer-events': 'none' },
  ],
])('a shape with %o has the attributes %o', (options, expected) => {
  const { add, paths } = createMap();
  add(new SVGPolyline([], options));
  for (const [name, value] of Object.entries(expected)) expect(paths()[0]!.getAttribute(name)).toBe(value);
});

test('a shape hears of the pointer, and what lies beside it is for the document', () => {
  const { map, at, add, paths } = createMap();
  const circle = add(new CircleMarker(at(200, 150), { radius: 20 }));
  const seen: string[] = [];
  circle.on('mousedown', ({ layerPoint }) => seen.push(`circle ${layerPoint.x} ${layerPoint.y}`));
  map.on('mousedown', () => seen.push('map'));
  const { left, top } = map.getContainer().getBoundingClientRect();
  // The first point is the centre of the circle, the second 50 pixels to its right.
  // `elementFromPoint` heeds `pointer-events`, so the second finds what lies below the svg
  // element.
  for (const [x, y] of [
    [100, 100],
    [150, 100],
  ] as const)
    document
      .elementFromPoint(left + x, top + y)!
      .dispatchEvent(new MouseEvent('mousedown', { bubbles: true, clientX: left + x, clientY: top + y }));
  // The map hears only the second press, since the shape keeps the first to itself.
  expect(seen).toEqual(['circle 100 100', 'map']);
  expect(paths()).toHaveLength(1);
  // One pixel beyond the radius of 20 still counts as a hit, 50 pixels from the centre does not.
  expect([circle.containsPoint(new Point(121, 100)), circle.containsPoint(new Point(150, 100))]).toEqual([
    true,
    false,
  ]);
});

// ---- Over the panes of a sheet --------------------------------------------------------------------------------

/** The first 60 columns of pixels and 40 rows of them are frozen. */
function createSheet({ isFrozen = true, isSheetRTL = false } = {}) {
  const split = isFrozen ? new Point(60, 40) : new Point(0, 0);
  const sheet = createMap({
    getSplitPanesContext: () => ({ getSplitPos: () => split, getPxBoundList: () => [] }),
    isSheetRTL: () => isSheetRTL,
  });
  /** Where something is seen, by panes: the shape itself, cut off at the edges of the pane. */
  const seen = () =>
    Object.fromEntries(
      sheet.paths().flatMap((node) => {
        const pane = node.ownerSVGElement!;
        const [x = 0, y = 0, width = 0, height = 0] = sheet.place(node);
        const [paneX = 0, paneY = 0, paneWidth = 0, paneHeight = 0] = sheet.place(pane);
        const left = Math.max(x, paneX);
        const top = Math.max(y, paneY);
        const right = Math.min(x + width, paneX + paneWidth);
        const bottom = Math.min(y + height, paneY + paneHeight);
        // Relies on the order of the classes: `vector-shapes` comes from the renderer's
        // constructor, and the name of the pane is added after it.
        const name = pane.classList[1]!.replace('-svg-pane', '');
        // Panes that show nothing of the shape are left out of the result.
        return right > left && bottom > top ? [[name, [left, top, right - left, bottom - top]]] : [];
      }),
    );
  return { ...sheet, seen };
}

test('frozen rows and columns keep their part of a shape, while the rest scrolls', () => {
  const { map, at, add, seen } = createSheet();
  add(new SVGRectangle(new LatLngBounds(at(10, 10), at(310, 310))));
  // The frozen panes begin at document pixel 0 and end one pixel before the split, so 59 - 10 and
  // 39 - 10 remain. The others have scrolled by 100, 50: the shape ends at 210, 260, which leaves
  // 150 and 220 from the split at 60, 40.
  expect(seen()).toEqual({
    topleft: [10, 10, 49, 29],
    topright: [60, 10, 150, 29],
    bottomleft: [10, 40, 49, 220],
    bottomright: [60, 40, 150, 220],
  });
  map.panBy([100, 0], { animate: false });
  // The right edge is now at 310 - 200 = 110, so 50 pixels remain beyond the split, while the
  // frozen columns show what they did.
  expect(seen()).toEqual({
    topleft: [10, 10, 49, 29],
    topright: [60, 10, 50, 29],
    bottomleft: [10, 40, 49, 220],
    bottomright: [60, 40, 50, 220],
  });
});

test('without frozen panes, a shape is seen in one', () => {
  const { at, add, seen, paths } = createSheet({ isFrozen: false });
  const shape = add(new SVGRectangle(new LatLngBounds(at(200, 150), at(300, 200))));
  expect(seen()).toEqual({ bottomright: [100, 100, 100, 50] });
  shape.showTransformed(new DOMMatrix().translate(12, -5));
  // All four nodes get the same matrix, also those in panes where nothing is seen.
  expect(paths().map((node) => node.getAttribute('transform'))).toEqual(
    Array(4).fill('matrix(1, 0, 0, 1, 12, -5)'),
  );
  shape.showInPlace();
  expect(seen()).toEqual({ bottomright: [100, 100, 100, 50] });
});

test('in a sheet from right to left, the frozen columns are on the right', () => {
  const { at, add, seen } = createSheet({ isSheetRTL: true });
  add(new SVGRectangle(new LatLngBounds(at(-10, 10), at(-310, 310))));
  // The frozen columns take the last 59 of 900 pixels, from 841, and the shape ends 10 before the
  // edge, at 890. The scrolled part starts at 900 - (310 - 100) = 690 and is cut off at 840.
  expect(seen()).toEqual({
    topleft: [841, 10, 49, 29],
    topright: [690, 10, 150, 29],
    bottomleft: [841, 40, 49, 220],
    bottomright: [690, 40, 150, 220],
  });
});
