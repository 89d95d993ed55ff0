/*
 * Drives the spreadsheet editor on an emulated phone, by taps and typed keys, and checks what
 * comes of it on the page, in the messages that reach the core, and in the saved file. The tests
 * share no state beyond the phone settings; those that need particular cells write their own sheet
 * through the core before they open it. Before a first edit, several wait until the map reports
 * permission to edit. What answers late is awaited by polling or by a message, because keys sent
 * too early would go elsewhere.
 */
import { phone } from './devices';
import { expect, test } from './editor';
import { Fingers, type Place } from './fingers';
import { findCell } from './sheet-cells';
import { cellsIn } from './typed-cells';

test.use(phone);

test('on a phone, a formula is made from the list of functions, and a sheet is named by its tab', async ({
  editor,
}) => {
  const { page } = editor;
  await editor.open('A year at home.sheet');
  await page.waitForFunction(() => mivo.Map.THIS!.isPermissionEdit());
  const panel = page.locator('#mobile-wizard');
  await page.getByRole('button', { name: 'Function Wizard' }).tap();
  await panel.getByRole('button', { name: 'Statistical' }).tap();
  await panel.getByRole('button', { name: 'AVERAGE', exact: true }).tap();
  // Typing must wait for this message. Only the range and the closing bracket are typed below, so
  // the name and its opening bracket have to be in the formula line first.
  await editor.core.receives(/^completefunction name=AVERAGE$/);
  // What is shown there has not moved beyond the sheet's start.
  const start = (): Promise<unknown> => page.evaluate(() => mivo.Map.THIS!.getPixelBounds().min);
  await expect.poll(start).toMatchObject({ x: 0, y: 0 });
  await page.keyboard.type('C9:C11)');
  await page.getByRole('button', { name: 'Accept' }).tap();
  await expect(page.getByLabel('cell address')).toHaveValue('A2');

  const tab = (await page.getByRole('tab', { name: 'Spending' }).boundingBox())!;
  const place: Place = [tab.x + 20, tab.y + 20];
  // A tap from Playwright goes down and up at once. Holding a finger on the tab needs touches sent
  // through the browser's debugging protocol.
  const fingers = new Fingers(await page.context().newCDPSession(page));
  await fingers.touch([place], 50);
  // The menu comes up below the finger, which chooses nothing as it goes.
  await expect(panel).toBeVisible();
  // The finger is lifted only once the menu is there. If the lift chose an entry, the tap on the
  // menu that follows would fail.
  await fingers.touch([], 100);
  await panel.getByText('Rename Sheet').tap();
  await expect(page.getByLabel('Enter new sheet name')).toHaveValue('Spending');
});

test('on a phone, one points at cells from the formula line, sees what one writes, and can still give it up', async ({
  editor,
}) => {
  const { page, core } = editor;
  await core.writeFile('List.sheet', JSON.stringify({ sheets: [{ name: 'List', cells: { A9: '7' } }] }));
  await editor.open('List.sheet');
  await page.waitForFunction(() => mivo.Map.THIS!.isPermissionEdit());
  // Columns and rows count from zero: (1, 1) is B2 and (0, 8) is A9.
  const tapCell = async (column: number, row: number): Promise<void> => {
    const { x, y } = await findCell(page, column, row);
    await page.touchscreen.tap(x, y);
  };
  const handles = page.locator('.spreadsheet-cell-resize-marker');
  await tapCell(1, 1);
  // Cancel comes first, so the second round starts from a cell that must still be empty. Both
  // rounds write =1+ into B2 and tap A9, but only the accepted one may reach the file.
  for (const answer of ['Cancel', 'Accept']) {
    // Two handles mean that a cell is marked. They go while =1+ is written and come back once the
    // tap has put A9 into the formula, so their count tells the stages apart.
    await expect(handles).toHaveCount(2);
    await page.locator('.inputbar_container').tap();
    await page.waitForFunction(() => mivo.Map.THIS!.formulaBarHasFocus());
    await page.keyboard.type('=1+');
    await expect(handles).toHaveCount(0);
    // Nearer by, two taps so quickly would be a double tap.
    await tapCell(0, 8);
    // Those of the cell that the formula names.
    await expect(handles).toHaveCount(2);
    // The buttons go a moment after the line has lost the keyboard.
    await page.waitForTimeout(400);
    await page.getByRole('button', { name: answer, exact: true }).tap();
    await expect(page.getByRole('button', { name: 'Undo' })).toBeVisible();
    // The next round taps the formula line again, so the writing of this one has to be over.
    await page.waitForFunction(() => !mivo.Map.THIS!.docLayer!.sheets!.isWriting);
  }
  await editor.press('Control+s');
  // Saving ends some time after the keys, hence the poll. The comparison covers all cells of the
  // sheet, so a trace of the cancelled round elsewhere would fail it too.
  await expect
    .poll(async () => JSON.parse(await core.readFile('List.sheet')).sheets[0].cells)
    .toEqual({ A9: '7', B2: '=1+A9' });
});

