/*
 * Times how long a document takes to come on screen and to accept work, beside bare pages that
 * load the same address path, and weighs the page's scripts. For each visit the real page is
 * loaded once to collect the markup and tile requests that the bare server hands out; then the
 * real page and two bare variants are opened in turns, and their medians become rows. A script
 * added before navigation sets the marks 'seen' and 'ready' in the page, and a console message
 * tells the test that both can be read. The bare server holds state, so its finished page and
 * canvas switch must be set before an opening relies on them.
 */
import type { Browser, BrowserContext, Page } from '@playwright/test';
import { readMarkup, serveBarePage, type FinishedPage } from './bare-page';
import { median, newPage, type Benchmark, type BenchmarkRow } from './benchmark';

const runs = 9;
/** 10 Mbit/s, with 40 ms from a question to its answer. */
const slowLine = { offline: false, latency: 40, downloadThroughput: 1.25e6, uploadThroughput: 1.25e6 };
/**
 * The greatest ratio to the bare page that still passes: 150 ms beside 100 ms is allowed, 151 ms
 * is not.
 */
const mostTimes = 1.5;
const readyText = 'The page is ready.';

declare global {
  /** Call it in the display frame that shows the document. */
  var markWhenSeen: () => void;
  /** Call it once one can work with it. */
  var markWhenReady: () => void;
  /** What the page was made of then. */
  var bodyWhenReady: HTMLElement;
}

interface Visit {
  name: string;
  document: string;
  /** The browser has the scripts already. */
  isSecond?: boolean;
  isSlow?: boolean;
}

/**
 * Two visits to each of three documents and one over the slow line make seven, and each of them
 * gives two rows.
 */
const visits: Visit[] = [
  ...[
    ['a text', 'Welcome.txt'],
    ['a sheet', 'A year at home.sheet'],
    ['slides', 'A garden on the roof.slides'],
  ].flatMap(([name, document]) => [
    { name: `${name!}, on the first visit`, document: document! },
    { name: `${name!}, on the second visit`, document: document!, isSecond: true },
  ]),
  {
    name: 'a text, on the first visit, over 10 Mbit/s with 40 ms of delay',
    document: 'Welcome.txt',
    isSlow: true,
  },
];

/** How long one waits for one's document. */
export const loading: Benchmark = async ({ browser, documentAddress }) => {
  const bare = await serveBarePage(documentAddress);
  const rows: BenchmarkRow[] = [];
  for (const visit of visits) {
    // The name replaces the last part of the path, so 'A year at home.sheet' beside
    // open/Welcome.txt becomes open/A%20year%20at%20home.sheet.
    const address = new URL(visit.document, documentAddress);
    const bareAddress = new URL(address.pathname, bare.origin);
    // The server compresses each file once and keeps the result.
    bare.finished = await finish(browser, address.href);
    const ours: Opening[] = [];
    const theirs: Opening[] = [];
    const canvases: Opening[] = [];
    for (let run = 0; run < runs; run += 1) {
      ours.push(await open(browser, address.href, visit));
      for (const [isCanvasAlone, openings] of [
        [false, theirs],
        [true, canvases],
      ] as const) {
        // The switch belongs to the one server, so it is set before each bare opening, and
        // openings are awaited one by one: two at once would share it.
        bare.isCanvasAlone = isCanvasAlone;
        openings.push(await open(browser, bareAddress.href, visit));
      }
    }
    const canvasMs = median(canvases.map(({ seenMs }) => seenMs));
    const bareMs = median(theirs.map(({ readyMs }) => readyMs));
    rows.push(
      {
        name: `From the start of the page until one sees ${visit.name}`,
        value: median(ours.map(({ seenMs }) => seenMs)),
        unit: 'ms',
        besides: { name: 'a page with the same scripts that only paints the same tiles', value: canvasMs },
        mostTimes,
      },
      {
        name: 'The same until the page can work with it',
        value: median(ours.map(({ readyMs }) => readyMs)),
        unit: 'ms',
        besides: {
          name: 'a page with the same scripts, elements and tiles that builds nothing',
          value: bareMs,
        },
        mostTimes,
      },
    );
  }
  await bare.close();
  return [...rows, await weighScripts(browser, documentAddress)];
};

async function finish(browser: Browser, address: string): Promise<FinishedPage> {
  const context = await browser.newContext();
  const tileRequests: string[] = [];
  const page = await show(context, address, {
    // The listener goes on filling this array while the markup is read, until the context is
    // closed.
    onSend: (message) => message.startsWith('tilecombine') && tileRequests.push(message),
  });
  const markup = await readMarkup(page);
  await context.close();
  return { ...markup, tileRequests };
}

