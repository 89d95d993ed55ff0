/*
 * Works in sheets as people do with mouse, keys and fingers, often while a second editor changes
 * the same sheet or the line is slow. Most tests write a small file, open it, find places on the
 * screen with findCell or findFillCorner, act, and then save and compare the cells in the file.
 * Places are pixels of the moment: where a test measures before a row moves, it does so to hit
 * what has come there since. Slow or held answers set the order in which the page hears of things,
 * and have to be in place before the step that they are meant to delay.
 */
import { tablet } from './devices';
import { type Editor, expect, test } from './editor';
import { FailingNetwork } from './failing-network';
import { Fingers, type Place } from './fingers';
import { drag, findCell, findFillCorner, readFormula } from './sheet-cells';
import { cellsIn } from './typed-cells';

test('one clicks a cell, types, and drags its corner to go on with the series', async ({ editor }) => {
  const { page, core } = editor;
  await editor.open('A year at home.sheet');
  const address = page.locator('#addressInput');
  // Columns and rows count from zero: (8, 17) is I18, and (8, 19) further down is I20.
  const from = await findCell(page, 8, 17);
  await page.mouse.click(from.x, from.y);
  await expect(address).toHaveValue('I18');
  await editor.type('5');
  await editor.press('Enter');
  await expect(address).toHaveValue('I19');
  await editor.press('ArrowUp');
  await expect(address).toHaveValue('I18');

  const corner = await findFillCorner(page, 8, 17);
  const to = await findCell(page, 8, 19);
  await drag(page, corner, to);
  await expect(address).toHaveValue('I18:I20');
  await page.mouse.click(to.x, to.y);
  // The button has been let go three times by then: after the first click, after the drag and
  // after this click. Reading the formula earlier could show that of another cell. The series from
  // 5 in I18 gives 6 in I19 and 7 in I20.
  await core.receives(/^mouse type=buttonup/, 3);
  await expect.poll(() => readFormula(page)).toBe('7');
});

test('one fills up to a total at the edge of the view, however long one rests there', async ({
  editor,
  core,
  page,
}) => {
  // The total stands right below the last cell to fill. One row too many would overwrite C33, and
  // its sum over C2:C32 would be gone.
  const cells = { C2: '=A2*2', C33: '=SUM(C2:C32)' };
  await core.writeFile('Total.sheet', JSON.stringify({ sheets: [{ name: 'Costs', cells }] }));
  await editor.open('Total.sheet');
  const first = await findCell(page, 2, 1);
  await page.mouse.click(first.x, first.y);
  const corner = await findFillCorner(page, 2, 1);
  const last = await findCell(page, 2, 31);
  await page.mouse.move(corner.x, corner.y);
  await page.mouse.down();
  await page.mouse.move(last.x, last.y, { steps: 5 });
  // The button is still down, and the pointer rests at the edge of the view for half a second. If
  // the view went on by itself here, the pointer would come to lie over the total.
  await page.waitForTimeout(500);
  await page.mouse.up();
  await expect(page.locator('#addressInput')).toHaveValue('C2:C32');
  await editor.press('Control+s');
  // Filled down from row 2, =A2*2 becomes =A32*2 in row 32, and the total keeps its own formula.
  await expect
    .poll(() => core.readFile('Total.sheet'))
    .toMatch(/"C32": "=A32\*2",\s*"C33": "=SUM\(C2:C32\)"/);
});

test('cells count as filled also when the core takes the cursor along to the last one', async ({
  editor,
}) => {
  const { page, core } = editor;
  await core.writeFile('Cells.sheet', '{"sheets":[{"name":"One","cells":{"A1":"1"}}]}');
  await editor.open('Cells.sheet');
  await drag(page, await findFillCorner(page, 0, 0), await findCell(page, 0, 2));
  // Hands the page a cursor and a formula as if the core had sent them after the fill. The series
  // from 1 in A1 has 3 in A3, where the drag ended.
  await page.evaluate(() => {
    for (const message of ['cellcursor: 0, 512, 1279, 255, 0, 2', 'cellformula: 3'])
      mivo.Map.THIS!.docLayer!.onMessage(message);
  });
  await editor.isAtRest();
  // That a notice is absent says something only after it has had time to appear.
  await page.waitForTimeout(300);
  await editor.seesNo('Nothing was filled.');
});

