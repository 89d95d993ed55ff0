import type { Page } from '@playwright/test';
import { expect, test } from './editor';

/** The mean colour of each small slide, which tells them apart; "" where there is no picture yet. */
function coloursOf(page: Page): Promise<string[]> {
  return page.$$eval('.preview-img', (images) =>
    images.map((image) => {
      if (!(image instanceof HTMLImageElement) || !image.src.startsWith('blob:')) return '';
      const context = new OffscreenCanvas(1, 1).getContext('2d')!;
      context.drawImage(image, 0, 0, 1, 1);
      return [...context.getImageData(0, 0, 1, 1).data].join();
    }),
  );
}

async function readColours(page: Page, count: number): Promise<string[]> {
  await expect(async () => {
    const colours = await coloursOf(page);
    expect(colours).toHaveLength(count);
    expect(colours).not.toContain('');
  }).toPass();
  return coloursOf(page);
}

test('small slides keep their pictures while one user moves and deletes slides and another watches', async ({
  editor,
}) => {
  const { page } = editor;
  await editor.open('The night train.slides');
  const other = await editor.invite();
  await other.open('The night train.slides');
  await page.bringToFront();
  const [train, sleep, times, end] = await readColours(page, 4);
  const thumbnails = page.locator('.preview-img');
  const expectOrder = async (...colours: (string | undefined)[]): Promise<void> => {
    for (const user of [page, other.page]) await expect.poll(() => coloursOf(user)).toEqual(colours);
  };

  await thumbnails.nth(3).click();
  await thumbnails.nth(3).dragTo(page.locator('#first-drop-site'));
  await expectOrder(end, train, sleep, times);

  await thumbnails.nth(0).click();
  await thumbnails.nth(1).click({ modifiers: ['Shift'] });
  await page.locator('#tb_presentation-toolbar_item_deletepage').click();
  await page.getByRole('button', { name: 'OK' }).click();
  await expectOrder(sleep, times);
  await expect(thumbnails.nth(0)).toHaveClass(/preview-img-currentpart/);
});

test('the keyboard goes from slide to slide in the strip, and moves them', async ({ editor }) => {
  const { page } = editor;
  await editor.open('The night train.slides');
  const [train, sleep, times, end] = await readColours(page, 4);
  await page.getByRole('option').first().focus();
  await page.keyboard.press('ArrowDown');
  await expect(page.getByRole('option', { selected: true })).toHaveAccessibleName('preview of page 2');
  await page.keyboard.press('Control+ArrowDown');
  await expect.poll(() => coloursOf(page)).toEqual([train, times, sleep, end]);
  await expect(page.getByRole('option', { selected: true })).toBeFocused();
});
