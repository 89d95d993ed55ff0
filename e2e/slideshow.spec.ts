/*
 * Plays slides in an iframe laid over the editor and prints documents of four kinds, driving both
 * through the page as a user would. The slideshow tests look at two sides: inside the frame, which
 * slide shows and whether it has the keyboard, and outside it, whether the editor keeps its view,
 * slide and document. Focus matters throughout, because a key pressed before the frame has it goes
 * to the editor instead. For printing, the print function is replaced before the page loads and
 * leaves a mark that can be read from outside.
 */
import { type Editor, expect, test } from './editor';
import { locate } from './slide-places';

/** The key takes the frame away that it is pressed in, which may then never confirm it. */
function leave(editor: Editor): void {
  // The press is not awaited, so a caller has to wait for the frame to go by itself. The empty
  // catch keeps a late failure of the press from ending the run as an unhandled rejection.
  editor.press('Escape').catch(() => {});
}

test('slides play on the whole screen from the present one on, and the editor is as before', async ({
  editor,
}) => {
  const { page } = editor;
  await editor.open('The night train.slides');
  await editor.press('PageDown');
  await editor.sees('Slide 2 of 4');
  await editor.press('Control++');
  // The wheel acts where the mouse is, so the mouse has to be over the document first.
  await page.mouse.move(700, 400);
  await page.mouse.wheel(0, 200);
  // Zoom and scrolling were changed before this is first read, so a view that is merely reset to
  // its start after the show would not equal it.
  const place = (): Promise<unknown> => page.evaluate(() => globalThis.mivo!.Map.THIS!.getPixelBounds());
  const placeBefore = await place();
  await page.locator('#main-menu').getByText('Slide', { exact: true }).click();
  await page.getByText('Present current slide').click();
  await page.waitForFunction(() => document.fullscreenElement instanceof HTMLIFrameElement);
  // Each slide has an image of its own, and those not on show carry a display attribute. The
  // checks on this locator need it to match one image, since Playwright refuses an attribute check
  // on several.
  const shown = page.frameLocator('iframe.slideshow-frame').locator('image:not([display])');
  const slides = page.frameLocator('iframe.slideshow-frame').locator('image');
  await expect(slides).toHaveCount(4);
  const addressOf = (slide: number): Promise<string | null> => slides.nth(slide).getAttribute('data-picture');
  // Counting starts at 0, so 1 is the second slide, the one the editor was on.
  await expect(shown).toHaveAttribute('href', (await addressOf(1))!);
  // A long talk would begin with a black screen if the browser had to read all of its pictures first.
  await expect(slides.nth(3)).not.toHaveAttribute('href');
  // What others wrote into the slides must not reach the editor.
  const canReach = (frame: HTMLIFrameElement): boolean => frame.contentDocument !== null;
  // A browser gives null as the contentDocument of a frame of another origin, which shows that the
  // two are kept apart in both directions.
  expect(await page.locator('iframe.slideshow-frame').evaluate(canReach)).toBe(false);
  // Keys pressed before that would be lost.
  const hasKeyboard = (): boolean => document.readyState === 'complete' && document.hasFocus();
  await expect.poll(() => slides.first().evaluate(hasKeyboard)).toBe(true);
  await editor.press('ArrowRight');
  await expect(shown).toHaveAttribute('href', (await addressOf(2))!);
  // What the window does by itself when it fills a larger screen, and when it leaves that again.
  const size = page.viewportSize()!;
  await page.setViewportSize({ width: 1920, height: 1080 });
  // Evaluated on an element of the frame, so these are the measures of the frame's own window and
  // not of the page around it.
  await expect.poll(() => slides.first().evaluate(() => [innerWidth, innerHeight])).toEqual([1920, 1080]);
  leave(editor);
  await expect(page.locator('iframe.slideshow-frame')).toHaveCount(0);
  // The pixel bounds depend on the size of the window, so it has to be restored before they are
  // compared.
  await page.setViewportSize(size);
  await expect.poll(() => page.evaluate(() => document.body.style.width)).toBe('');
  expect(await page.evaluate(() => document.fullscreenElement)).toBeNull();
  await expect.poll(place).toEqual(placeBefore);

  // The show had gone on to slide 3 while the editor stayed on 2. One step from there gives 3; had
  // the editor followed the show, it would give 4.
  await editor.press('PageDown');
  await editor.sees('Slide 3 of 4');
});

test('where the browser allows no full screen, slides fill the page and end on Escape or by their button', async ({
  editor,
}) => {
  const { page } = editor;
  await page.addInitScript(() => {
    // Init scripts run before those of the page, so this has to be registered before the document
    // is opened.
    Element.prototype.requestFullscreen = () => Promise.reject(new TypeError('Not allowed'));
  });
  await editor.open('The night train.slides');
  const frame = page.locator('iframe.slideshow-frame');
  const slides = page.frameLocator('iframe.slideshow-frame').locator('image');
  await editor.press('F5');
  await expect(slides).toHaveCount(4);
  expect(await frame.boundingBox()).toMatchObject({ x: 0, y: 0, ...page.viewportSize() });
  // The picture with which it begins has gone.
  await expect(frame).toHaveCSS('background-image', 'none');
  await slides.first().click();
  leave(editor);
  await expect(frame).toHaveCount(0);

  await editor.press('F5');
  await expect(slides).toHaveCount(4);
  await editor.click('Close');
  await expect(frame).toHaveCount(0);
  await editor.press('PageDown');
  await editor.sees('Slide 2 of 4');
});

test('steps that are one too many at the end of a show change nothing in the document', async ({
  editor,
}) => {
  const { core, page } = editor;
  const box = { kind: 'rectangle', x: 3000, y: 3000, width: 3000, height: 1500, fill: '#2b7a4b' };
  await core.writeFile('Shape.slides', JSON.stringify({ slides: [{ shapes: [box] }] }));
  await editor.open('Shape.slides');
  // The middle of the box in document units: 3000 + 3000 / 2 = 4500 and 3000 + 1500 / 2 = 3750.
  await page.mouse.click(...(await locate(page, [4500, 3750])));
  // Eight handles mean that the shape is selected, so that an arrow key reaching the editor would
  // have something to act on.
  await expect(page.locator('.drag-transform-marker')).toHaveCount(8);
  await editor.press('F5');
  const slides = page.frameLocator('iframe.slideshow-frame').locator('image');
  await expect.poll(() => slides.first().evaluate(() => document.hasFocus())).toBe(true);
  // There is one slide, so five steps are more than the show can take, and the later ones may be
  // pressed when its frame has already gone.
  for (let step = 0; step < 5; step += 1) await editor.press('ArrowRight');
  await expect(page.locator('iframe.slideshow-frame')).toHaveCount(0);
  expect(await core.received('key type=input')).toEqual([]);
});

for (const name of [
  'The night train.slides',
  'A flat for two.drawing',
  'A year at home.sheet',
  'The roof garden.text',
])
  test(`"${name}" is printed without leaving it`, async ({ editor }) => {
    const { page } = editor;
    // The real one would end a browser without windows.
    await page.addInitScript(() => {
      // The script runs in every frame, so it is the frame asking for the print that writes its
      // own protocol onto the topmost page. The value "blob:" therefore tells that a separate
      // document was printed, and not the editor.
      globalThis.print = () => top!.document.documentElement.setAttribute('data-printed', location.protocol);
    });
    await editor.open(name);
    await editor.press('Control+P');
    await expect(page.locator('html')).toHaveAttribute('data-printed', 'blob:');
  });
