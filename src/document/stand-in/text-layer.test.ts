/*
 * Runs the layer on a test map in a real browser and checks both ends of it: the messages it sends
 * to the core and the pixels it paints. `openDocument` gives each test a loaded document and
 * empties the list of sent messages, so that later checks see only what the test itself caused.
 * Requests and drawing mostly wait for a timer or a display frame, hence the many `waitFor` and
 * `waitUntil` calls. At the first zoom level, a CSS pixel is 15 twips.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestMap } from '../../map/test-map';
import { ProselTileLayer } from './text-layer';
import '../../page/styles/map.css';
import '../../page/styles/skeleton.css';

/**
 * Two pages with a gap of 300 twips, or 20 pixels, between them. The `viewid` makes 3 the user's
 * own view, which the caret tests rely on.
 */
const status =
  'status: type=text parts=2 current=0 width=12240 height=31980 viewid=3' +
  ' pagerectangles=0,0,12240,15840;0,16140,12240,15840';

// The layer writes sizes into these objects as soon as it is added, so they must exist before and
// must not carry over from the last test.
beforeEach(() => void Object.assign(app, { file: { prosel: {} }, view: { size: {} }, tile: {} }));

/** A document of two pages, 816 by 2132 pixels, in a view that shows the top of the first. */
async function openDocument() {
  const session = createTestMap();
  const { map, socket } = session;
  const layer = new ProselTileLayer({
    permission: 'edit',
    tileWidthTwips: 3840,
    tileHeightTwips: 3840,
    docType: 'text',
  });
  map._docLayer = layer;
  map.addLayer(layer);
  map.fire('docloaded', { status: true });
  layer._onMessage(status);
  // The request for tiles comes last, so once it is there, `take` gets the whole opening exchange.
  await vi.waitUntil(() => socket.sent.some(isTileRequest));
  return { ...session, layer, first: socket.take() };
}

const isTileRequest = (message: string): boolean => message.startsWith('tilecombine');

async function paintTile(color: string): Promise<ImageBitmap> {
  const canvas = new OffscreenCanvas(256, 256);
  const context = canvas.getContext('2d')!;
  context.fillStyle = color;
  context.fillRect(0, 0, 256, 256);
  return createImageBitmap(canvas);
}

/**
 * The position and the side are in twips: 3840 of them are the 256 pixels of the picture at the
 * first zoom level.
 */
const tileAt = (x: number, y: number, side = 3840): string =>
  `tile: nviewid=0 part=0 width=256 height=256 tileposx=${x} tileposy=${y} tilewidth=${side} tileheight=${side} wid=1`;

function colorAt(x: number, y: number): number[] {
  const canvas = document.querySelector('canvas')!;
  return [...canvas.getContext('2d')!.getImageData(x, y, 1, 1).data.slice(0, 3)];
}

const red = [255, 0, 0];
const white = [255, 255, 255];

test('the visible tiles are asked for, acknowledged and painted on the page, which stands in the middle', async () => {
  const { layer, socket, first } = await openDocument();
  // The view is 900 by 500 pixels. The page's 12240 twips need four columns of 3840, and the 7500
  // twips in sight need two rows.
  expect(first.slice(-3)).toEqual([
    'clientzoom tilepixelwidth=256 tilepixelheight=256 tiletwipwidth=3840 tiletwipheight=3840',
    'clientvisiblearea x=0 y=0 width=12240 height=7500 splitx=0 splity=0',
    'tilecombine nviewid=0 part=0 width=256 height=256 tileposx=0,3840,7680,11520,0,3840,7680,11520' +
      ' tileposy=0,0,0,0,3840,3840,3840,3840 tilewidth=3840 tileheight=3840',
  ]);

  // This tile is the second in its row, so the red starts 256 pixels into the page, and the pixel
  // to its left stays white.
  layer._onMessage(tileAt(3840, 0), await paintTile('rgb(255 0 0)'));
  expect(socket.take()).toEqual(['tileprocessed tile=0:3840:0:3840:3840:0']);
  // The page starts at (900 - 816) / 2 = 42 pixels.
  await vi.waitFor(() => expect(colorAt(42 + 256, 5)).toEqual(red));
  expect(colorAt(42 + 255, 5)).toEqual(white);
});

