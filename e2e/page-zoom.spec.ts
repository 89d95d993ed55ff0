/*
 * Pinches with two fingers on a phone-sized page and tells two zooms apart: that of the page
 * itself and that of the map inside it. Each pinch goes through raw touches, and the results are
 * polled, as both zooms may settle later.
 */
import { devices } from '@playwright/test';
import { expect, test } from './editor';
import { Fingers, type Place } from './fingers';

/**
 * Without the browser type, the phone's settings leave the choice of browser to the configuration.
 */
const { defaultBrowserType: _browser, ...phone } = devices['Pixel 7'];
test.use(phone);

test('two fingers on a bar enlarge the page, and make it small again wherever they are', async ({
  editor,
  page,
}) => {
  await editor.open('The lighthouse.txt');
  const fingers = new Fingers(await page.context().newCDPSession(page));
  const pinch = async (y: number, from: number, to: number, stepCount = 20): Promise<void> => {
    // The distance counts from the middle at 200, so 40 puts the fingers at 160 and 240.
    const placesAt = (distance: number): Place[] => [
      [200 - distance, y],
      [200 + distance, y],
    ];
    await fingers.touch(placesAt(from).slice(0, 1), 30);
    await fingers.touch(placesAt(from), 30);
    for (let step = 1; step <= stepCount; step += 1)
      await fingers.move(placesAt(from + ((to - from) * step) / stepCount), 16);
    await fingers.touch([]);
  };
  const scales = (): Promise<unknown[]> =>
    page.evaluate(() => [visualViewport!.scale > 1.5, globalThis.mivo.Map.THIS!.getZoom() > 10]);
  await pinch(20, 40, 120);
  await expect.poll(scales).toEqual([true, false]);
  await pinch(400, 150, 30);
  await expect.poll(scales).toEqual([false, false]);
  await pinch(400, 50, 100);
  await expect.poll(scales).toEqual([false, true]);
  // Quick fingers begin again before the last zoom is over.
  const zoom = (): Promise<number> => page.evaluate(() => globalThis.mivo.Map.THIS!.getZoom());
  const before = await zoom();
  // Two pinches must make four levels.
  await pinch(400, 75, 50, 4);
  await pinch(400, 75, 50, 4);
  await expect.poll(zoom).toBe(before - 4);
});
