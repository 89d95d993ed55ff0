/*
 * Checks where rows and columns lie in the three units, how a position leads back to its element,
 * and how broken answers are turned down. The expected numbers come from one chain: an element's
 * twips are rounded down to whole core pixels, tile twips are worked back from those pixels, and
 * print twips stay exact sums. Hidden elements add nothing to that chain, which is why several
 * cases sit right where a hidden span begins and ends.
 */
import { expect, test, vi } from 'vitest';
import { Bounds, Point } from '../../base/geometry';
import { SheetGeometry } from './sheet-geometry';
import { createGeometry, geometryReply } from './test-geometry';

/** Five columns of 128 twips, the third hidden, at 12.5 twips for a core pixel. */
const fiveColumns = () =>
  createGeometry({ columns: { sizes: '128:4 ', hidden: '0:1 2 4 ', filtered: '0:4 ' }, lastColumn: 4 }, 3200);

test('a column has a place in each unit, and hidden ones measure nothing', () => {
  const { columns } = fiveColumns();
  const placesOf = (index: number) =>
    (['corepixels', 'tiletwips', 'printtwips'] as const).map((unit) => {
      const { startpos, size } = columns.getElementDataAny(index, unit)!;
      return [startpos, size];
    });
  // 128 twips at 12.5 a pixel are 10.24, so a column takes 10 pixels. Two visible columns come
  // before this one: 20 pixels, 20 * 12.5 = 250 tile twips, but 2 * 128 = 256 print twips.
  expect(placesOf(3)).toEqual([
    [20, 10],
    [250, 125],
    [256, 128],
  ]);
  expect(placesOf(2)[0]).toEqual([20, 0]);
  expect(columns.getElementData(5)).toBeUndefined();
});

// Columns 0 and 1 end at 250, and the hidden column 2 begins and ends there, so 250 already
// belongs to column 3.
test.each([
  [-1, 0],
  [249.5, 1],
  [250, 3],
  [260, 3],
  [9999, 4],
])('the column at %d tile twips is number %d', (position, index) => {
  expect(fiveColumns().columns.getIndexFromPos(position, 'tiletwips')).toBe(index);
});

test('each row begins where it says it does, at every zoom', () => {
  for (const tileTwips of [3840, 3200, 2667, 4608, 16_511, 893]) {
    const { rows } = createGeometry({ rows: { sizes: '256:99 300:999 ' }, lastRow: 999 }, tileTwips);
    const indexes = [...Array.from({ length: 1000 }).keys()];
    for (const unit of ['corepixels', 'tiletwips', 'printtwips'] as const) {
      // At 2667 twips a tile, a row of 256 twips takes 24 pixels, or 250.03 twips. Row 1 therefore
      // says that it begins at 250, where plain division still gives row 0; the look at the next
      // element in getIndexFromPos corrects that.
      const found = indexes.map((i) => rows.getIndexFromPos(rows.getElementDataAny(i, unit)!.startpos, unit));
      expect(found).toEqual(indexes);
    }
  }
});

test('behind the last visible row comes no other, even if a million hidden ones follow', () => {
  // The sheet's end falls on the hidden span, which has no extent to divide by, so the search
  // steps back to the span that ends with row 9.
  const { rows } = createGeometry({ rows: { hidden: '0:9 999999 ' } });
  for (const unit of ['corepixels', 'tiletwips', 'printtwips'] as const)
    expect(rows.getIndexFromPos(rows.getSize(unit)!, unit)).toBe(9);
  // With no visible span to step back to, the start of the hidden one is the answer.
  const { rows: allHidden } = createGeometry({ rows: { hidden: '1:999999 ' } });
  expect(allHidden.getIndexFromPos(0, 'tiletwips')).toBe(0);
});

test('places go from twips that were printed to those of tiles and back', () => {
  const geometry = fiveColumns();
  expect(geometry.getPrintTwipsPointFromTile(new Point(260, 0)).x).toBe(266);
  expect(geometry.getTileTwipsPointFromPrint(new Point(266, 0)).x).toBe(260);
  // A caret takes the start of its column, 250, and one pixel rounded down: 250 + 12.
  expect(geometry.columns.getTileTwipsRangeFromPrint(256, 256)).toEqual({ startpos: 250, endpos: 262 });
  const area = createGeometry().getTileTwipsSheetAreaFromPrint(Bounds.parse('1280, 256, 1279, 255')!);
  expect(area.toRectangle()).toEqual([1275, 255, 1275, 255]);
});

