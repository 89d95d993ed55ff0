/*
 * Checks the shapes drawn around cells, edited objects and frozen columns, mostly by the bounds
 * and style fields of their paths. One test draws on a canvas instead and reads pixels back, since
 * only there does it show how a half transparent line mixes with what is below. Groups are taken
 * apart with `membersOf`, which keeps the order in which paths were added, so expected lists run
 * from the outermost line inwards.
 */
import { expect, test, vi } from 'vitest';
import { Bounds, Point, type Rectangle } from '../../base/geometry';
import { CellCursorPath } from './cell-cursor-path';
import { CellSelectionPaths } from './cell-selections';
import { DarkOverlay } from './dark-overlay';
import type { CanvasPath } from './path';
import type { PathGroup } from './path-group';
import { PointSet } from './point-set';
import { CanvasRectangle } from './rectangle';
import { SplitterLine } from './splitter-line';
import { createTestOverlay, nextFrame } from './test-overlay';

function membersOf(group: PathGroup): CanvasPath[] {
  const members: CanvasPath[] = [];
  group.forEach((path) => members.push(path));
  return members;
}

const areasOf = (group: PathGroup): Rectangle[] =>
  membersOf(group).map((path) => path.getBounds().toRectangle());

const cell = new Bounds([100, 50], [200, 70]);
const outline = (bounds: Bounds): PointSet => PointSet.fromBounds(bounds);

// The first column is the weight, the second the count with the white line included. Weights below
// 2 still give two coloured lines, and 3.4 is rounded to 3, which makes 4 with the white one.
test.each([
  [undefined, 3],
  [1, 3],
  [2, 3],
  [3.4, 4],
])('a cell cursor of weight %s has %d lines, the inmost white', (weight, count) => {
  const lines = membersOf(new CellCursorPath(cell, { color: 'blue', weight }));
  expect(lines.map(({ color }) => color)).toEqual([...Array(count - 1).fill('blue'), 'white']);
});

test('lines of a cell cursor lie within each other and stay the same paths when it moves', () => {
  const cursor = new CellCursorPath(cell, { name: 'cursor', fill: false });
  // The cell's edge at 100 goes to 99.5, and each further line starts one pixel later and is two
  // pixels smaller.
  expect(areasOf(cursor)).toEqual([
    [99.5, 49.5, 100, 20],
    [100.5, 50.5, 98, 18],
    [101.5, 51.5, 96, 16],
  ]);
  const before = membersOf(cursor);
  cursor.setBounds(cell.add({ x: 100, y: 0 }));
  expect(membersOf(cursor)).toEqual(before);
  expect(areasOf(cursor)[0]).toEqual([199.5, 49.5, 100, 20]);
});

// The number is the pixel column of the white line. Two coloured lines at 99.5 and 100.5 put the
// cursor's at 101.5, which covers column 101; a single one puts the selection's at 100.5, which
// covers column 100.
test.each([
  ['the cell cursor', 101, new CellCursorPath(cell, { weight: 2, fill: false })],
  ['selected cells', 100, new CellSelectionPaths(outline(cell), { weight: 1, fillOpacity: 0 })],
])('letters show through the white line of %s', async (_name, x, frame) => {
  const { overlay, colorAt } = createTestOverlay();
  const letter = new CanvasRectangle(new Bounds([90, 55], [110, 60]), { fillColor: 'black', fillOpacity: 1 });
  // Keeps the black area below the frame, whatever order the paths were made in.
  letter.zIndex = -Infinity;
  overlay.initPath(letter);
  overlay.initPathGroup(frame);
  await nextFrame();
  // White at half opacity over black gives 128. One pixel further in, the black must be untouched,
  // which is why both frames are made without a visible fill.
  expect([colorAt(x, 57), colorAt(x + 1, 57)]).toEqual(['128 128 128', '0 0 0']);
});

test('selected cells are filled within their lines', () => {
  const selection = new CellSelectionPaths(outline(new Bounds([10, 10], [20, 20])), {
    weight: 1,
    fillColor: 'green',
    fillOpacity: 0.25,
  });
  expect(areasOf(selection)).toEqual([
    [9.5, 9.5, 10, 10],
    [10.5, 10.5, 8, 8],
  ]);
  // The coloured line keeps the default fill colour because the group hands the given one to the
  // white line only.
  const looks = membersOf(selection).map(({ fill, fillColor, color }) => [fill, fillColor, color]);
  expect(looks).toEqual([
    [false, '#3388ff', '#3388ff'],
    [true, 'green', 'white'],
  ]);
  expect(selection.anyRingBoundContains(new Point(15, 15))).toBe(true);
  selection.setPointSet(new PointSet());
  expect(selection.anyRingBoundContains(new Point(15, 15))).toBe(false);
});

test('all but the object is dark, also at the end of a very long document', () => {
  // The bands read the document's size when they are computed, so it must be replaced before the
  // overlay is made. A height of 3,000,000 exceeds the minimum reach of 1,000,000 and so sets the
  // far edge on both axes.
  vi.stubGlobal('app', { ...app, file: { size: { pixels: [1000, 3_000_000] } } });
  const darkness = new DarkOverlay(outline(new Bounds([100, 2_000_000], [300, 2_000_100])), {});
  // A million pixels before the document, too, in case it does not fill the view.
  expect(areasOf(darkness)).toEqual([
    [-1_000_000, -1_000_000, 4_000_000, 3_000_000],
    [-1_000_000, 2_000_000, 1_000_100, 100],
    [300, 2_000_000, 2_999_700, 100],
    [-1_000_000, 2_000_100, 4_000_000, 999_900],
  ]);
  // Without an outline the four rectangles remain in the group but have no width.
  darkness.setPointSet(new PointSet());
  expect(areasOf(darkness).map(([, , width]) => width)).toEqual([0, 0, 0, 0]);
  vi.unstubAllGlobals();
});

test('a splitter bar goes with the frozen columns and vanishes with them', () => {
  // This point is changed in place below, and the bar has to pick up the new value when it is told
  // to place itself or that the view was resized.
  const split = new Point(200, 0);
  const { map } = createTestOverlay({ split });
  const bar = new SplitterLine(map, { isUpright: true, thickness: 3, fillOpacity: 0.8 });
  // Longer than the view of 500 pixels, for when a zoom makes it small.
  expect([bar.fillOpacity, bar.getBounds().toRectangle()]).toEqual([0.8, [197, 0, 5, 2150]]);
  split.x = 0;
  bar.place();
  expect(bar.fillOpacity).toBe(0);
  split.x = 300;
  bar.onResize();
  expect([bar.fillOpacity, bar.getBounds().min.x]).toEqual([0.8, 297]);
});
