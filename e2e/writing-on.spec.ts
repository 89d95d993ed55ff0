/*
 * Checks where keys go after somebody has used a menu, a tool, the sidebar, the search, a notice,
 * a comment or the help. Such uses are functions of the page, mostly built by small helpers from a
 * selector, and tests run through lists of them, then type. The outcome is mostly read from the
 * saved file, as only that tells what has reached the document. Some tests want the text to go on
 * at once, others want certain keys kept away from it, or the search field to keep the focus.
 */
import type { Page } from '@playwright/test';
import { expect, test, type Editor } from './editor';

type Use = (page: Page) => Promise<void>;

/**
 * Nothing is clicked until the returned function gets a page. The keys go to whatever has the
 * focus after the click, not to the selector.
 */
const click =
  (selector: string, ...keys: string[]): Use =>
  async (page) => {
    await page.locator(selector).first().click();
    for (const key of keys) await page.keyboard.press(key);
  };

/** Where nothing stands. */
const clickBeside =
  (selector: string): Use =>
  async (page) => {
    const place = page.locator(selector).first();
    const { width, height } = (await place.boundingBox())!;
    // Counted from the corner of the element: in a box of 1000 by 40, the click lands at 700, 20.
    await place.click({ position: { x: width * 0.7, y: height / 2 } });
  };

const clickNotice =
  (part: string): Use =>
  async (page) => {
    // The action of the button is empty, so that only the click itself can matter for where one
    // writes on.
    await page.evaluate(() => mivo.Map.THIS!.uiManager.showSnackbar('There is news.', 'Read', () => {}));
    await page.locator(`.snackbar ${part}`).click();
  };

/** With the mouse, between a word and the next ones. */
const uses: Record<string, Record<string, Use>> = {
  classic: {
    'a menu that one looks into': click('#menu-view > a', 'Escape'),
    'an entry of a menu': async (page) => {
      await click('#menu-view > a')(page);
      await click('#menu-showruler')(page);
    },
    'a tool': click('#tb_editbar_item_save'),
    'the name of the document, and an empty place': async (page) => {
      await click('#document-name-input')(page);
      await clickBeside('.main-nav')(page);
    },
    'a list of styles that one leaves': click('#tb_editbar_item_styles input', 'Escape'),
    'a palette that one leaves': click('#tb_editbar_item_fontcolor', 'Escape'),
    'the zoom': click('#tb_actionbar_item_zoomin'),
    'the search, and then Escape': async (page) => {
      await click('#search-input')(page);
      await page.keyboard.type('Word');
      await page.keyboard.press('Escape');
      // The word searched for stands at the very start of the text, but the next words are
      // expected at its end, so the caret has to go there first.
      await page.keyboard.press('End');
    },
    'a list of the sidebar that one leaves': click('#sidebar-panel select', 'Escape'),
    'a title of the sidebar': click('#sidebar-panel .ui-expander-label'),
    'an empty place of the sidebar': clickBeside('#sidebar-panel .ui-expander'),
    'the text of a notice': clickNotice('span'),
    'the button of a notice': clickNotice('button'),
    'an arrow that scrolls the tools': async (page) => {
      // Narrow enough for the tools to need an arrow. The size stays for whatever is used later in
      // the same test, so this entry is best kept last.
      await page.setViewportSize({ width: 800, height: 800 });
      await click('#toolbar-up .scroll-arrow.is-end')(page);
    },
  },
  folibar: {
    'another tab': click('[role=tab]:has-text("Insert")'),
    'a tool that opens something, which one leaves': click(
      '[role=tabpanel] [aria-haspopup]:visible',
      'Escape',
    ),
    'a tool in the corner': click('#optionscontainer .vynface'),
    'the search, and then a tool': async (page) => {
      await click('#search-input')(page);
      await click('[role=tab]:has-text("Home")')(page);
      await click('[role=tabpanel] .vynBold .vynface')(page);
    },
  },
};

// The key of each table serves twice: in the title, and as the option with which the document is
// opened.
for (const [userinterfacemode, controls] of Object.entries(uses))
  test.describe(`in between, one uses what stands beside the document (${userinterfacemode})`, () => {
    test.use({ coreOptions: { pageVariables: {} } });

    test('and writes on where the caret is', async ({ editor, page }) => {
      await editor.core.writeFile('Text.text', JSON.stringify({ paragraphs: [{ text: 'Word' }] }));
      await editor.open('Text.text', { userinterfacemode });
      await expect(page.locator('#sidebar-panel select').first()).toBeVisible();
      await editor.press('End');
      let text = 'Word';
      // All uses share one document and one caret, and nothing is reset between them: after the
      // second, the text is "Word one two one two". A use that leads the words astray fails under
      // its own name, and the later ones are not tried.
      for (const [name, use] of Object.entries(controls)) {
        await use(page);
        await editor.type(' one two');
        text += ' one two';
        await test.step(name, () => hasText(editor, text));
      }
    });
  });

