/*
 * Feeds core messages to a test sheet and checks when the list marker is on the map, when it can
 * be seen, and when a tap or click sends the command.
 */
import { expect, test, vi } from 'vitest';
import { openTestSheet } from '../test-sheet';

test('the list of values opens only from the cell that has one', () => {
  const { map, layer, receive } = openTestSheet();
  const send = vi.spyOn(map, 'sendVynCommand');
  const { marker } = layer.cells.validity;
  receive('cellcursor: 0, 0, 1279, 255, 0, 0', 'validitylistbutton: 1, 0, 1');
  map.fire('dropdownmarkertapped');
  expect([send.mock.calls.length, marker.getMap()]).toEqual([0, undefined]);
  // The second message hides the list of cell 0, 0, but the one known is at 1, 0, so it stays and
  // shows once the cursor is there.
  receive('cellcursor: 1280, 0, 1279, 255, 1, 0', 'validitylistbutton: 0, 0, 0');
  expect(marker.getMap()).toBe(map);
  marker.fire('click', {} as never);
  expect(send).toHaveBeenCalledExactlyOnceWith('.vyn:DataSelect');
  receive('validitylistbutton: 1, 0, 0');
  expect(marker.getMap()).toBeUndefined();
});

test('what stands at a cell is not seen while a zoom moves the cells', () => {
  const { layer, receive } = openTestSheet();
  receive('cellcursor: 0, 0, 1279, 255, 0, 0', 'validitylistbutton: 0, 0, 1');
  const isSeen = (): boolean =>
    layer.cells.validity.marker.element.checkVisibility({ opacityProperty: true, visibilityProperty: true });
  layer.preZoomAnimation();
  expect(isSeen()).toBe(false);
  layer.postZoomAnimation();
  expect(isSeen()).toBe(true);
});
