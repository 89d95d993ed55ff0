/*
 * Follows the keyboard as it passes between the document and the dialogs, menus and filters that
 * open over it, on a quick line, on a slow one and through a lost connection. Some dialogs are
 * pushed by the core as JSON, others are opened by commands, keys or clicks. Where a letter went
 * is mostly read from the core: `textinput` and `key` messages belong to the document,
 * `dialogevent` messages to a dialog. Tests about links look into the saved file or the fields
 * instead.
 */
import type { Page } from '@playwright/test';
import { type Editor, expect, test } from './editor';
import { findCell } from './sheet-cells';

/**
 * As the field starts with "Ann", End and an "a" make "Anna". Text that replaced the old one would
 * leave just "a".
 */
const children = [
  { id: 'name', type: 'edit', text: 'Ann' },
  { id: 'ok', type: 'pushbutton', text: '~OK', has_default: true },
];
const dialog = { id: '5', jsontype: 'dialog', type: 'dialog', title: 'New name', children };

const cells = { A1: 'Name', B1: 'Price', A2: 'Tea', B2: '3' };
/**
 * The filter gives the cells of the first row a button, which the tests hit 35 pixels to the right
 * of the point found for A1.
 */
const shop = { sheets: [{ name: 'Shop', cells, filter: { range: 'A1:B2' } }] };

test('what is typed goes into a dialog of the core while it is open, and then into the document', async ({
  editor,
}) => {
  const { core, page } = editor;
  await editor.open('Welcome.txt');
  // `responses` gives the button the number 1, so its click reaches the core as a `responsebutton`
  // with the data "1".
  await core.push(`wiredialog: ${JSON.stringify({ ...dialog, responses: [{ id: 'ok', response: 1 }] })}`);
  await expect(page.getByRole('dialog', { name: 'New name' })).toBeVisible();
  await page.getByText('New name').click();
  await page.locator('#name').press('End');
  await editor.type('a');
  await editor.press('Enter');
  await core.receives(/^dialogevent 5 \{"id":"name", "cmd": "change", "data": "Anna", "type": "edit"\}/);
  await core.receives(/^dialogevent 5 \{"id":"ok", "cmd": "click", "data": "1", "type": "responsebutton"\}/);
  // Answering does not close the dialog by itself: the core has to say so. "Hello" is then typed
  // without a click, so the keyboard must have gone back to the document on its own.
  await core.push('wiredialog: {"id":"5","jsontype":"dialog","action":"close"}');
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await editor.type('Hello');
  await core.receives(/^textinput .*H/);
});

test.describe('who answers a window of the core writes on in the document before that has closed', () => {
  // An empty object replaces the default variables of `withCore`, which hide the sidebar. One of
  // the cases needs a tool from there.
  test.use({ coreOptions: { pageVariables: {} } });

  const answers: [string, string, (editor: Editor) => Promise<void>][] = [
    [
      'with the mouse',
      'The roof garden.text',
      async ({ page }) => {
        await page.evaluate(() => mivo.Map.THIS!.sendVynCommand('.vyn:FontDialog'));
        await page.getByRole('dialog').getByRole('button', { name: 'OK' }).click();
      },
    ],
    [
      'from the menu of a tool',
      'The roof garden.text',
      async ({ page }) => {
        await page.locator('#sidebar-panel .vynDefaultBullet .arrowbackground').click();
        await page.getByRole('button', { name: '→' }).click();
      },
    ],
    [
      'with Escape in the filter of a column',
      'Shop.sheet',
      async ({ page }) => {
        const { x, y } = await findCell(page, 0, 0);
        await page.mouse.click(x + 35, y);
        // Pressed before the filter has the keyboard, Escape would go to the sheet instead.
        await expect(page.getByRole('button', { name: 'OK' })).toBeFocused();
        await page.keyboard.press('Escape');
      },
    ],
  ];
  for (const [name, documentName, answer] of answers)
    test(name, async ({ editor, page, core }) => {
      await core.writeFile('Shop.sheet', JSON.stringify(shop));
      await editor.open(documentName);
      await editor.isAtRest();
      await core.disturb({ answerDelayMs: 300 });
      await answer(editor);
      // Eight characters at 40 ms take about 320 ms, while the core's reaction to the answer takes
      // 300 ms. So most of them are typed before the window can have closed.
      await page.keyboard.type(' one two', { delay: 40 });
      // Puts the text together from what the core received, in order. A space comes as a `key`
      // message and letters as `textinput`, so a space and then `text=one` give " one". Other
      // messages add nothing. The comparison is exact, so a lost, doubled or swapped letter fails
      // it.
      const typed = async (): Promise<string> =>
        (await core.received())
          .map(({ text }) =>
            text.startsWith('key type=input char=32')
              ? ' '
              : (/^textinput .*text=(.*)/.exec(text)?.[1] ?? ''),
          )
          .join('');
      await expect.poll(typed).toBe(' one two');
    });
});

