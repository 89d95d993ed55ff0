/*
 * Checks the frames that GraphicViewSelections puts round shapes selected by other users, from the
 * incoming message to the rectangle on the canvas. The stub layer puts a rectangle into a set when
 * the overlay receives it and drops it on removal, so that set stands for what is on the canvas.
 * The tests send messages through select and then look at the set, mostly as rectangles in pixels.
 */
import { expect, test } from 'vitest';
import { Bounds, type LatLng, Point } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import { createTestMap } from '../map/test-map';
import type { CanvasRectangle } from '../overlay/on-canvas/rectangle';
import type { CanvasTileLayer } from './canvas-tile-layer';
import { GraphicViewSelections } from './graphic-view-selections';

/** Ann is view 1 and looks at part 2; a pixel is 15 twips. */
function createSelections({ permission = 'edit' } = {}) {
  const { map } = createTestMap();
  map.addView({ id: 1, userid: 'a', username: 'Ann', color: 0x112233 });
  const frames = new Set<CanvasRectangle>();
  // Fixed at zoom level 10, where 1500 twips are 100 pixels. latLngToCorePixels names no level and
  // so follows the zoom of the map.
  const toLatLng = ({ x, y }: Point): LatLng => map.unproject([x / 15, y / 15], 10);
  const layer = {
    options: { permission },
    ended: new AbortController(),
    viewList: {
      hasOther: (viewId: number) => map.hasInfoForView(viewId),
      // Reads selectedPart at the time of the call, so a test can switch parts by assigning it.
      showsPart: (part: number) => part === layer.selectedPart,
    },
    selectedPart: 2,
    // With false, onMessage does not reach layer.replay, which this stub lacks.
    isSpreadsheet: () => false,
    isSheetRTL: () => false,
    twipsToLatLngBounds: ({ min, max }: Bounds) => new LatLngBounds(toLatLng(min), toLatLng(max)),
    latLngToCorePixels: (position: LatLng) => map.project(position),
    latLngToTwips: (position: LatLng) => map.project(position, 10).multiplyBy(15),
    canvasOverlay: {
      initPath: (path: CanvasRectangle) => frames.add(path),
      removePath: (path: CanvasRectangle) => frames.delete(path),
    },
  };
  const selections = new GraphicViewSelections(map, layer as unknown as CanvasTileLayer);
  const select = (selection: string, viewId = '1'): void => {
    const record = JSON.stringify({ viewId, part: '2', selection });
    selections.onMessage(`graphicviewselection: ${record}`);
  };
  /** What is framed, in pixels. */
  const framed = () =>
    [...frames]
      .filter((frame) => frame.getBounds().isValid())
      .map((frame) => frame.getBounds().toRectangle());
  return { map, layer, selections, select, frames, framed };
}

test("frames another user's shape in the colour of that user, at every zoom level", () => {
  const { map, select, frames, framed } = createSelections();
  select('1500, 3000, 750, 300');
  expect(framed()).toEqual([[100, 200, 50, 20]]);
  expect([...frames][0]).toMatchObject({ color: '#112233', fill: false, viewId: 1 });
  map.setView(map.getCenter(), 11);
  // Level 11 is 1.2 times as large as level 10 here, so 100 pixels become 120. No message came in
  // between: zoomend alone has moved the frame.
  expect(framed()[0]![0]).toBeCloseTo(120);
  const [first] = frames;
  select('EMPTY');
  expect(framed()).toEqual([]);
  // A frame tells whose it is when it comes.
  select('1500, 3000, 750, 300');
  // EMPTY took the marker away, so the same rectangle has to come back as a new object.
  expect(frames.has(first!)).toBe(false);
});

test('a sheet from right to left has its shapes at negative x, but shows their frames', () => {
  const { layer, select, framed } = createSelections();
  layer.isSheetRTL = () => true;
  const { twipsToLatLngBounds: toLatLngBounds } = layer;
  // x from 1500 to 2250 twips becomes -2250 to -1500, that is -150 to -100 pixels. Turned back,
  // the frame must again start at 100 and be 50 wide.
  layer.twipsToLatLngBounds = ({ min, max }) => toLatLngBounds(new Bounds([-max.x, min.y], [-min.x, max.y]));
  select('1500, 3000, 750, 300');
  expect(framed()).toEqual([[100, 200, 50, 20]]);
});

test('the frame shows in its own part only, and goes with its view', () => {
  const { layer, selections, select, frames, framed } = createSelections();
  select('1500, 3000, 750, 300');
  layer.selectedPart = 0;
  // Assigning selectedPart fires no event, so the update that updateparts would bring is called by
  // hand.
  selections.updateAll();
  expect(framed()).toEqual([]);
  layer.selectedPart = 2;
  selections.updateAll();
  expect(framed()).toHaveLength(1);
  selections.remove(1);
  expect(frames.size).toBe(0);
});

test('there is no frame for a view that is gone, nor for those who may only read', () => {
  const { select, frames } = createSelections();
  // Only view 1 was added, so hasOther fails for 7 and the message is dropped before anything is
  // stored.
  select('1500, 3000, 750, 300', '7');
  const reader = createSelections({ permission: 'readonly' });
  reader.select('1500, 3000, 750, 300');
  expect([frames.size, reader.frames.size]).toEqual([0, 0]);
});