interface Opening {
  /** The document was on screen. */
  seenMs: number;
  /** The bars were there, too, and what one types went into the document. */
  readyMs: number;
}

async function open(browser: Browser, address: string, { isSecond, isSlow }: Visit): Promise<Opening> {
  const context = await browser.newContext();
  // A new context starts with an empty cache. Opening and closing the page once in the same
  // context fills it, which makes the measured opening a second visit.
  if (isSecond) await (await show(context, address)).close();
  const page = await show(context, address, { isSlow });
  // A mark's start time counts from the start of the page's navigation, so no subtraction is
  // needed. Should a mark have been set twice, the first one counts.
  const [seenMs, readyMs] = await page.evaluate(() =>
    ['seen', 'ready'].map((name) => performance.getEntriesByName(name)[0]!.startTime),
  );
  await context.close();
  return { seenMs: seenMs!, readyMs: readyMs! };
}

interface ShowOptions {
  isSlow?: boolean | undefined;
  onSend?(message: string): void;
}

async function show(context: BrowserContext, address: string, options: ShowOptions = {}): Promise<Page> {
  const { isSlow, onSend } = options;
  const page = await newPage(context);
  // Listeners and the slow line must be in place before the navigation, or the first messages and
  // downloads would escape them.
  if (onSend)
    page.on('websocket', (socket) => socket.on('framesent', ({ payload }) => onSend(String(payload))));
  if (isSlow) {
    const session = await context.newCDPSession(page);
    await session.send('Network.enable');
    await session.send('Network.emulateNetworkConditions', slowLine);
  }
  // This function is sent to the page as text and cannot see the constants of this module, so the
  // ready text is handed over as an argument.
  await page.addInitScript((readyText) => {
    // The browser has the whole frame before it gives the page another message.
    const afterFrame = (act: () => void): void => {
      const { port1, port2 } = new MessageChannel();
      port1.addEventListener('message', act);
      port1.start();
      port2.postMessage(undefined);
    };
    // The loop below reports the sight again in each frame until the page is ready; only the first
    // report may set the mark.
    let isSeen = false;
    globalThis.markWhenSeen = () => {
      if (!isSeen) afterFrame(() => performance.mark('seen'));
      isSeen = true;
    };
    globalThis.markWhenReady = () =>
      afterFrame(() => {
        // The mark comes first, so that neither the message nor the copy of the body counts as
        // waiting. The test may hear the message before the copy exists, but its questions run
        // only after this callback has ended.
        performance.mark('ready');
        console.debug(readyText);
        globalThis.bodyWhenReady = document.body.cloneNode(true) as HTMLElement;
      });
    // Looks once per frame until the tiles are drawn, the document is loaded and the map has the
    // focus. An early picture counts as seen, but not as ready. Where no map ever appears, this
    // loop never reports readiness, and the page must call the function itself.
    const look = (): void => {
      const map = globalThis.mivo?.Map.THIS;
      const isDrawn = map?.painter?.tilesSection?.haveAllTilesInView();
      if (isDrawn || document.getElementById('early-picture')) markWhenSeen();
      if (isDrawn && map?.docLoadedOnce && map.hasFocus()) markWhenReady();
      else requestAnimationFrame(look);
    };
    look();
  }, readyText);
  // Any question to the page would bring scripts of its own, which take it ten milliseconds.
  const isReady = page.waitForEvent('console', (message) => message.text() === readyText);
  // Waits only until the navigation is committed; the console message, listened for beforehand so
  // that it cannot be missed, decides when the page is ready.
  await page.goto(address, { waitUntil: 'commit' });
  await isReady;
  return page;
}

async function weighScripts(browser: Browser, address: string): Promise<BenchmarkRow> {
  const context = await browser.newContext();
  const page = await show(context, address);
  const scripts = await page.evaluate(() =>
    (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
      .filter(({ initiatorType }) => initiatorType === 'script')
      .map(({ encodedBodySize, decodedBodySize }) => ({ encodedBodySize, decodedBodySize })),
  );
  await context.close();
  const sum = (sizes: number[]): number => sizes.reduce((total, size) => total + size, 0) / 1000;
  return {
    name: 'Scripts, compressed',
    value: sum(scripts.map(({ encodedBodySize }) => encodedBodySize)),
    unit: 'kB',
    besides: { name: 'uncompressed', value: sum(scripts.map(({ decodedBodySize }) => decodedBodySize)) },
  };
}