test('a series goes on with the view while one holds its corner past the edge', async ({ editor }) => {
  const { page } = editor;
  await editor.open('A year at home.sheet');
  const corner = await findFillCorner(page, 0, 0);
  const { y, height } = (await page.locator('#map').boundingBox())!;
  await page.mouse.move(corner.x, corner.y);
  await page.mouse.down();
  // The pointer stops 10 pixels below the map and moves no more. From there on the view has to
  // scroll by itself for as long as the button is down.
  await page.mouse.move(corner.x, y + height + 10, { steps: 4 });
  await page.waitForFunction(() => mivo.Map.THIS!.getPixelBounds().min.y > 500);
  await page.mouse.up();
  // How far the view gets depends on the time that passes, so an end between A40 and A99 will do.
  await expect(page.locator('#addressInput')).toHaveValue(/^A1:A[4-9]\d$/);
});

/** Somebody else has the sheet open, too. */
async function takeCornerOfA2(editor: Editor, cells: Record<string, string>) {
  // Returns with the mouse button still down on the corner of A2; the caller has to move the
  // pointer and let go. The second editor stays at the first cell, so the rows that it inserts or
  // deletes are above A2.
  const { page, core } = editor;
  await core.writeFile('Cells.sheet', JSON.stringify({ sheets: [{ name: 'One', cells }] }));
  await editor.open('Cells.sheet');
  const other = await editor.invite();
  await other.open('Cells.sheet');
  await page.bringToFront();
  await editor.press('ArrowDown');
  await editor.isAtRest();
  const corner = await findFillCorner(page, 0, 1);
  await page.mouse.move(corner.x, corner.y);
  await page.mouse.down();
  return { other, corner };
}

for (const isSeen of [true, false])
  test(`whoever drags a corner while others insert a row above it fills ${isSeen ? 'with what one sees there' : 'nothing before one can see that, and reads so'}`, async ({
    editor,
    core,
    page,
  }) => {
    const network = await FailingNetwork.under(editor);
    const { other, corner } = await takeCornerOfA2(editor, { A1: 'one', A2: 'two' });
    // Found before the row comes in. The same point is A5 afterwards, too, as rows move under it
    // and not with it.
    const end = await findCell(page, 0, 4);
    await page.mouse.move(corner.x, corner.y + 20, { steps: 2 });
    // With the answers held, the drag ends before the page can know of the new row. Then nothing
    // may be filled, since the user still saw the old cells.
    if (!isSeen) network.holdAnswers();
    await other.page.evaluate(() => mivo.Map.THIS!.sendVynCommand('.vyn:InsertRowsBefore'));
    await core.receives(/^vyn \.vyn:InsertRowsBefore$/);
    if (isSeen) {
      await expect(page.getByLabel('cell address')).toHaveValue('A3');
      await editor.takesALook();
    }
    await page.mouse.move(end.x, end.y, { steps: 2 });
    await page.mouse.up();
    await core.receives(/^mouse type=buttonup/);
    network.letAnswersGo();
    if (!isSeen) await editor.sees('Nothing was filled.');
    await editor.press('Control+s');
    // The new row moves "one" to A2 and "two" to A3. A drag from there to A5 fills A4 and A5; a
    // drag that didn't see the row leaves both empty.
    const filled = isSeen ? { A4: 'two', A5: 'two' } : {};
    await expect
      .poll(async () => cellsIn(await core.readFile('Cells.sheet')))
      .toEqual({ A2: 'one', A3: 'two', ...filled });
  });

test('whoever lets go just as others delete a row fills none of the cells that have come under the pointer', async ({
  editor,
  core,
  page,
}) => {
  const { other } = await takeCornerOfA2(editor, { A1: 'one', A2: 'two', A5: 'sum' });
  const end = await findCell(page, 0, 3);
  await page.mouse.move(end.x, end.y, { steps: 2 });
  // Lets go within the page, as soon as its messages are handled and the address has become A1. A
  // release sent by the test would come at some later moment and miss the one that matters here.
  await page.evaluate(({ x, y }) => {
    const address = document.querySelector<HTMLInputElement>('#addressInput')!;
    const letGo = (): unknown =>
      address.value === 'A1' && document.dispatchEvent(new MouseEvent('mouseup', { clientX: x, clientY: y }));
    mivo.Map.THIS!.on('messagesdone', letGo);
  }, end);
  await other.page.evaluate(() => mivo.Map.THIS!.sendVynCommand('.vyn:DeleteRows'));
  await editor.sees('Nothing was filled.');
  await editor.press('Control+s');
  // Without the first row, "two" is in A1, and "sum" has come from A5 to A4, right under the
  // pointer. A fill down to there would have overwritten it.
  await expect
    .poll(async () => cellsIn(await core.readFile('Cells.sheet')))
    .toEqual({ A1: 'two', A4: 'sum' });
});

