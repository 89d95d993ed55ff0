import { execFileSync } from 'node:child_process';
import type { Browser, Page } from '@playwright/test';
import type { CanvasTileLayer } from '../src/document/canvas-tile-layer';
import { moveBareTiles, watchTiles } from './bare-tiles';
import { openDocument, type Benchmark, type BenchmarkRow } from './benchmark';
import { compareFrames, workOfFrames } from './frames';
import { traceMainThread } from './trace';

const rounds = 4;
/** With these, a round takes five seconds. */
const scrollFrames = 90;
const zoomSteps = 4;

/** Somebody looks for a place: rushes through all pages and back, and zooms in and out on the way. */
export const moving: Benchmark = ({ browser, longDocumentAddress }) =>
  rush(browser, longDocumentAddress, 'rushes through 300 pages and zooms');

/** The same on the largest sheet there is, to its last row and column and back. */
export const movingOnSheet: Benchmark = ({ browser, largeSheetAddress }) =>
  rush(browser, largeSheetAddress, 'rushes through 1,048,576 rows and 16,384 columns and zooms');

async function rush(browser: Browser, address: string, what: string): Promise<BenchmarkRow[]> {
  const options = { viewport: { width: 1920, height: 1080 } };
  const page = await openDocument(browser, address, options);
  await page.evaluate(() => {
    const layer = mivo.Map.THIS!.docLayer as CanvasTileLayer;
    layer.painter.sections.testing = false;
    // There is room for thousands of tiles. With less, the first round already fills it, and what grows then is a leak.
    const memory: { limits: object } = Reflect.get(layer.tileStore, 'memory');
    memory.limits = { fewestSharp: 0, mostBytes: 4_000_000 };
  });

  await watchTiles(page);

  const frames: number[][] = [];
  const bareFrames: number[][] = [];
  const memoryBytes: number[] = [];
  for (let round = 0; round < rounds; round += 1) {
    const moments = await traceMainThread(browser, page, () => playRound(page));
    frames.push(workOfFrames(moments));
    memoryBytes.push(await measureMemory(browser, page));
    bareFrames.push(await moveBareTiles(browser, page, moments, options));
  }
  await page.close();

  return [
    compareFrames(`What 99 of 100 display frames need while one ${what}`, 0.99, frames, bareFrames),
    {
      name: 'Memory after 20 seconds of that',
      value: memoryBytes.at(-1)! / 1_000_000,
      unit: 'MB',
      besides: { name: 'after the first 5', value: memoryBytes[0]! / 1_000_000 },
      mostTimes: 1.1,
    },
  ];
}

/** Turns the wheel in the page itself, since commands from outside come too slowly. */
async function playRound(page: Page): Promise<void> {
  await page.evaluate(
    async ({ scrollFrames, zoomSteps }) => {
      const element = mivo.Map.THIS!.getContainer();
      const turnWheel = (deltaX: number, deltaY: number, ctrlKey = false): void => {
        const place = { clientX: 960, clientY: 500, bubbles: true, cancelable: true };
        element.dispatchEvent(new WheelEvent('wheel', { deltaX, deltaY, ctrlKey, ...place }));
      };
      const isSheet = mivo.Map.THIS!.docLayer!.isSpreadsheet();
      const [width, height] = app.file.size.pixels;
      for (const direction of [1, -1]) {
        for (let frame = 0; frame < scrollFrames; frame += 1) {
          await new Promise(requestAnimationFrame);
          const step = direction / scrollFrames;
          turnWheel(isSheet ? step * width : 0, step * height);
        }
        const wait = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));
        for (let step = 0; step < zoomSteps; step += 1) {
          await wait(150);
          if (step === 0) performance.mark('zoom');
          turnWheel(0, 100 * direction, true);
        }
        await wait(200);
        performance.mark('zoom');
        await wait(300);
      }
    },
    { scrollFrames, zoomSteps },
  );
}

/** That of the page's process, with all pictures. */
async function measureMemory(browser: Browser, page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  await page.waitForTimeout(500);
  const { processInfo } = await (await browser.newBrowserCDPSession()).send('SystemInfo.getProcessInfo');
  const ids = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id);
  const kilobytes = execFileSync('ps', ['-o', 'rss=', '-p', ids.join()], { encoding: 'utf8' });
  return 1024 * Math.max(...kilobytes.trim().split(/\s+/).map(Number));
}
