/*
 * Checks the overlay by the pixels it leaves on a canvas, by how often the container draws, and by
 * the events its paths receive. Paths are given in core pixels of the document, while colorAt and
 * onMouseMove work in pixels of the section, so expected numbers are those after scrolling,
 * mirroring or zoom. A repaint normally waits for a display frame, hence the awaits before pixels
 * are read or draws are counted.
 */
import { expect, test, vi } from 'vitest';
import { Bounds, Point, type Rectangle } from '../../base/geometry';
import { CanvasOverlay } from './canvas-overlay';
import { PathGroupType, type PathOptions } from './path';
import { CanvasRectangle } from './rectangle';
import { createTestOverlay, nextFrame } from './test-overlay';

const red = '255 0 0';
const white = '255 255 255';

function boundsOf([x, y, width, height]: Rectangle): Bounds {
  return new Bounds([x, y], [x + width, y + height]);
}

/**
 * Opaque and without a stroke, so that a pixel is either fully the fill colour or untouched, right
 * up to the edge.
 */
function createRectangle(area: Rectangle, options: PathOptions = {}): CanvasRectangle {
  return new CanvasRectangle(boundsOf(area), { stroke: false, fillOpacity: 1, fillColor: 'red', ...options });
}

test('what is our own lies on top, then comes the kind of path, and of equals the later one', () => {
  const paths = [
    { name: 'own reference', groupType: PathGroupType.Other },
    { name: 'own cursor', groupType: PathGroupType.CellCursor },
    { name: 'own text', groupType: PathGroupType.TextSelection },
    { name: 'more own text', groupType: PathGroupType.TextSelection },
    { name: 'own cells', groupType: PathGroupType.CellSelection },
    { name: 'cells of 5', groupType: PathGroupType.CellSelection, viewId: 5 },
    { name: 'cursor of 3', groupType: PathGroupType.CellCursor, viewId: '3' },
    { name: 'cells of 3', groupType: PathGroupType.CellSelection, viewId: 3 },
  ].map((options) => createRectangle([0, 0, 9, 9], options));
  // The first name is the lowest. The view ids '3' and 3 must count as one: if they differed in
  // type, the comparator would take their difference, 0, for a tie and not compare the kinds of
  // path.
  expect(paths.sort(CanvasOverlay.renderOrderComparator).map(({ name }) => name)).toEqual([
    'cells of 3',
    'cursor of 3',
    'cells of 5',
    'own cells',
    'own text',
    'more own text',
    'own cursor',
    'own reference',
  ]);
});

// The first case subtracts the view: 900 - 700 = 200 and 150 - 100 = 50. The second mirrors in a
// section 900 wide, so 10 to 30 becomes 890 to 870. In the third, single precision has steps of 8
// beyond 2 ** 26, too coarse for a row 3 high.
test.each<[name: string, options: Parameters<typeof createTestOverlay>[0], area: Rectangle, seen: Rectangle]>(
  [
    ['in a view that has moved', { view: new Point(700, 100) }, [900, 150, 20, 20], [200, 50, 20, 20]],
    ['in a sheet from right to left', { isRightToLeft: true }, [10, 0, 20, 20], [870, 0, 20, 20]],
    // The canvas's own transform could not tell these rows apart.
    ['far down a sheet', { view: new Point(0, 2 ** 26) }, [10, 2 ** 26 + 11, 20, 3], [10, 11, 20, 3]],
  ],
)('a path %s is where it belongs', async (_name, options, area, [x, y, width, height]) => {
  const { overlay, colorAt } = createTestOverlay(options);
  overlay.initPath(createRectangle(area));
  await nextFrame();
  const right = x + width;
  const bottom = y + height;
  // The far edges are exclusive: the last red pixel is at right - 1, and right itself is white
  // again.
  expect([colorAt(x, y), colorAt(right - 1, bottom - 1)]).toEqual([red, red]);
  expect([colorAt(x - 1, y), colorAt(right, y), colorAt(x, bottom)]).toEqual([white, white, white]);
});