for (const isToldFirst of [false, true])
  test(`on a slow line, one fills with the cell whose corner one sees, also right after Enter${isToldFirst ? ', whose news comes before one lets go' : ''}`, async ({
    editor,
    core,
    page,
  }) => {
    await core.writeFile('Cells.sheet', '{"sheets":[{"name":"One","cells":{"A1":"one"}}]}');
    await editor.open('Cells.sheet');
    // Found before Enter, while the cursor is still at A1. With answers a second late, this corner
    // is what the user goes on seeing after the key.
    const corner = await findFillCorner(page, 0, 0);
    const end = await findCell(page, 0, 2);
    await core.disturb({ answerDelayMs: 1000 });
    await editor.press('Enter');
    await page.mouse.move(corner.x, corner.y);
    await page.mouse.down();
    await page.mouse.move(end.x, end.y, { steps: 4 });
    // Here the news that the cursor is at A2 arrives while the button is down. The fill still has
    // to start from A1, whose corner was taken.
    if (isToldFirst) {
      await expect(page.getByLabel('cell address')).toHaveValue('A2');
      await editor.isAtRest();
    }
    await page.mouse.up();
    await core.disturb({ answerDelayMs: 0 });
    await editor.press('Control+s');
    await expect
      .poll(async () => cellsIn(await core.readFile('Cells.sheet')))
      .toEqual({ A1: 'one', A2: 'one', A3: 'one' });
  });

test('filled cells count as unsaved before the core has them, and one can go on at once', async ({
  editor,
  core,
  page,
}) => {
  const network = await FailingNetwork.under(editor);
  await core.writeFile('Cells.sheet', '{"sheets":[{"name":"One","cells":{"A1":"one"}}]}');
  await editor.open('Cells.sheet');
  await (await editor.invite()).open('Cells.sheet');
  await page.bringToFront();
  await editor.isAtRest();
  await editor.sees('All changes saved');
  // From here on the page hears nothing of the fill, so "Unsaved changes" has to come from its own
  // knowledge.
  network.holdAnswers();
  await drag(page, await findFillCorner(page, 0, 0), await findCell(page, 0, 2));
  await editor.sees('Unsaved changes');
  // Waits for the dialog before the page is asked to close, or the event could be missed.
  // Dismissing it keeps the page open for the rest of the test.
  const question = page.waitForEvent('dialog');
  await page.close({ runBeforeUnload: true });
  await (await question).dismiss();
  // The user clicks C1 before the core has answered the fill. Once the answers come, the cursor
  // has to be there and the fill still complete.
  const next = await findCell(page, 2, 0);
  await page.mouse.click(next.x, next.y);
  network.letAnswersGo();
  await expect(page.getByLabel('cell address')).toHaveValue('C1');
  await editor.isAtRest();
  await editor.seesNo('Nothing was filled.');
  await editor.press('Control+s');
  await expect
    .poll(async () => cellsIn(await core.readFile('Cells.sheet')))
    .toEqual({ A1: 'one', A2: 'one', A3: 'one' });
});

test('nothing is filled when the line goes while one drags a corner, and the page says so', async ({
  editor,
  core,
  page,
}) => {
  const network = await FailingNetwork.under(editor);
  await core.writeFile('Cells.sheet', '{"sheets":[{"name":"One","cells":{"A1":"one"}}]}');
  await editor.open('Cells.sheet');
  const corner = await findFillCorner(page, 0, 0);
  const end = await findCell(page, 0, 3);
  await page.mouse.move(corner.x, corner.y);
  await page.mouse.down();
  await page.mouse.move(corner.x, corner.y + 20, { steps: 2 });
  // The line goes between taking the corner and letting go, so the end of the drag falls into the
  // silence.
  network.fallSilent({ isForAll: true });
  await page.mouse.move(end.x, end.y, { steps: 2 });
  await page.mouse.up();
  network.end();
  await editor.sees('The last steps before the document was away may be missing.');
  const next = await findCell(page, 2, 0);
  await page.mouse.click(next.x, next.y);
  await editor.type('two');
  await editor.press('Enter');
  await editor.press('Control+s');
  // A2 to A4 stay empty, and what is typed into C1 after the return arrives as usual.
  await expect
    .poll(async () => cellsIn(await core.readFile('Cells.sheet')))
    .toEqual({ A1: 'one', C1: 'two' });
});

test('the view goes on with an arrow key that is held', async ({ editor }) => {
  const { page } = editor;
  await editor.open('A year at home.sheet');
  await page.keyboard.down('ArrowDown');
  // Pressing a key that is already down counts as its repetition. The first press and 60
  // repetitions go 61 rows down from A1, to A62.
  for (let i = 0; i < 60; i += 1) await page.keyboard.down('ArrowDown');
  await page.keyboard.up('ArrowDown');
  await expect(page.locator('#addressInput')).toHaveValue('A62');
  // Checks the cursor's bounds against the part of the sheet in view; the address alone would be
  // right even if the view had stayed behind.
  const isInView = (): Promise<boolean> =>
    page.evaluate(() => {
      const map = mivo.Map.THIS!;
      return map.getBounds().contains(map.docLayer!.sheets!.cells.cursor.bounds);
    });
  await expect.poll(isInView).toBe(true);
});

