/*
 * Checks what reaches the core when small pictures are asked for: their size, how many requests
 * are under way at once, and what becomes of those that are late, out of sight or dropped. Each
 * test opens its own document, asks through `getPreview`, plays the core's answers as
 * `tilepreview` events and reads the sent messages from the socket.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestDocument } from '../document/test-document';
import type { DocumentType } from '../document/document-layer';
import { partFeatures } from '../pages/operations';
import { previewFeatures } from './previews';

// Microtasks stay real, because the queue sends its first requests in one.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] }));
afterEach(() => void vi.useRealTimers());

function openPreviews(docType: DocumentType = 'presentation', widthTwips = 28000, heightTwips = 15750) {
  const { map, layer, socket } = openTestDocument(docType);
  Object.assign(map, partFeatures, previewFeatures);
  Object.assign(layer, { partWidthTwips: widthTwips, partHeightTwips: heightTwips });
  const ask = (...parts: number[]): void => {
    for (const part of parts) map.getPreview(`slide ${part}`, part, 180, 180);
  };
  /** The parts that the core was asked for. */
  const asked = async (): Promise<number[]> => {
    // Lets the queue's microtask run first; it was queued by the first `add`.
    await Promise.resolve();
    return socket
      .take()
      .filter((message) => message.startsWith('tile '))
      .map((message) => Number(/part=(\d+)/.exec(message)![1]));
  };
  const answer = (part = 0): void => map.fire('tilepreview', { id: `slide ${part}`, docType });
  return { map, layer, socket, ask, asked, answer };
}

// The wide one fills the width: 15750 * 180 / 28000 = 101.25, so 101. The upright one fills the
// height: 11906 * 180 / 16838 gives 127.
test.each([
  ['wide', 28000, 15750, { width: 180, height: 101 }],
  ['usual', 28000, 21000, { width: 180, height: 135 }],
  ['upright', 11906, 16838, { width: 127, height: 180 }],
])('the picture of a %s slide fits into its box', (_name, width, height, size) => {
  expect(openPreviews('presentation', width, height).map.getPreview('a', 0, 180, 180)).toEqual(size);
});

test('the core is asked in pixels of the display for a slide', async () => {
  const { map, socket } = openPreviews();
  // Rounding comes before scaling: the height is 101 * 2 = 202, not 202.5 rounded.
  app.roundedDpiScale = 2;
  map.getPreview('3', 3, 180, 180);
  await Promise.resolve();
  expect(socket.take()).toEqual([
    'tile nviewid=0 part=3 width=360 height=202 tileposx=0 tileposy=0 tilewidth=28000 tileheight=15750 id=3 broadcast=no',
  ]);
});

test('a text keeps the wish for a picture of its part, and asks for none', async () => {
  const { map, ask, asked } = openPreviews('text');
  ask(0);
  expect(await asked()).toEqual([]);
  expect(map.previews).toHaveProperty('slide 0');
});

test('three requests are under way, and others follow when all but one of them are answered', async () => {
  const { ask, asked, answer } = openPreviews();
  // The second 4 adds nothing, as the waiting ids are a set.
  ask(0, 1, 2, 3, 4, 4);
  expect(await asked()).toEqual([0, 1, 2]);
  answer(0);
  expect(await asked()).toEqual([]);
  answer(1);
  expect(await asked()).toEqual([3, 4]);
  // Slide 4 is still under way, yet it waits again and goes out once 3 is answered.
  ask(4);
  for (const part of [2, 3, 4]) answer(part);
  expect(await asked()).toEqual([4]);
});

test('answers that never come hold up the others for two seconds after the last sign of the core', async () => {
  const { ask, asked, answer } = openPreviews();
  // The selected slide, 0, would be asked for again by itself.
  ask(1, 2, 3, 4, 5);
  await asked();
  vi.advanceTimersByTime(1500);
  // An answer nobody waits for is a sign, too. It moves the end of patience from 2000 to 3500 ms,
  // and the steps below reach 3400 and then 3500.
  answer();
  vi.advanceTimersByTime(1900);
  expect(await asked()).toEqual([]);
  vi.advanceTimersByTime(100);
  expect(await asked()).toEqual([4, 5]);
});

test('a slide that is out of sight when its turn comes is left out', async () => {
  const { map, ask, asked } = openPreviews();
  // Slide 1 leaves the queue without taking one of the three places, so 3 still goes out.
  const isPreviewVisible = vi.fn((part: number) => part !== 1);
  Object.assign(map, { isPreviewVisible });
  ask(0, 1, 2, 3);
  expect(await asked()).toEqual([0, 2, 3]);
  expect(isPreviewVisible).toHaveBeenCalledWith(1, true);
});

test('what the core drops along with the tiles is asked for again', async () => {
  const { layer, ask, asked, answer } = openPreviews();
  ask(0, 1, 2, 3);
  expect(await asked()).toEqual([0, 1, 2]);
  answer(0);
  layer.tileRequests.cancelTiles();
  // 1 and 2 were under way and line up behind 3, which was waiting already. 0 has its answer and
  // is not asked for again.
  expect(await asked()).toEqual([3, 1, 2]);
});

test('a lost connection takes all requests along', async () => {
  const { map, ask, asked } = openPreviews();
  ask(0, 1, 2, 3);
  expect(await asked()).toEqual([0, 1, 2]);
  map.fire('docloaded', { status: false });
  map.fire('docloaded', { status: true });
  expect(await asked()).toEqual([]);
  ask(0, 1);
  // Both go out at once, since the three lost requests no longer take up places.
  expect(await asked()).toEqual([0, 1]);
});
