import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { createCanvas } from '@napi-rs/canvas';
import type { Browser, BrowserContextOptions, Page } from '@playwright/test';
import { WebSocketServer } from 'ws';
import { newPage } from './benchmark';
import { workOfFrames } from './frames';
import { traceMainThread, type Moment } from './trace';

/** What a page has shown while it moved: what came over the socket, and when there was something new to see. */
export interface Movement {
  tiles: { atMs: number; byteLength: number }[];
  drawnMs: number[];
  /** When a zoom has begun and ended, in turn. */
  zoomedMs?: number[];
  /** When a key has led elsewhere, which a field tells. */
  keysMs?: number[];
  /** Of a sheet, which has a number beside each. */
  rowCount?: number;
}

/** From now on, the page remembers when tiles have come, and how large they were. A mark for each would cost it more. */
export async function watchTiles(page: Page): Promise<void> {
  await page.evaluate(() => {
    const transport = app.socket!.transport!;
    const { onmessage } = transport;
    const tiles: Movement['tiles'] = [];
    Reflect.set(globalThis, 'tilesSeen', tiles);
    Object.assign(transport, {
      onmessage: (event: MessageEvent) => {
        const { byteLength } = event.data as Partial<ArrayBuffer>;
        if (byteLength !== undefined) tiles.push({ atMs: performance.now(), byteLength });
        onmessage!.call(transport, event);
      },
    });
  });
}

/** Those of the last recording. */
function takeTiles(page: Page): Promise<Movement['tiles']> {
  return page.evaluate(() => {
    const { startTime } = performance.getEntriesByName('begin').at(-1)!;
    const seen = Reflect.get(globalThis, 'tilesSeen') as Movement['tiles'];
    const tiles = seen.splice(0).map(({ atMs, ...tile }) => ({ ...tile, atMs: atMs - startTime }));
    return tiles.filter(({ atMs }) => atMs >= 0);
  });
}

/**
 * How long the main thread of a page works for each display frame that does nothing but what ours can't do without: it gets
 * as many tiles at the same times over a socket, decodes them as we do, tells that it has them, and fills as large a
 * canvas with the latest ones whenever ours moved. Rows have their numbers, comments move along, and keys change a field.
 */
export async function moveBareTiles(
  browser: Browser,
  page: Page,
  moments: readonly Moment[],
  options: BrowserContextOptions,
  slowness?: number,
): Promise<number[]> {
  const timesOf = (mark: string): number[] =>
    moments.filter(({ name }) => name === mark).map(({ atMs }) => atMs);
  const movement: Movement = {
    tiles: await takeTiles(page),
    drawnMs: timesOf('Commit'),
    zoomedMs: timesOf('zoom'),
    keysMs: timesOf('key'),
    rowCount: await page.evaluate(
      () => mivo.Map.THIS!.painter!.sections.getSectionWithName('row header')?.headerInfo.elements.size ?? 0,
    ),
  };
  const comments = await page.evaluate(() => {
    const styles = [...document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')];
    const links = styles.map(({ href }) => `<link rel="stylesheet" href="${href}">`).join('');
    return links + (document.getElementById('comment-area')?.outerHTML ?? '');
  });
  return workOfFrames(await playBareTiles(browser, movement, options, slowness, comments));
}

/** The recording has a mark "received" for the first of new tiles, and "drawn" once all that came are on the canvas. */
export async function playBareTiles(
  browser: Browser,
  movement: Movement,
  options: BrowserContextOptions,
  slowness = 1,
  markup = '',
): Promise<Moment[]> {
  const server = await serveTiles(markup);
  const page = await newPage(browser, options);
  await page.goto(server.address);
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowness });
  // The first pictures on a new canvas take a browser a tenth of a second, and ours has drawn for a while.
  const beginning: Movement = { tiles: movement.tiles.slice(0, 50), drawnMs: movement.drawnMs.slice(0, 100) };
  await page.evaluate(showMovement, beginning);
  const moments = await traceMainThread(browser, page, () => page.evaluate(showMovement, movement));
  await page.close();
  await server.close();
  return moments;
}

