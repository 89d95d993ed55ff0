/*
 * Runs the tile debugging on a resting document and reads its results from the page: the named
 * lines of the panel and the label on a tile. Changes, tiles and pongs are handed in by the test,
 * and the clock is a fake one, so that measured times can be foretold. It must be switched on
 * first, as nothing is counted before.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createTestImage, openRestingDocument, tileMessage } from './test-tiles';

afterEach(() => {
  vi.useRealTimers();
});

test('tells how often a tile came, how long the core took, and what has changed, as plain text', async () => {
  const { layer, socket, receive } = await openRestingDocument();
  const line = (name: string): string | null => document.querySelector(`[data-name="${name}"]`)!.textContent;
  layer.tileDebugging.toggle();
  expect(socket.take().some((message) => message.startsWith('tilecombine'))).toBe(true);
  layer.onMessage(tileMessage(0, 0), await createTestImage());
  const label = document.querySelector('.tile-outline > span')!;
  expect(label.textContent).toBe('requested: 1\nreceived: 1');

  layer.tileDebugging.onProtocolMessage('OUTGOING', 'textinput id=0 text=a');
  socket.take();
  // The tag at the end must come out as plain characters in the line below, not as an element.
  receive('invalidatetiles: part=0 x=0 y=0 width=9 height=9 <b>');
  expect(socket.take()).toEqual(['ping']);
  expect(line('tileCombine')).toContain('1: invalidatetiles: part=0 x=0 y=0 width=9 height=9 <b>\n0: ');
  expect(line('fromKeyInputToInvalidate')).toMatch(/invalidate: best: \d+ ms, avg: \d+ ms, worst: .* last: /);
  // Two pongs for two pings. The core's count goes from 7 to 12, so the last answer stands for 5
  // tiles.
  layer.tileDebugging.onPong(7);
  layer.tileDebugging.onPong(12);
  expect(line('ping')).toMatch(/^Server ping time: best: .*\. Rendered tiles: 12, last: 5$/);

  layer.onMessage(tileMessage(0, 0), await createTestImage());
  expect(label.textContent).toMatch(
    /^requested: 2\nreceived: 2\nbest: \d+ ms\navg: .*\nworst: .*\nlast: .* ms$/,
  );
  expect(line('loadCount')).toMatch(/^Total of requested tiles: 1, received: 1, cancelled: \d+$/);

  layer.tileDebugging.toggle();
  expect(document.querySelector<HTMLElement>('.debug-lines')!.hidden).toBe(true);
  // Switching off asks for new tiles too. Those messages are dropped here, so that a ping would be
  // the only thing left to see.
  socket.take();
  receive('invalidatetiles: part=0 x=0 y=0 width=9 height=9');
  expect(socket.take()).toEqual([]);
});

test('an answer that a lost connection took along does not count for later ones', async () => {
  const { map, layer, receive } = await openRestingDocument();
  layer.tileDebugging.toggle();
  const change = 'invalidatetiles: part=0 x=0 y=0 width=9 height=9';
  receive(change);
  // Both events empty the queue of pings. Otherwise the pong would be matched with the first
  // question and give more than 5000 ms in place of 20.
  for (const status of [false, true]) map.fire('docloaded', { status });
  vi.advanceTimersByTime(5000);
  receive(change);
  vi.advanceTimersByTime(20);
  layer.tileDebugging.onPong(1);
  expect(document.querySelector('[data-name="ping"]')!.textContent).toContain('last: 20 ms');
});

test('types by itself until it is switched off', async () => {
  const { layer } = await openRestingDocument();
  const post = vi.spyOn(layer.inputForwarding, 'postKey').mockImplementation(() => {});
  layer.tileDebugging.toggle();
  const box = [...document.querySelectorAll('label')].find(({ textContent }) => textContent === 'Typing')!;
  box.click();
  // 247 steps of 50 ms are enough for 248 keys, with indexes 0 to 247.
  vi.advanceTimersByTime(247 * 50);
  expect(post.mock.calls[0]).toEqual(['input', 'L'.charCodeAt(0), 0]);
  expect(post.mock.calls[247]).toEqual(['input', 0, 1280]);
  box.click();
  // A whole second more must not add a single key to the 248.
  vi.advanceTimersByTime(1000);
  expect(post).toHaveBeenCalledTimes(248);
});
