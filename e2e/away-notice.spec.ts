/*
 * Checks what one sees, and what becomes of typed text, while the document has lost its
 * connection. The tests open a document, cut it off through FailingNetwork or through the core,
 * and look at the page, in some cases also at the saved file. Text with a known place goes in by
 * itself; text without one is put on offer until one chooses a place. Where FailingNetwork is
 * used, it is set up before the document is opened.
 */
import { expect, test } from './editor';
import { FailingNetwork } from './failing-network';
import { findCell } from './sheet-cells';
import { cellsIn } from './typed-cells';

/**
 * Anchored at both ends, so a notice that says anything more does not match.
 */
const notice = /^The server has been disconnected\. It comes back by itself\. What you type is kept\.$/;
const offer = 'This was typed while the document was away, and has not been inserted: lost';

for (const [device, viewport] of [
  ['a desktop', undefined],
  ['a phone with its keyboard', { width: 390, height: 440 }],
  ['a phone on its side', { width: 780, height: 360 }],
] as const)
  test.describe(`on ${device}`, () => {
    // Without a viewport of its own, the desktop keeps the configured one, and a mouse.
    if (viewport) test.use({ viewport, isMobile: true, hasTouch: true });

    test('one reads that the document is away, and what has no place, and goes on in the last line in sight', async ({
      editor,
      core,
      page,
    }) => {
      const network = await FailingNetwork.under(editor);
      await core.writeFile('Long.txt', 'A line of its own\n'.repeat(99));
      await editor.open('Long.txt');
      const { x, y, height } = (await page.locator('#map').boundingBox())!;
      const press = (down: number): Promise<void> =>
        viewport ? page.touchscreen.tap(x + 120, y + down) : page.mouse.click(x + 300, y + down);
      // Ten pixels above the lower edge is the last line in sight, which the notice would cover if
      // nothing moved.
      await press(height - 10);
      await page.locator('.blinking-cursor').waitFor();
      await editor.isAtRest();
      network.breakDown();
      await editor.sees(notice);
      await editor.type('kept');
      await expect(page.locator('.held-text')).toHaveText('kept');
      await expect(page.locator('.held-text')).toBeInViewport({ ratio: 1 });
      // The press asks for a new place, which nobody can confirm while away; so 'lost' is offered,
      // whereas 'kept' is held where the caret was.
      await press(40);
      await editor.type('lost');
      network.end();
      await editor.sees(offer);
      await editor.seesNo(notice);
      await editor.press('Control+b');
      await editor.sees('Click where this belongs, or select the text for it.');
      const [hint, note] = await Promise.all(
        ['.snackbar', '.offered-text'].map((notice) => page.locator(notice).boundingBox()),
      );
      expect(hint!.y + hint!.height, 'the end of a short notice').toBeLessThanOrEqual(note!.y);
      // The first key shows where that would be.
      await expect(page.getByRole('button', { name: 'Insert here' })).toBeDisabled();
      await editor.press('ArrowUp');
      await expect(page.locator('.blinking-cursor')).toBeInViewport({ ratio: 1 });
      await editor.click('Insert here');
      await editor.seesNo(offer);
      await editor.press('Control+s');
      // ArrowUp has only shown the place and not moved it: 'lost' follows directly on 'kept'.
      await expect.poll(() => core.readFile('Long.txt')).toContain('keptlost');
    });
  });

test('of a connection that is back in a moment, one reads nothing, unless one asks for more than it can do', async ({
  editor,
  core,
  page,
}) => {
  const network = await FailingNetwork.under(editor);
  await editor.open('Welcome.txt');
  await editor.isAtRest();
  // The array lives in the page, and the handle reads it anew each time. It collects the text of
  // the notes as they change, so even a notice too brief for polling leaves a trace.
  const shown = await page.evaluateHandle(() => {
    const texts: string[] = [];
    const notes = document.getElementById('document-notes')!;
    new MutationObserver(() => texts.push(notes.textContent)).observe(notes, { childList: true });
    return texts;
  });
  await core.dropConnections();
  // Opening was the first load; the second shows that the page has come back.
  await core.receives(/^load /, 2);
  await editor.isReady();
  await page.waitForFunction(() => !mivo.Map.THIS!.isAway);
  expect(await shown.jsonValue()).toEqual([]);

  network.breakDown();
  // Being away shows nothing at once; the key below asks for more than can be done, and brings the
  // notice.
  await page.waitForFunction(() => mivo.Map.THIS!.isAway);
  await editor.press('Control+b');
  expect(await shown.jsonValue()).toEqual([expect.stringMatching(notice)]);
  // It does not come a second time.
  await editor.press('Control+b');
  network.end();
  // The empty text is the notice going away. A second notice would be one more entry.
  await expect.poll(() => shown.jsonValue()).toEqual([expect.stringMatching(notice), '']);
});

