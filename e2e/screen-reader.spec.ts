/*
 * Checks what people hear who cannot see the page. Most tests press keys and then read the element
 * with the announcements, whose text stays until the next one replaces it; others look at the
 * focus and at accessible names and descriptions. Because an old text stays, a test that expects
 * silence has to wait a while before it looks again.
 */
import { expect, test } from './editor';

test('a sheet tells where one is and what is there', async ({ editor, page }) => {
  await editor.open('A year at home.sheet');
  const spoken = page.locator('#announcements');
  // Each key goes on from the cell before it: B1, then B2, then the range B2:B3. The name of the
  // sheet may still precede the first cell.
  for (const [keys, text] of [
    ['ArrowRight', /^(Overview, )?B1$/],
    ['ArrowDown', 'B2, Our year in numbers'],
    ['Shift+ArrowDown', /^B2:B3 selected/],
  ] as const) {
    await editor.press(keys);
    await expect(spoken).toHaveText(text);
  }
  // Enter goes to the next cell within the selected range, from B2 to B3.
  await editor.press('Enter');
  await expect(spoken).toHaveText(/^B3, Everything/);
  // On a busy machine, the text of the cell comes later, and is read out without the sheet.
  const saysSheet = page.waitForFunction(() =>
    document.getElementById('announcements')!.textContent.startsWith('Spending, A1'),
  );
  // The wait is already running at the click, since the announcement with the name of the sheet
  // may soon be replaced by one without it.
  await page.getByRole('tab', { name: 'Spending' }).click();
  await saysSheet;
});

test('a cell tells what its formula comes to and its comment, and a column its advice once', async ({
  editor,
  page,
}) => {
  const spoken = page.locator('#announcements');
  const address = page.getByLabel('cell address');
  await editor.open('A year at home.sheet');
  await page.getByRole('tab', { name: 'Spending' }).click();
  await expect(spoken).toHaveText(/^(Spending, )?A1, What we spend$/);
  await address.fill('B4');
  await address.press('Enter');
  // The address comes first, then the formula, then its result.
  await expect(spoken).toHaveText('B4, =SUM(B5:B8), €1,036.90');

  await editor.open('The trees of the town.sheet');
  await address.fill('H8');
  await address.press('Enter');
  await expect(spoken).toHaveText(/H8, Fair, Condition, As seen/);
  await editor.press('ArrowDown');
  // H9 is in the same column as H8, so the advice must not come again: the comment follows the
  // value directly.
  await expect(spoken).toHaveText(/^H9, Replace, Comment: Dan/);
});

test('a cell that one corrects tells its text after each change, and one that is typed does not', async ({
  editor,
  page,
}) => {
  await editor.open('A year at home.sheet');
  const spoken = page.locator('#announcements');
  await editor.press('ArrowDown');
  await editor.press('ArrowRight');
  await expect(spoken).toHaveText(/^(Overview, )?B2, Our year in numbers$/);
  // F2 opens the text that is there, so Backspace takes only its last letter, and the whole
  // remaining text is told.
  await editor.press('F2');
  await editor.press('Backspace');
  await expect(spoken).toHaveText('Our year in number');
  await editor.type('!');
  await expect(spoken).toHaveText('Our year in number!');
  await editor.press('Shift+ArrowLeft');
  await expect(spoken).toHaveText('! selected');
  await editor.press('Enter');
  await expect(spoken).toHaveText(/^B3, /);
  await editor.type('new');
  await editor.isAtRest();
  // Silence cannot be waited for, so half a second is given to a wrong announcement before the old
  // text is checked again.
  await page.waitForTimeout(500);
  await expect(spoken).toHaveText(/^B3, /);
});

test('a dialog without fields reads out its text', async ({ editor, page }) => {
  await editor.open('A path under review.text');
  await page.evaluate(() => globalThis.mivo.Map.THIS!.sendVynCommand('.vyn:WordCountDialog'));
  await expect(page.getByRole('dialog', { name: 'Word Count' })).toHaveAccessibleDescription(/Words 0 188/);
});