test('one sees the cells to which one points with arrow keys, and then the formula again', async ({
  editor,
  page,
}) => {
  await editor.open('A year at home.sheet');
  // The top of the view, in rows of 17 pixels: 340 pixels make 20 rows.
  const lineOf = (): Promise<number> => page.evaluate(() => mivo.Map.THIS!.getPixelBounds().min.y / 17);
  const cell = await findCell(page, 5, 2);
  await page.mouse.click(cell.x, cell.y);
  await editor.type('=');
  for (let row = 0; row < 60; row += 1) await editor.press('ArrowDown');
  // The formula is in F3, and 60 steps down from there point at F63. The view has to follow that
  // cell and not the one being written.
  await expect.poll(() => readFormula(page)).toBe('=F63');
  await expect.poll(lineOf).toBeGreaterThan(20);
  await editor.press('Shift+ArrowDown');
  // An operator ends the pointing, so the view goes back to the formula near the top.
  await editor.type('+');
  await expect.poll(lineOf).toBeLessThan(3);
});

test('whoever points at cells far below the formula puts these into it, and the view stays until one types on', async ({
  editor,
  page,
}) => {
  await editor.open('A year at home.sheet');
  const topOf = (): Promise<number> => page.evaluate(() => mivo.Map.THIS!.scrollOffset().y);
  const start = await findCell(page, 5, 0);
  await page.mouse.click(start.x, start.y);
  await editor.type('=SUM(');
  await editor.isAtRest();
  await page.mouse.wheel(0, 2400);
  await expect.poll(topOf).toBe(2400);
  // Found after scrolling, so these are the points in the present view: (1, 149) is B150 and (1,
  // 154) is B155.
  const [from, to] = [await findCell(page, 1, 149), await findCell(page, 1, 154)];
  await page.mouse.click(from.x, from.y);
  await editor.isAtRest();
  await page.mouse.down();
  // The core hears of the press before the pointer moves on.
  await page.waitForTimeout(600);
  await editor.isAtRest();
  await page.mouse.move(to.x, to.y, { steps: 4 });
  await page.mouse.up();
  await expect.poll(() => readFormula(page)).toBe('=SUM(B150:B155');
  // Taking the range into the formula must not move the view back to F1; the next character typed
  // does that.
  expect(await topOf()).toBe(2400);
  await editor.type(')');
  await expect.poll(topOf).toBe(0);
});

for (const answerDelayMs of [0, 200])
  test(`whoever goes through a long formula by keyboard sees the caret, when the core takes ${answerDelayMs} ms`, async ({
    editor,
    page,
    core,
  }) => {
    // 15 characters and 40 times 6 more make 255, so the two ends of the formula lie far apart and
    // the view has to move between them.
    const formula = `=SUM(B150:B155)${'+A2*B2'.repeat(40)}`;
    await core.writeFile('Long.sheet', JSON.stringify({ sheets: [{ name: 'One', cells: { B3: formula } }] }));
    await editor.open('Long.sheet');
    const cell = await findCell(page, 1, 2);
    await page.mouse.click(cell.x, cell.y);
    await expect.poll(() => readFormula(page)).toBe(formula);
    await core.disturb({ answerDelayMs });
    await editor.press('F2');
    await page.waitForTimeout(100);
    // Goes from one end to the other and back, then a single step. The caret is checked after each
    // key, so a jump that is put right by the next key still fails.
    for (const key of ['Home', 'End', 'Home', 'ArrowRight']) {
      await editor.press(key);
      await editor.isAtRest();
      const isCaretInView = await page.evaluate(() => {
        const map = mivo.Map.THIS!;
        return map.getBounds().contains(map.docLayer!.ownCaret.bounds!);
      });
      expect(isCaretInView, key).toBe(true);
    }
  });

test('the list of a cell at the lower edge opens above it, and gives way to whatever one clicks', async ({
  editor,
}) => {
  const { page, core } = editor;
  // Makes the window low enough for H18 to lie near its lower edge, where the list has no room
  // below the cell.
  await page.setViewportSize({ width: 1280, height: 600 });
  await editor.open('The trees of the town.sheet');
  const cell = await findCell(page, 7, 17);
  await page.mouse.click(cell.x, cell.y);
  const button = page.locator('.spreadsheet-drop-down-marker');
  await button.click();
  const list = page.locator('.painted-dialog');
  await expect(list).toBeVisible();
  const { y, height } = (await list.boundingBox())!;
  expect(y + height).toBeLessThan(cell.y);
  // The one click has to do both: close the list and still reach the button, as the message to the
  // core shows.
  await editor.click('Bold');
  await expect(list).toBeHidden();
  await core.receives(/^vyn \.vyn:Bold/);

  await button.click();
  // The last one: "Replace".
  await list.locator('canvas').click({ position: { x: 20, y: height - 12 } });
  await expect(list).toBeHidden();
  await expect.poll(() => readFormula(page)).toBe('Replace');
});

