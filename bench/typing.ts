import type { Page } from '@playwright/test';
import type { TileCoordData } from '../src/base/tile-coords';
import type { CanvasTileLayer } from '../src/document/canvas-tile-layer';
import { median, openDocument, type Benchmark } from './benchmark';
import { traceMainThread, type Moment } from './trace';

const characterCount = 30;
const pauseMs = 100;
const tileCount = 3000;
const limitMs = 2;

/** Types into a document of which the page has many tiles, and follows each character to the core and back. */
export const typing: Benchmark = async ({ browser, longDocumentAddress }) => {
  const page = await openDocument(browser, longDocumentAddress, { viewport: { width: 1920, height: 1080 } });
  await fillWithTiles(page);
  await markSteps(page);
  const typed = await traceMainThread(browser, page, () => type(page));
  const drawn = await traceMainThread(browser, page, () => drawAlone(page));
  await page.close();

  const blankPage = await browser.newPage();
  await blankPage.setContent('<textarea autofocus></textarea>');
  await blankPage.evaluate(() => {
    window.addEventListener('keydown', () => performance.mark('key'));
    window.addEventListener('input', () => performance.mark('input'));
  });
  const typedAlone = await traceMainThread(browser, blankPage, () => type(blankPage));
  await blankPage.close();

  return [
    {
      name: `Script time from a key to its message, with ${tileCount.toLocaleString('en')} tiles`,
      value: medianOf(split(typed, 'key'), (run) => findMs(run, 'sent', 'scriptMs')),
      unit: 'ms',
      besides: {
        name: 'what the browser itself does for a key in an empty page',
        value: medianOf(split(typedAlone, 'key'), (run) => findMs(run, 'input', 'workedMs')),
      },
      limit: limitMs,
    },
    {
      name: 'From the tiles that the key changed to the canvas with all of them',
      value: medianOf(split(typed, 'received'), findDrawingMs),
      unit: 'ms',
      besides: {
        name: 'only decoding and drawing as many',
        value: medianOf(split(drawn, 'alone'), (run) => findMs(run, 'drawn alone', 'workedMs')),
      },
      limit: limitMs,
    },
  ];
};

/** Gives the page the same picture for all places from the document's beginning on. */
async function fillWithTiles(page: Page): Promise<void> {
  await page.evaluate(async (tileCount) => {
    const layer = mivo.Map.THIS!.docLayer as CanvasTileLayer;
    layer.painter.sections.testing = false;
    const { coords, picture } = [...layer.tileStore.tiles.values()][0]!;
    const png = Reflect.get(picture!, 'png') as Uint8Array<ArrayBuffer>;
    const Coords = coords.constructor as typeof TileCoordData;
    const columnCount = Math.ceil(app.file.size.pixels[0] / 256);
    for (let i = 0; i < tileCount; i += 1) {
      const row = Math.floor(i / columnCount);
      const place = new Coords(256 * (i % columnCount), 256 * row, coords.z, coords.part);
      const tile = layer.tileStore.want(place);
      if (!tile.loaded)
        layer.tileStore.fill(
          tile,
          Object.assign(await createImageBitmap(picture!.bitmap), { png, coverage: picture!.coverage }),
        );
    }
    // Those out of sight get small.
    while ([...layer.tileStore.tiles.values()].filter(({ el }) => el?.width === 256).length > 300)
      await new Promise((resolve) => setTimeout(resolve, 100));
  }, tileCount);
}

/** Marks take time themselves, so there are no more than we need. */
async function markSteps(page: Page): Promise<void> {
  await page.evaluate(() => {
    const socket = app.socket!;
    const container = mivo.Map.THIS!.painter!.sections;
    const transport = socket.socket!;
    const { sendMessage, handle } = socket;
    const { onmessage } = transport;
    const { drawSections } = container;
    let newTiles = 0;
    let isDrawn = true;
    window.addEventListener('keydown', () => performance.mark('key'), { capture: true });
    socket.sendMessage = (message) => {
      sendMessage.call(socket, message);
      if (String(message).startsWith('textinput')) performance.mark('sent');
      if (String(message).startsWith('tileprocessed')) newTiles -= 1;
    };
    const receive = (event: MessageEvent): void => {
      if (event.data instanceof ArrayBuffer) {
        if (isDrawn) performance.mark('received');
        isDrawn = false;
        newTiles += 1;
      }
      onmessage!.call(transport, event);
    };
    Object.assign(transport, { onmessage: receive });
    socket.handle = (message) => {
      const isOther = !isDrawn && !message.textMsg.startsWith('tile:');
      if (isOther) performance.mark('other');
      handle.call(socket, message);
      if (isOther) performance.mark('other done');
    };
    container.drawSections = (...frame) => {
      drawSections.apply(container, frame);
      if (isDrawn || newTiles > 0) return;
      performance.mark('drawn');
      isDrawn = true;
    };
  });
}

async function type(page: Page): Promise<void> {
  for (let count = 0; count < characterCount; count += 1) {
    await page.keyboard.press('i');
    await page.waitForTimeout(pauseMs);
  }
}

/** As many tiles as a character changes, without anything of ours. */
async function drawAlone(page: Page): Promise<void> {
  await page.evaluate(async (count) => {
    const { tileRequests, painter } = mivo.Map.THIS!.docLayer!;
    const inSight = [...tileRequests.store.tiles.values()].slice(0, 20);
    const png = Reflect.get(inSight[0]!.picture!, 'png') as Uint8Array<ArrayBuffer>;
    const context = painter.sections.getContext();
    for (let i = 0; i < count; i += 1) {
      performance.mark('alone');
      await Promise.all([png, png, png, png].map((bytes) => createImageBitmap(new Blob([bytes]))));
      for (const { coords, el } of inSight) context.drawImage(el!, coords.x, coords.y);
      performance.mark('drawn alone');
      await new Promise(requestAnimationFrame);
    }
  }, characterCount);
}

/** One list for each time that `begin` comes, which is the first in it. */
function split(moments: readonly Moment[], begin: string): Moment[][] {
  const runs: Moment[][] = [];
  for (const moment of moments) {
    if (moment.name === begin) runs.push([]);
    runs.at(-1)?.push(moment);
  }
  return runs;
}

/** What scripts did from the first new tile to the drawn canvas, without other messages that came in between. */
function findDrawingMs(run: readonly Moment[]): number | undefined {
  const end = run.findIndex(({ name }) => name === 'drawn');
  if (end < 0) return undefined;
  let scriptMs = run[end]!.scriptMs - run[0]!.scriptMs;
  for (const [i, moment] of run.slice(0, end).entries())
    if (moment.name === 'other done') scriptMs -= moment.scriptMs - run[i - 1]!.scriptMs;
  return scriptMs;
}

function findMs(run: readonly Moment[], end: string, clock: 'scriptMs' | 'workedMs'): number | undefined {
  const last = run.find(({ name }) => name === end);
  return last && last[clock] - run[0]![clock];
}

function medianOf(runs: readonly Moment[][], find: (run: Moment[]) => number | undefined): number {
  return median(runs.map(find).filter((ms) => ms !== undefined));
}