test('on a phone, readers get to all sheets, and whoever edits filters a table', async ({ editor }) => {
  const { page, core } = editor;
  const cells = { A1: 'Name', B1: 'Shelf', C1: 'Price', A2: 'Tea', C2: '3', A3: 'Bread', C3: '5' };
  const sheets = [
    { name: 'Shop', cells, filter: { range: 'A1:C3' } },
    { name: 'Notes', cells: {} },
  ];
  await core.writeFile('Shop.sheet', JSON.stringify({ sheets }));
  // The document stays in reading mode here, until the Edit button is tapped further down.
  await editor.visit('Shop.sheet');
  await editor.isReady();
  await page.getByRole('tab', { name: 'Notes' }).tap();
  // Parts count from zero as well, so 1 is the second sheet, Notes.
  await core.receives(/^setclientpart part=1/);
  await expect(page.getByRole('button', { name: 'Insert sheet' })).toBeHidden();
  await page.getByRole('tab', { name: 'Shop' }).tap();
  const { x, y } = await findCell(page, 0, 0);
  const panel = page.locator('#mobile-wizard');
  // Who reads would filter it for everybody.
  await page.touchscreen.tap(x + 35, y);
  // Without waiting for the tap to arrive and for things to settle, the panel would pass as hidden
  // merely because it had no time to open.
  await core.receives(/^mouse type=buttonup/);
  await editor.isAtRest();
  await expect(panel).toBeHidden();
  await page.getByRole('button', { name: 'Edit' }).tap();
  await expect(page.getByRole('button', { name: 'Insert sheet' })).toBeVisible();

  // Column 2 is C, the price. The offset of 35 pixels moves the tap from the found point to the
  // filter button of that cell. Tapping the value 3 takes it out of the filter, which leaves 5, so
  // row 2 goes and row 3 stays.
  const heading = await findCell(page, 2, 0);
  await page.touchscreen.tap(heading.x + 35, heading.y);
  await panel.getByText('3', { exact: true }).tap();
  await panel.getByRole('button', { name: 'OK' }).tap();
  // The row with the tea is gone.
  const heightOfRow2 = () =>
    page.evaluate(() => mivo.Map.THIS!.docLayer!.sheetGeometry!.getCellRect(0, 1).getSize().y);
  await expect.poll(heightOfRow2).toBe(0);
});

test('on a phone, the core closes a filter and its submenu at once, and the way back only the submenu', async ({
  editor,
}) => {
  const { page, core } = editor;
  await editor.open('The trees of the town.sheet');
  const panel = page.locator('#mobile-wizard');
  // Plays the part of the core by pushing dialog messages to the page. Dialog 5 is the filter and
  // dialog 6 its submenu.
  const tell = (tree: object) =>
    core.push(`wiredialog: ${JSON.stringify({ jsontype: 'autofilter', ...tree })}`);
  // The first round closes 5 while 6 is open, the second closes 6 itself. Both must take the whole
  // panel away.
  for (const id of ['5', '6']) {
    await tell({ id: '5', enabled: true, children: [{ type: 'fixedtext', text: 'Values' }] });
    await tell({ id: '6', enabled: true, children: [{ type: 'fixedtext', text: 'Colours' }] });
    await expect(panel.getByText('Colours')).toBeVisible();
    if (id === '6') {
      // Going back asks the core to close 6, and the close that answers it takes away only the
      // submenu. The same message without a step back before it, at the end of the round, hides
      // everything.
      await page.goBack();
      await core.receives(/^windowcommand 6 close/);
      await tell({ id, action: 'close' });
      await tell({ id: '6', enabled: true, children: [{ type: 'fixedtext', text: 'Colours' }] });
      await expect(panel.getByText('Colours')).toBeVisible();
      // It is enough that the filter's page is attached, since the submenu is in front of it. Had
      // the way back removed it, this would fail.
      await expect(panel.getByText('Values')).toBeAttached();
    }
    await tell({ id, action: 'close' });
    await expect(panel).toBeHidden();
  }
});

