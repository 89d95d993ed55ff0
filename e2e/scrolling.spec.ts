/*
 * Drags the scroll bar of a long text with the pointer leaving it on the way, then checks that the
 * view has reached the end, that typing still works, and that the core got none of the presses.
 */
import { expect, test } from './editor';

for (const deviceScaleFactor of [1, 2]) {
  test.describe(`at pixel ratio ${deviceScaleFactor}`, () => {
    test.use({ deviceScaleFactor });

    test('the scroll bar leads to the end of a document, in which one types on', async ({ editor }) => {
      const { page, core } = editor;
      await core.writeFile('Long.txt', 'A line.\n'.repeat(2000));
      await editor.open('Long.txt');
      const { x, y, width, height } = (await page.locator('#map').boundingBox())!;
      const bar = x + width - 16;
      await page.mouse.move(bar, y + 40);
      await page.mouse.down();
      await page.mouse.move(bar, y + 100, { steps: 3 });
      // Nobody holds the pointer on the bar all the way.
      await page.mouse.move(bar - 300, y + height + 20);
      await page.mouse.up();
      await page.mouse.dblclick(bar, y + height - 20);
      // The distance in pixels from the lower edge of the view to the end of the document. It is 0
      // at the very end, and one pixel is allowed for rounding.
      const toEnd = (): Promise<number> =>
        page.evaluate(() => {
          const map = mivo.Map.THIS!;
          return map.getDocSize().y - map.getPixelBounds().max.y;
        });
      expect(Math.abs(await toEnd())).toBeLessThanOrEqual(1);

      await editor.type('On');
      await core.receives(/^textinput .*text=O/);
      expect(await core.received('mouse type=button')).toEqual([]);
    });
  });
}
