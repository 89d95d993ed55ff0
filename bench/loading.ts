import type { Browser, BrowserContext, Page } from '@playwright/test';
import { serveBarePage } from './bare-page';
import { median, newPage, type Benchmark, type BenchmarkRow } from './benchmark';

const runs = 9;
/** 10 Mbit/s, with 40 ms from a question to its answer. */
const slowLine = { offline: false, latency: 40, downloadThroughput: 1.25e6, uploadThroughput: 1.25e6 };
const promisedRatio = 1.5;

interface Visit {
  name: string;
  document: string;
  /** The browser has the scripts already. */
  isSecond?: boolean;
  isSlow?: boolean;
}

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
  const bare = await serveBarePage();
  const rows: BenchmarkRow[] = [];
  for (const visit of visits) {
    const address = new URL(visit.document, documentAddress).href;
    // The server compresses each file once and keeps the result.
    await open(browser, address, visit);
    const ours: number[] = [];
    const theirs: number[] = [];
    for (let run = 0; run < runs; run += 1) {
      ours.push(await open(browser, address, visit));
      theirs.push(await open(browser, bare.address, visit));
    }
    const bareMs = median(theirs);
    rows.push({
      name: `From the start of the page to ${visit.name}`,
      value: median(ours),
      unit: 'ms',
      besides: { name: 'a page that loads as much, connects and paints one tile', value: bareMs },
      limit: promisedRatio * bareMs,
    });
  }
  await bare.close();
  return [...rows, await weighScripts(browser, documentAddress)];
};

/** Tells when the document was on screen. */
async function open(browser: Browser, address: string, { isSecond, isSlow }: Visit): Promise<number> {
  const context = await browser.newContext();
  if (isSecond) await (await show(context, address)).close();
  const page = await show(context, address, isSlow);
  const shownMs = await page.evaluate(() => performance.getEntriesByName('document')[0]!.startTime);
  await context.close();
  return shownMs;
}

async function show(context: BrowserContext, address: string, isSlow = false): Promise<Page> {
  const page = await newPage(context);
  if (isSlow) {
    const session = await context.newCDPSession(page);
    await session.send('Network.enable');
    await session.send('Network.emulateNetworkConditions', slowLine);
  }
  await page.addInitScript(() => {
    const look = (): void => {
      const tiles = globalThis.mivo?.Map.THIS?.painter?.tilesSection;
      // They are drawn in this frame, and seen by the next.
      if (tiles?.haveAllTilesInView()) requestAnimationFrame(() => performance.mark('document'));
      else requestAnimationFrame(look);
    };
    look();
  });
  await page.goto(address);
  await page.waitForFunction(() => performance.getEntriesByName('document').length > 0);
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
