/*
 * Checks which point of a sheet stays in place when the map zooms from level 10 to 12, which
 * enlarges by 1.2 * 1.2 = 1.44. `openSheet` builds a map with a spreadsheet layer but returns the
 * geometry apart from it, since a sheet does not zoom before its layer has one. Each test assigns
 * it when it needs it, calls `setZoom` and compares the top left corner of the view.
 */
import { expect, test } from 'vitest';
import { Bounds, Point } from '../base/geometry';
import type { SheetGeometry } from '../sheet/geometry/sheet-geometry';
import { giveLayer, sheetsWithCursor } from '../channel/test-layer';
import { createTestMap } from './test-map';

const [columnPixels, rowPixels] = [100, 20];

/** A sheet of even cells at 100 %, seen from the cell in column 10 and row 50 on. Its geometry is in display pixels. */
function openSheet(cursor?: Bounds, dpiScale = 1) {
  const { map } = createTestMap();
  // Global, so it is set for every sheet, or the value of an earlier test would remain.
  app.dpiScale = dpiScale;
  const geometry: Partial<SheetGeometry> = {
    getCellFromPos: ({ x, y }) =>
      new Point(Math.floor(x / columnPixels / dpiScale), Math.floor(y / rowPixels / dpiScale)),
    // Without a `scale` the cell comes in display pixels of level 10. At 1.44, column 10 begins at
    // 1440.
    getCellRect: (column, row, scale = dpiScale) => {
      const corner = new Point(column * columnPixels, row * rowPixels)._multiplyBy(scale);
      return new Bounds(corner, corner.add([columnPixels * scale, rowPixels * scale]));
    },
    getTileTwipsAtZoom: (position) => position,
    getSize: () => new Point(10_000 * dpiScale, 20_000 * dpiScale),
  };
  // The view is 900 by 500 pixels, so this middle puts its top left corner at 1000, 1000.
  map.setView(map.unproject([1000 + 450, 1000 + 250]));
  const layer = giveLayer(map, {
    isSpreadsheet: () => true,
    ownCaret: { isVisible: () => cursor !== undefined },
    corePixelsToTwips: (point) => point.multiplyBy(15 / dpiScale),
    sheets: sheetsWithCursor({ corePixels: cursor }),
  });
  return { map, layer, geometry };
}

const cornerOf = (point: Point): number[] => [Math.round(point.x), Math.round(point.y)];

test('a sheet zooms once its columns and rows are known, from its top left cell', () => {
  const { map, layer, geometry } = openSheet();
  map.setZoom(12);
  // The first call is dropped, not kept until the geometry arrives.
  expect(map.getZoom()).toBe(10);
  Object.assign(layer, { sheetGeometry: geometry });
  map.setZoom(12);
  expect([map.getZoom(), ...cornerOf(map.getTopLeftPoint())]).toEqual([12, 1440, 1440]);
});

test.each([1, 2])(
  'a cell that one writes in takes the view with it before it goes out of sight, at %s x',
  (dpiScale) => {
    // Column 17 and row 55, in sight at level 10. At level 12 the cell spans 2448 to 2592, while a
    // view from 1440 on would end at 2340. Its row, from 1584 on, stays in sight, so only the
    // horizontal position changes.
    const cursor = new Bounds([1700 * dpiScale, 1100 * dpiScale], [1800 * dpiScale, 1120 * dpiScale]);
    const { map, layer, geometry } = openSheet(cursor, dpiScale);
    Object.assign(layer, { sheetGeometry: geometry });
    map.setZoom(12);
    // Its middle is at 1750 * 1.44 = 2520, and 10 pixels more are in sight.
    expect(cornerOf(map.getTopLeftPoint())).toEqual([2530 - 900, 1440]);
    expect(layer.replay.own).toHaveBeenCalledExactlyOnceWith('invalidatecursor');
    expect(map.isCaretHeld).toBe(false);
    // The same zoom with a hidden caret: the cell no longer pulls the view along, and the top left
    // cell stays.
    layer.ownCaret.isVisible = () => false;
    map.setView(map.unproject([1000 + 450, 1000 + 250], 10), 10);
    map.setZoom(12);
    expect(cornerOf(map.getTopLeftPoint())).toEqual([1440, 1440]);
  },
);

test('where rows and columns are frozen, the first cell behind them stays there', () => {
  const { map, layer, geometry } = openSheet();
  // One column and two rows are frozen. The first cell behind them is at 1100, 1040, which is
  // column 11 and row 52.
  const splitPanes = { getSplitPos: () => new Point(100, 40), getPxBoundList: () => [] };
  Object.assign(layer, { sheetGeometry: geometry, getSplitPanesContext: () => splitPanes });
  map.setZoom(12);
  // Column 11 begins at 1584, behind 144 pixels that are frozen, and row 52 at 1497.6 behind 57.6.
  expect(cornerOf(map.getTopLeftPoint())).toEqual([1440, 1440]);
});
