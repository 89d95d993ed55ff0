/*
 * Works with the tabs of a document whose sheets are written anew before each test: renames,
 * moves, hides, inserts, deletes and shows them, by menu, mouse and keyboard. The order of the
 * tabs is read from the page, and what was entered in the cells from the saved file. In some tests
 * a second user changes the sheets between one's click and its effect, so that the place of a tab
 * is no longer true while its name still is. Others check that the view, the cursor and the focus
 * are right after a change of sheet.
 */
import type { Page } from '@playwright/test';
import { expect, test, type Editor } from './editor';
import { cellsIn } from './typed-cells';

const document = 'Three.sheet';

test.beforeEach(async ({ core }) => {
  const sheets = ['Budget', 'Spending', 'Notes'].map((name) => ({ name }));
  await core.writeFile(document, JSON.stringify({ sheets }));
});

/**
 * This reads the tabs at once and does not wait. Where a change is still on its way, the tests
 * poll it; a plain comparison asks for the state at that very moment.
 */
const names = (page: Page): Promise<string[]> => page.getByRole('tab').allTextContents();

async function choose({ page }: Editor, tab: string, entry: string): Promise<void> {
  // Nothing moves in a page that lies behind another one.
  await page.bringToFront();
  // Without exact, a name would also match as a part of a longer one, and in any case of letters.
  await page.getByRole('tab', { name: tab, exact: true }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: entry }).click();
}

test('a sheet is deleted by its name, wherever others have moved it meanwhile', async ({ editor }) => {
  await editor.open(document);
  const other = await editor.invite();
  await other.open(document);
  await choose(editor, 'Notes', 'Delete Sheet...');
  await editor.sees('Are you sure you want to delete sheet, Notes?');
  // While the question is open, Notes goes from place 2 to place 3, counted from 0, and Spending
  // comes to place 2. Deleting by the old place would take Spending.
  await choose(other, 'Budget', 'Insert sheet before this');
  await expect(editor.page.locator('.spreadsheet-tab')).toHaveCount(4);
  await editor.page.bringToFront();
  await editor.click('OK');
  await expect.poll(() => names(other.page)).toEqual(['Sheet4', 'Budget', 'Spending']);
  await expect.poll(() => names(editor.page)).toEqual(['Sheet4', 'Budget', 'Spending']);
});

for (const entry of ['Rename Sheet...', 'Insert sheet before this'])
  test(`"${entry}" does nothing to a sheet that others have deleted meanwhile, and one is told`, async ({
    editor,
  }) => {
    await editor.open(document);
    const other = await editor.invite();
    await other.open(document);
    const { page } = editor;
    await page.bringToFront();
    await page.getByRole('tab', { name: 'Notes' }).click({ button: 'right' });
    await other.page.evaluate(() => mivo.Map.THIS!.deletePage(2));
    await expect(page.locator('.spreadsheet-tab')).toHaveCount(2);
    await page.getByRole('menuitem', { name: entry }).click();
    // Only the renaming asks for a name; the insertion is over with the click.
    if (entry.startsWith('Rename')) {
      await editor.type('Plans');
      await editor.press('Enter');
    }
    await editor.sees('What you clicked has moved, so nothing has changed.');
    expect(await names(page)).toEqual(['Budget', 'Spending']);
  });

test('what one writes goes to the sheet that one has clicked, also when others insert one before it', async ({
  editor,
  core,
}) => {
  await editor.open(document);
  const other = await editor.invite();
  await other.open(document);
  await core.disturb({ answerDelayMs: 2500 });
  await other.page.evaluate(() => mivo.Map.THIS!.insertPage(0));
  // The core has the new sheet now, but its answer takes 2.5 seconds. Place 1 is Spending on this
  // page and already Budget in the core, so a click that told only the place would put the text in
  // Budget.
  await core.receives(/^vyn .vyn:Insert /);
  await editor.page.getByRole('tab', { name: 'Spending' }).dispatchEvent('click');
  // Makes sure that the click came before the news; with four tabs here the test would show
  // nothing.
  expect(await names(editor.page)).toHaveLength(3);
  await expect.poll(() => names(editor.page)).toHaveLength(4);
  await editor.page.bringToFront();
  await editor.type('mine');
  await editor.press('Enter');
  await expect(async () => {
    // Each try saves again, as the text may reach the core only after an earlier save.
    await editor.press('Control+s');
    const { sheets } = JSON.parse(await core.readFile(document)) as { sheets: { name: string }[] };
    expect(sheets.find((sheet) => JSON.stringify(sheet).includes('mine'))?.name).toBe('Spending');
  }).toPass();
});

