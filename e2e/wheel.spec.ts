/*
 * Turns the wheel over an open document and checks that plain turns scroll it and turns with Ctrl
 * zoom it. Every test starts with the pointer over the document and reads position, zoom and page
 * offset back from the map. The helper that begins a zoom leaves Ctrl held down, so a plain click
 * needs it released first.
 */
import { expect, test, type Editor } from './editor';

async function openAtWheel(editor: Editor) {
  await editor.open('The lighthouse.txt');
  await editor.page.mouse.move(600, 400);
  const view = (): Promise<{ y: number; zoom: number; page: number }> =>
    editor.page.evaluate(() => {
      const map = mivo.Map.THIS!;
      // Zero only while the page is neither scrolled nor pinched larger, as a scale of 1 adds
      // nothing.
      const page = document.scrollingElement!.scrollTop + (visualViewport!.scale - 1);
      return { y: map.getPixelBounds().min.y, zoom: map.getZoom(), page };
    });
  return { wheel: editor.page.mouse, view };
}

/** Turns the wheel with Ctrl, and waits until the zoom is under way. It then takes another turn for a while. */
async function beginZoom({ page }: Editor): Promise<void> {
  await page.evaluate(() => (mivo.Map.THIS!.options.wheelZoomStepEndAfter = 3000));
  await page.keyboard.down('Control');
  await page.mouse.wheel(0, -100);
  await expect(page.locator('.cursor-overlay')).toHaveCSS('opacity', '0');
}

test('the wheel scrolls the document and never the page', async ({ editor }) => {
  const { wheel, view } = await openAtWheel(editor);
  await wheel.wheel(0, 300);
  await expect.poll(view).toEqual({ y: 300, zoom: 10, page: 0 });
});

test('with Ctrl it zooms, one level for each turn, and asks for the new level once', async ({ editor }) => {
  const { wheel, view } = await openAtWheel(editor);
  await beginZoom(editor);
  // A turn of 3 counts as much as one of 100: the first led from 10 to 11, this one leads to 12.
  await wheel.wheel(0, -3);
  await expect.poll(view).toMatchObject({ zoom: 12, page: 0 });
  await editor.core.receives(/^clientzoom .* tiletwipwidth=2667 /);
  const levels = (await editor.core.received('clientzoom')).map(({ text }) => text.split('=').at(-1));
  // Drops repeats in a row; level 11, passed on the way, must not show up between the two.
  expect(levels.filter((level, i) => level !== levels[i - 1])).toEqual(['3840', '2667']);

  // Until all of the new level is on screen, a turn counts for nothing.
  await expect(editor.page.locator('.cursor-overlay')).toHaveCSS('opacity', '1');
  await wheel.wheel(0, 100);
  await expect.poll(view).toMatchObject({ zoom: 11 });
});

test('a click right after a turn with Ctrl goes where the zoomed document shows it', async ({ editor }) => {
  const { wheel, view } = await openAtWheel(editor);
  await beginZoom(editor);
  await editor.page.keyboard.up('Control');
  await wheel.click(600, 250);
  expect(await view()).toMatchObject({ zoom: 11 });
  const place = await editor.page.evaluate(() => {
    const map = mivo.Map.THIS!;
    // Worked out after the zoom from the clicked point, so a click sent by the old scale would not
    // match.
    const { x, y } = map.docLayer!.latLngToTwips(map.mouseEventToLatLng({ clientX: 600, clientY: 250 }));
    return `x=${x} y=${y}`;
  });
  await editor.core.receives(new RegExp(`^mouse type=buttondown ${place} `));
});