test('the boundaries in a range come once each, without that at its start', () => {
  const { columns } = createGeometry({ columns: { sizes: '1530:1023 ' } });
  const found: number[][] = [];
  columns.forEachInCorePixelRange(0, 306, (...boundary) => found.push(boundary));
  expect(found).toEqual([
    [102, 1],
    [204, 2],
    [306, 3],
  ]);
});

test('page scripts learn which cells and groups are in view', () => {
  const geometry = createGeometry({ columns: { groups: '2:3:0:1,9:2:1:1, ' } });
  expect(geometry.getColumnGroupsDataInView()).toEqual([]);
  // Columns are 1275 tile twips wide here, so 1300 lies in column 1 and 1300 + 2550 = 3850 in
  // column 3. Row 3 begins exactly at 765 and counts as in view.
  geometry.setViewArea(new Point(1300, 0), new Point(2550, 765));
  expect(geometry.getViewCellRange()).toEqual({
    columnrange: { start: 1, end: 3 },
    rowrange: { start: 0, end: 3 },
  });
  expect(geometry.getColumnGroupsDataInView()).toEqual([
    { level: '1', index: '0', startPos: '170', endPos: '425', hidden: '0' },
  ]);
});

test('at another zoom each element is rounded anew', () => {
  const geometry = fiveColumns();
  expect(geometry.columns.getElementData(3, 1)).toEqual({ startpos: 16, size: 8 });
  // The place lies 10 twips into column 3, which now begins at 16 * 15 = 240.
  expect(geometry.columns.getTileTwipsPosFromPrint(266, 1)).toBe(250);
  expect(geometry.getTileTwipsAtZoom(new Point(260, 0), 1).x).toBe(250);
  expect(geometry.columns.getElementData(99, 1)).toEqual({ startpos: 0, size: 0 });

  const { columns } = createGeometry({ columns: { sizes: '256:0 64:1023 ' } });
  expect(columns.getCorePixelsAtZoom(10, 2)).toBe(20);
  expect(columns.getCorePixelsFromZoom(20, 2)).toBe(10);
  expect(columns.getCorePixelsAtZoom(20, 2)).toBe(40);
  // 175 twips are 14 pixels at 120 %, and not a trace less.
  expect(createGeometry({ columns: { sizes: '175:1023 ' } }).columns.getCorePixelsAtZoom(110, 1.2)).toBe(140);
});

test.each([
  [{ commandName: 'other' }, 'JSON response has wrong commandName: other expected: .vyn:SheetGeometryData'],
  [{ maxtiledcolumn: 'x' }, 'JSON is missing/unreadable maxtiledcolumn property'],
  [{ rows: undefined }, '.vyn:SheetGeometryData response is incomplete.'],
  [{ columns: { sizes: '' } }, '.vyn:SheetGeometryData response has invalid value for columns.sizes'],
])('a first answer with %o is refused', (fault, text) => {
  const error = vi.spyOn(app.console, 'error');
  const geometry = new SheetGeometry({ ...geometryReply({}), ...fault }, 3840, 3840, 256, 0);
  expect(geometry.isUsable).toBe(false);
  expect(error).toHaveBeenCalledWith(text);
});

test('a broken answer leaves the last good sizes, and lists of different lengths are broken', () => {
  const geometry = createGeometry();
  const broken = { ...geometryReply({ rows: { hidden: '0:5 ' } }), columns: undefined };
  // The hidden list ends at row 5, before the sizes do, so the two can't be merged and the part
  // stays 0 instead of becoming 3.
  expect(geometry.update(broken, false, 3)).toBe(false);
  expect(geometry.getPart()).toBe(0);
  expect(geometry.rows.getElementData(6)).toEqual({ startpos: 102, size: 17 });
});
