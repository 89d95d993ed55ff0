/*
 * Checks which part of a document the window shows after resizing, scrolling and typing, by one
 * user or by two. The positions are read from the map inside the page and come back as plain
 * numbers. Where the view has yet to move, the checks are repeated until they hold; where it must
 * stay, the tests first wait for what could have moved it and then read once.
 */
import { expect, test, type Editor } from './editor';

/** Where the document's left edge and its middle are in the window, in CSS pixels. */
function placeOf({ page }: Editor): Promise<{ left: number; middle: number; width: number }> {
  // The point 0, 0 is the document's left edge. With a document 700 wide in a window of 900, left
  // is 100 and the middle 450.
  return page.evaluate(() => {
    const map = globalThis.mivo.Map.THIS!;
    const left = map.latLngToContainerPoint({ lat: 0, lng: 0 }).x;
    return { left, middle: left + map.getDocSize().x / 2, width: map.getSize().x };
  });
}

test('a page stays in the middle of the window and fits into it when that gets another size', async ({
  editor,
}) => {
  await editor.open('The lighthouse.txt');
  for (const width of [1300, 600, 900]) {
    await editor.page.setViewportSize({ width, height: 700 });
    await expect(async () => {
      const place = await placeOf(editor);
      // Comes first, so that positions from before the resize don't count.
      expect(place.width).toBe(width);
      expect(Math.abs(place.middle - width / 2)).toBeLessThan(2);
      expect(place.left).toBeGreaterThan(0);
    }).toPass();
  }
  expect(await editor.page.evaluate(() => mivo.Map.THIS!.getZoom())).toBe(10);
});

test('on a slow line, whoever writes or clicks and then scrolls reads on there, and comes back by writing on', async ({
  editor,
  page,
  core,
}) => {
  await core.writeFile('Long.txt', 'A line.\n'.repeat(500));
  await editor.open('Long.txt');
  const topOf = (): Promise<number> => page.evaluate(() => mivo.Map.THIS!.scrollOffset().y);
  const scroll = async (): Promise<void> => {
    // The wheel call returns before the page has scrolled, so the offset may be read only after
    // the rest.
    await page.mouse.wheel(0, 1500);
    await editor.isAtRest();
  };
  await page.mouse.click(600, 400);
  await editor.isAtRest();
  await core.disturb({ answerDelayMs: 300 });
  await editor.type('here');
  await scroll();
  // The late answers to "here" must not pull the view back to the caret.
  expect(await topOf()).toBe(1500);
  await editor.type(', too');
  await expect.poll(topOf).toBeLessThan(400);
  await page.mouse.click(600, 400);
  const before = await topOf();
  await scroll();
  expect(await topOf()).toBe(before + 1500);
});

test('whoever types below the window sees what is typed, and nobody else is moved', async ({ editor }) => {
  await editor.open('The lighthouse.txt');
  const other = await editor.invite();
  await other.open('The lighthouse.txt');
  const topOf = ({ page }: Editor): Promise<number> =>
    page.evaluate(() => globalThis.mivo.Map.THIS!.scrollOffset().y);

  await editor.page.bringToFront();
  await editor.press('Control+End');
  await editor.type('The end');
  await expect.poll(() => topOf(editor)).toBeGreaterThan(700);
  await expect(editor.page.locator('.blinking-cursor')).toBeInViewport();
  await other.page.bringToFront();
  // The name shows that news of the writer has arrived here; before that, an offset of 0 would
  // prove nothing.
  await expect(other.page.locator('.caret-name')).toHaveCount(1);
  expect(await topOf(other)).toBe(0);
});

for (const permission of ['edit', 'view'])
  test(`the text stays under the eyes of who reads on while others write further up, with the right to ${permission}`, async ({
    editor,
    core,
    page,
  }) => {
    const lines = Array.from({ length: 400 }, (_, index) => `Line ${index}`);
    await core.writeFile('Long.txt', lines.join('\n'));
    await editor.open('Long.txt', { permission });
    const other = await editor.invite();
    await other.open('Long.txt');
    await page.bringToFront();
    await page.mouse.move(600, 400);
    await page.mouse.wheel(0, 4000);
    const topOf = (): Promise<number> => page.evaluate(() => mivo.Map.THIS!.scrollOffset().y);
    await expect.poll(topOf).toBe(4000);
    const lineHeight = 24;
    await other.page.mouse.click(400, 400);
    // Each Enter above the reader's window pushes the text down by a line, so the offset goes from
    // 4000 to 4024, 4048 and 4072.
    for (const count of [1, 2, 3]) {
      await other.press('Enter');
      await expect.poll(topOf).toBe(4000 + count * lineHeight);
    }
    await other.press('Backspace');
    await expect.poll(topOf).toBe(4000 + 2 * lineHeight);
    // Who only goes elsewhere moves nothing.
    await other.press('ArrowDown');
    await other.type('here');
    await core.receives(/^textinput .*text=e$/);
    await editor.takesALook();
    // Read once and not polled, since 4048 was right before and a poll would pass at once.
    expect(await topOf()).toBe(4000 + 2 * lineHeight);
  });
