/*
 * Draws the grid of a sheet through a painter and reads the pixels back, to check where lines
 * fall, when they are left out and which are dashed. The sheet has regular cells and a frozen pane
 * 200 pixels wide, so each expected position can be worked out by hand.
 */
import { afterEach, expect, test } from 'vitest';
import { Bounds, Point } from '../base/geometry';
import type { SplitPanes } from '../document/document-layer';
import type { SheetDimension } from '../sheet/geometry/sheet-dimension';
import type { PaintedDocument } from './painted-document';
import { openPaintedDocument } from './test-painted-document';

/** Cells of 100 by 100 pixels. */
const boundaries: Pick<SheetDimension, 'forEachInCorePixelRange'> = {
  // The start is excluded and the end included, so the line at 200 belongs to the frozen pane
  // alone and is not reported again by the next one.
  forEachInCorePixelRange(start, end, callback) {
    for (let i = Math.floor(start / 100) + 1; i * 100 <= end; i += 1) callback(i * 100, i);
  },
};
const sheetGeometry = { columns: boundaries, rows: boundaries } as PaintedDocument['sheetGeometry'];
const panes: SplitPanes = {
  getSplitPos: () => new Point(200, 0),
  getPxBoundList: (view = new Bounds([0, 0], [900, 500])) => [
    new Bounds([0, view.min.y], [200, view.max.y]),
    new Bounds([view.min.x + 200, view.min.y], view.max),
  ],
};

let removeLast: (() => void) | undefined;
afterEach(() => removeLast?.());

function openSheet(layer: Partial<PaintedDocument> = {}) {
  const sheet = openPaintedDocument({ panes, layer: { sheetGeometry, ...layer } });
  const { painter, container } = sheet;
  removeLast = () => painter.dispose();
  painter.addGridSection();
  const isLine = (x: number, y: number): boolean => sheet.pixelAt(x, y)[0]! < 0xff;
  return {
    ...sheet,
    // Choose a height between two row lines, such as 50; on a row line nearly every pixel would
    // count.
    columnsAt(y: number): number[] {
      container.drawSections();
      return Array.from({ length: 900 }, (_, x) => x).filter((x) => isLine(x, y));
    },
    isLine,
  };
}

test('the grid scrolls with its pane, and follows a zoom', () => {
  const { map, painter, columnsAt } = openSheet();
  map.panBy([30, 0]);
  // Lines sit one pixel before the boundary. The frozen pane keeps 99 and 199, while the other
  // moves by 30: 300 - 30 - 1 = 269.
  expect(columnsAt(50)).toEqual([99, 199, 269, 369, 469, 569, 669, 769, 869]);
  // That many steps of factor 1.2 double the scale: 100 * 2 - 1 = 199, and (300 - 30) * 2 - 1 =
  // 539.
  painter.zoomStep(10 + Math.log(2) / Math.log(1.2), map.unproject([0, 0]));
  expect(columnsAt(50)).toEqual([199, 399, 539, 739]);
});

test.each([
  ['ffffff', true],
  ['f0f0f0', false],
  [undefined, true],
])('on a background of %s it shows: %s', (coreDocBGColor, isShown) => {
  expect(openSheet({ coreDocBGColor }).columnsAt(50).length > 0).toBe(isShown);
});

test('the edge of what is printed is dashed, unless there are several ranges', () => {
  const gapsIn = (printRanges: PaintedDocument['printRanges']): number[] => {
    const { container, isLine } = openSheet({ printRanges });
    container.drawSections();
    // Stops short of the row line at 99, which would hide a gap.
    const rows = Array.from({ length: 90 }, (_, i) => i + 5);
    return [1, 2, 3, 4, 5, 6].filter((column) => rows.some((y) => !isLine(column * 100 - 1, y)));
  };
  // Columns 2 to 4 are printed, so the dashed lines are those where column 2 and column 5 begin.
  expect(gapsIn([[[2, 0, 4, 9]]])).toEqual([2, 5]);
  expect(
    gapsIn([
      [
        [2, 0, 4, 9],
        [6, 0, 6, 1],
      ],
    ]),
  ).toEqual([]);
});