test('a dialog that the core leaves open after an answer has the keyboard again', async ({ editor }) => {
  const { core, page } = editor;
  await editor.open('Welcome.txt');
  const responses = [{ id: 'ok', response: 1 }];
  await core.push(`wiredialog: ${JSON.stringify({ ...dialog, responses })}`);
  const name = page.locator('#name');
  await name.focus();
  // On a quick line, it is there again before one could look.
  await name.evaluate((field) => {
    // The field has the focus when the listeners are added, so a `focus` event can come only after
    // a `blur`. The classes stay behind as traces, however short the time between the two was.
    for (const type of ['blur', 'focus'])
      field.addEventListener(type, () => field.classList.add(`had-${type}`), { once: true });
  });
  await name.press('Enter');
  await expect(name).toContainClass('had-blur had-focus');
  // The same goes for who has read what is wrong.
  const [, ok] = children;
  // The second dialog comes while the first is still open. Once it is answered, the keyboard has
  // to return to the field of the first, not to the document.
  await core.push(
    `wiredialog: ${JSON.stringify({ ...dialog, id: '6', title: 'Taken', responses, children: [ok] })}`,
  );
  await expect(page.getByRole('dialog', { name: 'Taken' }).getByRole('button', { name: 'OK' })).toBeFocused();
  await editor.press('Enter');
  await expect(name).toBeFocused();
});

test.describe('who writes on in the document before a window of the core comes loses no letter', () => {
  // Some tools with a menu are in the sidebar.
  test.use({ coreOptions: { pageVariables: {} } });

  // Asks for a window with `open`, then clicks into the document and types before the window can
  // come. Sixteen letters at 40 ms take about 640 ms and the core's answer takes 300 ms, so it
  // arrives in the middle of the typing.
  const writeOn = async (editor: Editor, open: () => Promise<void>): Promise<void> => {
    const { page, core } = editor;
    await editor.isAtRest();
    await core.disturb({ answerDelayMs: 300 });
    await open();
    const { x, y, width } = (await page.locator('#map').boundingBox())!;
    await page.mouse.click(x + width / 3, y + 300);
    await page.keyboard.type('abcdefghijklmnop', { delay: 40 });
    // The last letter has to be there before the whole is compared, or letters still on their way
    // would look lost.
    await core.receives(/^textinput id=0 text=.*p$/);
    const typed = (await core.received('textinput')).map(({ text }) => text.replace(/.*text=/, ''));
    expect(typed.join('')).toBe('abcdefghijklmnop');
    await core.disturb({ answerDelayMs: 0 });
  };

  const menus: [string, string, (page: Page) => Promise<void>][] = [
    [
      'the menu of a tool',
      'The roof garden.text',
      (page) => page.locator('#sidebar-panel .vynDefaultBullet .arrowbackground').click(),
    ],
    [
      'the menu of a right click',
      'The roof garden.text',
      (page) => page.locator('#map').click({ button: 'right' }),
    ],
    [
      'the filter of a column',
      'Shop.sheet',
      async (page) => {
        const { x, y } = await findCell(page, 0, 0);
        await page.mouse.click(x + 35, y);
      },
    ],
  ];
  for (const [name, documentName, open] of menus)
    test(`${name} opens only when it is asked for again`, async ({ editor, page, core }) => {
      await core.writeFile('Shop.sheet', JSON.stringify(shop));
      await editor.open(documentName);
      const menu = page.locator('.modalpopup, .autofilter-container, [role=menu]');
      await writeOn(editor, () => open(page));
      // The late answer must have had its chance to come, or finding no menu would prove nothing.
      await editor.isAtRest();
      await expect(menu).toHaveCount(0);
      // The same act now opens the menu, which shows that it was held back before and not just
      // missed by the click.
      await open(page);
      await expect(menu).toBeVisible();
    });

  test('a dialog opens beside what one writes, and waits until one turns to it', async ({ editor, page }) => {
    await editor.open('The roof garden.text');
    // Unlike the menus, the dialog is not dropped when it comes late. It opens without taking the
    // keyboard, and Control+F6 leads into it.
    await writeOn(editor, () => editor.press('Control+h'));
    const dialog = page.getByRole('dialog', { name: 'Find and Replace' });
    await expect(dialog).toBeVisible();
    await editor.press('Control+F6');
    await expect(dialog.getByLabel('Find', { exact: true })).toBeFocused();
  });
});

