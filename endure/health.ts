import type { CDPSession, Page } from '@playwright/test';

export interface Health {
  /** Without the picture of the selected shape, which has some for each line of its text. */
  elements: number;
  /** Those that are no longer in the document, but still kept, count as well. */
  nodes: number;
  listeners: number;
  /** All that the page's own scripts hold, down to functions, except for pictures of the document. */
  objects: number;
  /**
   * Of scripts and what they have received, except for pictures. Not of page elements, which count above: there, the browser
   * keeps records of its own, such as one of each request for the test runner, and a page that asks again and again makes many.
   */
  megabytes: number;
}

/**
 * Tiles, and previews of shapes. Pages keep those that they may show again, and how many have come since the last change is
 * a matter of chance.
 */
interface Pictures {
  objects: number;
  bytes: number;
}

/** What one collection frees may hold more that only the next one finds. */
const collections = 4;

/** What a page takes by now. */
export async function examine(page: Page): Promise<Health> {
  const session: CDPSession = await page.context().newCDPSession(page);
  for (let count = 0; count < collections; count += 1) await session.send('HeapProfiler.collectGarbage');
  const { nodes, jsEventListeners } = await session.send('Memory.getDOMCounters');
  const heap = await session.send('Runtime.getHeapUsage');
  const objects = await countObjects(session);
  const pictures = await page.evaluate(measurePictures);
  await session.detach();
  return {
    elements: await page.evaluate(() => document.querySelectorAll(':not(.vector-shapes *)').length),
    nodes,
    listeners: jsEventListeners,
    objects: objects - pictures.objects,
    megabytes: Math.round((heap.usedSize + heap.backingStorageSize - pictures.bytes) / 100_000) / 10,
  };
}

function measurePictures(): Pictures {
  const { docLayer, shapePictures } = mivo.Map.THIS!;
  const measured = { objects: 0, bytes: Object.values(shapePictures).join('').length };
  for (const tile of docLayer!.tileRequests.store.all())
    for (const part of [tile, tile.coords, tile.picture, ...Object.values(tile.picture ?? {})])
      // Where these lie does not count as an object.
      if (part instanceof Uint8Array) measured.bytes += part.byteLength;
      else if (part instanceof Object) measured.objects += 1;
  return measured;
}

async function countObjects(session: CDPSession): Promise<number> {
  const objectGroup = 'count';
  const prototype = await session.send('Runtime.evaluate', { expression: 'Object.prototype', objectGroup });
  const { objects } = await session.send('Runtime.queryObjects', {
    prototypeObjectId: prototype.result.objectId!,
    objectGroup,
  });
  const count = await session.send('Runtime.callFunctionOn', {
    objectId: objects.objectId!,
    functionDeclaration: 'function () { return this.length; }',
    returnByValue: true,
  });
  await session.send('Runtime.releaseObjectGroup', { objectGroup });
  return count.result.value as number;
}

/** A single one may have been unusual. */
const leastRounds = 2;
/** Of fewer, even the least may be much by chance. */
const roundsToTell = 3;

/**
 * What a page gains in a usual round once the first third of the day is over. Only what it never gives back counts, as
 * it has more at some times than at others. Too few rounds tell nothing. What happens for the first time may leave
 * something that stays, so the rounds with the largest gains do not count: `firstTimes` of them.
 */
export function findGain(figures: readonly number[], firstTimes: number): number {
  const kept = figures.slice(0, 1 - roundsToTell).map((_, round) => Math.min(...figures.slice(round)));
  const gains = kept.slice(1).map((figure, round) => figure - kept[round]!);
  const usual = gains
    .slice(Math.floor(figures.length / 3))
    .sort((one, other) => one - other)
    .slice(0, -firstTimes);
  return usual.length < leastRounds ? 0 : usual.reduce((sum, gain) => sum + gain, 0) / usual.length;
}
