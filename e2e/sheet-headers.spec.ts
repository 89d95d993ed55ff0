/*
 * Uses the headers of columns and rows to select, widen, fit and delete them, and to put them into
 * formulas. A place on a header is worked out: the sheet's geometry gives one coordinate, and the
 * other lies a few pixels above or to the left of the map. What has come of it is read from the
 * address field, from the formula at the cursor or from the saved file. Where the core is made to
 * answer late, the page has to do the right thing before it hears from it.
 */
import { expect, test } from './editor';
import { drag, findCell, readFormula } from './sheet-cells';
import { cellsIn } from './typed-cells';

test('columns are selected, made wider and deleted by their headers', async ({ editor }) => {
  const { page, core } = editor;
  const cells = { A1: 'one', B1: 'two', C1: 'three' };
  await core.writeFile('Three.sheet', JSON.stringify({ sheets: [{ name: 'One', cells }] }));
  await editor.open('Three.sheet');
  // The bars have come, and with them the sheet's last place in the window.
  await expect(page.getByLabel('cell address')).toHaveValue('A1');
  await expect(page.locator('.inputbar_selection_handles')).toBeVisible();
  const rightOfB = () => page.evaluate(() => mivo.Map.THIS!.docLayer!.sheetGeometry!.getCellRect(1, 0).max.x);
  const canvas = (await page.locator('#document-canvas').boundingBox())!;
  const map = (await page.locator('#map').boundingBox())!;
  // The headers are drawn on the canvas, so there is no element to point at: ten pixels below its
  // top is in the row of column headers.
  const y = canvas.y + 10;

  const before = await rightOfB();
  const edge = map.x + before - 2;
  await page.mouse.move(edge, y);
  await page.mouse.down();
  // Over the cells it still goes on.
  await page.mouse.move(edge + 60, y + 100, { steps: 3 });
  await page.mouse.up();
  await core.receives(/ColumnWidth /);
  // The edge goes as far as the pointer went, by 60, and not to the pointer itself, which is two
  // pixels to the left of it.
  await expect.poll(rightOfB).toBe(before + 60);

  // Whoever has searched before goes on in the sheet.
  await page.getByLabel('Search', { exact: true }).click();
  // This is still in B, which now reaches 60 pixels further.
  await page.mouse.click(edge - 40, y);
  await core.receives(/^vyn \.vyn:SelectColumn /);
  // The key opens the menu where the focus is, so the click before has to have taken that from the
  // search field.
  await page.keyboard.press('Shift+F10');
  await page.getByRole('menuitem', { name: 'Delete Columns' }).press('Enter');
  // What was in C is in B now.
  await core.receives(/^vyn \.vyn:DeleteColumns/);
  await page.keyboard.press('Control+Home');
  await page.keyboard.press('ArrowRight');
  await expect.poll(() => readFormula(page)).toBe('three');
});

test('rows are selected beyond the view’s edge, and a click above a column moves nothing', async ({
  editor,
}) => {
  const { page } = editor;
  await editor.open('The trees of the town.sheet');
  const address = page.getByLabel('cell address');
  const map = (await page.locator('#map').boundingBox())!;
  await page.mouse.move(map.x - 20, map.y + 100);
  await page.mouse.down();
  await page.mouse.move(map.x - 20, map.y + map.height + 5, { steps: 3 });
  // XFD is the last column, so whole rows are selected. The pointer rests just below the map, and
  // the selection has to grow to a row from 60 to 99 by scrolling on.
  await expect(address).toHaveValue(/^A\d:XFD[6-9]\d$/);
  await page.mouse.up();

  const top = () => page.evaluate(() => app.sectionContainer!.getDocumentTopLeft()[1]);
  const before = await top();
  await page.mouse.click(map.x + 500, map.y - 10);
  await expect(address).toHaveValue('E1:E1048576');
  // The column begins at row 1, above the view, which has to stay nevertheless.
  expect(await top()).toBe(before);
});