test('a new zoom level gets tiles of its own, and until they come the old ones fill the page', async () => {
  const { map, layer, socket } = await openDocument();
  layer._onMessage(tileAt(0, 0), await paintTile('rgb(255 0 0)'));
  socket.take();
  map.setZoom(12);
  // Nothing is awaited here, because a change of zoom draws and requests at once. Two levels make
  // everything 1.44 times as large, and 3840 / 1.44 rounds to 2667.
  expect(socket.take()).toEqual([
    expect.stringMatching(/^clientzoom.*tiletwipwidth=2667 /),
    expect.stringMatching(/^clientvisiblearea/),
    'canceltiles',
    expect.stringMatching(/^tilecombine.*tilewidth=2667 /),
  ]);
  // The corner of the view in pixels of the document. Taking it away from a place in the document
  // gives the place on the canvas.
  const [x, y] = map._getTopLeftPoint().toString().match(/-?\d+/g)!.map(Number);
  // The old tile is stretched from 256 to about 369 pixels. Five pixels inside its far corner it
  // is still red, five pixels beyond its edge the paper shows.
  expect(colorAt(256 * 1.44 - x! - 5, 256 * 1.44 - y! - 5)).toEqual(red);
  expect(colorAt(256 * 1.44 - x! + 5, 5)).toEqual(white);
});

test('a zoom keeps the page in the middle in every frame, and what it zooms at in its place', async () => {
  const { map, layer } = await openDocument();
  map.fire('scrollby', { x: 0, y: 700 });
  // The middle of the page across, and 300 pixels below the top of the view after the scroll.
  const place = map.unproject([408, 1000]);
  const before = map.latLngToContainerPoint(place);
  const offCentre: number[] = [];
  const finished = new Promise<void>((finish) => {
    layer.zoomStep(9.5, place);
    layer.zoomStepEnd(8, place, (center) => map.setView(center, 8), finish);
  });
  // The zoom of the map changes only when `setView` is called at the end, so until then the loop
  // measures the frames of the animation.
  while (map.getZoom() !== 8) {
    await new Promise(requestAnimationFrame);
    const [left, right] = edgesOfPaper();
    // The margins left and right of the paper must be equal, and their difference is what is
    // collected.
    offCentre.push(Math.abs(left - (900 - right)));
  }
  await finished;
  expect(Math.max(...offCentre)).toBeLessThanOrEqual(2);
  expect(map.latLngToContainerPoint(place).distanceTo(before)).toBeLessThan(2);
});

function edgesOfPaper(): [left: number, right: number] {
  const canvas = document.querySelector('canvas')!;
  const { data } = canvas.getContext('2d')!.getImageData(0, 100, canvas.width, 1);
  // Paper is opaque with full red, while the canvas around it is transparent. Each pixel takes
  // four bytes, with red first and alpha last.
  const columns = Array.from(
    { length: canvas.width },
    (_, x) => data[4 * x] === 255 && data[4 * x + 3] === 255,
  );
  return [columns.indexOf(true), columns.lastIndexOf(true) + 1];
}

test('a jump withdraws what was asked for before, and a new session of the core is asked for all again', async () => {
  const { map, layer, socket } = await openDocument();
  // 1300 pixels are 19500 twips, which lies in the row of tiles that starts at 5 * 3840 = 19200.
  map.getContainer().dispatchEvent(new WheelEvent('wheel', { deltaY: 1300 }));
  expect(map._getTopLeftPoint().y).toBe(1300);
  await vi.waitUntil(() => socket.sent.some(isTileRequest));
  expect(socket.take().filter((message) => !message.startsWith('client'))).toEqual([
    'canceltiles',
    expect.stringMatching(/^tilecombine.* tileposy=19200,/),
  ]);

  layer._requestNewTiles();
  await vi.waitUntil(() => socket.sent.some(isTileRequest));
  expect(socket.take()[0]).toMatch(/^clientzoom/);
});

test('scrolling ends where the document does', async () => {
  const { map } = await openDocument();
  const scroll = (x: number, y: number): number[] => {
    map.fire('scrollby', { x, y });
    const corner = map._getTopLeftPoint();
    return [corner.x, corner.y];
  };
  // The page is narrower than the view, so it stays in the middle at (816 - 900) / 2 = -42,
  // however far one scrolls sideways.
  expect(scroll(50, -50)).toEqual([-42, 0]);
  expect(scroll(-50, 9000)).toEqual([-42, 2132 - 500]);

  // Half pixels must not add up.
  Object.assign(map.getContainer().style, { width: '701px', height: '401px' });
  map.invalidateSize();
  map.scrollLeft(20);
  // An odd size puts the centre of the view on half a pixel. Six steps of 100 must still add up to
  // exactly 600.
  for (let i = 0; i < 5; i += 1) scroll(0, -100);
  expect(scroll(0, -100)).toEqual([20, 2132 - 500 - 600]);
});