test('frozen rows and columns show their part of a path, and the rest of the sheet its own', async () => {
  const { overlay, colorAt } = createTestOverlay({ view: new Point(1000, 1000), split: new Point(100, 100) });
  overlay.initPath(createRectangle([50, 50, 1150, 1150]));
  overlay.initPath(createRectangle([1120, 10, 10, 10], { fillColor: 'blue' }));
  await nextFrame();
  // One row for each y. 40 and 60 lie in the frozen part and mean themselves; 150 and 210 mean
  // 1150 and 1210 in the document. The rectangle runs from 50 to 1200, so just 60 and 150 hit it.
  const seen = [40, 60, 150, 210].map((y) => [40, 60, 150, 210].map((x) => colorAt(x, y) === red));
  expect(seen).toEqual([
    [false, false, false, false],
    [false, true, true, false],
    [false, true, true, false],
    [false, false, false, false],
  ]);
  expect([colorAt(125, 15), colorAt(25, 15)]).toEqual(['0 0 255', white]);
});

test('many changes cost one repaint, and what nobody sees costs none', async () => {
  const { overlay, container } = createTestOverlay();
  const draw = vi.spyOn(container, 'drawSections');
  const paths = Array.from({ length: 50 }, (_, i) => createRectangle([i * 10, 0, 9, 9]));
  for (const path of paths) overlay.initPath(path);
  // The first path has already asked for a frame, and until that comes further changes add no
  // other.
  for (const path of paths) path.setBounds(boundsOf([0, 50, 9, 9]));
  for (const path of paths.slice(1)) overlay.removePath(path);
  await nextFrame();
  expect(draw).toHaveBeenCalledTimes(1);

  container.pauseDrawing();
  // While drawing is paused the overlay only marks the container dirty, and the repaint comes
  // after resuming.
  paths[0]!.setBounds(boundsOf([0, 60, 9, 9]));
  container.resumeDrawing();
  await nextFrame();
  expect(draw).toHaveBeenCalledTimes(2);

  const hidden = createRectangle([3000, 0, 9, 9]);
  overlay.initPath(hidden);
  hidden.setBounds(boundsOf([3000, 50, 9, 9]));
  await nextFrame();
  expect(draw).toHaveBeenCalledTimes(2);
  // Coming into sight asks for the repaint; the empty bounds that follow fall into the same frame.
  hidden.setBounds(boundsOf([0, 0, 9, 9]));
  hidden.setBounds(new Bounds());
  await nextFrame();
  expect(draw).toHaveBeenCalledTimes(3);
});

test('paths follow each frame of a zoom, and those that come while it waits for tiles show at once', async () => {
  const { map, painter, overlay, colorAt } = createTestOverlay({ view: new Point(1000, 1000) });
  overlay.initPath(createRectangle([1200, 1200, 100, 100]));
  painter.zoomStep(11, map.unproject([1100, 1100]));
  // Read without waiting for a frame. The zoom holds 1100 at section pixel 100 and enlarges by
  // 1.2, so the edges 1200 and 1300 land at 220 and 340.
  const frame = [colorAt(219, 230), colorAt(221, 230), colorAt(339, 339), colorAt(341, 339)];
  expect(frame).toEqual([white, red, red, white]);

  vi.spyOn(painter, 'waitForTiles').mockReturnValue(true);
  // While tiles are awaited, initPath draws right away instead of asking for a repaint. The left
  // edge lands at 400 * 1.2 + 100 = 580, so 800, 400 is inside.
  overlay.initPath(createRectangle([1500, 1100, 1000, 1000], { fillColor: 'blue' }));
  expect(colorAt(800, 400)).toBe('0 0 255');
});

test('a path hears once that the pointer has come, and once that it has gone', () => {
  const { overlay } = createTestOverlay({ view: new Point(1000, 0), split: new Point(100, 100) });
  const path = createRectangle([50, 50, 50, 50]);
  const empty = new CanvasRectangle(new Bounds());
  const events: string[] = [];
  for (const type of ['mouseenter', 'mouseleave'] as const)
    path.on(type, ({ position }) => events.push(`${type} ${position.x}`));
  overlay.initPath(path);
  overlay.initPath(empty);
  // Reads where the panes are, which onMouseMove needs, and cancels the pending repaint.
  overlay.onDraw();
  // 100 is on the edge of the frozen pane and still means 100, within the path; 101 already means
  // 1101. The path with empty bounds is skipped.
  for (const x of [10, 60, 100, 101, 160]) overlay.onMouseMove([x, 60]);
  expect(events).toEqual(['mouseenter 60', 'mouseleave 1101']);
});
