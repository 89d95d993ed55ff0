/*
 * Drives the tile code through a test document and checks the exact messages that leave its
 * socket. A test brings the view to rest, changes something (scroll, zoom, invalidation,
 * connection), and then compares what `socket.take()` hands over. Taking also empties the list, so
 * a bare `take()` throws away the messages of a preparing step before the one under test. Time is
 * simulated, and the waits of 5000 ms match the patience after which unanswered tiles are asked
 * for again.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { DocumentType } from './document-layer';
import type { TestDocument } from './test-document';
import { createTestImage, openRestingDocument, receiveTiles, tileMessage } from './test-tiles';

// Tests here move the clock by hand, and a simulated clock left in place would leak into the next
// test.
afterEach(() => {
  vi.useRealTimers();
});

async function openLoaded(docType?: DocumentType): Promise<TestDocument> {
  const document = await openRestingDocument(docType);
  await receiveTiles(document);
  return document;
}

/**
 * Turns the twips of a request back into tile numbers: `tileposx=0,3840` with `tilewidth=3840`
 * gives columns 0 and 1. Rows are divided by the width too, which holds as long as tiles are
 * square.
 */
function readRequest(message: string): { columns: number[]; rows: number[] } {
  const fields: Record<string, string> = Object.fromEntries(
    message.split(' ').map((field) => field.split('=')),
  );
  const read = (name: string): number[] =>
    fields[name]!.split(',').map((twips) => Number(twips) / Number(fields['tilewidth']));
  return { columns: read('tileposx'), rows: read('tileposy') };
}

test('a jump tells the core what we see, withdraws what it still has to send, and asks for the new tiles', async () => {
  const { map, socket } = await openLoaded();
  // 1024 pixels are 4 tiles of 256, so the view begins at 4 * 3840 = 15360 twips. No tile of rows
  // 4 and 5 is there, which makes this a jump and brings `canceltiles`.
  map.scrollTop(1024);
  expect(socket.take()).toEqual([
    'clientvisiblearea x=0 y=15360 width=13500 height=7500 splitx=0 splity=0',
    'canceltiles',
    'tilecombine nviewid=0 part=0 width=256 height=256 tileposx=0,3840,7680,11520,0,3840,7680,11520' +
      ' tileposy=15360,15360,15360,15360,19200,19200,19200,19200 tilewidth=3840 tileheight=3840',
  ]);
});

test('scrolling on asks only for the new row, and a view that is complete for nothing', async () => {
  const { map, socket, layer } = await openLoaded();
  layer.tileRequests.update();
  expect(socket.take()).toEqual([]);
  // The view now covers pixels 256 to 756, which are rows 1 and 2. Row 1 is there already, so this
  // is no jump and nothing is withdrawn.
  map.scrollTop(256);
  const [area, request, ...rest] = socket.take();
  expect(area).toMatch(/^clientvisiblearea/);
  expect(readRequest(request!)).toEqual({ columns: [0, 1, 2, 3], rows: [2, 2, 2, 2] });
  expect(rest).toEqual([]);
});

test('tiles on their way are asked for again only when nothing comes, and then by themselves', async () => {
  const { map, socket } = await openRestingDocument();
  const takeRequests = (): string[] =>
    socket.take().flatMap((message) => /^(canceltiles|tilecombine)/.exec(message)?.[0] ?? []);
  // Looking again within the patience finds each tile noted as asked for, so none counts as
  // missing.
  map.setView(map.getCenter());
  map.fire('moveend', {});
  expect(takeRequests()).toEqual([]);
  // All that was asked for is still in sight, so the repeated request goes out without
  // `canceltiles`.
  vi.advanceTimersByTime(5000);
  expect(takeRequests()).toEqual(['tilecombine']);
  // What scrolls out of sight need not come any more.
  map.scrollTop(300);
  // Row 0 was asked for and is now out of sight, and no visible tile has a picture, so this counts
  // as a jump. Cancelling clears the notes of what was asked, hence the full new request.
  expect(takeRequests()).toEqual(['canceltiles', 'tilecombine']);
});

test('a tile that changes while it is on its way comes once more, even if the core has no reason to send it', async () => {
  const document = await openRestingDocument();
  // Otherwise requests for tiles outside the view could mix with the one expected below.
  document.layer.tilePrefetch.cancel();
  document.receive('invalidatetiles: part=0 x=100 y=100 width=200 height=200');
  // One answer settles one change, so the tile at 0,0 stays invalid after its picture has come.
  // The quiet period then finds the view incomplete and asks for that tile alone.
  await receiveTiles(document);
  vi.advanceTimersByTime(5000);
  expect(readRequest(document.socket.take()[0]!)).toEqual({ columns: [0], rows: [0] });
});

