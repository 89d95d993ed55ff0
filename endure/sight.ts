import type { Desk } from './desk';
import { expect, longestWaitMs } from './patience';
import type { User } from './user';

/** What a page shows of the document. */
export interface Sight {
  /** A short number for the picture of each tile in sight. */
  tiles: Record<string, string>;
  /** What all pages know, however they show it. */
  facts: string[];
}

/** All that one sees on the way through the whole document. */
export async function seeAll<Content>(desk: Desk<Content>, contents: readonly Content[]): Promise<Sight> {
  const tiles: Sight['tiles'] = {};
  let facts: string[] = [];
  await desk.lookAround(contents, async () => {
    const sight = await see(desk.user);
    const isNew = Object.keys(sight.tiles).some((key) => !(key in tiles));
    Object.assign(tiles, sight.tiles);
    ({ facts } = sight);
    return isNew;
  });
  return { tiles, facts };
}

/** Waits until all is there and stays. */
async function see(user: User): Promise<Sight> {
  await user.settle();
  let sight: Sight = { tiles: {}, facts: [] };
  await expect(async () => {
    const before = sight;
    sight = await user.page.evaluate(look);
    const missing = Object.keys(sight.tiles).filter((key) => !sight.tiles[key]);
    expect(missing, 'tiles that are missing or out of date').toEqual([]);
    expect(sight).toEqual(before);
    expect(await user.page.evaluate(isCanvasUpToDate), `what ${user.name} sees is up to date`).toBe(true);
  }).toPass({ timeout: longestWaitMs, intervals: [500] });
  return sight;
}

/** Drawn anew, the canvas is what it was. */
function isCanvasUpToDate(): boolean {
  const { sections } = mivo.Map.THIS!.docLayer!.painter;
  const { canvas } = sections.getContext();
  const before = canvas.toDataURL();
  sections.drawSections();
  return canvas.toDataURL() === before;
}

export function expectAlike(one: Sight, other: Sight, whose: string): void {
  expect.soft(one.facts, whose).toEqual(other.facts);
  const common = Object.keys(one.tiles).filter((key) => key in other.tiles);
  const differing = common.filter((key) => one.tiles[key] !== other.tiles[key]);
  expect.soft(common, whose).not.toEqual([]);
  expect.soft(differing, whose).toEqual([]);
}

/** Returns what gives the page its own display back. */
export async function useSmallDisplay({ page, isAtMouse }: User): Promise<() => Promise<void>> {
  const session = await page.context().newCDPSession(page);
  const size = { width: 1000, height: 700, deviceScaleFactor: 1 };
  await session.send('Emulation.setDeviceMetricsOverride', { ...size, mobile: !isAtMouse });
  // Documents fit themselves into the new width, perhaps only after this, but never where somebody has made them larger than they are.
  await page.evaluate(() => mivo.Map.THIS!.setZoom(mivo.Map.THIS!.options.defaultZoom + 1));
  return async () => {
    await session.detach();
    await page.setViewportSize(page.viewportSize()!);
  };
}

async function look(): Promise<Sight> {
  const map = mivo.Map.THIS!;
  const { tileRequests, options, docWidthTwips, docHeightTwips } = map.docLayer!;
  const sums = [...tileRequests.inSight].map(async (key) => {
    const { isValid, picture } = tileRequests.store.tiles.get(key) ?? {};
    const name = `${key} of ${options.tileWidthTwips} twips`;
    if (!isValid || !picture) return [name, ''];
    return [name, new Uint8Array(await crypto.subtle.digest('SHA-1', picture.png)).slice(0, 8).join()];
  });
  const comments = map.comments!.list.all.map(
    ({ data: { text, author, id, change, rectanglesOriginal } }) =>
      `${change?.description ?? `the comment "${text}"`} by ${author}, no. ${id}, on ${rectanglesOriginal.join('; ')}`,
  );
  return {
    tiles: Object.fromEntries(await Promise.all(sums)) as Record<string, string>,
    // Comments stand in the order in which the page heard of them.
    facts: [`${map.getNumberOfParts()} parts, ${docWidthTwips} by ${docHeightTwips}`, ...comments].sort(),
  };
}