test('on a slow line, the menu of a header is for its column, also right after a click on a cell', async ({
  editor,
}) => {
  const { page, core } = editor;
  const cells = { A1: 'one', B1: 'two', C1: 'three' };
  await core.writeFile('Three.sheet', JSON.stringify({ sheets: [{ name: 'One', cells }] }));
  await editor.open('Three.sheet');
  const address = page.getByLabel('cell address');
  await expect(address).toHaveValue('A1');
  await expect(page.locator('.inputbar_selection_handles')).toBeVisible();
  const map = (await page.locator('#map').boundingBox())!;
  const middleOf = (column: number) =>
    page.evaluate((index) => {
      const { min, max } = mivo.Map.THIS!.docLayer!.sheetGeometry!.getCellRect(index, 0);
      return (min.x + max.x) / 2;
    }, column);
  const [x, other] = [map.x + (await middleOf(1)), map.x + (await middleOf(0))];
  await page.mouse.click(x, map.y - 10);
  await expect(address).toHaveValue(/^B1:B/);
  await core.disturb({ answerDelayMs: 600 });
  // This leaves column B for a cell in A, but the page hears of it only after 600 ms, so at the
  // right click B may still look selected. If the page relied on that, the command would delete A,
  // and A1 would hold two at the end.
  await page.mouse.click(other, map.y + 30);
  await page.mouse.click(x, map.y - 10, { button: 'right' });
  await page.getByRole('menuitem', { name: 'Delete Columns' }).click();
  await core.receives(/^vyn \.vyn:DeleteColumns/);
  await core.disturb({ answerDelayMs: 0 });
  await page.keyboard.press('Control+Home');
  await expect.poll(() => readFormula(page)).toBe('one');
});

test('on a slow line, the menu of a header is for all rows that one has just selected', async ({
  editor,
}) => {
  const { page, core } = editor;
  const cells = { A1: 'one', A2: 'two', A3: 'three', A4: 'four', A5: 'five' };
  await core.writeFile('Five.sheet', JSON.stringify({ sheets: [{ name: 'One', cells }] }));
  await editor.open('Five.sheet');
  await expect(page.getByLabel('cell address')).toHaveValue('A1');
  await editor.isAtRest();
  const { x } = (await page.locator('#map').boundingBox())!;
  // Rows count from 0, so these are the rows 2 to 4.
  const [from, middle, to] = [
    await findCell(page, 0, 1),
    await findCell(page, 0, 2),
    await findCell(page, 0, 3),
  ];
  await core.disturb({ answerDelayMs: 1000 });
  // Only the height is taken from the cells; 20 pixels left of the map are the row headers.
  await drag(page, { ...from, x: x - 20 }, { ...to, x: x - 20 });
  // The core's answer takes a second, so the menu comes before the page has heard of the
  // selection. If this row were taken for itself, it alone would go, and two and four would stay
  // in the file.
  await page.mouse.click(x - 20, middle.y, { button: 'right' });
  await page.getByRole('menuitem', { name: 'Delete Rows' }).click();
  await core.receives(/^vyn \.vyn:DeleteRows/);
  await core.disturb({ answerDelayMs: 0 });
  await editor.press('Control+s');
  await expect
    .poll(async () => cellsIn(await core.readFile('Five.sheet')))
    .toEqual({ A1: 'one', A2: 'five' });
});