test('names are text, and a new one reaches everybody', async ({ editor }) => {
  await editor.open(document);
  await choose(editor, 'Notes', 'Rename Sheet...');
  // As markup the first part would vanish from the tab, and in a JavaScript replacement the last
  // two characters would stand for the matched text.
  await editor.type('<b>$&');
  await editor.press('Enter');
  await expect.poll(() => names(editor.page)).toEqual(['Budget', 'Spending', '<b>$&']);
  await choose(editor, '<b>$&', 'Delete Sheet...');
  await editor.sees('Are you sure you want to delete sheet, <b>$&?');
});

test('a name that another sheet has is asked for again', async ({ editor }) => {
  await editor.open(document);
  await choose(editor, 'Notes', 'Rename Sheet...');
  // It differs from Budget only in its first letter's case, and still counts as the same name.
  await editor.type('budget');
  await editor.press('Enter');
  await editor.sees('Another sheet has this name.');
  // What is typed now takes the place of the refused name, or the tab would be called budgetPlans.
  await editor.type('Plans');
  await editor.press('Enter');
  await expect.poll(() => names(editor.page)).toEqual(['Budget', 'Spending', 'Plans']);
});

test('a sheet moves past the next one that is in sight', async ({ editor }) => {
  await editor.open(document);
  await choose(editor, 'Spending', 'Hide Sheet');
  await expect.poll(() => names(editor.page)).toEqual(['Budget', 'Notes']);
  // The hidden Spending lies between the two. A move by a single place would pass only that one,
  // and nobody would see a difference.
  await choose(editor, 'Budget', 'Move Sheet Right');
  await expect.poll(() => names(editor.page)).toEqual(['Notes', 'Budget']);
  await choose(editor, 'Budget', 'Move Sheet Left');
  await expect.poll(() => names(editor.page)).toEqual(['Budget', 'Notes']);
});

test('a sheet is shown as it was left, and a new one from its first cell', async ({ editor, core }) => {
  await editor.open(document);
  const { page } = editor;
  const top = (): Promise<number> => page.evaluate(() => globalThis.mivo!.Map.THIS!.getTopLeftPoint().y);
  const show = (name: string): Promise<void> => page.getByRole('tab', { name, exact: true }).click();
  await editor.press('ArrowDown');
  await show('Spending');
  await page.mouse.move(500, 400);
  await page.mouse.wheel(0, 1000);
  await expect.poll(top).toBe(1000);
  await show('Budget');
  await expect.poll(top).toBe(0);
  await show('Spending');
  await expect.poll(top).toBe(1000);
  // Whoever clicks a cell there at once, or goes on to the next sheet, need not wait for the core.
  await core.disturb({ answerDelayMs: 300 });
  await show('Budget');
  // This does not poll, as the view has to be right before the 300 ms of the core are over.
  expect(await top()).toBe(0);
  await show('Spending');
  expect(await top()).toBe(1000);
  await core.disturb({ answerDelayMs: 0 });
  // The new sheet takes the place that Spending had. A view kept by place would open it at 1000
  // instead of 0.
  await choose(editor, 'Spending', 'Insert sheet before this');
  await expect.poll(top).toBe(0);
});

test('who adds a sheet in the middle of a cell has entered that, and goes on in the new one', async ({
  editor,
  core,
}) => {
  await editor.open(document);
  await editor.type('1');
  await editor.page.locator('[id$="_item_insertsheet"]').first().click();
  await editor.type('2');
  await editor.page.locator('[id$="_item_insertsheet"]').first().click();
  await expect(editor.page.locator('.spreadsheet-tab')).toHaveCount(5);
  await editor.type('3');
  await editor.press('Enter');
  await editor.press('Control+s');
  await expect.poll(() => core.readFile(document)).toContain('"3"');
  const file = await core.readFile(document);
  // The sheets in the order of the file: Budget has the 1, Spending and Notes are empty, and the
  // two new ones at the end have 2 and 3.
  const entered = [{ A1: '1' }, {}, {}, { A1: '2' }, { A1: '3' }];
  expect(entered.map((_cells, sheet) => cellsIn(file, sheet))).toEqual(entered);
});

