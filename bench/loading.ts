import type { Browser } from '@playwright/test';
import { median, type Benchmark } from './benchmark';

const runs = 9;

/** A first visit: nothing is in the browser's cache. */
export const loading: Benchmark = async ({ browser, documentAddress }) => {
  // The server compresses each file once and keeps the result.
  await load(browser, documentAddress);
  const loads = [];
  for (let run = 0; run < runs; run += 1) loads.push(await load(browser, documentAddress));

  const { sentBytes, plainBytes } = loads[0]!;
  return [
    {
      name: 'From the start of the page to its document',
      value: median(loads.map(({ documentAtMs }) => documentAtMs)),
      unit: 'ms',
      besides: { name: "the browser's load event", value: median(loads.map(({ loadAtMs }) => loadAtMs)) },
    },
    {
      name: 'Scripts, compressed',
      value: sentBytes / 1000,
      unit: 'kB',
      besides: { name: 'uncompressed', value: plainBytes / 1000 },
    },
  ];
};

async function load(browser: Browser, address: string) {
  const context = await browser.newContext();
  const page = await context.newPage();
  await page.addInitScript(() => {
    document.addEventListener('DOMContentLoaded', () => {
      mivo.Map.THIS?.on('docloaded', ({ status }) => status && performance.mark('document'));
    });
  });
  await page.goto(address);
  await page.waitForFunction(() => performance.getEntriesByName('document').length > 0);
  const { scripts, ...times } = await page.evaluate(() => ({
    documentAtMs: performance.getEntriesByName('document')[0]!.startTime,
    loadAtMs: (performance.getEntriesByType('navigation') as PerformanceNavigationTiming[])[0]!
      .loadEventStart,
    scripts: (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
      .filter(({ initiatorType }) => initiatorType === 'script')
      .map(({ encodedBodySize, decodedBodySize }) => ({ encodedBodySize, decodedBodySize })),
  }));
  await context.close();
  return {
    ...times,
    sentBytes: scripts.reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0),
    plainBytes: scripts.reduce((sum, { decodedBodySize }) => sum + decodedBodySize, 0),
  };
}
