/*
 * Moves, resizes, colours, cuts and pastes shapes while the connection to the core is cut or
 * silent, then checks what has become of them once it is back. The card tests write a slides
 * document as JSON, open it with the card selected, disturb the core or the network, act on the
 * page and let the connection return. They compare grid positions that readShapes takes from a
 * freshly saved file. The picture tests at the end measure the frame on the page instead.
 */
import type { Page } from '@playwright/test';
import type { Core } from './core';
import { type Editor, expect, test } from './editor';
import type { Place } from './fingers';
import { paintPicture } from './paint-picture';
import { SilentNetwork } from './silence';
import { drag, locate } from './slide-places';

/**
 * It covers 3000 to 6000 across and 3000 to 4500 down. The drags, handle positions and expected
 * grid numbers below are worked out from this and change with it.
 */
const card = { kind: 'rectangle', x: 3000, y: 3000, width: 3000, height: 1500, fill: '#2b7a4b' };
const other = { ...card, x: 9000, fill: '#0f6cbd' };
/**
 * The centre of the card: 3000 + 3000 / 2 and 3000 + 1500 / 2.
 */
const middle = [4500, 3750] as const;

interface Shape {
  kind: string;
  x: number;
  y: number;
  width: number;
  height: number;
  fill?: string;
}

/**
 * Each further argument holds the shapes of one slide. The first slide has to show a shape at the
 * middle, because selectCard clicks there.
 */
async function openCards(editor: Editor, ...slides: object[][]): Promise<void> {
  const { core } = editor;
  await core.writeFile('Cards.slides', JSON.stringify({ slides: slides.map((shapes) => ({ shapes })) }));
  await editor.open('Cards.slides');
  await selectCard(editor);
}

async function selectCard(editor: Editor): Promise<void> {
  const { page } = editor;
  await page.mouse.click(...(await locate(page, [...middle])));
  await expect(page.locator('.drag-transform-marker')).toHaveCount(8);
  await editor.isAtRest();
}

async function findHandle(page: Page, place: Place): Promise<boolean> {
  const [x, y] = await locate(page, place);
  // Looks at what lies topmost at that point, so a handle covered by something else does not
  // count. With no element there the answer is false, and a poll can go on asking.
  return page.evaluate(
    ([x, y]) => document.elementFromPoint(x, y)?.classList.contains('drag-transform-marker') ?? false,
    [x, y] as const,
  );
}

/** To the nearest line of a grid, since pointers go by pixels. */
async function readShapes(editor: Editor): Promise<string[][]> {
  await editor.isReady();
  await editor.page.waitForFunction(() => !mivo.Map.THIS!.textInput.isComingBack);
  // Every call saves anew, so a poll keeps writing the file until it holds what is expected.
  await editor.press('Control+s');
  const { slides } = JSON.parse(await editor.core.readFile('Cards.slides')) as {
    slides: { shapes: Shape[] }[];
  };
  return slides.map(({ shapes }) =>
    shapes.map(({ kind, x, y, width, height, fill = '' }) => {
      // 3000 becomes 10 and 1500 becomes 5.
      const places = [x, y, width, height].map((twips) => Math.round(twips / 300));
      return `${kind} ${places.join(' ')} ${fill}`;
    }),
  );
}

async function comeBack(core: Core, page: Page): Promise<void> {
  await core.disturb({ isRefusing: false });
  // The condition is tried until it holds, and each try sends another focus event, so the page
  // gets more than one prompt to connect.
  await page.waitForFunction(() => {
    window.dispatchEvent(new Event('focus'));
    return app.socket!.connected();
  });
}

for (const isSilent of [false, true])
  for (const isForgetful of [false, true])
    test(`a card goes where one has put it although the network ${isSilent ? 'had fallen silent' : 'was away'}${isForgetful ? ' and the core knows nobody' : ''}`, async ({
      editor,
      core,
      page,
    }, info) => {
      const network = await SilentNetwork.under(editor);
      await openCards(editor, [card, other]);
      await core.disturb({ isForgetful });
      if (isSilent) network.fallSilent();
      else {
        // Refusing comes first. If the connections were dropped before it, the page could be back
        // before the test acts.
        await core.disturb({ isRefusing: true });
        await core.dropConnections();
        await page.waitForFunction(() => !app.socket!.connected());
      }
      // The card goes down by 1500: its top from 3000 to 4500, and the middle of its right edge to
      // (6000, 5250), where the handle is looked for next.
      await drag(page, [...middle], [4500, 5250]);
      // Its handles come along, although the core can't tell where they are.
      await expect.poll(() => findHandle(page, [6000, 5250])).toBe(true);
      // Pulling the right edge from 6000 to 7200 makes the width 4200, which is 14 on the grid.
      await drag(page, [6000, 5250], [7200, 5250]);
      await expect.poll(() => findHandle(page, [7200, 5250])).toBe(true);
      await page.screenshot({ path: info.outputPath('away.png') });
      await page.evaluate(() =>
        mivo.Map.THIS!.sendVynCommand('.vyn:FillColor', { FillColor: { type: 'long', value: 255 } }),
      );
      if (isSilent) network.end();
      else await comeBack(core, page);
      // The top is 4500 / 300 = 15, and the colour 255 is #0000ff. The second card has to be as it
      // was.
      await expect
        .poll(() => readShapes(editor))
        .toEqual([['rectangle 10 15 14 5 #0000ff', 'rectangle 30 10 10 5 #0f6cbd']]);
      await page.screenshot({ path: info.outputPath('back.png') });
    });