test('what nobody heard us ask for is asked for once we are back', async () => {
  const { map, socket, layer } = await openLoaded();
  map.connection.active = false;
  map.scrollTop(256);
  layer.tilePrefetch.cancel();
  // While nobody hears us, the patience timer keeps renewing itself without looking at the view.
  // The tiles are not noted as asked for, so the first turn after the return finds them missing.
  vi.advanceTimersByTime(60_000);
  socket.take();
  map.connection.active = true;
  vi.advanceTimersByTime(5000);
  const [area, request] = socket.take();
  expect(area).toMatch(/^clientvisiblearea/);
  expect(readRequest(request!)).toEqual({ columns: [0, 1, 2, 3], rows: [2, 2, 2, 2] });
});

test('the core is told again what we see if the channel could not take it', async () => {
  const { map, socket, layer } = await openLoaded();
  layer.toldView.forget();
  map.connection.active = false;
  layer.tileRequests.update();
  const dropped = socket.take();
  expect(dropped.map((message) => message.split(' ')[0])).toEqual(['clientvisiblearea', 'clientzoom']);
  map.connection.active = true;
  layer.tileRequests.update();
  // What was dropped must not count as told: the same two messages go out again, and the third
  // update is silent because they have now arrived.
  expect(socket.take()).toEqual(dropped);
  layer.tileRequests.update();
  expect(socket.take()).toEqual([]);
});

test('a core that comes back hears where one has scrolled meanwhile, also if the document is the same', async () => {
  const { map, socket, layer } = await openLoaded();
  map.docLoaded = false;
  map.fire('docloaded', { status: false });
  map.scrollTop(1024);
  socket.take();
  layer.toldView.forget();
  map.docLoaded = true;
  map.fire('docloaded', { status: true });
  // Cutting at the width leaves the position to compare: 1024 pixels are 15360 twips. Other
  // messages may come along, in whatever order.
  expect(socket.take().map((message) => message.split(' width')[0])).toEqual(
    expect.arrayContaining(['clientvisiblearea x=0 y=15360', expect.stringMatching(/^clientzoom /)]),
  );
});

test('every tile is acknowledged, also a preview, a broken one and one that nobody wants any more', async () => {
  const { map, socket, layer } = await openLoaded();
  const onPreview = vi.fn();
  map.on('tilepreview', onPreview);
  const count = layer.tileStore.tiles.size;
  const image = await createTestImage();

  // Column 2, row 50 lies at 7680, 192000 twips, far outside the view. The store has no such tile,
  // so the picture is closed at once to release it.
  layer.onMessage(tileMessage(2, 50), image);
  expect(image.width).toBe(0); // It is closed.
  layer.onMessage(`${tileMessage(0, 0)} id=7`, await createTestImage());
  layer.onMessage('tile: part=0 nviewid=0');
  expect(socket.take()).toEqual([
    'tileprocessed tile=0:7680:192000:3840:3840:0',
    'tileprocessed tile=0:0:0:3840:3840:0',
    'tileprocessed tile=0:::::0',
  ]);
  // The preview has the coordinates of a real tile, but its id keeps it out of the store.
  expect(layer.tileStore.tiles.size).toBe(count);
  expect(onPreview).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ id: '7', width: 256, part: 0, docType: 'text' }),
  );
});

test('what changes in sight keeps its old picture until the core sends the new one, without being asked', async () => {
  const { socket, layer, receive, map } = await openLoaded();
  // The key reads x and y in pixels, then zoom level, then part.
  const tile = layer.tileStore.tiles.get('0:0:10:0')!;
  const oldPicture = tile.picture;
  receive('invalidatetiles: part=0 x=100 y=100 width=200 height=200');
  receive('invalidatetiles: part=0 x=100 y=100 width=200 height=200');
  expect(tile).toMatchObject({ picture: oldPicture, unansweredChanges: 2 });
  expect(socket.take()).toEqual([]);
  layer.onMessage(tileMessage(0, 0), await createTestImage());
  // Two changes less one answer leave one, so the tile shows the newer picture but is still
  // invalid. That is why the next look at the view asks for it.
  expect(tile.unansweredChanges).toBe(1);
  expect(tile.picture).not.toBe(oldPicture);
  socket.take();

  // The core may have forgotten us meanwhile.
  map.fire('moveend', {});
  expect(readRequest(socket.take()[0]!)).toEqual({ columns: [0], rows: [0] });
});