for (const company of ['alone', 'with a colleague'])
  test(`who fits a column’s width by a double click ${company} writes on in the same cell, and the view stays`, async ({
    editor,
  }) => {
    const { page, core } = editor;
    const cells = { A1: 'one', B1: 'A title that is longer than its column', C1: 'three' };
    await core.writeFile('Three.sheet', JSON.stringify({ sheets: [{ name: 'One', cells }] }));
    await editor.open('Three.sheet');
    if (company !== 'alone') await (await editor.invite()).open('Three.sheet');
    await page.bringToFront();
    await editor.press('ArrowDown');
    const address = page.getByLabel('cell address');
    await expect(address).toHaveValue('A2');
    await editor.isAtRest();
    const map = (await page.locator('#map').boundingBox())!;
    await page.mouse.move(map.x + 300, map.y + 200);
    // This takes A2 out of sight, so a view that jumped back to the cursor would be noticed.
    await page.mouse.wheel(0, 900);
    const top = () => page.evaluate(() => app.sectionContainer!.getDocumentTopLeft()[1]);
    const rightOfB = () =>
      page.evaluate(() => mivo.Map.THIS!.docLayer!.sheetGeometry!.getCellRect(1, 0).max.x);
    await expect.poll(top).toBe(900);
    const [edge, view] = [await rightOfB(), await top()];
    await page.mouse.dblclick(map.x + edge - 2, map.y - 10);
    await expect.poll(rightOfB).toBeGreaterThan(edge + 50);
    await expect(address).toHaveValue('A2');
    await editor.isAtRest();
    expect(await top()).toBe(view);
    // The address field alone does not show where the core has the cursor; the 7 in the saved A2
    // does.
    await editor.type('7');
    await editor.press('Enter');
    await editor.press('Control+s');
    await expect.poll(async () => cellsIn(await core.readFile('Three.sheet'))).toEqual({ ...cells, A2: '7' });
  });

for (const answerDelayMs of [0, 200])
  test(`a formula that waits for cells gets whole columns and rows by their headers, when the core takes ${answerDelayMs} ms`, async ({
    editor,
    core,
    page,
  }) => {
    const cells = { B1: '1', B2: '5', C1: '7', C5: '20' };
    await core.writeFile('Sums.sheet', JSON.stringify({ sheets: [{ name: 'One', cells }] }));
    await editor.open('Sums.sheet');
    const map = (await page.locator('#map').boundingBox())!;
    const columnAt = async (column: number) => ({ x: (await findCell(page, column, 0)).x, y: map.y - 10 });
    const rowAt = async (row: number) => ({ x: map.x - 20, y: (await findCell(page, 0, row)).y });
    const click = ({ x, y }: { x: number; y: number }): Promise<void> => page.mouse.click(x, y);
    // Waits until the page has the formula, so that the next click meets one that is still open.
    const formulaIs = (formula: string): Promise<void> => expect.poll(() => readFormula(page)).toBe(formula);
    await core.disturb({ answerDelayMs });

    await click(await findCell(page, 5, 0));
    await expect(page.getByLabel('cell address')).toHaveValue('F1');
    await editor.type('=SUM(');
    await formulaIs('=SUM(');
    // Nothing waits between this click and the bracket, so the bracket has to come after B:B even
    // when the answer is slow.
    await click(await columnAt(1));
    await editor.type(')');
    await editor.press('Enter');

    await editor.type('=SUM(');
    await formulaIs('=SUM(');
    await drag(page, await columnAt(1), await columnAt(2));
    await formulaIs('=SUM(B:C');
    // Who sees that it was the wrong one takes another.
    await page.mouse.dblclick((await columnAt(2)).x, map.y - 10);
    await formulaIs('=SUM(C:C');
    await editor.type(';');
    // Index 4 is row 5, hence 5:5 in the file.
    await click(await rowAt(4));
    await editor.type(')');
    await editor.press('Enter');

    // Nothing is missing here, so the click ends it.
    await editor.type('=B1*2');
    await formulaIs('=B1*2');
    await click(await columnAt(2));
    await expect(page.getByLabel('cell address')).toHaveValue('C1:C1048576');
    await editor.press('Control+s');
    // The first two formulas are ended by Enter, which goes one cell down, and the third by the
    // click on the header, so they stand in F1 to F3.
    await expect
      .poll(async () => cellsIn(await core.readFile('Sums.sheet')))
      .toEqual({ ...cells, F1: '=SUM(B:B)', F2: '=SUM(C:C;5:5)', F3: '=B1*2' });
  });
