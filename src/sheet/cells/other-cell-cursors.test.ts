/*
 * Sends a test sheet the cells of other users and watches the canvas, the popups and the
 * scrolling. The tests cover when a cursor may be drawn (its sheet is shown and its user is
 * known), when it has to go, and how one gets to it by choice or by following. Positions are in
 * twips in the messages and in pixels in what is expected: 1280 twips are 85 pixels across, 256
 * are 17 down.
 */
import { expect, test, vi } from 'vitest';
import { openTestSheet, statusOf } from '../test-sheet';

test("somebody else's cell is shown on its sheet only, and can be gone to", async () => {
  const { map, layer, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  receive('cellcursor: 0, 0, 1279, 255, 0, 0');
  const add = vi.spyOn(layer.canvasOverlay, 'initPathGroup');
  const cursorOf = (viewId: string, part: number, rectangle = '25600, 25600, 1279, 255'): string =>
    `cellviewcursor: ${JSON.stringify({ viewId, rectangle, part: String(part) })}`;
  // Neither is drawn: the first has the id of this view itself, and the second is on sheet 1 while
  // sheet 0 is shown.
  receive(cursorOf('0', 0), cursorOf('1', 1));
  expect(add).not.toHaveBeenCalled();
  receive(statusOf(1));
  expect(add).toHaveBeenCalledOnce();
  const scrollTo = vi.fn();
  map.on('scrollto', scrollTo);
  layer.cells.others.goTo(1);
  const { x, y } = map.getSize();
  // 25600 / 1280 = 20 and 25600 / 256 = 100, counted from 0, so the cell ends where column 21 and
  // row 101 begin.
  const [right, bottom] = [21 * 85, 101 * 17];
  // The view moves just far enough to show the far corner of the cell, and a quarter of a cell
  // beyond it.
  expect(scrollTo).toHaveBeenCalledExactlyOnceWith({
    x: Math.round(right - x + 85 / 4),
    y: Math.round(bottom - y + 17 / 4),
  });
  // The name has long gone since the cursor came.
  const names = (): string[] =>
    [...document.querySelectorAll('.map-popup')].map((popup) => popup.textContent);
  await expect.poll(names).toEqual([]);
  // The cell is the same, but its name opens again each time that one goes there.
  layer.cells.others.goTo(1);
  expect(names()).toEqual([map.getViewName(1)]);
  const remove = vi.spyOn(layer.canvasOverlay, 'removePathGroup');
  receive(cursorOf('1', 1, 'EMPTY'));
  expect(remove).toHaveBeenCalledOnce();
});

test('who goes to somebody on another sheet gets there, as soon as its columns are known', () => {
  const { map, layer, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  receive('cellcursor: 0, 0, 1279, 255, 0, 0');
  receive(
    `cellviewcursor: ${JSON.stringify({ viewId: '1', rectangle: '25600, 25600, 1279, 255', part: '1' })}`,
  );
  const scrollTo = vi.fn();
  map.on('scrollto', scrollTo);
  // The new sheet is there at once, but without its geometry, so going there has to wait.
  map.setPart = (part) => receive(statusOf(Number(part)));
  layer.cells.others.goTo(1);
  expect([layer.selectedPart, scrollTo.mock.calls]).toEqual([1, []]);
  receiveGeometry({ columns: { sizes: '2560:1023 ' } });
  const right = 11 * 170;
  // Columns of 2560 twips are 170 pixels wide, and 25600 begins column 10, which ends at 1870.
  // With the former widths the cell ended at 1785, so its place has to be worked out anew before
  // the view scrolls.
  expect(scrollTo.mock.lastCall![0].x).toBe(Math.round(right - map.getSize().x + 170 / 4));
});

test('who comes after somebody has left is not shown in their cell', () => {
  const { map, layer, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  receive(`cellviewcursor: ${JSON.stringify({ viewId: '1', rectangle: '0, 0, 1279, 255', part: '0' })}`);
  const add = vi.spyOn(layer.canvasOverlay, 'initPathGroup');
  const me = { id: 0, userid: '0', username: 'Me', color: 255 };
  // The first list leaves nobody else, and the second gives the id of who left to somebody new.
  for (const others of [[], [{ ...me, id: 1, username: 'Ben' }]])
    receive(`viewinfo: ${JSON.stringify([me, ...others])}`);
  // This updates all the cursors that are still kept; one left over from before would now be drawn
  // for Ben.
  map.fire('updateparts', { selectedPart: 0, parts: 3, docType: 'spreadsheet' });
  expect(add).not.toHaveBeenCalled();
});

test("somebody's cell is shown once the core has named them, and goes along with its sheet", () => {
  const { layer, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  receive('cellcursor: 0, 0, 1279, 255, 0, 0');
  const add = vi.spyOn(layer.canvasOverlay, 'initPathGroup');
  const remove = vi.spyOn(layer.canvasOverlay, 'removePathGroup');
  receive(`cellviewcursor: ${JSON.stringify({ viewId: '7', rectangle: '0, 256, 1279, 255', part: '0' })}`);
  // The cell is kept but not drawn, as view 7 has neither a name nor a colour yet.
  expect(add).not.toHaveBeenCalled();
  const me = { id: 0, userid: '0', username: 'Me', color: 255 };
  receive(`viewinfo: ${JSON.stringify([me, { ...me, id: 7, username: 'Zoe' }])}`);
  expect(add).toHaveBeenCalledOnce();
  // With a sheet put in front, the shown one has number 1 instead of 0, and the cursor must stay
  // on it.
  receive(statusOf(1).replace('parts=3', 'parts=4').replace('One', 'New\nOne'));
  receiveGeometry();
  expect([layer.selectedPart, remove.mock.calls]).toEqual([1, []]);
  // Now the sheet of the cursor itself is missing from the names, so its outline has to go.
  receive(statusOf(0).replace('parts=3', 'parts=2').replace('One\n', ''));
  expect(remove).toHaveBeenCalled();
});

test('who follows somebody sees each cell that they go to', () => {
  const { map, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  receive('cellcursor: 0, 0, 1279, 255, 0, 0');
  const goTo = (row: number): void =>
    receive(
      `cellviewcursor: ${JSON.stringify({ viewId: '1', rectangle: `0, ${row * 256}, 1279, 255`, part: '0' })}`,
    );
  goTo(1);
  map.setFollowing(true, 1);
  goTo(100);
  const { y: top } = map.getPixelBounds().min;
  // Row 100 begins at 100 * 17 = 1700 pixels, so the view cannot have stayed near the top.
  expect(top).toBeGreaterThan(1000);
  map.setFollowing(false);
  goTo(200);
  expect(map.getPixelBounds().min.y).toBe(top);
});

test('who chooses themselves in the list of users comes back to their own cell', () => {
  const { map, receive, receiveGeometry } = openTestSheet();
  receiveGeometry();
  receive('cellcursor: 0, 0, 1279, 255, 0, 0');
  map.fire('scrollto', { x: 0, y: 2000 });
  expect(map.getPixelBounds().min.y).toBe(2000);
  // The own view is not among the other cursors, so this has to lead to the own cell cursor.
  map.goToView(0);
  expect(map.getPixelBounds().min.y).toBe(0);
});