test('what is dragged to the edge scrolls on until it is let go', async () => {
  const { map } = await openDocument();
  const top = (): number => map._getTopLeftPoint().y;
  // In the middle across and 10 pixels above the lower edge, so the view drifts downwards only.
  const pos = map.getSize()._subtract({ x: 450, y: 10 });
  map.fire('handleautoscroll', { pos, map });
  await vi.waitUntil(() => top() >= 100);
  map.fire('scrollvelocity', { vx: 0, vy: 0 });
  const reached = top();
  // Longer than the 100 ms between two steps, so a timer that still ran would show.
  await new Promise((resolve) => setTimeout(resolve, 150));
  expect(top()).toBe(reached);
});

test('the caret is brought into sight when its user moves it, and stays put on the screen when others do', async () => {
  const { map, layer } = await openDocument();
  const caret = document.querySelector<HTMLElement>('.text-caret')!;
  const moveCaret = (viewId: number, y: number): number => {
    layer._onMessage(`invalidatecursor: {"viewId":"${viewId}","rectangle":"1440, ${y}, 0, 300"}`);
    return map._getTopLeftPoint().y;
  };
  // At 1500 twips, or 100 pixels, the caret is in sight already and nothing moves.
  expect(moveCaret(3, 1500)).toBe(0);
  // The caret's top at 1000 pixels, its height of 20 and the margin of 40 must fit above the lower
  // edge of a view 500 high.
  expect(moveCaret(3, 15000)).toBe(1000 + 20 + 40 - 500);
  // View 4 is somebody else. The caret went down by 600 twips, or 40 pixels, and the view goes
  // along by as much.
  expect(moveCaret(4, 15600)).toBe(560 + 40);
  layer._updateCursorAndOverlay();
  await vi.waitFor(() => {
    const { left, top, height } = caret.getBoundingClientRect();
    const container = map.getContainer().getBoundingClientRect();
    expect([left - container.left, top - container.top, height]).toEqual([42 + 96, 1040 - 600, 20]);
  });

  map.fire('docloaded', { status: false });
  expect(caret.hidden).toBe(true);
});

test('other users show with their names and in their colours, until they leave', async () => {
  const { map, layer } = await openDocument();
  // View 3 is the user's own and gets no caret here. The markup in the other name must come out as
  // plain text.
  const views = [
    { id: 3, userid: 'a', username: 'Ann', color: 0, readonly: '0' },
    { id: 4, userid: 'b', username: '<b>Ben', color: 0xff0000, readonly: '0' },
  ];
  layer._onMessage(`viewinfo: ${JSON.stringify(views)}`);
  layer._onMessage('invalidateviewcursor: {"viewId":"4","rectangle":"1440, 1500, 0, 300","part":"0"}');
  layer._onMessage('textviewselection: {"viewId":"4","part":"0","selection":"0, 0, 3000, 3000"}');
  const carets = [...document.querySelectorAll<HTMLElement>('.view-caret')];
  expect(carets.map((caret) => [caret.textContent, getComputedStyle(caret).backgroundColor])).toEqual([
    ['<b>Ben', 'rgb(255, 0, 0)'],
  ]);
  // A quarter of red over white: 255 * 0.75 is about 191.
  await vi.waitFor(() => expect(colorAt(42 + 100, 100)).toEqual([255, 191, 191]));

  layer._onMessage(`viewinfo: ${JSON.stringify(views.slice(0, 1))}`);
  expect([document.querySelector('.view-caret'), map.hasInfoForView(4)]).toEqual([null, false]);
  await vi.waitFor(() => expect(colorAt(42 + 100, 100)).toEqual(white));
});

test('selected text shows, and the clipboard gets its content before anybody copies', async () => {
  const { map, layer, socket } = await openDocument();
  // Each report starts the wait for the clipboard anew, so three in a row lead to one request.
  for (const width of [1500, 2000, 3000]) layer._onMessage(`textselection: 0, 0, ${width}, 1500`);
  // This pixel is 2250 twips into the page, which only the last and widest selection covers.
  await vi.waitFor(() => expect(colorAt(42 + 150, 50)).not.toEqual(white));
  expect(layer.containsSelection(map.unproject([150, 50]))).toBe(true);
  await vi.waitUntil(() => socket.sent.some((message) => message.startsWith('gettextselection')));
  expect(socket.take().filter((message) => message.startsWith('get'))).toEqual([
    'gettextselection mimetype=text/html',
  ]);
  layer._onMessage('textselection: ');
  expect(layer._textCSelections.empty()).toBe(true);
});