test.describe('with a clipboard', () => {
  test.use({ permissions: ['clipboard-read', 'clipboard-write'] });

  for (const isForgetful of [false, true])
    test(`a card can be cut and pasted while the document is away${isForgetful ? ', although the core knows nobody' : ''}`, async ({
      editor,
      core,
      page,
    }) => {
      await openCards(editor, [card]);
      await core.disturb({ isRefusing: true, isForgetful });
      await core.dropConnections();
      await page.waitForFunction(() => !app.socket!.connected());
      await editor.press('Control+x');
      await editor.click('OK');
      // The two pastes make two cards and the last key takes one away, so one remains, at the
      // place it was cut from.
      for (const key of ['Control+v', 'Control+v', 'Delete']) await editor.press(key);
      await comeBack(core, page);
      await expect.poll(() => readShapes(editor)).toEqual([['rectangle 10 10 10 5 #2b7a4b']]);
      await editor.seesNo('Not everything that you did');
    });

  for (const [what, key, isForgetful] of [
    ['copied', 'Control+c', false],
    ['copied', 'Control+c', true],
    ['cut', 'Control+x', true],
  ] as const)
    test(`a card that one has ${what} when the network had fallen silent can be pasted later${isForgetful ? ', although the core knows nobody' : ''}`, async ({
      editor,
      core,
      page,
    }) => {
      const network = await SilentNetwork.under(editor);
      await openCards(editor, [card]);
      await core.disturb({ isForgetful });
      network.fallSilent();
      await editor.press(key);
      await editor.click('OK');
      network.end();
      await editor.isReady();
      await editor.isAtRest();
      // It is on the core's clipboard by now, and at no other address.
      const fetched: string[] = [];
      // Listening starts after the outage is over, so that the paste alone is judged.
      page.on('request', (request) => request.url().includes('clipboard?') && fetched.push(request.url()));
      await editor.press('Control+v');
      // After a cut the slide is empty and the paste makes one shape; after a copy the first card
      // is still there, which makes two.
      await expect.poll(async () => (await readShapes(editor))[0]).toHaveLength(what === 'cut' ? 1 : 2);
      expect(fetched).toEqual([]);
    });
});

test('what one does to a slide while the document is away comes to that slide, although others have moved it', async ({
  editor,
  core,
  page,
}) => {
  await openCards(editor, [card], [other]);
  const friend = await editor.invite();
  await friend.open('Cards.slides');
  await page.mouse.click(...(await locate(page, [1000, 7000])));
  await expect(page.locator('.shape-frame')).toHaveCount(0);
  await editor.isAtRest();
  await core.disturb({ isRefusing: true });
  // Just this view is cut off. The friend stays connected and can move the slide meanwhile.
  await core.dropConnections({ viewId: await page.evaluate(() => mivo.Map.THIS!.docLayer!.viewId) });
  await page.waitForFunction(() => !app.socket!.connected());
  await page.evaluate(() => {
    const map = mivo.Map.THIS!;
    map.sendVynCommand('.vyn:StarShapes.star5');
    map.applyLayout('19');
  });
  await page.locator('.preview-img').nth(1).click();
  await page.mouse.click(...(await locate(page, [10_500, 3750])));
  // Nobody knows whether that card is still there, or another one.
  await editor.press('Delete');
  // This puts the first slide behind the second, so the star and the title have to follow their
  // slide and not its number.
  await friend.page.getByRole('option').first().focus();
  await friend.press('Control+ArrowDown');
  await comeBack(core, page);
  await editor.sees('Not everything that you did while the document was away could be done.');
  await expect
    .poll(() => readShapes(editor))
    .toEqual([
      ['rectangle 30 10 10 5 #0f6cbd'],
      ['rectangle 10 10 10 5 #2b7a4b', 'figure 19 9 9 9 #0f6cbd', 'title 3 2 43 3 '],
    ]);
});

for (const [name, isForgetful] of [
  ['Sheet.sheet', false],
  ['Sheet.sheet', true],
  ['Text.text', false],
  ['Text.text', true],
] as const)
  test(`a picture in ${name} has the size that one has given it while the document was away${isForgetful ? ', although the core knows nobody' : ''}`, async ({
    editor,
    core,
    page,
  }) => {
    await core.writeFile(name, '');
    await editor.open(name);
    const file = { name: 'red.png', mimeType: 'image/png', buffer: paintPicture() };
    await page.locator('#insertgraphic').setInputFiles(file);
    await core.receives(/^insertfile /);
    if (name === 'Text.text') await editor.press('Shift+ArrowLeft');
    const frame = page.locator('.shape-frame').first();
    await expect(frame).toBeAttached();
    await editor.isAtRest();
    await core.disturb({ isForgetful, isRefusing: true });
    await core.dropConnections();
    await page.waitForFunction(() => !app.socket!.connected());
    const { x, y, width, height } = (await frame.boundingBox())!;
    await page.mouse.move(x + width, y + height);
    await page.mouse.down();
    // Dragging the lower right corner to the middle of the frame halves its width.
    await page.mouse.move(x + width / 2, y + height / 2, { steps: 5 });
    await page.mouse.up();
    await comeBack(core, page);
    await core.receives(/^vyn \.vyn:MoveShapeHandle/);
    // A precision of -1 allows a difference of less than 5 pixels.
    await expect.poll(async () => (await frame.boundingBox())?.width).toBeCloseTo(width / 2, -1);
  });