test('what one has typed into a dialog of the core stays in sight when the connection takes that away', async ({
  editor,
}) => {
  const { core, page } = editor;
  await editor.open('Welcome.txt');
  await core.push(`wiredialog: ${JSON.stringify(dialog)}`);
  await page.locator('#name').press('End');
  await editor.type('a');
  await core.dropConnections();
  await editor.sees('The connection was lost. You had entered:');
  // What was typed has to outlast the reconnecting as well, so the field is looked at once the
  // document is back.
  await editor.isReady();
  const typed = page.getByRole('dialog', { name: 'New name' }).getByRole('textbox');
  await expect(typed).toHaveValue('Anna');
  // That one is gone at the core, too, and takes nothing any more.
  await expect(typed).toHaveAttribute('readonly');
  await editor.click('Close');
  await expect(typed).toBeHidden();
});

test('who has only ticked something in a dialog of the core reads that it may be missing when the connection takes that away', async ({
  editor,
}) => {
  const { core, page } = editor;
  await editor.open('Welcome.txt');
  // A tick leaves no text that could be shown again, so a notice has to do, and no dialog stays.
  const box = { id: 'formal', type: 'checkbox', text: 'Formal' };
  await core.push(`wiredialog: ${JSON.stringify({ ...dialog, children: [box] })}`);
  await page.getByText('Formal').click();
  // The core has already received the tick when the connection goes. The notice is due all the
  // same, as the change was not yet confirmed with a button.
  await core.receives(/^dialogevent 5 /);
  await editor.isAtRest();
  await core.dropConnections();
  await editor.sees('The last steps before the document was away may be missing.');
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('Enter goes from match to match, and the dialog covers none of them', async ({ editor }) => {
  const { page } = editor;
  // The limit of 230 pixels below makes sense only for a window of known height.
  await page.setViewportSize({ width: 1280, height: 800 });
  await editor.open('Bread for a slow Sunday.text');
  await editor.press('Control+h');
  const dialog = page.getByRole('dialog', { name: 'Find and Replace' });
  // Typed any sooner, the word could go into the document.
  await expect(dialog.locator('#searchterm')).toBeFocused();
  await editor.type('dough');
  await editor.press('Enter');
  // The match is in the middle of the window, where the dialog opened.
  await expect.poll(async () => (await dialog.boundingBox())?.y).toBeLessThan(230);
  await editor.press('Enter');
  await expect(dialog).toBeVisible();
  await editor.core.receives(/^dialogevent \d+ \{"id":"search", "cmd": "click"/);
});

test('Escape closes a dialog while one writes beside it, and means nothing to the document', async ({
  editor,
}) => {
  const { core, page } = editor;
  await editor.open('Welcome.txt');
  await core.push(`wiredialog: ${JSON.stringify(dialog)}`);
  await expect(page.getByRole('dialog')).toBeVisible();
  await page.locator('#map').click({ position: { x: 300, y: 60 } });
  await editor.type('a');
  await core.receives(/^textinput .*a/);
  await editor.press('Escape');
  await core.receives(/^dialogevent 5 \{"id":"__DIALOG__", "cmd": "close"/);
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await editor.type('b');
  await core.receives(/^textinput .*b/);
  // Messages arrive in order, so once the "b" is there, a key message for the earlier Escape would
  // be there too. The letters themselves come as `textinput` and do not disturb the check.
  expect((await core.received()).filter(({ text }) => text.startsWith('key '))).toEqual([]);
});

test('the contents of the help lead to their sections', async ({ editor, page }) => {
  await editor.open('Welcome.txt');
  await editor.press('F1');
  const help = page.getByRole('dialog');
  const heading = help.getByRole('heading', { name: 'Finding and replacing' });
  // Without this, the heading could have been in view all along, and the button would have proved
  // nothing.
  await expect(heading).not.toBeInViewport();
  await help.getByRole('button', { name: 'Editing documents' }).click();
  await expect(heading).toBeInViewport();
});

test('in very large print, the buttons of a dialog neither cover what one is at nor scroll it away', async ({
  editor,
  page,
}) => {
  await page.setViewportSize({ width: 320, height: 256 });
  await editor.open('A year at home.sheet');
  await page.evaluate(() => mivo.Map.THIS!.sendVynCommand('.vyn:FormatCellDialog'));
  await expect(page.getByLabel('Category')).toBeFocused();
  for (let field = 0; field < 3; field += 1) await editor.press('Tab');
  await expect(page.getByRole('button', { name: 'Cancel' })).toBeFocused();
  // The focus is on a button by now, yet the field before it must still be in view as a whole,
  // which is what a ratio of 1 asks for.
  await expect(page.getByLabel('Thousands separator')).toBeInViewport({ ratio: 1 });
  await editor.press('Escape');

  await editor.open('The roof garden.text');
  await editor.press('Control+k');
  await expect(page.getByLabel('Text', { exact: true })).toBeFocused();
  const link = page.getByLabel('Link', { exact: true });
  await editor.press('Tab');
  await expect(link).toBeFocused();
  // Asks what lies on top at a point 9 pixels from the field's left edge and 3 above its bottom.
  // If the row of buttons covered that edge, another element would be found.
  const isOnTop = await link.evaluate((field) => {
    const { left, bottom } = field.getBoundingClientRect();
    return document.elementFromPoint(left + 9, bottom - 3) === field;
  });
  expect(isOnTop).toBe(true);
});

test('on a slow line, each link is for the name that one has just selected', async ({
  editor,
  page,
  core,
}) => {
  const names = ['Ann', 'Ben', 'Cem'];
  await core.writeFile(
    'Names.text',
    JSON.stringify({ paragraphs: names.map((name) => ({ text: `${name} is in` })) }),
  );
  await editor.open('Names.text');
  // The places of the three lines are measured while the line is still quick. Later, the caret may
  // lag behind what one has done.
  const places = [];
  for (const _name of names) {
    await editor.isAtRest();
    places.push((await page.locator('.blinking-cursor').boundingBox())!);
    await editor.press('ArrowDown');
  }
  await core.disturb({ answerDelayMs: 300, newsMs: 50 });
  for (const { x, y } of places) {
    // The point is just inside the first word, so the double click selects the name. With words
    // selected, the dialog starts in the field for the address, which is why that is typed
    // straight away.
    await page.mouse.dblclick(x + 10, y + 8);
    await editor.press('Control+k');
    await editor.type('example.org');
    await editor.press('Enter');
  }
  await expect(async () => {
    await editor.press('Control+s');
    const { paragraphs } = JSON.parse(await core.readFile('Names.text'));
    expect(paragraphs).toEqual(
      names.map((name) => ({ text: [{ link: 'http://example.org', text: name }, ' is in'] })),
    );
  }).toPass();
});

test('on a slow line, a link begins with its text where one has put the caret, and with its address for selected words', async ({
  editor,
  page,
  core,
}) => {
  await editor.open('The roof garden.text');
  const { x, y } = (await page.locator('.blinking-cursor').boundingBox())!;
  // Gives Control+z something to take back further down.
  await editor.type('So');
  await editor.isAtRest();
  await core.disturb({ answerDelayMs: 300 });
  // The field that should have the keyboard, and the act that sets the caret or selection before
  // it. The cases share one document, so each starts from what the one before has left.
  const cases: [string, () => Promise<void>][] = [
    ['Text', () => page.mouse.click(x + 100, y + 8)],
    ['Text', () => editor.press('End')],
    ['Text', () => editor.press('Control+z')],
    ['Link', () => editor.press('Shift+Home')],
    [
      'Link',
      async () => {
        await page.mouse.move(x + 10, y + 8);
        await page.mouse.down();
        await page.mouse.move(x + 60, y + 8, { steps: 5 });
        await page.mouse.up();
      },
    ],
  ];
  for (const [label, act] of cases) {
    await act();
    await editor.press('Control+k');
    // Typed without waiting, while the core's answer about the selection may still be 300 ms away.
    // Both letters have to end in the right field nevertheless.
    await editor.type('So');
    await expect(page.getByLabel(label, { exact: true })).toHaveValue('So');
    // Leaves without making a link, so the text stays the same for the next case.
    await editor.press('Escape');
    await editor.isAtRest();
  }
});

test('who has just written enters the text of a link first, also on a slow line', async ({
  editor,
  page,
  core,
}) => {
  await core.writeFile('Empty.text', JSON.stringify({ paragraphs: [{ text: '' }] }));
  await editor.open('Empty.text');
  await core.disturb({ answerDelayMs: 300 });
  await editor.type('See ');
  await editor.press('Control+k');
  await editor.type('our');
  // The answers that come meanwhile leave one there.
  await page.waitForTimeout(1500);
  await editor.type(' page');
  await editor.press('Tab');
  await editor.type('example.org');
  await editor.press('Enter');
  await expect(async () => {
    await editor.press('Control+s');
    const { paragraphs } = JSON.parse(await core.readFile('Empty.text'));
    // The space after "See" was typed before the dialog opened, so it belongs to the plain text
    // and not to the link.
    expect(paragraphs).toEqual([{ text: ['See ', { link: 'http://example.org', text: 'our page' }] }]);
  }).toPass();
});