test('what has changed before the core knew that it is in sight is asked for, unless it comes by itself', async () => {
  const { map, socket, receive } = await openLoaded();
  // Holds the callback back, so that the test decides when the core is told of the view.
  const whenTold = vi.spyOn(socket.delivery, 'whenTold').mockReturnValue();
  vi.advanceTimersByTime(10);
  map.scrollTop(256);
  socket.take();
  // The changes fall into row 1 (from 3840) and row 2 (from 7680). The first one resets the time
  // of new sight to 0, so the second registers no further callback.
  for (const y of [4000, 8000]) receive(`invalidatetiles: part=0 x=100 y=${y} width=200 height=200`);
  expect(whenTold).toHaveBeenCalledOnce();
  expect(socket.take()).toEqual([]);
  whenTold.mock.lastCall![0]();
  // Row 2 was asked for by the scrolling and is still on its way, so row 1 alone is missing.
  expect(readRequest(socket.take()[0]!)).toEqual({ columns: [0], rows: [1] });

  // More comes into sight, and the core has answered since.
  map.scrollTop(768);
  // A time later than the scrolling means that the core knew of the view before this change, and
  // will send the tile by itself.
  socket.delivery.toldMs = Date.now() + 1;
  receive('invalidatetiles: part=0 x=100 y=12000 width=200 height=200');
  expect(whenTold).toHaveBeenCalledOnce();
});

test.each<[DocumentType, string[]]>([
  ['text', ['512:0:10:0', '0:0:11:0', '512:0:11:0']],
  // Its cells lie elsewhere at other levels.
  ['spreadsheet', ['0:0:11:0', '512:0:11:0']],
])('what changes out of sight in a %s goes, at each zoom level, and touching counts', async (type, rest) => {
  const document = await openLoaded(type);
  const { map, layer, receive } = document;
  map.setView(map.getCenter(), 11);
  await receiveTiles(document);
  // Row 0 has to be out of sight, since visible tiles would keep their old pictures instead of
  // going.
  map.scrollTop(1500);
  await receiveTiles(document);
  // Level 11 is in the view, while the tiles of level 10 have moved to the cache.
  const has = (key: string): boolean => layer.tileStore.tiles.has(key) || layer.tileStore.cache.has(key);
  const keys = ['0:0:10:0', '256:0:10:0', '512:0:10:0', '0:0:11:0', '256:0:11:0', '512:0:11:0'];
  expect(keys.filter(has)).toEqual(keys);
  // A tile covers 3840 twips at level 10 and 3200 at level 11.
  receive('invalidatetiles: part=0 x=3840 y=0 width=10 height=10');
  // At level 10, 3840 is the border between columns 0 and 1, so both go. At level 11, 3840 / 3200
  // = 1.2 falls inside column 1, and its neighbours stay.
  expect(keys.filter(has)).toEqual(rest);
});

test('going back to tiles that we have sends no request, and nobody waits for them', async () => {
  const document = await openLoaded();
  const { map, layer } = document;
  const onStatus = vi.fn();
  map.setZoom(12);
  map.on('statusindicator', onStatus);
  await receiveTiles(document);
  expect(onStatus).toHaveBeenCalledExactlyOnceWith({ statusType: 'alltilesloaded' });
  map.setZoom(10);
  // Tiles from the cache have their content already, so they do not raise the count.
  expect(layer.tileStore.waitingCount).toBe(0);
  expect(document.socket.take().filter((message) => message.startsWith('tilecombine'))).toEqual([]);
  // What the core paints again is no answer to a request.
  layer.onMessage(tileMessage(0, 0), await createTestImage());
  expect(onStatus).toHaveBeenCalledOnce();
});

test('a tile whose picture is broken is asked for again with the next look at it', async () => {
  const { map, layer, socket } = await openLoaded();
  map.scrollTop(256);
  socket.take();
  // Column 0 gets no picture. It counts as answered, which ends the waiting, but stays invalid.
  for (const column of [0, 1, 2, 3])
    layer.onMessage(tileMessage(column, 2), column ? await createTestImage() : undefined);
  expect(layer.tileStore.waitingCount).toBe(0);
  socket.take();
  // The failed answer also removed the note that the tile was asked for, so no patience has to
  // pass first.
  layer.tileRequests.update();
  expect(readRequest(socket.take()[0]!)).toEqual({ columns: [0], rows: [2] });
});

test('after a new connection nothing old is shown for good', async () => {
  const document = await openLoaded();
  const { layer, socket } = document;
  const hasPart = (part: number): boolean => layer.tileStore.all().some(({ coords }) => coords.part === part);
  layer.selectedPart = 1;
  layer.tileRequests.showPart();
  await receiveTiles(document);
  // Part 0 survives the switch in the cache, which is what makes its absence below meaningful.
  expect([hasPart(0), hasPart(1)]).toEqual([true, true]);
  layer.requestNewTiles();
  // The visible tiles of part 1 stay as a stopgap until their new pictures come.
  expect([hasPart(0), hasPart(1)]).toEqual([false, true]);
  expect(socket.take().some((message) => message.startsWith('tilecombine'))).toBe(true);
});
