/*
 * Runs the editor on text documents and a presentation, and checks scrolling, zooming and the link
 * shown at the caret. The tests act through the `editor` fixture, or push a message in the core's
 * name, and then read the result from the map, from element boxes or from what the core received.
 * As both sides answer in their own time, results are polled.
 */
import { expect, test, type Editor } from './editor';

const shownPart = ({ page }: Editor): Promise<number> =>
  page.evaluate(() => mivo.Map.THIS!.getCurrentPartNumber());

/** Waits until the document's canvas shows no picture but this document's, and that completely. */
async function picturesAreThere({ page }: Editor): Promise<void> {
  await page.waitForFunction(() => {
    const tiles = [...mivo.Map.THIS!.docLayer!.tileRequests.store.tiles.values()];
    // `every` is true for an empty list, so without the length the wait would end before a tile
    // was even requested.
    return tiles.length > 0 && tiles.every(({ loaded }) => loaded);
  });
}

test('the end of 500 pages is there at once, and stays under the pointer while one zooms', async ({
  editor,
}) => {
  await editor.open('500 pages.txt');
  await editor.press('Control+End');
  const { page } = editor;
  await page.waitForFunction(() => mivo.Map.THIS!.getPixelBounds().min.y > 10_000);
  await picturesAreThere(editor);
  const placeOfCaret = async (): Promise<number> => (await page.locator('.blinking-cursor').boundingBox())!.y;
  await expect(page.locator('.blinking-cursor')).toBeInViewport();
  // Both zoom levels are compared with this one place, so small shifts add up and count.
  const before = await placeOfCaret();
  for (const zoom of [12, 13]) {
    await page.evaluate((level) => mivo.Map.THIS!.setZoom(level), zoom);
    await expect.poll(async () => Math.abs((await placeOfCaret()) - before)).toBeLessThan(15);
  }
});

test('who only reads a presentation scrolls from slide to slide', async ({ editor }) => {
  await editor.open('Slides to read.slides');
  await picturesAreThere(editor);
  await editor.page.mouse.move(500, 300);
  await editor.page.mouse.wheel(0, 1300);
  await expect.poll(() => shownPart(editor)).toBe(2);
  await editor.core.receives(/^setclientpart part=2$/);
});

test('one sees where the link under the caret leads, and is asked before one goes there', async ({
  editor,
}) => {
  await editor.open('Welcome.txt');
  const hyperlink = { text: 'here', link: 'https://example.org/a' };
  await editor.core.push(
    `invalidatecursor: ${JSON.stringify({ viewId: '0', rectangle: '3000, 3000, 15, 300', hyperlink })}`,
  );
  await editor.page.getByText('https://example.org/a').click();
  await editor.page.getByRole('button', { name: 'Open link' }).waitFor();
  await editor.press('Escape');

  // A long one covers no more of the text than two lines.
  hyperlink.link += '/and-so-on'.repeat(100);
  await editor.core.push(
    `invalidatecursor: ${JSON.stringify({ viewId: '0', rectangle: '3000, 3000, 15, 300', hyperlink })}`,
  );
  // The link is now 1021 characters long, the 21 from before and 100 times 10.
  const address = editor.page.getByText(hyperlink.link);
  await expect.poll(async () => (await address.boundingBox())!.height).toBeLessThan(40);
});