test('a sheet that runs from right to left does so for mouse and keyboard', async ({ editor }) => {
  const { page, core } = editor;
  await core.writeFile('Right.sheet', JSON.stringify({ sheets: [{ name: 'One', isRightToLeft: true }] }));
  await editor.open('Right.sheet');
  const address = page.getByLabel('cell address');
  await expect(address).toHaveValue('A1');
  await expect(page.locator('.inputbar_selection_handles')).toBeVisible();
  const { x, y, width } = (await page.locator('#map').boundingBox())!;
  const first = x + width;
  // Columns count from the right edge here, 85 pixels each, so 1.5 of them, or 127.5 pixels, lead
  // to the middle of column B. With rows of 17 pixels, 40 lies in the third.
  await page.mouse.click(first - 1.5 * 85, y + 40);
  await expect(address).toHaveValue('B3');
  // The arrow to the left leads to the next column, C, since the columns run that way.
  await page.keyboard.press('ArrowLeft');
  await expect(address).toHaveValue('C3');

  // Column B ends at its left edge.
  const edge = first - 2 * 85 + 1;
  await page.mouse.move(edge, y - 10);
  await page.mouse.down();
  await page.mouse.move(edge - 40, y + 50, { steps: 3 });
  await page.mouse.up();
  const widthOfB = () =>
    page.evaluate(() => mivo.Map.THIS!.docLayer!.sheetGeometry!.getCellRect(1, 0).getSize().x);
  await expect.poll(widthOfB).toBe(85 + 40);
});

test('a formula whose row somebody else deletes is on offer with what one points at, and replaces no figure', async ({
  editor,
  core,
}) => {
  const { page } = editor;
  const cells = { B1: '100', B2: '200', B3: '300' };
  await core.writeFile('Shared.sheet', JSON.stringify({ sheets: [{ name: 'One', cells }] }));
  await editor.open('Shared.sheet');
  const other = await editor.invite();
  await other.open('Shared.sheet');
  await page.bringToFront();
  await editor.takesALook();
  const click = async (column: number, row: number): Promise<void> => {
    const { x, y } = await findCell(page, column, row);
    await page.mouse.click(x, y);
  };
  await click(3, 8);
  await expect(page.getByLabel('cell address')).toHaveValue('D9');
  await editor.type('=SUM(');
  await click(1, 0);
  await expect.poll(() => readFormula(page)).toBe('=SUM(B1');
  await editor.isAtRest();
  // The colleague goes to A9 and deletes that row, and with it D9, in which the formula is being
  // written. Both commands go out in one call, so they keep their order.
  await other.page.evaluate(() => {
    const map = mivo.Map.THIS!;
    map.sendVynCommand('.vyn:GoToCell', { ToPoint: { type: 'string', value: 'A9' } });
    map.sendVynCommand('.vyn:DeleteRows');
  });
  const offer = page.locator('.offered-text q');
  await expect(offer).toHaveText('=SUM(B1');
  await editor.takesALook();
  // Only the core would know at which cells they point.
  for (let count = 0; count < 3; count += 1) {
    await editor.press('ArrowUp');
    await editor.takesALook();
  }
  await editor.type(';');
  // Pointing goes on for the offered text: a drag over B2 and B3 adds B2:B3 to it, and the cells
  // keep their figures.
  await drag(page, await findCell(page, 1, 1), await findCell(page, 1, 2));
  await editor.type(')');
  await expect(offer).toHaveText('=SUM(B1;B2:B3)');
  // The new place for the formula. The click only chooses D2, and the text gets there by the
  // button after it.
  await click(3, 1);
  await expect(page.getByLabel('cell address')).toHaveValue('D2');
  await editor.click('Insert here');
  await editor.press('Enter');
  await editor.press('Control+s');
  await expect
    .poll(async () => cellsIn(await core.readFile('Shared.sheet')))
    .toEqual({ ...cells, D2: '=SUM(B1;B2:B3)' });
});