async function showMovement(movement: Movement): Promise<void> {
  const { tiles, drawnMs, zoomedMs = [], keysMs = [], rowCount = 0 } = movement;
  /** What is drawn within that time belongs to one movement. */
  const restMs = 100;
  const side = 256;
  const canvas = document.querySelector('canvas')!;
  const [width, height] = [innerWidth, innerHeight].map((size) => Math.floor(size * devicePixelRatio));
  // To set the same size again makes a new canvas, too.
  if (canvas.width !== width) Object.assign(canvas, { width, height });
  const context = canvas.getContext('2d', { alpha: false })!;
  const comments = document.getElementById('comment-column');
  const field = document.querySelector('input')!;
  // One more each way, since they rarely begin at the edge.
  const columns = Math.ceil(canvas.width / side) + 1;
  const rows = Math.ceil(canvas.height / side) + 1;
  const bitmaps: ImageBitmap[] = [];
  let decodingCount = 0;
  let isDrawn = true;

  const worker = new Worker('decoder.js');
  worker.addEventListener('message', ({ data }: MessageEvent<ImageBitmap>) => {
    decodingCount -= 1;
    socket.send('tileprocessed tile=0:0:0:3840:3840:0');
    bitmaps.push(data);
    if (bitmaps.length > columns * rows) bitmaps.shift()!.close();
  });
  const socket = new WebSocket(location.href.replace('http', 'ws'));
  socket.binaryType = 'arraybuffer';
  socket.addEventListener('message', ({ data }: MessageEvent<ArrayBuffer>) => {
    if (isDrawn) performance.mark('received');
    isDrawn = false;
    decodingCount += 1;
    worker.postMessage(data, [data]);
  });
  await new Promise((resolve) => socket.addEventListener('open', resolve));
  socket.send(JSON.stringify(tiles));

  const beginMs = performance.now();
  const endMs = drawnMs.at(-1)!;
  let next = 0;
  let frame = 0;
  const showFrame = (): void => {
    frame += 1;
    const nowMs = performance.now() - beginMs;
    while (drawnMs[next]! < nowMs) next += 1;
    const isMoving = nowMs < endMs && drawnMs[next]! - (drawnMs[next - 1] ?? 0) < restMs;
    const hasNews = !isDrawn && decodingCount === 0;
    if (!isMoving && !hasNews) return;
    const y = -((30 * frame) % side);
    // A browser takes much longer to draw tiles in another size.
    const isZooming = zoomedMs.filter((ms) => ms < nowMs).length % 2 === 1;
    const scale = isZooming ? 1 + (frame % 10) / 50 : 1;
    context.setTransform(scale, 0, 0, scale, 0, 0);
    for (const [i, bitmap] of bitmaps.entries())
      context.drawImage(bitmap, side * (i % columns), y + side * Math.floor(i / columns));
    for (let row = 0; row < rowCount; row += 1)
      context.fillText(String(1000 * frame + row), 0, (canvas.height * row) / rowCount);
    const keyCount = keysMs.filter((ms) => ms < nowMs).length;
    if (keyCount > 0) field.value = `A${keyCount}`;
    if (comments && isMoving) comments.style.transform = `translateY(${-60 * frame}px)`;
    if (!hasNews) return;
    performance.mark('drawn');
    isDrawn = true;
  };
  while (next < drawnMs.length)
    await new Promise<void>((resolve) => requestAnimationFrame(() => resolve(showFrame())));
}

const decoder = `
onmessage = async ({ data }) => {
  const decoder = new ImageDecoder({ data, type: 'image/png', transfer: [data] });
  const { image } = await decoder.decode();
  const bitmap = await createImageBitmap(image);
  image.close();
  decoder.close();
  postMessage(bitmap, [bitmap]);
}`;

/** Sends tiles of the sizes and at the times that it is told. */
async function serveTiles(markup: string): Promise<{ address: string; close(): Promise<void> }> {
  const server = createServer(({ url }, response) => {
    if (url === '/decoder.js') response.setHeader('Content-Type', 'text/javascript').end(decoder);
    else
      response
        .setHeader('Content-Type', 'text/html')
        .end(
          '<!doctype html><meta name="viewport" content="width=device-width"><body style="margin: 0"><canvas style="display: block; width: 100vw; height: 100vh"></canvas><input style="position: absolute">' +
            markup,
        );
  });
  const canvas = createCanvas(256, 256);
  const context = canvas.getContext('2d');
  context.fillStyle = 'white';
  context.fillRect(0, 0, 256, 256);
  const picture = canvas.toBuffer('image/png');
  const sockets = new WebSocketServer({ server });
  sockets.on('connection', (socket) =>
    socket.once('message', (message) => {
      for (const { atMs, byteLength } of JSON.parse(String(message)) as Movement['tiles'])
        // Decoders don't mind what follows the picture.
        setTimeout(() => socket.send(Buffer.concat([picture], Math.max(byteLength, picture.length))), atMs);
    }),
  );
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  return {
    address: `http://localhost:${(server.address() as AddressInfo).port}/`,
    async close() {
      for (const socket of sockets.clients) socket.terminate();
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
    },
  };
}
