/*
 * Checks that the place where one grasps a range to fill cells depends on the permission, and
 * keeps its position in the document through a zoom.
 */
import { expect, test } from 'vitest';
import { openTestSheet } from '../test-sheet';

test('fingers fill from the same place in the document after a zoom, and as soon as one may edit', () => {
  const { map, layer, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  map.options.permission = 'view';
  receive('cellcursor: 2560, 510, 1279, 255, 2, 2', 'cellautofillarea: 3800, 700, 60, 60');
  expect(layer.cells.range.autoFillCorePixels).toBeUndefined();
  map.options.permission = 'edit';
  map.fire('updatepermission', { perm: 'edit' });
  const place = (): string =>
    String(layer.corePixelsToTwips(layer.cells.range.autoFillCorePixels!.getCenter()));
  // The area begins at 3800, 700 and is 60 wide and high, hence this centre.
  expect(place()).toBe('Point(3830, 730)');
  map.setZoom(12);
  expect([map.getZoom(), place()]).toEqual([12, 'Point(3830, 730)']);
});
