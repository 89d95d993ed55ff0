/*
 * Checks the order in which `sortLevels` ranks what `findTileLevels` has found, with the view at
 * zoom 10 and frames at other zooms.
 */
import { expect, test } from 'vitest';
import { Bounds } from '../base/geometry';
import { openPaintedDocument } from './test-painted-document';
import { findTileLevels, sortLevels } from './tile-levels';

type Area = [left: number, top: number, right: number, bottom: number];
const all: Area = [0, 0, 1000, 1000];
/**
 * Whole tiles reach further at coarse levels: 512 pixels are exactly two tiles at level 10, but
 * two tiles cover about 614 at level 9 and 885 at level 7.
 */
const half: Area = [0, 0, 512, 1000];

// The second case rounds to a frame zoom of 10, one level from both 9 and 11.
test.each<[string, frameZoom: number, tiles: Record<number, Area>, order: number[]]>([
  ['the level that covers most comes first', 8, { 7: half, 9: half, 10: half, 12: all }, [12, 7, 9, 10]],
  ['of two that are equally far away, the lower one', 10.4, { 9: all, 11: all }, [9, 11]],
  ['one that is closer to the frame', 8, { 5: all, 9: all }, [9, 5]],
  ['enlarged, the own tiles come first, however few', 11, { 10: half, 11: all }, [10, 11]],
])('%s', (_, frameZoom, tiles, order) => {
  const { map, layer, painter, addTiles } = openPaintedDocument({ size: [1000, 1000] });
  for (const [zoom, area] of Object.entries(tiles)) addTiles(Number(zoom), area);
  const [levels] = findTileLevels(layer, [new Bounds([0, 0], [1000, 1000])], 10);
  // Just below full size still counts as smaller.
  const scale = map.getZoomScale(frameZoom) * (frameZoom > 10.5 ? 1 : 0.99);
  expect(sortLevels(levels!, map, scale).map(({ zoom }) => zoom)).toEqual(order);
  painter.dispose();
});
