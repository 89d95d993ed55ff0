/*
 * Runs whole zooms on a painted document and judges them by the pixels on its canvas. The test
 * tiles carry their zoom level in their colour, so a picture tells which levels it was drawn from.
 * A typical test adds tiles, draws a step, ends the zoom and lets display frames pass, as both the
 * glide and the wait for tiles go on frame by frame. `open` leaves its painter to `afterEach`,
 * which disposes of it and so cancels a frame that is still due.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { type Bounds, Point } from '../base/geometry';
import { ScrollSection } from './scroll-section';
import { openPaintedDocument } from './test-painted-document';
import type { ZoomEnd } from './zoom-animation';

let removeLast: (() => void) | undefined;
afterEach(() => removeLast?.());

function open(...options: Parameters<typeof openPaintedDocument>) {
  const opened = openPaintedDocument(...options);
  const { painter, container, map } = opened;
  removeLast = () => painter.dispose();
  const finish = vi.fn();
  // One number for each pixel, so that pictures can be compared and the level read from a single
  // byte.
  const picture = (): Uint32Array =>
    new Uint32Array(container.getContext().getImageData(0, 0, ...container.getViewSize()).data.buffer);
  const endAt = (zoom: number): ZoomEnd => ({
    zoom,
    center: map.getCenter(),
    updateView: (center) => map.setView(center, zoom),
    finish,
  });
  return {
    ...opened,
    finish,
    picture,
    /** The zoom levels whose tiles can be seen, and 250 or so where there is none. */
    levelsInSight: () => [...new Set(picture().map((pixel) => (pixel >> 16) & 255))].sort((a, b) => a - b),
    // At once by default: the view is set before this returns, and only the wait for tiles is left
    // to later frames.
    end: (zoom: number, isAtOnce = true) => painter.zoomStepEnd({ ...endAt(zoom), isAtOnce }),
    endAt,
  };
}

/**
 * Callbacks of one frame run in the order they were asked for. The animation asks first, so its
 * step is done when the test goes on.
 */
const displayFrames = async (count: number): Promise<void> => {
  for (let i = 0; i < count; i += 1) await new Promise((resolve) => requestAnimationFrame(resolve));
};

test.each([1, 1.1, 1.25, 1.5, 2.625])('no seam shows between tiles at a pixel ratio of %d', (dpiScale) => {
  const { map, painter, container, addTiles, levelsInSight } = open({ dpiScale, size: [9000, 9000] });
  addTiles();
  map.panBy([1234, 2345]);
  container.drawSections();
  expect(levelsInSight()).toEqual([10]);
  // Only level 10 has tiles, so a seam would add another value to the list.
  for (let zoom = 8.9; zoom < 11.5; zoom += 0.37) {
    painter.zoomStep(zoom, map.unproject([1500, 2500]));
    expect(levelsInSight()).toEqual([10]);
  }
});

test.each([
  ['closer', 12, 1, [3000, 600_000], 500_000],
  ['closer on a sharp display', 13, 1.25, [3000, 5000], 1000],
  ['away at the end of the document', 8, 1, [3000, 5000], 5000],
  ['away until the page is narrower than the view', 7, 1, [1000, 5000], 2000],
] as const)('going %s ends without a jump', (_, zoom, dpiScale, size, top) => {
  const { map, painter, end, addTiles, picture } = open({ dpiScale, size: [...size] });
  addTiles(10, [0, top - 1500, size[0], top + 1500]);
  map.panBy([0, top]);
  // In the third case the view would begin at 5000, where the document ends.
  map.panInsideBounds(map.options.maxBounds);
  painter.zoomStep(zoom, map.getCenter());
  const lastFrame = picture();
  end(zoom);
  expect(map.getZoom()).toBe(zoom);
  // The new level has no tiles, so the view at its new place is still drawn from those of level
  // 10.
  const current = picture();
  expect(lastFrame.findIndex((pixel, i) => pixel !== current[i])).toBe(-1);
});

test('far down a sheet, the row that kept its place is still there at the end', () => {
  const panes = { getSplitPos: () => new Point(0, 0), getPxBoundList: (view?: Bounds) => [view!] };
  // Rows of 17 pixels have 20 at the next level, not 20.4.
  const sheetGeometry = { getCorePixelsAtZoom: ({ x, y }: Point) => new Point(x, (y * 20) / 17) };
  const { map, painter, endAt } = open({ panes, size: [3000, 600_000], layer: { sheetGeometry } as object });
  map.panBy([0, 340_000]);
  const fixedPoint = map.unproject([100, 340_170]);
  painter.zoomStep(11, fixedPoint);
  painter.zoomStepEnd({ ...endAt(11), center: fixedPoint, isAtOnce: true });
  // The fixed point lies 170 pixels below the top and moves to 340170 * 20 / 17 = 400200. Scaling
  // by 1.2 would give 408204, some 400 rows too far.
  expect(map.getTopLeftPoint().y).toBe(400_200 - 170);
});