test('the menu of a cell opens there, and that of a sheet begins at its first entry', async ({
  editor,
  page,
}) => {
  await editor.open('A year at home.sheet');
  await editor.press('Control+Shift+F6');
  // The keys before have led to the field with the cell address, so this is a place to go to and
  // not text for a cell.
  await editor.type('D12');
  await editor.press('Enter');
  await expect(page.getByLabel('cell address')).toHaveValue('D12');
  await editor.press('Shift+F10');
  const menu = page.getByRole('menu').filter({ visible: true });
  const { x, y } = (await menu.boundingBox())!;
  // A menu that opened in the corner of the window instead of at D12 would fail here.
  expect([x > 300, y > 300]).toEqual([true, true]);
  await editor.press('Escape');

  const tab = page.getByRole('tab', { selected: true });
  await editor.press('Control+F6');
  // How many stops lie before the tab is left open. If the focus never got there, only the time
  // limit of the test would end the loop.
  while (!(await tab.evaluate((element) => element === document.activeElement))) await editor.press('Tab');
  await editor.press('Shift+F10');
  await expect(menu.getByRole('menuitem').first()).toBeFocused();
  await editor.press('Escape');
  // Closing the menu must give the focus back to where it was opened.
  await expect(tab).toBeFocused();
});

test('a text and slides tell what one selects, and which slide is shown', async ({ editor, page }) => {
  const spoken = page.locator('#announcements');
  await editor.open('The lighthouse.txt');
  await editor.press('Control+Home');
  await editor.press('Control+Shift+ArrowRight');
  await expect(spoken).toHaveText(/^The ?selected$/);
  await editor.open('The night train.slides');
  await editor.press('PageDown');
  await expect(spoken).toHaveText('Slide 2 of 4');
  // A small slide with the focus speaks for itself.
  await editor.press('Control+Shift+F6');
  await editor.press('ArrowDown');
  await expect(page.getByRole('option', { name: 'Slide 3' })).toBeFocused();
  await editor.sees('Slide 3 of 4');
  // The page shows slide 3, but the announcement must remain that of slide 2. The pause lets a
  // late one arrive, as the old text would pass at once.
  await page.waitForTimeout(500);
  await expect(spoken).toHaveText('Slide 2 of 4');
});

test('the help is a text to read, and not one long name', async ({ editor, page }) => {
  await editor.open('Welcome.txt');
  await editor.press('F1');
  const help = page.getByRole('dialog', { name: 'MIVO Office Help' }).getByRole('document');
  await expect(help).toBeFocused();
  // With a name made from its content, the whole help would be read out in one go when it gets the
  // focus.
  await expect(help).toHaveAccessibleName('');
});

test('one hears what a search comes to, and how the document is when it was away', async ({
  editor,
  core,
  page,
}) => {
  const spoken = page.locator('#announcements');
  await editor.open('The roof garden.text');
  // The shortcut for the search is pressed only once the document has the focus.
  await expect(page.getByRole('textbox', { name: 'Document', exact: true })).toBeFocused();
  await editor.press('Control+F');
  await editor.type('zzz');
  await expect(spoken).toHaveText('No results');
  await editor.press('Escape');
  await page.evaluate(() => globalThis.mivo.Map.THIS!.sendVynCommand('.vyn:SearchDialog'));
  await expect(page.getByLabel('Find', { exact: true })).toBeFocused();
  await editor.type('qqq');
  await editor.press('Enter');
  await expect(spoken).toHaveText('“qqq” was not found.');
  await editor.press('Escape');

  // Refusal comes before the cut, or the page could connect again before the outage is noticed.
  await core.disturb({ isRefusing: true });
  await core.dropConnections();
  await editor.sees('The server has been disconnected.');
  await editor.press('Control+B');
  await expect(spoken).toHaveText(/^The server has been disconnected/);
  await core.disturb({ isRefusing: false });
  await expect(spoken).toHaveText('All changes saved');
});
