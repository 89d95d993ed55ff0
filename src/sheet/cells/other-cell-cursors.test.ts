import { expect, test, vi } from 'vitest';
import { openTestSheet, statusOf } from '../test-sheet';

test("somebody else's cell is shown on its sheet only, and can be gone to", async () => {
  const { map, layer, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  receive('cellcursor: 0, 0, 1279, 255, 0, 0');
  const add = vi.spyOn(layer._canvasOverlay, 'initPathGroup');
  const cursorOf = (viewId: string, part: number, rectangle = '25600, 25600, 1279, 255'): string =>
    `cellviewcursor: ${JSON.stringify({ viewId, rectangle, part: String(part) })}`;
  receive(cursorOf('0', 0), cursorOf('1', 1));
  expect(add).not.toHaveBeenCalled();
  receive(statusOf(1));
  expect(add).toHaveBeenCalledOnce();
  const scrollTo = vi.fn();
  map.on('scrollto', scrollTo);
  layer.goToCellViewCursor(1);
  const { x, y } = map.getSize();
  const [right, bottom] = [21 * 85, 101 * 17];
  expect(scrollTo).toHaveBeenCalledExactlyOnceWith({
    x: Math.round(right - x + 85 / 4),
    y: Math.round(bottom - y + 17 / 4),
  });
  // The name has long gone since the cursor came.
  const names = (): string[] =>
    [...document.querySelectorAll('.map-popup')].map((popup) => popup.textContent);
  await expect.poll(names, { timeout: 5000 }).toEqual([]);
  layer.goToCellViewCursor(1);
  expect(names()).toEqual([map.getViewName(1)]);
  const remove = vi.spyOn(layer._canvasOverlay, 'removePathGroup');
  receive(cursorOf('1', 1, 'EMPTY'));
  expect(remove).toHaveBeenCalledOnce();
});
