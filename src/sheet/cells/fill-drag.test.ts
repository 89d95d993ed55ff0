/*
 * Drives the corner of the selected cells with made-up mouse events and checks what comes of it:
 * messages to the core for a click, scroll events on the map after a fill. The sheet needs its
 * geometry and a cell cursor before the corner can be pressed.
 */
import { expect, test, vi } from 'vitest';
import { openTestSheet } from '../test-sheet';

test('the second press of a double click at the corner is no click of its own', () => {
  const { layer, socket, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  receive('cellcursor: 0, 0, 1279, 255, 0, 0');
  const clicks = [1, 2].map((detail) => {
    const press = new MouseEvent('mousedown', { detail });
    layer.cells.autoFill!.onMouseDown([1, 1], press);
    layer.cells.autoFill!.onMouseUp([1, 1], press);
    return socket.take().filter((message) => message.startsWith('mouse')).length;
  });
  // With a detail of 1, the press posts buttondown and buttonup; with 2, click() returns before it
  // posts.
  expect(clicks).toEqual([2, 0]);
});

test('the end of a fill leaves the next drag alone, which may scroll by then', async () => {
  const { map, layer, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  receive('cellcursor: 0, 0, 1279, 255, 0, 0');
  const marker = layer.cells.autoFill!;
  marker.onMouseDown([1, 1], new MouseEvent('mousedown'));
  marker.onMouseMove([1, 1], [0, 100], new MouseEvent('mousemove', { clientX: 50, clientY: 150 }));
  marker.onMouseUp([1, 1], new MouseEvent('mouseup', { clientX: 50, clientY: 150 }));
  const onScroll = vi.fn();
  // finish() stops the scrolling at once, so who listens from here on hears only what comes later,
  // along with the removal of the outline.
  map.on('scrollvelocity', onScroll);
  const onEnd = vi.spyOn(layer.canvasOverlay, 'removePath');
  await vi.waitFor(() => expect(onEnd).toHaveBeenCalled());
  expect(onScroll).not.toHaveBeenCalled();
});
