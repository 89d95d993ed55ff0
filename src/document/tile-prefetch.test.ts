/*
 * Checks when TilePrefetch asks for tiles around a resting view, how many at a time and how far
 * out, and which tiles PaneBorder puts in a ring. The first tests move a fake clock through the
 * idle wait of 5750 ms and the ticks of 750 ms after it, and answer the requests by hand. The last
 * one needs no document and compares a ring with a drawing.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { Bounds } from '../base/geometry';
import type { Permission } from '../frame/permissions';
import { PaneBorder } from './pane-border';
import type { TestDocument } from './test-document';
import { openRestingDocument, receiveTiles } from './test-tiles';

afterEach(() => {
  vi.useRealTimers();
});

/** A document of 4 columns and 8 rows of tiles, of which the first two rows are in sight. */
async function open(permission: Permission): Promise<TestDocument> {
  const document = await openRestingDocument('text', permission);
  await receiveTiles(document);
  // The idle wait counts from here, once the tiles in sight have come.
  document.layer.tilePrefetch.restart(true);
  return document;
}

/**
 * Keys of whole rows, both ends included, in the order of arrival: rows(2, 4) gives 12, from 0,2
 * to 3,4.
 */
const rows = (first: number, last: number): string[] =>
  Array.from({ length: 4 * (last - first + 1) }, (_, i) => `${i % 4},${first + Math.floor(i / 4)}`);

test.each<[Permission, number, string[]]>([
  ['edit', 5, rows(2, 4)],
  ['readonly', 10, rows(2, 6)],
])('with the permission "%s", %i tiles come at a time', async (permission, atATime, all) => {
  const document = await open(permission);
  vi.advanceTimersByTime(5000);
  const fetched: string[] = [];
  while (fetched.length < all.length) {
    expect(document.layer.tileStore.waitingCount).toBe(0);
    // The first round completes the 5750 ms, and each later one is a single tick.
    vi.advanceTimersByTime(750);
    const tiles = await receiveTiles(document);
    // The last helping may be smaller: 12 tiles come as 5, 5 and 2.
    expect(tiles).toHaveLength(Math.min(atATime, all.length - fetched.length));
    fetched.push(...tiles);
  }
  expect(fetched).toEqual(all);
  vi.advanceTimersByTime(5000);
  expect(await receiveTiles(document)).toEqual([]);
});

test('nothing is fetched while the user does something, or while tiles are on their way', async () => {
  const { layer, socket } = await open('edit');
  vi.advanceTimersByTime(4000);
  layer.tilePrefetch.restart();
  // Together with the 50 ms below this makes 5750 since the restart, so the 4000 before it must
  // not count.
  vi.advanceTimersByTime(5700);
  expect(layer.tileStore.waitingCount).toBe(0);
  vi.advanceTimersByTime(50);
  expect(layer.tileStore.waitingCount).toBe(5);
  socket.take();
  // Four ticks pass, but the five tiles are still unanswered, so none of them asks for more.
  vi.advanceTimersByTime(3000);
  expect(socket.take()).toEqual([]);
});

// The panes of a view on the columns 5 and 6 and the rows 5 and 6 of a sheet.
test.each([
  ['the one that scrolls gets all sides', false, false, [4, 4], 'xxxx x..x x..x xxxx'],
  ['frozen rows get columns only', false, true, [4, 0], 'x..x x..x x..x'],
  ['frozen columns get rows only', true, false, [0, 4], 'xxx ... ... xxx'],
])('of panes, %s', (_name, xFixed, yFixed, [left, top], picture) => {
  const pane = new Bounds([xFixed ? 0 : 5, yFixed ? 0 : 5], [xFixed ? 1 : 6, yFixed ? 1 : 6]);
  const tiles = new PaneBorder(pane, { xFixed, yFixed }).tilesOfRing(new Bounds([0, 0], [20, 20]));
  // Neither order nor repetition matters here, only which tiles the ring covers.
  const keys = new Set(tiles.map(({ x, y }) => `${x},${y}`));
  const expected = picture
    .split(' ')
    .flatMap((row, y) => [...row].flatMap((mark, x) => (mark === 'x' ? [`${left! + x},${top! + y}`] : [])));
  expect([...keys].sort()).toEqual(expected.sort());
});