for (const [size, what] of [
  [14, 'writes in the cell that one clicks'],
  [60, 'is asked where that belongs, since another cell has come there'],
] as const)
  test(`whoever sets a font size of ${size} on a slow line and types elsewhere ${what}`, async ({
    editor,
    core,
  }) => {
    const { page } = editor;
    const cells = { A1: 'one', C5: 'old' };
    await core.writeFile('Shared.sheet', JSON.stringify({ sheets: [{ name: 'One', cells }] }));
    await editor.open('Shared.sheet');
    const other = await editor.invite();
    await other.open('Shared.sheet');
    await page.bringToFront();
    await editor.isAtRest();
    // Found before the font grows. At size 60 the first row gets so high that another cell lies at
    // this point once the core has answered; at 14 it is still C5.
    const { x, y } = await findCell(page, 2, 4);
    await core.disturb({ answerDelayMs: 1000 });
    await page.evaluate((points) => mivo.Map.THIS!.applyFontSize(String(points)), size);
    await page.mouse.click(x, y);
    await editor.type('12');
    const isAsked = size > 14;
    if (isAsked) await expect(page.locator('.offered-text q')).toHaveText('12');
    else await expect.poll(() => readFormula(page)).toBe('12');
    await core.disturb({ answerDelayMs: 0 });
    await expect(page.locator('.offered-text')).toHaveCount(isAsked ? 1 : 0);
    await editor.press('Enter');
    await editor.press('Control+s');
    // When the user is asked, the typed figure must not have replaced "old" in C5; otherwise it
    // stands there as "12".
    await expect.poll(() => core.readFile('Shared.sheet')).toContain(isAsked ? '"old"' : '"12"');
  });

// The last entry is what the command leaves behind besides A1 and A2. Deleting row 2 moves "three"
// up to A2; sorting gives one, three, two, so "three" is in A2 again and "two" in A3. That is why
// one check for "three" serves all of them.
for (const [begun, what, command, left] of [
  ['some wor', 'what one types into a row that somebody else deletes', 'DeleteRows', {}],
  ['', 'what one is about to type there', 'DeleteRows', {}],
  ['some wor', 'what one types into a row that somebody else sorts', 'SortAscending', { A3: 'two' }],
] as const)
  test(`${what} is offered, and can go elsewhere`, async ({ editor, core }) => {
    const { page } = editor;
    const cells = { A1: 'one', A2: 'two', A3: 'three' };
    await core.writeFile('Shared.sheet', JSON.stringify({ sheets: [{ name: 'One', cells }] }));
    await editor.open('Shared.sheet');
    await editor.press('ArrowDown');
    await expect(page.getByLabel('cell address')).toHaveValue('A2');
    const other = await editor.invite();
    await other.open('Shared.sheet');
    await other.press('ArrowDown');
    await expect(other.page.getByLabel('cell address')).toHaveValue('A2');
    await page.bringToFront();
    await editor.type(begun);
    // The core has to have the letters up to the r before the row goes, or they would count as
    // typed afterwards.
    if (begun) await core.receives(/^textinput .*r$/);
    // A finger that is on its way to the document hits what has just come up there.
    await page.evaluate(() => {
      const notes = document.getElementById('document-notes')!;
      const press = (): void => notes.querySelectorAll('button').forEach((button) => button.click());
      new MutationObserver(press).observe(notes, { childList: true });
    });
    await other.page.evaluate((name) => mivo.Map.THIS!.sendVynCommand(`.vyn:${name}`), command);
    await expect.poll(() => readFormula(page)).toBe('three');
    // The rest of the words comes after the row has gone: "some wor" has 8 letters, so "ds" is
    // left. The offer has to join both parts.
    await editor.type('some words'.slice(begun.length));
    await editor.sees('The place where you typed this has moved or is gone:');
    const offer = page.locator('.offered-text q');
    await expect(offer).toHaveText('some words');
    await editor.takesALook();
    const { x, y } = await findCell(page, 1, 4);
    await page.mouse.click(x, y);
    await expect(page.getByLabel('cell address')).toHaveValue('B5');
    await editor.click('Insert here');
    await editor.press('Control+s');
    await expect
      .poll(async () => cellsIn(await core.readFile('Shared.sheet')))
      .toEqual({ A1: 'one', A2: 'three', ...left, B5: 'some words' });
  });

