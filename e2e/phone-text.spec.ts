/*
 * Goes through the editor on small touch screens and collects faults at many stops: accessibility
 * violations, controls that are too small, and controls that lie off the screen. One long pass
 * reads, edits, saves and leaves, once with the phone upright and once sideways. The other tests
 * take space away, either by shrinking the window or by faking a keyboard that lies over the page,
 * and check that enough of the document and its controls stays in view.
 */
import axe from 'axe-core';
import type { Locator } from '@playwright/test';
import { expect, test, type Editor } from './editor';

// Each step waits for the core, and axe looks at the whole page.
test.slow();

const documentName = 'The roof garden.text';

/** What is wrong with the page as it stands: for assistive technology, and for a thumb. */
async function findFaults({ page }: Editor): Promise<string[]> {
  // Loads axe into the page as source text, because functions passed to evaluate run in the
  // browser and cannot reach what is imported here.
  await page.evaluate(axe.source);
  return page.evaluate(async () => {
    const { violations } = await (globalThis as unknown as { axe: typeof axe }).axe.run(document, {
      runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'],
      // The page does its own zooming.
      rules: { 'meta-viewport': { enabled: false } },
    });
    // Only strings leave the browser, one for a violated rule with the markup of its elements, so
    // a failed comparison with the empty list shows where to look.
    const faults = violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join()}`);
    for (const element of document.querySelectorAll<HTMLElement>('button, input, select, [role=tab]')) {
      const { width, height, left, right, bottom } = element.getBoundingClientRect();
      // Skips what no thumb can meet: elements at most one pixel wide, and those hidden by style.
      if (width <= 1 || !element.checkVisibility({ visibilityProperty: true })) continue;
      // Bars, wizard pages and tabs can be scrolled, so their controls may lie outside the window.
      // They still have to be big enough.
      const isScrolled = element.closest('.bar-row, .mobile-wizard-page, .ui-tabs') !== null;
      // The smaller side decides: a button of 60 by 43 pixels is reported, one of 44 by 44 is not.
      if (Math.min(width, height) < 43.5) faults.push(`too small: ${element.outerHTML}`);
      if (!isScrolled && (left < 0 || right > innerWidth || bottom > innerHeight))
        faults.push(`beyond the edge: ${element.outerHTML}`);
    }
    return faults;
  });
}

for (const [how, viewport] of [
  ['upright', { width: 320, height: 568 }],
  ['sideways', { width: 740, height: 360 }],
] as const)
  test.describe(`with a phone that is held ${how}`, () => {
    test.use({ viewport, isMobile: true, hasTouch: true });

    test('a thumb reads, writes, formats, inserts, takes back, searches, saves and leaves', async ({
      editor,
    }) => {
      const { page, core } = editor;
      const button = (name: string): Locator => page.getByRole('button', { name, exact: true });
      const isFine = async (): Promise<void> => expect(await findFaults(editor)).toEqual([]);
      // Taps the entries one after another, which leads down through nested menus. Hidden ones are
      // filtered out, since another page of the panel may hold the same words.
      const choose = async (...names: string[]): Promise<void> => {
        for (const name of names)
          await page
            .locator('#mobile-wizard')
            .getByText(name, { exact: true })
            .filter({ visible: true })
            .tap();
      };

      await editor.visit(documentName);
      await editor.isReady();
      await expect(page.getByLabel('Document name')).toHaveValue(documentName);
      await isFine();

      await button('Edit').tap();
      await editor.type('Hello ');
      // 'Hello ' has six characters, hence the 6. Undo is looked at only after they have arrived.
      await core.receives(/^textinput /, 6);
      await expect(button('Undo')).toBeEnabled();
      await button('Bold').tap();
      await expect(button('Bold')).toHaveAttribute('aria-pressed', 'true');
      await isFine();

      await button('Insert').tap();
      await choose('Table');
      await isFine();
      await choose('Insert Table');
      await core.receives(/InsertTable\?Columns=2&Rows=2/);
      await expect(button('Undo')).toBeVisible();
      // The caret stands in the table, which brings the tools for it.
      await expect(button('Rows Above')).toBeVisible();
      // Undo may take back the table but not the text typed before it: the saved file must still
      // contain 'Hello ' at the end.
      await button('Undo').tap();
      await expect(button('Rows Above')).toBeHidden();

      await button('Insert').tap();
      await choose('Comment');
      await editor.type('Why?');
      await isFine();
      await button('Save').tap();
      await expect(page.locator('#mobile-wizard').getByText('Why?', { exact: true })).toBeVisible();
      await isFine();
      await page.goBack();
      // Who was writing goes on with that.
      await expect(page.locator('#clipboard-area')).toBeFocused();

      await button('Show the search bar').tap();
      await editor.type('Carrots');
      await core.receives(/ExecuteSearch .*Carrots/);
      await expect(button('Find Next')).toBeEnabled();
      await isFine();
      await button('Hide the search bar').tap();

      await button('Menu').tap();
      await isFine();
      await choose('File', 'Save');
      await expect(page.locator('#mobile-wizard')).toBeHidden();
      await expect.poll(() => core.readFile(documentName)).toContain('Hello ');

      await button('Done').tap();
      await expect(button('Edit')).toBeVisible();
      await expect(page.locator('#toolbar-down')).toBeHidden();
    });
  });

test.describe('with a phone that is held sideways, and its keyboard', () => {
  test.use({ viewport: { width: 568, height: 320 }, isMobile: true, hasTouch: true });

  // Least height of the document area: 3 lines of 24 pixels make 72 for the text, and 4 rows of 20
  // make 80 for the sheet.
  for (const [name, leastPixels] of [
    [documentName, 3 * 24],
    // The headers are as high as a row.
    ['A year at home.sheet', 4 * 20],
  ] as const)
    test(`one sees three lines of "${name}" while one writes`, async ({ editor, page }) => {
      await editor.open(name);
      await page.touchscreen.tap(300, 180);
      await page.evaluate(() => mivo.Map.THIS!.focus(true));
      // The shrinking window stands for a keyboard that takes its space from the page. At 140
      // pixels, everything around the document may use at most 68 beside the text and 60 beside
      // the sheet.
      for (const height of [235, 160, 140]) {
        await page.setViewportSize({ width: 568, height });
        await expect
          .poll(async () => (await page.locator('#document-container').boundingBox())!.height)
          .toBeGreaterThanOrEqual(leastPixels);
      }
    });
});

test.describe('with a phone whose keyboard lies over the page', () => {
  // A plain object of the test, which hides the global of that name in this block. With 440 of 780
  // pixels visible, the keyboard covers the lower 340.
  const window = { width: 390, height: 780 };
  const visibleHeight = 440;
  test.use({ viewport: window, isMobile: true, hasTouch: true });

  test('nothing that one needs is behind it', async ({ editor, page }) => {
    // Replaces visualViewport before the scripts of the page run, so this has to come before the
    // document is opened. From then on the height changes only by showHeight, which also sends the
    // resize event that a browser would send.
    await page.addInitScript((height) => {
      const visible = Object.assign(new EventTarget(), { height, scale: 1 });
      Object.defineProperty(globalThis, 'visualViewport', { value: visible });
    }, window.height);
    const showHeight = (height: number): Promise<void> =>
      page.evaluate((height) => {
        Object.assign(visualViewport!, { height });
        visualViewport!.dispatchEvent(new Event('resize'));
      }, height);
    // Polls the lower edge of an element, because the page needs time to move things: top plus
    // height may come to at most 440.
    const isAbove = async (target: Locator): Promise<void> => {
      await target.waitFor();
      await expect
        .poll(async () => {
          const { y, height } = (await target.boundingBox())!;
          return y + height;
        })
        .toBeLessThanOrEqual(visibleHeight);
    };

    await editor.open(documentName);
    // At 600 the tap lies below the later limit of 440, so the caret starts where the keyboard
    // will be and has to be brought up.
    await page.touchscreen.tap(150, 600);
    await editor.core.receives(/^mouse type=buttonup/);
    await showHeight(visibleHeight);
    await isAbove(page.locator('.caret-handle'));
    await page.getByRole('button', { name: 'Align', exact: false }).first().tap();
    await isAbove(page.getByRole('menu'));
    await editor.press('Escape');
    await page.evaluate(() => mivo.Map.THIS!.insertComment());
    await isAbove(page.getByRole('button', { name: 'Save', exact: true }));
    // The keyboard goes away again and the map has to take back its room. More than 600 pixels
    // cannot be reached if it keeps to the 440 of before.
    await showHeight(window.height);
    await expect.poll(async () => (await page.locator('#map').boundingBox())!.height).toBeGreaterThan(600);
  });
});
