/*
 * Plays a user at a spreadsheet, with clicks, keys and drags, and checks the outcome in the file
 * that is saved. Each test writes its file through `core` before it opens it, so the starting
 * cells are known. `findCell` and `findFillCorner` take the column first and then the row, both
 * from zero. Saving takes a moment, so the file is polled.
 */
import { expect, test } from './editor';
import { drag, findCell, findFillCorner } from './sheet-cells';

test('one writes a budget, fills its sums, formats them, takes a step back, and saves', async ({
  editor,
}) => {
  const { page, core } = editor;
  await core.writeFile('Budget.sheet', '');
  await editor.open('Budget.sheet');
  const address = page.locator('#addressInput');
  const first = await findCell(page, 0, 0);
  await page.mouse.click(first.x, first.y);
  for (const [name, ...costs] of [
    ['Rent', '950', '950'],
    ['Food', '420.5', '380'],
  ]) {
    await editor.type(name!);
    for (const cost of costs) {
      await editor.press('Tab');
      await editor.type(cost);
    }
    await editor.press('Enter');
  }
  await editor.press('Tab');
  await editor.type('=SUM(B1:B2)');
  await editor.press('Enter');
  // Enter leads back to the column where the tabs began: from B3 to A4.
  await expect(address).toHaveValue('A4');
  const sum = await findCell(page, 1, 2);
  await page.mouse.click(sum.x, sum.y);
  await expect(address).toHaveValue('B3');
  await drag(page, await findFillCorner(page, 1, 2), await findCell(page, 2, 2));
  await expect(address).toHaveValue('B3:C3');
  await editor.press('Control+B');
  await editor.click('Format as Currency');
  await expect(page.getByRole('button', { name: 'Format as Currency' }).first()).toHaveAttribute(
    'aria-pressed',
    'true',
  );
  // Undo has to bring back all that Delete took, as the file is saved right after it: C3 needs its
  // formula, moved on from column B, and both formats.
  await editor.press('Delete');
  await editor.press('Control+Z');
  await editor.press('Control+S');
  await expect
    .poll(() => core.readFile('Budget.sheet'))
    .toContain('"C3": {"input":"=SUM(C1:C2)","bold":true,"number":"currency"');
});

test('rows that were deleted one after the other come back with the keyboard alone', async ({ editor }) => {
  const { page, core } = editor;
  const cells = { A1: 'one', A2: 'two', A3: 'three', A4: 'four' };
  await core.writeFile('Rows.sheet', JSON.stringify({ sheets: [{ name: 'Costs', cells }] }));
  await editor.open('Rows.sheet');
  const { y } = await findCell(page, 0, 1);
  const { x } = (await page.locator('#map').boundingBox())!;
  // Both rounds click at the same height. The second one hits "three", which has moved up into row
  // 2.
  for (let i = 0; i < 2; i += 1) {
    await page.mouse.click(x - 20, y, { button: 'right' });
    await page.getByRole('menuitem', { name: 'Delete Rows' }).click();
    await core.receives(/^vyn \.vyn:DeleteRows/, i + 1);
  }
  await editor.press('Control+Z');
  await editor.press('Control+Z');
  // No cell is clicked after the undo, so this shows where the cursor is: in A2.
  await editor.type('1');
  await editor.press('Enter');
  await editor.press('Control+S');
  await expect.poll(() => core.readFile('Rows.sheet')).toMatch(/"A2": "1",\s*"A3": "three",\s*"A4": "four"/);
});
