import type { CDPSession, Page } from '@playwright/test';
import { expect } from '../e2e/editor';

export interface Health {
  elements: number;
  /** Those that are no longer in the document, but still kept, count as well. */
  nodes: number;
  listeners: number;
  megabytes: number;
  /** So long the page worked for the same number of keys. No number when nothing could be typed. */
  keysMs: number;
}

/** What a page takes by now. */
export async function examine(page: Page, keysMs: number): Promise<Health> {
  const session: CDPSession = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  const { nodes, jsEventListeners } = await session.send('Memory.getDOMCounters');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  await session.detach();
  return {
    elements: await page.evaluate(() => document.querySelectorAll('*').length),
    nodes,
    listeners: jsEventListeners,
    megabytes: Math.round(usedSize / 100_000) / 10,
    keysMs,
  };
}

/** How long the page itself is busy with `work`, however busy the machine is, if there was something to do. */
export async function measureWork(page: Page, work: () => Promise<boolean>): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const readMs = async (): Promise<number> => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
  };
  const before = await readMs();
  const hasWorked = await work();
  const after = await readMs();
  await session.detach();
  return hasWorked ? Math.round(after - before) : Number.NaN;
}

/** The picture of each tile in sight, as a short number for it, as soon as all are there and stay. */
export async function readTiles(page: Page): Promise<Record<string, string>> {
  let tiles: Record<string, string> = {};
  await expect(async () => {
    const before = tiles;
    tiles = await page.evaluate(sumTiles);
    const missing = Object.keys(tiles).filter((key) => !tiles[key]);
    expect(missing, 'tiles that are missing or out of date').toEqual([]);
    expect(tiles).toEqual(before);
  }).toPass({ timeout: 30_000, intervals: [500] });
  return tiles;
}

async function sumTiles(): Promise<Record<string, string>> {
  const { tileRequests } = mivo.Map.THIS!.docLayer!;
  const sums = [...(Reflect.get(tileRequests, 'inSight') as Set<string>)].map(async (key) => {
    const { isValid, picture } = tileRequests.store.tiles.get(key) ?? {};
    if (!isValid || !picture) return [key, ''];
    const png = Reflect.get(picture, 'png') as Uint8Array<ArrayBuffer>;
    return [key, new Uint8Array(await crypto.subtle.digest('SHA-1', png)).slice(0, 8).join()];
  });
  return Object.fromEntries(await Promise.all(sums)) as Record<string, string>;
}