// Each entry has the cells that the colleague selects, the command, whether a notice is due, and
// the column of the names, A unless given. A notice is due where names change their rows, and not
// where they just look different or figures are worked out anew.
for (const [what, cells, command, isTold, names = 'A'] of [
  ['sorts the names', 'A1:B3', 'SortDescending', true],
  ['sorts the names behind that', 'B1:C3', 'SortDescending', true, 'B'],
  ['sorts the names behind blank cells', 'C1:D3', 'SortDescending', true, 'C'],
  ['makes the names bold', 'A1:A3', 'Bold', false],
  ['deletes what others are calculated from', 'D5', 'Delete', false],
] as const)
  test(`when a colleague ${what} just before one types beside a name, one is ${isTold ? '' : 'not '}told that this may be another one`, async ({
    editor,
    core,
  }) => {
    const { page } = editor;
    const people = { [`${names}1`]: 'Ann', [`${names}2`]: 'Ben', [`${names}3`]: 'Cid' };
    // These depend on D5, so deleting it changes cells in the rows of the names without moving a
    // name.
    const figures = { D1: '=D5', E1: '=D5', D2: '=D5', E3: '=D5', D5: '8' };
    await core.writeFile(
      'Shared.sheet',
      JSON.stringify({ sheets: [{ name: 'One', cells: { ...people, ...figures } }] }),
    );
    await editor.open('Shared.sheet');
    const other = await editor.invite();
    await other.open('Shared.sheet');
    const send = (message: string): Promise<void> =>
      other.page.evaluate((text) => app.socket!.sendMessage(text), `vyn .vyn:${message}`);
    await send(`GoToCell {"ToPoint":{"type":"string","value":"${cells}"}}`);
    await page.bringToFront();
    // The cell beside the names: A1 if they are in column B, otherwise B1.
    const { x, y } = await findCell(page, names === 'B' ? 0 : 1, 0);
    await page.mouse.click(x, y);
    await expect(page.getByLabel('cell address')).toHaveValue(names === 'B' ? 'A1' : 'B1');
    await editor.isAtRest();
    // Gives the order that the test needs: the core has the command, but the page hears of it half
    // a second later, after the 5 has been typed.
    await core.disturb({ answerDelayMs: 500 });
    await send(command);
    await core.receives(new RegExp(command));
    await editor.type('5');
    const notice = page.getByText('What you were working on has moved or is gone');
    if (isTold) await expect(notice).toBeVisible();
    else {
      await expect.poll(() => readFormula(page)).toBe('5');
      // Three times the delay, so a notice that came with the late answer would be there by now.
      await page.waitForTimeout(1500);
      await expect(notice).toBeHidden();
    }
    await core.disturb({ answerDelayMs: 0 });
  });

test('who fills cells while a colleague adds sheets is asked nothing', async ({ editor, core, page }) => {
  await core.writeFile('Shared.sheet', JSON.stringify({ sheets: [{ name: 'One', cells: {} }] }));
  await editor.open('Shared.sheet');
  const other = await editor.invite();
  await other.open('Shared.sheet');
  await page.bringToFront();
  // Each number is both the row to fill and the count of tabs by then: there is one sheet at
  // first, and the first round makes it two.
  const rows = [2, 3, 4, 5];
  for (const row of rows) {
    // Found before the new sheet comes, so the click also shows that the cells haven't moved under
    // the pointer.
    const { x, y } = await findCell(page, 1, row - 1);
    await other.page.evaluate(() => mivo.Map.THIS!.insertPage(Infinity));
    await expect(page.locator('.spreadsheet-tab')).toHaveCount(row);
    await page.mouse.click(x, y);
    await editor.type('70');
    await editor.press('Enter');
  }
  // Saves and compares again until the last figure is in the file, too.
  await expect(async () => {
    await editor.press('Control+s');
    const figures = Object.fromEntries(rows.map((row) => [`B${row}`, '70']));
    expect(cellsIn(await core.readFile('Shared.sheet'))).toEqual(figures);
  }).toPass();
});

