/*
 * Writes formulas and cell addresses in the bar above a sheet and checks what the cell holds
 * afterwards, also when the connection falls silent or breaks. `goTo` chooses the cell, the tests
 * type into the line, and `holds` polls the formula until the core's answer has arrived. The tests
 * with a failing connection first let the page come to rest, so that it is known which text the
 * core already has.
 */
import { type Editor, expect, test } from './editor';
import { FailingNetwork } from './failing-network';
import { readFormula } from './sheet-cells';

async function goTo(editor: Editor, address: string): Promise<void> {
  const field = editor.page.getByLabel('cell address');
  await field.click();
  await editor.type(address);
  await editor.press('Enter');
  // The exact value shows that the typed address has replaced the old one and was not added to it.
  await expect(field).toHaveValue(address);
}

async function holds({ page }: Editor, formula: string): Promise<void> {
  await expect.poll(() => readFormula(page)).toBe(formula);
}

test('a formula is written in the line above the sheet', async ({ editor }) => {
  await editor.open('A year at home.sheet');
  await goTo(editor, 'F3');
  const line = editor.page.locator('.inputbar_selection_handles');
  await line.click();
  await editor.type('=SUM(B2:B4)*3');
  await editor.press('Shift+ArrowLeft');
  // The selection has to be there before the next key, since the 2 is meant to replace the
  // selected 3. Otherwise the formula would end in 32 or 23.
  await expect(line.locator('div')).toHaveCount(2);
  await editor.type('2');
  await editor.press('Enter');
  await goTo(editor, 'F3');
  await holds(editor, '=SUM(B2:B4)*2');

  await line.click();
  await editor.type('+1');
  // The line already shows the longer formula while it is being written, and Escape then brings
  // back the one that was entered.
  await holds(editor, '=SUM(B2:B4)*2+1');
  await editor.press('Escape');
  await holds(editor, '=SUM(B2:B4)*2');
});

test('a column that one fills from the line above the sheet stays in sight', async ({ editor, page }) => {
  await editor.open('A year at home.sheet');
  await goTo(editor, 'H28');
  const line = page.locator('.inputbar_selection_handles');
  // Enter leads one row down, so the ten rounds fill H28 to H37 and end in H38.
  for (const row of [29, 30, 31, 32, 33, 34, 35, 36, 37, 38]) {
    await line.click();
    await editor.type('7');
    await editor.press('Enter');
    await expect(page.getByLabel('cell address')).toHaveValue(`H${row}`);
  }
  const isInSight = (): Promise<boolean> =>
    page.evaluate(() => {
      const map = mivo.Map.THIS!;
      return map.getBounds().contains(map.docLayer!.sheets!.cells.cursor.bounds);
    });
  await expect.poll(isInSight).toBe(true);
});

test('Escape in the address gives up what one was writing in the cell', async ({ editor, page, core }) => {
  await editor.open('A year at home.sheet');
  await editor.type('12');
  await page.getByLabel('cell address').click();
  await editor.press('Escape');
  await core.receives(/^vyn \.vyn:Cancel/);
  await expect(page.locator('#clipboard-area')).toBeFocused();
});

test('the address of the cell that one is in brings that back into view', async ({ editor, page }) => {
  await editor.core.writeFile('Sums.sheet', JSON.stringify({ sheets: [{ name: 'One', cells: {} }] }));
  await editor.open('Sums.sheet');
  const readTop = (): Promise<number> => page.evaluate(() => mivo.Map.THIS!.getPixelBoundsCore().min.y);
  await page.mouse.move(600, 500);
  await page.mouse.wheel(0, 400);
  await expect.poll(readTop).toBeGreaterThan(300);
  // The caret is in A1 already, so the cell does not change, and the view has to scroll back all
  // the same.
  await page.getByLabel('cell address').fill('A1');
  await editor.press('Enter');
  await expect.poll(readTop).toBe(0);
});

test('over a silent line, what one writes there stands behind what the core has, and arrives once', async ({
  editor,
  core,
  page,
}) => {
  // This changes the address of the editor, so it has to come before `open`.
  const network = await FailingNetwork.under(editor);
  await editor.open('A year at home.sheet');
  await goTo(editor, 'F3');
  await page.locator('.inputbar_selection_handles').click();
  await editor.type('=1+2');
  await holds(editor, '=1+2');
  await editor.isAtRest();
  const caret = (await page.locator('#formulabar .blinking-cursor').boundingBox())!;
  network.fallSilent();
  await editor.type('*3');
  const held = page.locator('#formulabar .held-text');
  await expect(held).toHaveText('*3');
  // The held text begins where the caret stood, to within half a pixel.
  expect((await held.boundingBox())!.x).toBeCloseTo(caret.x, 0);
  await page.waitForFunction(() => mivo.Map.THIS!.isAway);
  await editor.type('4');
  await editor.press('ArrowLeft');
  // The line held "*34"; ArrowLeft goes between the digits, and the 0 makes it "*304".
  await editor.type('0');
  // The old connection goes on, and both sides may have repeated themselves. Text taken twice
  // would show in the formula.
  network.endUnnoticed();
  await holds(editor, '=1+2*304');
  await editor.press('Enter');
  await expect(held).toHaveCount(0);
  await core.receives(/^windowkey .* char=13 /);
  await goTo(editor, 'F3');
  await holds(editor, '=1+2*304');
});

for (const isForgetful of [false, true])
  test(`a formula that one writes when the connection goes is offered${isForgetful ? ', also when the core has forgotten it' : ''}`, async ({
    editor,
    core,
    page,
  }) => {
    await editor.open('A year at home.sheet');
    await goTo(editor, 'F3');
    await page.locator('.inputbar_selection_handles').click();
    await editor.type('=1+2');
    await holds(editor, '=1+2');
    await editor.isAtRest();
    await core.disturb({ isRefusing: true, isForgetful });
    // Nobody knows whether the last letters arrive.
    await editor.type('*1');
    await core.dropConnections();
    await page.waitForFunction(() => !app.socket!.connected());
    await editor.type('+3');
    // It is open whether "*1" is still held as well, so only the end is compared.
    await expect(page.locator('#formulabar .held-text')).toHaveText(/\+3$/);
    await core.disturb({ isRefusing: false });
    // The core has entered the beginning, and the rest belongs behind that.
    await expect(page.locator('.offered-text q')).toHaveText(/^(\*?1)?\+3$/);
    // The rest goes into the cell one is in. If the core had "=1+2*", then "1+3" is offered; if it
    // had "=1+2", then "*1+3". Both give the same formula.
    await editor.press('ArrowUp');
    await editor.click('Insert here');
    await editor.press('Enter');
    await goTo(editor, 'F3');
    await holds(editor, '=1+2*1+3');
  });

test('what one types after a click on the line above the sheet, while the document is away, replaces nothing', async ({
  editor,
  core,
  page,
}) => {
  await editor.open('A year at home.sheet');
  await goTo(editor, 'B3');
  await editor.isAtRest();
  const before = (await readFormula(page))!;
  await core.disturb({ isRefusing: true });
  await core.dropConnections();
  // Only when the page has noticed the loss do the click and the typing count as done while away.
  await page.waitForFunction(() => !app.socket!.connected());
  await page.locator('.inputbar_selection_handles').click();
  await editor.type('+7');
  await core.disturb({ isRefusing: false });
  await editor.sees('This was typed while the document was away');
  await expect(page.locator('.offered-text q')).toHaveText('+7');
  // The typed text is merely offered, and the cell still holds the formula read at the start.
  await holds(editor, before);
});
