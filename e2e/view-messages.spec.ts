import { Request } from '../sample-core/protocol/request';
import { readTiles } from '../sample-core/shared/tile';
import type { Core } from './core';
import { expect, test } from './editor';

/** What the page tells and asks about its view, once all the tiles that it has asked for are there. */
async function takeViewMessages(core: Core): Promise<string[]> {
  let texts: string[] = [];
  await expect(async () => {
    texts = (await core.received()).map(({ text }) => text);
    const answers = texts.flatMap(answersTo);
    expect(answers.length).toBeGreaterThan(0);
    expect(texts).toEqual(expect.arrayContaining(answers));
  }).toPass();
  await core.forgetReceived();
  return texts.filter((text) => /^(clientvisiblearea|clientzoom|canceltiles|tilecombine)/.test(text));
}

/** Small slides are asked for in another way. They may be late, or lost with a connection. */
function answersTo(text: string): string[] {
  if (!text.startsWith('tilecombine')) return [];
  return readTiles(new Request(text)).map(
    ({ part, x, y, widthTwips, heightTwips }) =>
      `tileprocessed tile=${[part, x, y, widthTwips, heightTwips, 0].join(':')}`,
  );
}

test('the core hears once what one sees and needs, when a document opens and when it comes back', async ({
  editor,
  core,
  page,
}) => {
  // On a busy machine, that could be there before the page has asked for its first tiles.
  await page.route('**/bundle.js', async (route) => {
    await core.receives(/^tilecombine/);
    await route.continue();
  });
  await editor.open('Welcome.txt');
  const [expectedArea, expectedZoom, tiles, area, zoom, ...rest] = await takeViewMessages(core);
  expect(expectedArea).toMatch(/^clientvisiblearea/);
  expect(tiles).toMatch(/^tilecombine/);
  expect(area).toMatch(/^clientvisiblearea/);
  expect(zoom).toBe(expectedZoom);
  expect(rest).toEqual([]);
  await core.dropConnections();
  expect(await takeViewMessages(core)).toEqual([area, zoom, 'canceltiles', tiles]);
});

test('so it does for slides that stand below each other', async ({ editor, core }) => {
  await editor.open('Slides to read.slides');
  const opening = (await takeViewMessages(core)).flatMap(answersTo);
  expect(opening).toEqual([...new Set(opening)]);
  await core.dropConnections();
  const back = await takeViewMessages(core);
  expect(back.filter((text) => text.startsWith('client'))).toHaveLength(2);
  expect(back.flatMap(answersTo).sort()).toEqual(opening.sort());
});
