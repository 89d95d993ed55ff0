import type { Page } from '@playwright/test';

/** What a page holds by now. */
export interface Health {
  /** Without the picture of the selected shape, which has some for each line of its text. */
  elements: number;
  listeners: number;
  /** All that the page's own scripts hold, down to functions, except for pictures of the document: it keeps some of those. */
  objects: number;
}

/** What one collection frees may hold more that only the next one finds. */
const collections = 4;

export async function examine(page: Page): Promise<Health> {
  const session = await page.context().newCDPSession(page);
  for (let count = 0; count < collections; count += 1) await session.send('HeapProfiler.collectGarbage');
  const { jsEventListeners } = await session.send('Memory.getDOMCounters');
  const prototype = await session.send('Runtime.evaluate', { expression: 'Object.prototype' });
  const { objects } = await session.send('Runtime.queryObjects', {
    prototypeObjectId: prototype.result.objectId!,
  });
  const count = await session.send('Runtime.callFunctionOn', {
    objectId: objects.objectId!,
    functionDeclaration: 'function () { return this.length; }',
    returnByValue: true,
  });
  await session.send('Runtime.releaseObject', { objectId: objects.objectId! });
  await session.detach();
  return {
    elements: await page.evaluate(() => document.querySelectorAll(':not(.vector-shapes *)').length),
    listeners: jsEventListeners,
    objects: (count.result.value as number) - (await page.evaluate(countPictures)),
  };
}

/** Where their bytes lie does not count as an object. */
function countPictures(): number {
  const tiles = [...mivo.Map.THIS!.docLayer!.tileRequests.store.all()];
  return tiles
    .flatMap((tile) => [tile, tile.coords, tile.picture, ...Object.values(tile.picture ?? {})])
    .filter((part) => part instanceof Object && !(part instanceof Uint8Array)).length;
}
