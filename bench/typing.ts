/*
 * Follows typed characters through a page that holds 3000 tiles, in two recordings. The first runs
 * from the key to the message sent, the second from arriving tiles to the drawn canvas. Both work
 * by marks set in the page, which `traceMainThread` returns as moments, and `split`, `findMs` and
 * `medianOf` turn these into one median. The page must be filled and its marks installed before
 * anyone types. An empty text field and a page that only draws tiles give the times to compare
 * with.
 */
import type { Browser, Page } from '@playwright/test';
import type { TileCoordData } from '../src/base/tile-coords';
import type { CanvasTileLayer } from '../src/document/canvas-tile-layer';
import { playBareTiles, type Movement } from './bare-tiles';
import { median, openDocument, type Benchmark } from './benchmark';
import { traceMainThread, type Moment } from './trace';

const characterCount = 30;
const pauseMs = 100;
const tileCount = 3000;
const settleMs = 1000;
const viewport = { width: 1920, height: 1080 };
/** A line of text lies on as many, and each takes so much with its picture. */
const tilesOfLine = 4;
const byteLength = 8000;

/** Types into a document of which the page has many tiles, and follows each character to the core and back. */
export const typing: Benchmark = async ({ browser, longDocumentAddress }) => {
  const page = await openDocument(browser, longDocumentAddress, { viewport });
  // Filled before the recordings, so that making the tiles is no part of them.
  await fillWithTiles(page);
  await markSteps(page);
  const typed = await traceMainThread(browser, page, () => type(page));
  const drawn = await traceMainThread(browser, page, () => bringTilesAgain(page));
  await page.close();
  const drawnAlone = await drawAlone(browser);

  const blankPage = await browser.newPage();
  // The field has the focus from the start, so the keys of `type` need no click.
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
      mostTimes: 1.5,
    },
    {
      name: 'From the tiles that the key changed to the canvas with all of them',
      value: findDrawingMs(drawn),
      unit: 'ms',
      besides: {
        name: 'a bare page that gets and draws as many',
        value: findDrawingMs(drawnAlone),
      },
      mostTimes: 2.5,
    },
  ];
};

/** Gives the page the same picture for all places from the document's beginning on. */
async function fillWithTiles(page: Page): Promise<void> {
  await page.evaluate(async (tileCount) => {
    const layer = mivo.Map.THIS!.docLayer as CanvasTileLayer;
    layer.painter.sections.testing = false;
    // One tile must be loaded already, as its picture serves for all the others.
    const { coords, picture } = [...layer.tileStore.tiles.values()][0]!;
    const png = Reflect.get(picture!, 'png') as Uint8Array<ArrayBuffer>;
    // Only the type is imported here, so the page takes the class from an object that it has.
    const Coords = coords.constructor as typeof TileCoordData;
    // Rounded up, so a last column that is only partly filled counts. A width of 800 pixels makes
    // 4 columns, and tile 5 then lies at 256, 256.
    const columnCount = Math.ceil(app.file.size.pixels[0] / 256);
    for (let i = 0; i < tileCount; i += 1) {
      const row = Math.floor(i / columnCount);
      const place = new Coords(256 * (i % columnCount), 256 * row, coords.z, coords.part);
      const tile = layer.tileStore.want(place);
      // Tiles that the document has loaded by itself keep their pictures.
      if (!tile.loaded)
        layer.tileStore.fill(
          tile,
          Object.assign(await createImageBitmap(picture!.bitmap), { png, coverage: picture!.coverage }),
        );
    }
    // Those out of sight get small.
    while (
      [...layer.tileStore.tiles.values()].filter(({ picture }) => picture?.bitmap.width === 256).length > 300
    )
      await new Promise((resolve) => setTimeout(resolve, 100));
  }, tileCount);
}

/** Marks take time themselves, so there are no more than we need. */
async function markSteps(page: Page): Promise<void> {
  await page.evaluate(() => {
    const socket = app.socket!;
    const { sendMessage } = socket;
    // In the capture phase the window hears the key before the elements within it, so their
    // handlers fall after the mark.
    window.addEventListener('keydown', () => performance.mark('key'), { capture: true });
    socket.sendMessage = (message) => {
      sendMessage.call(socket, message);
      // Set after the call, so that the sending itself counts.
      if (String(message).startsWith('textinput')) performance.mark('sent');
    };
  });
}

async function type(page: Page): Promise<void> {
  for (let count = 0; count < characterCount; count += 1) {
    await page.keyboard.press('i');
    // Gives each character time to finish before the next. The pause does not lengthen the
    // results, which count work and not time.
    await page.waitForTimeout(pauseMs);
  }
}

