/*
 * Checks which tiles of stacked slides are listed and fetched for a given view, which slide
 * becomes selected, and when previews are renewed. Each test gets a freshly opened read-only
 * presentation with the same four slides, then sets `app.file.viewedRectangle` directly in core
 * pixels. What the layer does shows in the messages taken from the socket, which `take()` also
 * removes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Rectangle } from '../base/geometry';
import type { TestDocument } from './test-document';
import { openRestingDocument, receiveTiles } from './test-tiles';

let opened: TestDocument;

/** Four slides of 1000 by 480 pixels, with 20 between them. */
beforeEach(async () => {
  opened = await openRestingDocument('presentation', 'readonly');
  // The view is a little narrower than a slide.
  opened.map.setZoom(10);
  // Lets the zoom finish, since no tiles are in sight while the layer is zooming.
  vi.advanceTimersByTime(1000);
  opened.socket.take();
  app.file.fileBasedView = true;
  // A tile of 256 pixels covers 3840 twips here, so 15 twips make a pixel and slides begin (7200 +
  // 300) / 15 = 500 pixels apart.
  Object.assign(opened.layer, {
    partCount: 4,
    partWidthTwips: 15000,
    partHeightTwips: 7200,
    spaceBetweenPartsTwips: 300,
  });
});

afterEach(() => {
  vi.useRealTimers();
});

/** For each part in sight, where its rows of tiles begin. */
function rowsIn(view: Rectangle): Record<number, number[]> {
  app.file.viewedRectangle = view;
  const rows: Record<number, number[]> = {};
  // The first column stands for its whole row.
  for (const { x, y, part } of opened.layer.fileBasedView.tilesInSight())
    if (x === 0) (rows[part] ??= []).push(y);
  return rows;
}

// In the first case the view spans 800 to 1300. Slide 1 begins at 500, so its first row is the one
// holding 300, which is 256; slide 2 begins at 1000 and ends with that same row.
test.each<[string, Rectangle, Record<number, number[]>]>([
  ['in the middle of slides', [0, 800, 900, 500], { 1: [256, 512], 2: [0, 256] }],
  ['exactly on two slides', [0, 0, 900, 1000], { 0: [0, 256, 512], 1: [0, 256] }],
  ['above the first slide', [-50, -100, 900, 300], { 0: [0] }],
  ['below the last slide', [0, 2000, 900, 500], {}],
])('a view %s shows these rows of tiles', (_name, view, rows) => {
  expect(rowsIn(view)).toEqual(rows);
});

test('missing tiles are asked for one by one, in the order of reading, and once they are there not again', async () => {
  const { layer, socket } = opened;
  app.file.viewedRectangle = [0, 400, 200, 200];
  layer.tileStore.clear();
  layer.tileRequests.update();
  const requests = socket.take().filter((message) => message.startsWith('tilecombine'));
  // Positions count from each slide's own corner: rows 256 and 512 give 3840 and 7680 twips, and
  // slide 1 starts again at 0.
  expect(requests.map((message) => /part=(\d).*posx=(\S+) tileposy=(\S+)/.exec(message)!.slice(1))).toEqual([
    ['0', '0', '3840'],
    ['0', '0', '7680'],
    ['1', '0', '0'],
  ]);
  expect(await receiveTiles(opened)).toHaveLength(3);
  layer.tileRequests.update();
  expect(socket.take()).toEqual([]);
});

test('the slide that one sees most of becomes the selected one, the upper of two equal ones', () => {
  const { layer, socket } = opened;
  document.body.insertAdjacentHTML(
    'beforeend',
    '<i class="preview-frame" id="preview-frame-part-0"></i><i class="preview-frame" id="preview-frame-part-2"></i>',
  );
  // At 250 both slides show 250 pixels and slide 0 stays; at 251 it is 249 against 251.
  for (const top of [0, 250, 251, 400, 900]) {
    app.file.viewedRectangle = [0, top, 900, 500];
    layer.fileBasedView.checkSelectedPart();
  }
  expect(socket.take()).toEqual(['setclientpart part=1', 'setclientpart part=2']);
  const frames = [...document.querySelectorAll<HTMLElement>('.preview-frame')];
  expect(frames.map(({ style }) => style.borderStyle)).toEqual(['none', 'solid']);
});

test('previews that show a change are asked for again once the document rests', () => {
  const { map, layer, receive } = opened;
  const asked: string[] = [];
  const part = { maxWidth: 180, maxHeight: 180, invalid: false };
  Object.assign(map, {
    getPreview: (id: string) => asked.push(id),
    previews: {
      selected: { ...part, id: 'selected', part: 0 },
      previous: { ...part, id: 'previous', part: 1 },
      changed: { ...part, id: 'changed', part: 2, invalid: true },
      still: { ...part, id: 'still', part: 3 },
    },
  });
  Object.assign(layer, { previousPart: 1, previousPartNeedsUpdate: true });
  // Each message comes 400 ms after the one before and starts the wait anew, so nothing is asked
  // even after 1200 ms.
  for (let i = 0; i < 3; i += 1) {
    receive('invalidatetiles: part=0 x=0 y=0 width=100 height=100');
    vi.advanceTimersByTime(400);
  }
  expect(asked).toEqual([]);
  vi.advanceTimersByTime(600);
  expect(asked).toEqual(['selected', 'previous', 'changed']);
  expect(layer.previousPartNeedsUpdate).toBe(false);
});