test.describe('of what one has clicked beside the document', () => {
  test.use({ coreOptions: { pageVariables: {} }, viewport: { width: 1800, height: 900 } });

  const openHelp: Use = async (page) => {
    await page.evaluate(() => mivo.Map.THIS!.showHelp('online-help'));
    await page.locator('.is-beside-work h1').click();
  };
  const selectInComment: Use = async (page) => {
    // Close to the corner where "Why not?" begins, so that the double click selects its first
    // word.
    await page.locator('.mivo-annotation-content').dblclick({ position: { x: 10, y: 8 } });
    await expect.poll(() => page.evaluate(() => String(getSelection()))).toBe('Why');
  };

  // The keys of each entry must leave the document as it is, although a word is selected there.
  for (const [name, use, keys] of [
    ['a comment', click('.mivo-annotation-author'), ['Delete', 'Backspace', 'Enter', 'ArrowLeft']],
    ['a word of a comment', selectInComment, ['Control+C', 'Delete', 'Enter']],
    ['a list of the sidebar', click('#sidebar-panel select', 'Escape'), ['Delete', 'Backspace']],
    ['the help', openHelp, ['Space', 'Delete', 'Enter', 'PageUp']],
  ] as const)
    test(`only letters lead back into it: ${name}`, async ({ editor, page, core }) => {
      await core.writeFile('Text.text', JSON.stringify({ paragraphs: [{ text: 'one two' }] }));
      await editor.open('Text.text');
      await expect(page.locator('#sidebar-panel select').first()).toBeVisible();
      await editor.press('Control+Alt+C');
      await editor.type('Why not?');
      await page.locator('#annotation-save-new').click();
      await expect(page.locator('.mivo-annotation-content')).toHaveText('Why not?');
      // Selects "two", the last word, which the letters typed at the end are to replace.
      for (const key of ['End', 'Control+Shift+ArrowLeft']) await editor.press(key);
      await editor.isAtRest();
      await use(page);
      // One Delete that got through would go unnoticed, since the letters replace the selected
      // word anyway. The next key gives it away: Backspace would also take the space and leave
      // "onethree four", and Enter would split the paragraph.
      for (const key of keys) await editor.press(key);
      await editor.type('three four');
      await hasText(editor, 'one three four');
    });

  test('whoever has left a list goes on in the text by arrows, and its style stays', async ({
    editor,
    page,
    core,
  }) => {
    await core.writeFile('Text.text', JSON.stringify({ paragraphs: [{ text: 'one' }, { text: 'two' }] }));
    await editor.open('Text.text');
    // After Escape, the arrow has to move the caret from the first paragraph to the second instead
    // of choosing another entry of the list. The X then stands before "two".
    await click('#sidebar-panel select', 'Escape', 'ArrowDown')(page);
    await editor.type('X');
    await editor.press('Control+s');
    await expect
      .poll(async () => JSON.parse(await core.readFile('Text.text')))
      .toEqual({ paragraphs: [{ text: 'one' }, { text: 'Xtwo' }] });
  });
});

test('a look at something else, or a save, takes nobody out of the field in which they are', async ({
  editor,
  page,
  core,
}) => {
  await editor.open('The roof garden.text');
  const field = page.locator('#search-input');
  await field.fill('roof');
  await field.press('Enter');
  // Nobody clicks back into the field between these, so the focus has to outlast them all in a
  // row.
  for (const look of [
    click('#tb_actionbar_item_searchnext'),
    click('#tb_actionbar_item_zoomin'),
    click('#tb_actionbar_item_zoomreset'),
    click('#tb_editbar_item_save'),
    async () => {
      await click('#menu-view > a')(page);
      await click('#menu-showruler')(page);
    },
  ]) {
    await look(page);
    await expect(field).toBeFocused();
  }
  await editor.type('s');
  await expect(field).toHaveValue('roofs');
  // The letter must not have gone to the document besides.
  expect(await core.received('textinput')).toEqual([]);

  await editor.open('The roof garden.text', { userinterfacemode: 'folibar' });
  await field.fill('roof');
  await click('.vynSave .vynface:visible')(page);
  await expect(field).toBeFocused();
});

test('who leaves the search on a slide writes on at the word that was found', async ({
  editor,
  page,
  core,
}) => {
  const box = { kind: 'text', x: 3000, y: 3000, width: 9000, height: 1500, text: 'Bring water and bread' };
  await core.writeFile('Box.slides', JSON.stringify({ slides: [{ shapes: [box] }] }));
  await editor.open('Box.slides');
  await page.locator('#search-input').fill('water');
  await editor.press('Enter');
  // Escape must not come before the search has reached the core, or there would be no found word
  // to go on from.
  await core.receives(/ExecuteSearch/);
  await editor.press('Escape');
  // Goes behind the found word and does not replace it: "Bring water", then ", cups", then " and
  // bread".
  await editor.type(', cups');
  // Saves again with each try, so a save that came too early for the last letters does no harm.
  await expect(async () => {
    await editor.press('Control+s');
    expect(await core.readFile('Box.slides')).toContain('Bring water, cups and bread');
  }).toPass();
});

async function hasText(editor: Editor, text: string): Promise<void> {
  // Saves just once; the file is then read again and again, as it is written some time after the
  // key. Callers need to have typed everything before.
  await editor.press('Control+s');
  const read = async (): Promise<string> => {
    // Only the first paragraph is read. Its text may be a string or a list: "Word" and ["Wo", {
    // text: "rd" }] both give "Word".
    const { paragraphs } = JSON.parse(await editor.core.readFile('Text.text'));
    // In pieces, where a tool has changed how it looks.
    return [paragraphs[0].text]
      .flat()
      .map((piece) => piece.text ?? piece)
      .join('');
  };
  await expect.poll(read, { timeout: 5000 }).toBe(text);
}