/** Types once more, and then lets the tiles that came of it come again and again, with nothing else meanwhile. */
async function bringTilesAgain(page: Page): Promise<void> {
  await page.evaluate(() => {
    const transport = app.socket!.transport!;
    const { onmessage } = transport;
    const changed: ArrayBuffer[] = [];
    // Kept on the global object because the later `evaluate` call is a function of its own and
    // shares no variables with this one.
    Reflect.set(globalThis, 'changed', changed);
    const receive = (event: MessageEvent): void => {
      if (event.data instanceof ArrayBuffer) changed.push(event.data);
      onmessage!.call(transport, event);
    };
    Object.assign(transport, { onmessage: receive });
  });
  await page.keyboard.press('i');
  // Time for the tiles of this character to arrive, before they are taken out of the list.
  await page.waitForTimeout(settleMs);
  await page.evaluate(
    async ({ characterCount, pauseMs, tilesOfLine }) => {
      const changed: ArrayBuffer[] = Reflect.get(globalThis, 'changed');
      // Takes the first four binary messages, as many as `tilesOfLine` says, and leaves out what
      // came after them.
      const frames = changed.slice(0, tilesOfLine);
      const socket = app.socket!;
      const container = mivo.Map.THIS!.painter!.sections;
      const { sendMessage } = socket;
      const { drawSections } = container;
      let newTiles = 0;
      // True at first, so that drawings before the first round set no mark.
      let isDrawn = true;
      socket.sendMessage = (message) => {
        sendMessage.call(socket, message);
        if (String(message).startsWith('tileprocessed')) newTiles -= 1;
      };
      container.drawSections = (...frame) => {
        drawSections.apply(container, frame);
        // A drawing counts only when all tiles of the round are reported as processed. After that
        // `isDrawn` keeps further drawings from setting a second mark.
        if (isDrawn || newTiles > 0) return;
        performance.mark('drawn');
        isDrawn = true;
      };
      // The recording counts only what callbacks do.
      const receive = (): void => {
        performance.mark('received');
        isDrawn = false;
        // Set before the tiles go in, since each report takes one off: 4, 3, 2, 1, 0.
        newTiles = frames.length;
        for (const data of frames) socket.inbox.receive(data);
      };
      for (let count = 0; count < characterCount; count += 1)
        await new Promise<void>((resolve) => setTimeout(() => resolve(receive()), pauseMs));
    },
    { characterCount, pauseMs, tilesOfLine },
  );
}

/** As many tiles as a character changes, without anything of ours. */
function drawAlone(browser: Browser): Promise<Moment[]> {
  // The same rhythm as with real typing: 0, 100, 200 and so on up to 2900 ms, with four tiles at
  // each.
  const typedMs = Array.from({ length: characterCount }, (_, i) => i * pauseMs);
  const movement: Movement = {
    tiles: typedMs.flatMap((atMs) => Array.from({ length: tilesOfLine }, () => ({ atMs, byteLength }))),
    // Nothing moves.
    drawnMs: [...typedMs, characterCount * pauseMs],
  };
  return playBareTiles(browser, movement, { viewport });
}

/** One list for each time that `begin` comes, which is the first in it. */
function split(moments: readonly Moment[], begin: string): Moment[][] {
  // Moments before the first `begin` belong to no run and are dropped. This is how the key typed
  // at the start of `bringTilesAgain` stays out of the drawing times.
  const runs: Moment[][] = [];
  for (const moment of moments) {
    if (moment.name === begin) runs.push([]);
    runs.at(-1)?.push(moment);
  }
  return runs;
}

/** What scripts do from the first new tile to the drawn canvas. */
function findDrawingMs(moments: readonly Moment[]): number {
  // Serves both the real page and the bare one, so both recordings need the marks "received" and
  // "drawn".
  return medianOf(split(moments, 'received'), (run) => findMs(run, 'drawn', 'scriptMs'));
}

function findMs(run: readonly Moment[], end: string, clock: 'scriptMs' | 'workedMs'): number | undefined {
  // The first match counts, should the mark come twice in a run. Both clocks run on over the whole
  // recording, so a key at 12 ms and its message at 13.5 ms make 1.5.
  const last = run.find(({ name }) => name === end);
  return last && last[clock] - run[0]![clock];
}

function medianOf(runs: readonly Moment[][], find: (run: Moment[]) => number | undefined): number {
  // Runs in which the end never came give undefined and are left out, so the median may rest on
  // fewer than 30.
  return median(runs.map(find).filter((ms) => ms !== undefined));
}
