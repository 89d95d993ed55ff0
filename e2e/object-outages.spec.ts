import type { Page } from '@playwright/test';
import type { Core } from './core';
import { type Editor, expect, test } from './editor';
import type { Place } from './fingers';
import { SilentNetwork } from './silence';
import { drag, locate } from './slide-places';

const card = { kind: 'rectangle', x: 3000, y: 3000, width: 3000, height: 1500, fill: '#2b7a4b' };
const other = { ...card, x: 9000, fill: '#0f6cbd' };
const middle = [4500, 3750] as const;

interface Shape {
  kind: string;
  x: number;
  y: number;
  width: number;
  height: number;
  fill?: string;
}

async function openCards(editor: Editor, ...slides: object[][]): Promise<void> {
  const { core, page } = editor;
  await core.writeFile('Cards.slides', JSON.stringify({ slides: slides.map((shapes) => ({ shapes })) }));
  await editor.open('Cards.slides');
  await selectCard(page);
}

async function selectCard(page: Page): Promise<void> {
  await page.mouse.click(...(await locate(page, [...middle])));
  await expect(page.locator('.drag-transform-marker')).toHaveCount(8);
  await page.waitForFunction(() => app.socket!.delivery.isNewsCertain);
}

async function findHandle(page: Page, place: Place): Promise<boolean> {
  const [x, y] = await locate(page, place);
  return page.evaluate(
    ([x, y]) => document.elementFromPoint(x, y)?.classList.contains('drag-transform-marker') ?? false,
    [x, y] as const,
  );
}

/** To the nearest line of a grid, since pointers go by pixels. */
async function readShapes(editor: Editor): Promise<string[][]> {
  await editor.isReady();
  await editor.page.waitForFunction(() => !mivo.Map.THIS!.textInput.isComingBack);
  await editor.press('Control+s');
  const { slides } = JSON.parse(await editor.core.readFile('Cards.slides')) as {
    slides: { shapes: Shape[] }[];
  };
  return slides.map(({ shapes }) =>
    shapes.map(({ kind, x, y, width, height, fill = '' }) => {
      const places = [x, y, width, height].map((twips) => Math.round(twips / 300));
      return `${kind} ${places.join(' ')} ${fill}`;
    }),
  );
}

async function comeBack(core: Core, page: Page): Promise<void> {
  await core.disturb({ isRefusing: false });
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
        await core.disturb({ isRefusing: true });
        await core.dropConnections();
        await page.waitForFunction(() => !app.socket!.connected());
      }
      await drag(page, [...middle], [4500, 5250]);
      // Its handles come along, although the core can't tell where they are.
      await expect.poll(() => findHandle(page, [6000, 5250])).toBe(true);
      await drag(page, [6000, 5250], [7200, 5250]);
      await expect.poll(() => findHandle(page, [7200, 5250])).toBe(true);
      await page.screenshot({ path: info.outputPath('away.png') });
      await page.evaluate(() =>
        mivo.Map.THIS!.sendVynCommand('.vyn:FillColor', { FillColor: { type: 'long', value: 255 } }),
      );
      if (isSilent) network.end();
      else await comeBack(core, page);
      await expect
        .poll(() => readShapes(editor))
        .toEqual([['rectangle 10 15 14 5 #0000ff', 'rectangle 30 10 10 5 #0f6cbd']]);
      await page.screenshot({ path: info.outputPath('back.png') });
    });