test('tabs are dragged to their places, and nothing else can be dropped there', async ({ editor }) => {
  await editor.open(document);
  const { page } = editor;
  const tab = (name: string) => page.getByRole('tab', { name, exact: true });
  await tab('Budget').dragTo(tab('Notes'));
  await expect.poll(() => names(page)).toEqual(['Spending', 'Notes', 'Budget']);
  // A tab goes behind the one that it is dropped on, so the first place needs a drop site of its
  // own.
  await tab('Budget').dragTo(page.locator('#first-tab-drop-site'));
  await expect.poll(() => names(page)).toEqual(['Budget', 'Spending', 'Notes']);
  // What one types next is for the cells of the dragged sheet.
  await page.keyboard.type('12\n34\n', { delay: 50 });
  await expect(tab('Budget')).toHaveAttribute('aria-selected', 'true');
  await editor.press('Control+s');
  await expect
    .poll(async () => cellsIn(await editor.core.readFile(document), 0))
    .toEqual({ A1: '12', A2: '34' });
  // dispatchEvent returns false when a listener has prevented the default, which is how a page
  // agrees to a drop. The text looks like a tab's, but no tab is being dragged, so it must not be
  // taken.
  const isTaken = await tab('Notes').evaluate((element) => {
    const dataTransfer = new DataTransfer();
    dataTransfer.setData('text/plain', 'spreadsheet-tab0');
    return !element.dispatchEvent(new DragEvent('dragover', { dataTransfer, cancelable: true }));
  });
  expect(isTaken).toBe(false);
});

test('the keyboard goes through the tabs and shows the chosen sheet', async ({ editor }) => {
  await editor.open(document);
  const { page } = editor;
  await page.getByRole('tab', { name: 'Budget' }).focus();
  // End goes to Notes, ArrowLeft back to Spending, and Enter shows that sheet and takes the focus
  // out of the tabs.
  for (const key of ['End', 'ArrowLeft', 'Enter']) await editor.press(key);
  await expect(page.getByRole('tab', { selected: true })).toHaveText('Spending');
  await expect(page.getByRole('tablist').locator(':focus')).toHaveCount(0);

  await page.getByRole('tab', { name: 'Spending' }).focus();
  for (const key of ['ArrowRight', 'ContextMenu']) await editor.press(key);
  await expect(page.getByRole('menuitem', { name: 'Insert sheet before this' })).toBeFocused();
  await expect(page.getByRole('tab', { selected: true })).toHaveText('Notes');
  await editor.press('Escape');
  await expect(page.getByRole('tab', { name: 'Notes' })).toBeFocused();
  // Enter takes the first entry, and after that the focus does not go back to the tab, as it did
  // after Escape.
  for (const key of ['ContextMenu', 'Enter']) await editor.press(key);
  await expect(page.locator('#clipboard-area')).toBeFocused();
});

test('who comes back to a sheet after an outage sees which cell they are in, also when the core has forgotten that', async ({
  editor,
  core,
  page,
}) => {
  const sheets = [{ name: 'One', cells: { A1: 'old' } }, { name: 'Two' }];
  await core.writeFile(document, JSON.stringify({ sheets }));
  await editor.open(document);
  for (let count = 0; count < 3; count += 1) await editor.press('PageDown');
  await editor.isAtRest();
  const readTop = (): Promise<number> => page.evaluate(() => mivo.Map.THIS!.getPixelBounds().min.y);
  expect(await readTop()).toBeGreaterThan(500);
  await page.getByRole('tab', { name: 'Two' }).click();
  await editor.isAtRest();
  // The refusal is set before the connections are cut, so that the page stays away until the test
  // has seen it. Otherwise it might be back too soon.
  await core.disturb({ isRefusing: true, isForgetful: true });
  await core.dropConnections();
  await page.waitForFunction(() => mivo.Map.THIS!.isAway);
  await core.disturb({ isRefusing: false });
  await editor.isReady();
  await page.getByRole('tab', { name: 'One' }).click();
  await expect(page.getByLabel('cell address')).toHaveValue('A1');
  // The view had been more than 500 pixels down in this sheet. Had it come back there, the cell A1
  // that the address names would be out of sight.
  await expect.poll(readTop).toBe(0);
});