test('on a phone with a slow connection, one fills cell after cell without losing the keyboard', async ({
  editor,
}) => {
  const { page, core } = editor;
  await core.writeFile('List.sheet', JSON.stringify({ sheets: [{ name: 'List', cells: {} }] }));
  await editor.open('List.sheet');
  await page.waitForFunction(() => mivo.Map.THIS!.isPermissionEdit());
  // Set after opening, so that only the editing is slow. With 60 ms for a key and 300 ms for an
  // answer, '12' and its Enter are typed before the core has answered the first digit.
  await core.disturb({ answerDelayMs: 300 });
  const { x, y } = await findCell(page, 0, 1);
  await page.touchscreen.tap(x, y);
  await expect(page.getByLabel('cell address')).toHaveValue('A2');
  // The first tap selects A2, and the second one on the same cell brings the keyboard. The address
  // is checked in between so that the second does not come too soon.
  await page.touchscreen.tap(x, y);
  const hasKeyboard = () => page.evaluate(() => mivo.Map.THIS!.hasFocus());
  await expect.poll(hasKeyboard).toBe(true);
  // Enter moves down a row: 12 goes to A2, 30 to A3 and 45 to A4, and the cursor ends on A5.
  for (const number of ['12', '30', '45']) {
    await page.keyboard.type(number, { delay: 60 });
    await page.keyboard.press('Enter');
  }
  await expect(page.getByLabel('cell address')).toHaveValue('A5');
  // Asked once and not polled, since the focus has to be there already and not come back later.
  expect(await hasKeyboard()).toBe(true);
  await expect(page.getByRole('button', { name: 'Undo' })).toBeEnabled();
  // What one gives up comes into no cell.
  await page.keyboard.type('7');
  await page.getByRole('button', { name: 'Cancel' }).tap();
  // Saving waits until the caret has gone, which shows that the writing of 7 in A5 has ended.
  await expect.poll(() => page.evaluate(() => mivo.Map.THIS!.isCursorVisible)).toBe(false);
  await editor.press('Control+s');
  await expect
    .poll(async () => JSON.parse(await core.readFile('List.sheet')).sheets[0].cells)
    .toEqual({ A2: '12', A3: '30', A4: '45' });
});

test('on a phone, one types on in the cells after the panel, and with real keys also after the address', async ({
  editor,
}) => {
  const { page, core } = editor;
  await core.writeFile('List.sheet', JSON.stringify({ sheets: [{ name: 'List', cells: {} }] }));
  await editor.open('List.sheet');
  const address = page.getByLabel('cell address');
  await address.fill('B3');
  await address.press('Enter');
  await expect(address).not.toBeFocused();
  // From B3, Tab goes to C3. Enter after 'tea' returns to the column where Tab began, one row
  // further down, which is B4.
  await page.keyboard.press('Tab');
  await page.keyboard.type('tea');
  await page.keyboard.press('Enter');
  await expect(address).toHaveValue('B4');
  const panel = page.locator('#mobile-wizard');
  await page.getByRole('button', { name: 'Menu', exact: true }).tap();
  await expect(panel).toBeVisible();
  // What is pressed there is not for the cells.
  await page.keyboard.press('ArrowDown');
  await page.goBack();
  await expect(panel).toBeHidden();
  // The focus is read just once below, so the map must have settled first.
  await page.waitForFunction(() => mivo.Map.THIS!.isSettled);
  expect(await page.evaluate(() => mivo.Map.THIS!.hasFocus())).toBe(true);
  // Had the ArrowDown pressed in the panel reached the sheet, this would land in B5 and not in B4.
  await page.keyboard.type('milk');
  await page.keyboard.press('Enter');
  await editor.press('Control+s');
  await expect
    .poll(async () => JSON.parse(await core.readFile('List.sheet')).sheets[0].cells)
    .toEqual({ C3: 'tea', B4: 'milk' });
});

test('what is being written in a cell on a phone is there when its user goes back to reading', async ({
  editor,
  core,
  page,
}) => {
  await core.writeFile('Shop.sheet', JSON.stringify({ sheets: [{ name: 'Shop', cells: { A1: 'Name' } }] }));
  await editor.open('Shop.sheet');
  await page.waitForFunction(() => mivo.Map.THIS!.isPermissionEdit());
  const { x, y } = await findCell(page, 1, 1);
  await page.touchscreen.tap(x, y);
  await expect(page.getByLabel('cell address')).toHaveValue('B2');
  await editor.type('Tea');
  // No Enter was pressed, so the cell is still being written. Going back has to put the text into
  // B2 before the editing ends.
  await page.goBack();
  await core.receives(/^vyn \.vyn:GoToCell .*B2/);
  await expect(page.getByLabel('cell address')).toHaveValue('B2');
  // Nothing here asks for saving. The page just closes, and the file must still receive the text.
  await page.close();
  await expect
    .poll(async () => cellsIn(await core.readFile('Shop.sheet')))
    .toEqual({ A1: 'Name', B2: 'Tea' });
});

test('who leaves a cell on a phone for another sheet finds the button for undoing again', async ({
  editor,
  core,
  page,
}) => {
  const sheets = ['One', 'Two'].map((name) => ({ name, cells: {} }));
  await core.writeFile('List.sheet', JSON.stringify({ sheets }));
  await editor.open('List.sheet');
  await page.waitForFunction(() => mivo.Map.THIS!.isPermissionEdit());
  const { x, y } = await findCell(page, 1, 3);
  await page.touchscreen.tap(x, y);
  await expect(page.getByLabel('cell address')).toHaveValue('B4');
  // The second tap on B4 opens it for writing and brings Accept. Changing the sheet has to end
  // that state, or Accept would stay and Undo would not come back.
  await page.touchscreen.tap(x, y);
  const accept = page.getByRole('button', { name: 'Accept' });
  await expect(accept).toBeVisible();
  await editor.type('tea');
  await page.getByRole('tab', { name: 'Two' }).tap();
  await expect(accept).toBeHidden();
  await expect(page.getByRole('button', { name: 'Undo' })).toBeVisible();
});
