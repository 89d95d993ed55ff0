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
}) => {
  await editor.open('Welcome.txt');
  const opening = await takeViewMessages(core);
  expect(opening.map((text) => text.split(' ')[0])).toEqual([
    'clientvisiblearea',
    'clientzoom',
    'canceltiles',
    'tilecombine',
  ]);
  await core.dropConnections();
  expect(await takeViewMessages(core)).toEqual(opening);
});

test('so it does for slides that stand below each other', async ({ editor, core }) => {
  await editor.open('Slides to read.slides');
  const opening = await takeViewMessages(core);
  expect(opening).toEqual([...new Set(opening)]);
  expect(opening.filter((text) => text.startsWith('client'))).toHaveLength(2);
  await core.dropConnections();
  expect(await takeViewMessages(core)).toEqual(opening);
});
