import { expect, test, vi } from 'vitest';
import { createTestMap } from '../map/test-map';
import { ProselTileLayer } from './text-layer';

const status =
  'status: type=text parts=2 current=0 width=12240 height=31980 viewid=3' +
  ' pagerectangles=0,0,12240,15840;0,16140,12240,15840';

/** A document of two pages in a view that shows the top of the first. */
async function openDocument() {
  const session = createTestMap();
  const { map, socket } = session;
  const layer = new ProselTileLayer('', {
    permission: 'edit',
    tileWidthTwips: 3840,
    tileHeightTwips: 3840,
    docType: 'text',
  });
  map._docLayer = layer;
  map.addLayer(layer);
  map.fire('docloaded', { status: true });
  layer._onMessage(status);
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

const tileAt = (x: number, y: number): string =>
  `tile: nviewid=0 part=0 width=256 height=256 tileposx=${x} tileposy=${y} tilewidth=3840 tileheight=3840 wid=1`;

test('the visible tiles are asked for, acknowledged and painted on the page', async () => {
  const { layer, socket, first } = await openDocument();
  expect(first.slice(-3)).toEqual([
    'clientvisiblearea x=0 y=0 width=12240 height=7140 splitx=0 splity=0',
    'clientzoom tilepixelwidth=256 tilepixelheight=256 tiletwipwidth=3840 tiletwipheight=3840',
    'tilecombine nviewid=0 part=0 width=256 height=256 tileposx=0,3840,7680,11520,0,3840,7680,11520' +
      ' tileposy=0,0,0,0,3840,3840,3840,3840 tilewidth=3840 tileheight=3840',
  ]);

  layer._onMessage(tileAt(3840, 0), await paintTile('rgb(255 0 0)'));
  expect(socket.take()).toEqual(['tileprocessed tile=0:3840:0:3840:3840:0']);
  const canvas = document.querySelector('canvas')!;
  // The page starts where it stands in the middle: (900 - 816) / 2 = 42 pixels, below a margin of 24.
  const colorAt = (x: number, y: number) => [...canvas.getContext('2d')!.getImageData(x, y, 1, 1).data];
  await vi.waitFor(() => expect(colorAt(42 + 256 + 5, 24 + 5)).toEqual([255, 0, 0, 255]));
  expect(colorAt(42 + 5, 24 + 5)).toEqual([255, 255, 255, 255]);
});

test('a jump withdraws what was asked for before, and a new session of the core is asked for all again', async () => {
  const { map, layer, socket } = await openDocument();
  map.getContainer().scrollTo(0, 1300);
  await vi.waitUntil(() => socket.sent.some(isTileRequest));
  expect(socket.take().filter((message) => !message.startsWith('client'))).toEqual([
    'canceltiles',
    expect.stringMatching(/^tilecombine.* tileposy=15360,/),
  ]);

  layer._requestNewTiles();
  await vi.waitUntil(() => socket.sent.some(isTileRequest));
  expect(socket.take()[0]).toMatch(/^clientvisiblearea/);
});

test('the caret follows the core, comes into sight, and is gone while the connection is away', async () => {
  const { map, layer } = await openDocument();
  const caret = document.querySelector<HTMLElement>('.text-caret')!;
  const moveCaret = (viewId: number, y: number) =>
    layer._onMessage(`invalidatecursor: {"viewId":"${viewId}","rectangle":"1440, ${y}, 0, 300"}`);
  moveCaret(3, 30000);
  expect([caret.offsetLeft, caret.offsetTop, caret.offsetHeight]).toEqual([42 + 96, 24 + 2000, 20]);
  expect(map.getContainer().scrollTop).toBeGreaterThan(1500);
  moveCaret(4, 0);
  expect(caret.offsetTop).toBe(24 + 2000);

  map.fire('docloaded', { status: false });
  expect(caret.hidden).toBe(true);
});