test.describe('on a tablet', () => {
  test.use(tablet);

  test('the keyboard comes once one writes in a cell, and the bars make room; real keys work at any time', async ({
    editor,
  }) => {
    const { page } = editor;
    // The keyboard makes the window lower, and not the screen.
    await page.addInitScript(() => {
      // Keeps the screen at its size from when the page loads. Making the window lower later then
      // looks like a keyboard and not like another device.
      for (const side of ['width', 'height'] as const)
        Object.defineProperty(screen, side, { value: screen[side] });
    });
    await editor.open('A year at home.sheet');
    const address = page.getByLabel('cell address');
    const field = page.locator('#clipboard-area');
    await page.touchscreen.tap(330, 410);
    await expect(address).toHaveValue('C10');
    // The first tap chooses the cell and brings up no keyboard. Typing works nevertheless, as real
    // keys need no focus in that field.
    await expect(field).not.toBeFocused();
    await editor.type('5');
    await editor.core.receives(/^textinput id=0 text=5/);
    await editor.press('Escape');

    // Nearer by, two taps so quickly would be a double tap.
    await page.touchscreen.tap(330, 523);
    await expect(address).toHaveValue('C15');
    await expect(field).not.toBeFocused();
    // A second tap on the chosen cell means writing, so now the field takes the focus.
    await page.touchscreen.tap(330, 523);
    await expect(field).toBeFocused();
    // The window loses 410 of its 810 pixels, as if to a keyboard. The menu gives way, while the
    // tabs of the sheets stay.
    await page.setViewportSize({ width: 1080, height: 400 });
    await expect(page.locator('#main-menu')).toBeHidden();
    await expect(page.getByRole('tab', { name: 'Spending' })).toBeVisible();
    await page.setViewportSize({ width: 1080, height: 810 });
    await expect(page.locator('#main-menu')).toBeVisible();
  });

  test('a finger that rests on a header or a tab opens its menu, and no handle covers what one types', async ({
    editor,
  }) => {
    const { page } = editor;
    await editor.open('A year at home.sheet');
    const handles = page.locator('.spreadsheet-cell-resize-marker');
    await expect(handles).toHaveCount(2);
    // The handles go while a cell is being written, since they would lie on the text, and come
    // back after Escape.
    await editor.type('5');
    await expect(handles).toHaveCount(0);
    await editor.press('Escape');
    await expect(handles).toHaveCount(2);

    const { x, y } = (await page.locator('#map').boundingBox())!;
    const fingers = new Fingers(await page.context().newCDPSession(page));
    // The finger goes down in the header, 10 pixels above the map, and stays there. The menu has
    // to open during that, and lifting the finger must not close it again.
    await fingers.touch([[x + 30, y - 10]]);
    const item = page.getByRole('menuitem', { name: 'Delete Columns' });
    await expect(item).toBeVisible();
    await fingers.touch([], 1000);
    await expect(item).toBeVisible();
    await editor.press('Escape');

    const tab = (await page.getByRole('tab', { name: 'Spending' }).boundingBox())!;
    await fingers.touch([[tab.x + 20, tab.y + 20]]);
    await page.getByRole('menuitem', { name: 'Delete Sheet' }).waitFor();
    await fingers.touch([], 1000);
    await page.getByRole('menuitem', { name: 'Delete Sheet' }).tap();
    await editor.sees('Are you sure you want to delete sheet, Spending?');
  });

  test('a finger drags the corner of cells to the row that it is on, also for a formula, which then takes a cell of another sheet', async ({
    editor,
  }) => {
    const { page, core } = editor;
    const sheets = ['List', 'Prices'].map((name) => ({ name, cells: {} }));
    await core.writeFile('List.sheet', JSON.stringify({ sheets }));
    await editor.open('List.sheet');
    const handles = page.locator('.spreadsheet-cell-resize-marker');
    const fingers = new Fingers(await page.context().newCDPSession(page));
    const tap = async (column: number, row: number): Promise<void> => {
      const { x, y } = await findCell(page, column, row);
      await page.touchscreen.tap(x, y);
    };
    /** From the corner of B3 to the middle of a row further down, and as far to the side as a finger wavers. */
    const dragTo = async (row: number): Promise<void> => {
      // B3, as columns and rows count from zero.
      const cell = await findCell(page, 1, 2);
      // The last of the two handles; its middle is where the finger goes down.
      const findHandle = async (): Promise<Place> => {
        const { x, y, width, height } = (await handles.last().boundingBox())!;
        return [x + width / 2, y + height / 2];
      };
      // It comes there from the cell before.
      await expect.poll(async () => Math.abs((await findHandle())[1] - cell.y)).toBeLessThan(20);
      await expect(handles).toHaveCount(2);
      const start = await findHandle();
      // From the handle to the middle of the target row. The four moves then go a quarter of the
      // way each and drift 6 pixels to the side in all, which must not take in another column.
      const way = (await findCell(page, 1, row)).y - start[1];
      await fingers.touch([start]);
      for (const part of [0.25, 0.5, 0.75, 1])
        await fingers.move([[start[0] + 6 * part, start[1] + way * part]]);
      await fingers.touch([]);
    };
    // From B3 down to row index 5, which is row 6, so the range is B3:B6.
    await tap(1, 2);
    await dragTo(5);
    await expect(page.getByLabel('cell address')).toHaveValue('B3:B6');

    await tap(3, 8);
    // The same handles now belong to the cell named in the formula, and dragging them widens the
    // range there while D9 is still being written.
    await editor.type('=SUM(B3');
    await dragTo(5);
    await expect.poll(() => readFormula(page)).toBe('=SUM(B3:B6');

    // The cursor of that sheet is there already.
    await editor.type(';');
    await page.getByRole('tab', { name: 'Prices' }).tap();
    await editor.isAtRest();
    // The tap has to add this cell to the formula although the cursor of the second sheet is at A1
    // already and doesn't move.
    await tap(0, 0);
    await expect.poll(() => readFormula(page)).toBe('=SUM(B3:B6;Prices!A1');
  });
});
