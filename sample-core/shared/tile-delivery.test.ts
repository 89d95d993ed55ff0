/*
 * Tests in which order tiles are painted and sent, and what holds them back: failed paintings,
 * missing confirmations and cancelling. In most tests a painting stays pending until the test
 * finishes it, so that each step can be looked at by itself.
 */
import { expect, test, vi } from 'vitest';
import { noDisturbances } from '../control-client';
import type { Tile } from './tile';
import { TileDelivery } from './tile-delivery';

/** A delivery whose pictures are ready when the test says so. */
function createDelivery() {
  const painted: { x: number; finish(): void }[] = [];
  const sent: number[] = [];
  const onChangesTaken = vi.fn();
  const delivery = new TileDelivery(
    ({ x }) => new Promise((finish) => painted.push({ x, finish: () => finish(Buffer.alloc(0)) })),
    { send: ({ x }) => void sent.push(x), onChangesTaken },
    noDisturbances,
  );
  return { delivery, painted, sent, onChangesTaken };
}

function tile(x: number, previewId?: string): Tile {
  return { part: 0, x, y: 0, widthTwips: 1, heightTwips: 1, widthPixels: 1, heightPixels: 1, previewId };
}

/**
 * Immediates run after all pending microtasks, so by then the delivery has begun what it can and
 * sent what is ready.
 */
const turn = (): Promise<void> => new Promise((resolve) => setImmediate(resolve));

test('several tiles are painted at a time, changed ones first, and sent in order', async () => {
  const { delivery, painted, sent, onChangesTaken } = createDelivery();
  delivery.request([1, 2, 3, 4, 5, 6].map((x) => tile(x)));
  // Tile 6 moves from the asked ones to the changed ones, so it is painted only once. With 7 it
  // takes two of the four places, which leaves two for 1 and 2.
  delivery.renew([tile(6), tile(7)]);
  await turn();
  expect(painted.map(({ x }) => x)).toEqual([6, 7, 1, 2]);
  expect(onChangesTaken).toHaveBeenCalledOnce();
  // Tile 7 is ready first and makes room for 3, but it is held back until 6 has gone out.
  painted[1]!.finish();
  await turn();
  expect(sent).toEqual([]);
  expect(painted[4]?.x).toBe(3);
  painted[0]!.finish();
  await turn();
  expect(sent).toEqual([6, 7]);
});

test('the tiles behind one that cannot be painted come all the same', async () => {
  const error = vi.spyOn(console, 'error').mockReturnValue();
  const sent: number[] = [];
  const paint = async ({ x }: Tile): Promise<Buffer> => {
    // More failures than can be painted at once: if they kept their places, 10 and 11 would never
    // begin.
    if (x < 10) throw new Error('This tile is damaged.');
    return Buffer.alloc(0);
  };
  const recipient = { send: ({ x }: Tile) => void sent.push(x), onChangesTaken: () => {} };
  new TileDelivery(paint, recipient, noDisturbances).request(
    Array.from({ length: 12 }, (_tile, x) => tile(x)),
  );
  await vi.waitFor(() => expect(sent).toEqual([10, 11]));
  error.mockRestore();
});

test('a page that confirms nothing gets no more after a while, and goes on as it confirms', async () => {
  const { delivery, painted, sent } = createDelivery();
  delivery.request(Array.from({ length: 300 }, (_tile, x) => tile(x)));
  const paintAll = async (): Promise<void> => {
    // The list grows while the loop runs, as each finished painting lets another begin. Finishing
    // one a second time does nothing.
    for (let index = 0; index < painted.length; index += 1) {
      painted[index]!.finish();
      await turn();
    }
  };
  await turn();
  await paintAll();
  expect(sent.length).toBeLessThan(300);
  const before = sent.length;
  // The first round stopped at 100 unconfirmed tiles. Ten confirmations allow ten more, and
  // confirming all of them allows another 100, which makes 210.
  for (let count = 0; count < 10; count += 1) delivery.confirm();
  await paintAll();
  expect(sent.length).toBe(before + 10);
  delivery.confirmAll();
  await paintAll();
  expect(sent.length).toBe(2 * before + 10);
});

test('what is cancelled is not sent any more, thumbnails excepted', async () => {
  const { delivery, painted, sent } = createDelivery();
  delivery.request([tile(1), tile(2, 'thumbnail'), tile(3), tile(4), tile(5), tile(6, 'another')]);
  await turn();
  // Tiles 1 to 4 are being painted by now and 5 and 6 still wait. Tile 5 is dropped, 1, 3 and 4
  // are painted in vain, and 6 is painted and sent later.
  delivery.cancel();
  for (let index = 0; index < painted.length; index += 1) {
    painted[index]!.finish();
    await turn();
  }
  expect(sent).toEqual([2, 6]);
});