test('the new tiles appear together, once all of them are there', async () => {
  const { map, painter, end, finish, addTiles, levelsInSight } = open();
  addTiles();
  painter.zoomStep(11, map.getCenter());
  end(11);
  addTiles(11, [0, 0, 300, 300]);
  painter.update();
  await displayFrames(3);
  expect(levelsInSight()).toEqual([10]);
  expect(finish).not.toHaveBeenCalled();
  addTiles(11);
  await displayFrames(2);
  expect(levelsInSight()).toEqual([11]);
  expect(finish).toHaveBeenCalledOnce();
});

test('where tiles stay away, those of the other level go on standing in for them', async () => {
  const { map, painter, end, finish, addTiles, levelsInSight } = open();
  addTiles();
  painter.zoomStep(11, map.getCenter());
  end(11);
  addTiles(11, [0, 0, 300, 300]);
  // The wait gives up after 30 frames. As level 11 was never complete, the redraw then takes tiles
  // from all levels.
  await displayFrames(33);
  expect(finish).toHaveBeenCalledOnce();
  expect(levelsInSight()).toEqual([10, 11]);
});

test('the scroll bar stays, as light as before', () => {
  const { map, painter, container, end, pixelAt } = open();
  container.addSection(new ScrollSection(map));
  const bar = (): number[] => pixelAt(884, 30);
  const atRest = bar();
  // Makes sure that the pixel lies on the bar, or the comparisons below would prove nothing.
  expect(atRest).not.toEqual(pixelAt(850, 30));
  painter.zoomStep(11, map.getCenter());
  expect(bar()).toEqual(atRest);
  end(11);
  container.requestReDraw();
  // While this holds, the tiles section leaves the last frame alone, so a translucent bar drawn
  // again over itself would change.
  expect(painter.waitForTiles()).toBe(true);
  expect(bar()).toEqual(atRest);
});

test('a picture that is lost with the size of the canvas is made anew from the tiles at hand', async () => {
  const { map, painter, geometry, end, finish, addTiles, levelsInSight } = open();
  addTiles();
  painter.zoomStep(11, map.getCenter());
  end(11);
  // A canvas that changes its size is cleared. The zoom then stops waiting, although level 11 has
  // no tiles.
  document.getElementById('document-container')!.style.width = '800px';
  geometry.syncSize();
  expect(levelsInSight()).toEqual([10]);
  await displayFrames(2);
  expect(finish).toHaveBeenCalledOnce();
});

test('without `noGap` the frames glide to the end, and nothing else starts meanwhile', async () => {
  const { map, painter, end, finish, addTiles } = open();
  // Without a step before it, an end is ignored, so its `finish` must not add to the count below.
  end(12);
  addTiles();
  painter.zoomStep(10.5, map.getCenter());
  const scales: (number | undefined)[] = [];
  end(12, false);
  for (let frame = 1; frame < 10; frame += 1) {
    scales.push(painter.frameScale);
    painter.zoomStep(3, map.getCenter());
    end(3);
    await displayFrames(1);
  }
  const [from, to] = [1.2 ** 0.5, 1.2 ** 2];
  // The first tenth is set within `end` itself, before any display frame: about 1.095 + 0.034. The
  // tenth step is missing because arriving clears the scale.
  const expected = [1, 2, 3, 4, 5, 6, 7, 8, 9].map((step) => from + ((to - from) * step) / 10);
  expect(scales).toEqual(expected.map((scale) => expect.closeTo(scale, 3)));
  expect([map.getZoom(), painter.frameScale]).toEqual([12, undefined]);
  addTiles(12);
  await displayFrames(2);
  expect(finish).toHaveBeenCalledOnce();
});

test('clicks in a row add up, and the last place that was asked for wins', async () => {
  const { map, painter, finish, endAt, addTiles } = open();
  for (const zoom of [10, 11, 13]) addTiles(zoom);
  const zoomTo = (zoom: number): void => painter.runZoomAnimation(endAt(zoom));
  for (let clicks = 0; clicks < 3; clicks += 1) {
    // The second click finds 11 as the target and asks for 12, the third asks for 13 and replaces
    // it, so 12 is never run.
    zoomTo((painter.zoomTarget ?? map.getZoom()) + 1);
    await displayFrames(1);
  }
  expect(painter.zoomTarget).toBe(13);
  // Each glide arrives after nine display frames. Three have passed, so both need 15 more, and the
  // rest is for the tiles.
  await displayFrames(25);
  expect([map.getZoom(), painter.zoomTarget]).toEqual([13, undefined]);
  // For the first and the last.
  expect(finish).toHaveBeenCalledTimes(2);
});

test('a view that can not be set leaves a canvas that goes on', async () => {
  const { map, painter, container, finish, endAt, addTiles } = open();
  addTiles();
  painter.zoomStep(11, map.getCenter());
  const fail = (): void => {
    throw new Error('No view');
  };
  // The error gets through, but drawing is resumed on the way. The map is still at level 10 with
  // all its tiles, so the wait ends at once.
  expect(() => painter.zoomStepEnd({ ...endAt(11), updateView: fail, isAtOnce: true })).toThrow('No view');
  await displayFrames(2);
  expect([container.drawingAllowed(), container.isZoomChanged(), painter.waitForTiles()]).toEqual([
    true,
    false,
    false,
  ]);
  expect(finish).toHaveBeenCalledOnce();
});