test('what one wants to search for meanwhile is not typed into the text, and Escape leads back there', async ({
  editor,
  core,
  page,
}) => {
  await editor.open('Welcome.txt');
  await core.disturb({ isRefusing: true });
  await core.dropConnections();
  await editor.sees(notice);
  await editor.press('Control+F');
  await editor.type('sought');
  await editor.press('Escape');
  // Only this word may turn up in the offer; 'sought' belongs to the search alone.
  await editor.type('kept');
  // Whoever has searched may mean what was to be found.
  await expect(page.locator('.offered-text q')).toHaveText('kept');
});

test.describe('on a phone on its side', () => {
  test.use({ viewport: { width: 667, height: 375 }, isMobile: true, hasTouch: true });

  test('what is on offer leaves something of the sheet in sight above the keyboard', async ({
    editor,
    page,
  }) => {
    const network = await FailingNetwork.under(editor);
    await editor.open('A year at home.sheet');
    await editor.isAtRest();
    const map = page.locator('#map');
    const tap = async (): Promise<void> => {
      const { x, y } = (await map.boundingBox())!;
      await page.touchscreen.tap(x + 60, y + 15);
    };
    await tap();
    // 150 pixels are what a keyboard on the screen leaves of the 375.
    await page.setViewportSize({ width: 667, height: 150 });
    network.breakDown();
    await editor.sees(notice);
    await tap();
    await editor.type('typed where nobody knows, and so much that it has no room in one line');
    const heights = (): Promise<number[]> =>
      Promise.all(
        ['#map', '#document-notes'].map(async (part) => (await page.locator(part).boundingBox())!.height),
      );
    // First with notice and offer together, then with the offer alone; the order cannot be turned,
    // since the second round ends the outage.
    for (const isAway of [true, false]) {
      if (!isAway) {
        network.end();
        await editor.seesNo(notice);
      }
      await expect(page.getByRole('button', { name: 'Discard' })).toBeInViewport({ ratio: 1 });
      const [sheet, notes] = await heights();
      expect([sheet! > 30, notes! < 40]).toEqual([true, true]);
    }
  });

  test('figures for several cells are offered line by line, and inserted one below the other', async ({
    editor,
    core,
    page,
  }) => {
    const network = await FailingNetwork.under(editor);
    await core.writeFile('Costs.sheet', '{"sheets":[{"name":"One","cells":{}}]}');
    await editor.open('Costs.sheet');
    await editor.isAtRest();
    const tapCell = async (column: number, row: number): Promise<void> => {
      const { x, y } = await findCell(page, column, row);
      await page.touchscreen.tap(x, y);
    };
    network.breakDown();
    await editor.sees(notice);
    // Cells count from 0: this is B2, the next one A3, and the last C1. Each line typed is one
    // figure, so 12, 30 and 45 run from C1 down to C3, and nothing is left in B2 or A3.
    await tapCell(1, 1);
    await editor.type('12\n30\n');
    // The offer has moved the sheet by then.
    await expect(page.locator('.offered-text')).not.toHaveAttribute('aria-disabled');
    await tapCell(0, 2);
    await editor.type('45');
    await expect(page.locator('.offered-text q')).toHaveText('12 30 45');
    network.end();
    await editor.seesNo(notice);
    await editor.takesALook();
    await tapCell(2, 0);
    await editor.click('Insert here');
    await editor.press('Control+s');
    await expect
      .poll(async () => cellsIn(await core.readFile('Costs.sheet')))
      .toEqual({ C1: '12', C2: '30', C3: '45' });
  });
});

for (const name of ['Long.txt', 'The night train.slides'])
  test(`the notice moves nothing in ${name} for longer than it is there`, async ({ editor, core, page }) => {
    await core.writeFile('Long.txt', 'line\n'.repeat(200));
    const network = await FailingNetwork.under(editor);
    await editor.open(name);
    const { x, y, width, height } = (await page.locator('#map').boundingBox())!;
    const isText = name.endsWith('.txt');
    // The notice would cover the last line.
    if (isText) await page.mouse.click(x + width / 2, y + height - 12);
    await editor.isAtRest();
    const top = (): Promise<number> => page.evaluate(() => mivo.Map.THIS!.getPixelBounds().min!.y);
    const before = await top();
    network.breakDown();
    await editor.sees(notice);
    const noticeHeight = (await page.locator('#document-notes').boundingBox())!.height;
    // A text makes room by scrolling: with a top of 500 and a notice of 40 it stands at 540.
    // Slides stay where they are.
    await expect.poll(top).toBe(before + (isText ? noticeHeight : 0));
    network.end();
    await editor.seesNo(notice);
    // Once the notice is gone, the view is back at exactly the same pixel.
    await expect.poll(top).toBe(before);
  });
