/*
 * Checks how steps between pages, slides and sheets reach the core and the page. Each test opens a
 * simulated document, moves through it or plays the core's messages into it, and then compares
 * what was sent with what the page shows. Emptying the list of sent messages first matters, since
 * opening a document may send some of its own.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { Permission } from '../frame/permissions';
import { openTestDocument } from '../document/test-document';
import { navigationFeatures } from './navigation';
import { arrive } from './test-way';
import { openTestSheet, statusOf as sheetStatusOf } from '../sheet/test-sheet';
import { openTestSlides, statusOf } from '../slides/test-slides';

afterEach(() => vi.unstubAllGlobals());

const threePages = 'status: type=text parts=3 current=0 width=15000 height=30000 viewid=0 pagerectangles=';

function openPages(permission: Permission) {
  const opened = openTestDocument('text', permission);
  Object.assign(opened.map, navigationFeatures);
  // Three pages of height 9000, with a gap of 1000 between them.
  opened.receive(`${threePages}0,0,15000,9000;0,10000,15000,9000;0,20000,15000,9000`);
  opened.socket.take();
  return opened;
}

test('who edits goes to a page with the caret, and comes back to it from the last one', () => {
  const { map, socket } = openPages('edit');
  const told: number[] = [];
  map.on('pagenumberchanged', ({ currentPage }) => told.push(currentPage));
  for (const page of ['next', 'next', 'next', 'prev', 0, 7] as const) map.goToPage(page);
  // From page 0, the third step stays at 2, and page 7, which does not exist, leaves the page at
  // 0. Both are still sent and told.
  const pages = [1, 2, 2, 1, 0, 0];
  expect(socket.take()).toEqual(pages.map((page) => `setpage page=${page}`));
  expect(told).toEqual(pages);
});

test('who reads scrolls there, and still sees the end of the page before', () => {
  const { map, socket } = openPages('readonly');
  // At 15 units to the pixel, 666.7 less 125 is about 541.7; the check allows 5 pixels either way.
  map.goToPage('next');
  // Of 500 pixels, a quarter; the page starts at pixel 666.
  expect(map.scrollOffset().y).toBeCloseTo(10_000 / 15 - 125, -1);
  // Reading moves only the view, so the core must not be asked to move the caret.
  expect(socket.take().filter((message) => message.startsWith('setpage'))).toEqual([]);
});

test('the core is told of each step, also at the ends, but not of where it went itself', () => {
  const { map, socket, told } = openTestSlides();
  socket.take();
  // The slides open at part 1, which is the first entry in `told`. The second step stays at 2 and
  // is sent again, while part 7 leaves no trace. The last call, marked as the core's own, is told
  // to the page only.
  for (const part of ['next', 'next', 'prev', 7] as const) map.setPart(part);
  map.setPart(0, { isFromCore: true });
  expect(socket.take().filter((message) => message.startsWith('setclientpart'))).toEqual(
    [2, 2, 1].map((part) => `setclientpart part=${part}`),
  );
  expect(told.map(({ selectedPart }) => selectedPart)).toEqual([1, 2, 2, 1, 0]);
});

test.each([
  ['sheet', openTestSheet, sheetStatusOf],
  ['slide', openTestSlides, statusOf],
])(
  'the page shows the %s to which the core goes back, as with a formula or Undo, also when all its news come at once',
  async (_name, open, statusOf) => {
    const { map, layer, socket } = open();
    Object.assign(map, navigationFeatures);
    const { selectedPart: before } = layer;
    socket.delivery.hasAnswered = true;
    socket.take();
    map.setPart(2);
    await vi.waitFor(() => expect(socket.sent).toContain('ping'));
    const tell = (part: number): void => {
      for (const message of [`setpart: part=${part}`, statusOf(part)]) layer.onMessage(message);
    };
    tell(2);
    // The pings are answered between the news of part 2 and the news of the way back.
    for (const message of socket.take()) if (message === 'ping') socket.delivery.onPong();
    tell(before);
    await arrive({ layer, socket });
    expect(layer.selectedPart).toBe(before);
  },
);

test('the page shows the sheet to which the core goes back before it answers', async () => {
  const { map, layer, socket } = openTestSheet();
  Object.assign(map, navigationFeatures);
  const { selectedPart: before } = layer;
  socket.delivery.hasAnswered = true;
  map.setPart(2);
  // Here both pieces of news come in one go, with no wait for a ping in between.
  for (const part of [2, before])
    for (const message of [`setpart: part=${part}`, sheetStatusOf(part)]) layer.onMessage(message);
  await arrive({ layer, socket });
  expect(layer.selectedPart).toBe(before);
});

test('who follows somebody to another slide ends that by going elsewhere, and not by being led', () => {
  const { map, layer } = openTestSlides();
  // Two ways of going elsewhere, run in turn on the same map, so each pass has to start following
  // anew.
  const leave: (() => void)[] = [() => map.setPart(0), () => map.insertPage()];
  for (const go of leave) {
    map.setFollowing(true, 1);
    layer.onMessage('invalidateviewcursor: {"viewId":"1","rectangle":"1500, 1500, 15, 300","part":"2"}');
    expect([layer.selectedPart, layer.following]).toEqual([2, 'user']);
    // The core naming the part that is already shown must not end the following.
    map.setPart(2, { isFromCore: true });
    expect(layer.following).toBe('user');
    go();
    layer.onMessage('invalidateviewcursor: {"viewId":"1","rectangle":"1800, 1500, 15, 300","part":"1"}');
    expect(layer.following).toBeUndefined();
    // The followed view's cursor is now in part 1, where a page that still followed would go.
    expect(layer.selectedPart).not.toBe(1);
  }
});

test('another slide gives the keyboard to the document, unless one searches or the core went there while one writes', () => {
  const { map } = openTestSlides();
  const field = document.body.appendChild(document.createElement('input'));
  // Focuses the field anew each time, so that no check depends on how the one before it ended.
  const keepsField = (go: () => void): boolean => {
    field.focus();
    go();
    return document.activeElement === field;
  };
  expect(keepsField(() => map.setPart(0))).toBe(false);
  expect(keepsField(() => map.setPart(2, { isFromCore: true }))).toBe(true);
  // The added request stands for a search under way, during which a change of slide leaves the
  // focus in the field.
  map.docLayer!.searchResults.requests.add(() => {}, false);
  expect(keepsField(() => map.setPart(1))).toBe(true);
});
