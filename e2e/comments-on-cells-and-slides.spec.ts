/*
 * Writes, reads, moves and removes comments on sheet cells, and in two tests on slides, by mouse,
 * keyboard and touch. What comes of it is checked in the box on the page, in the messages that the
 * core receives and in the saved file. Positions come from findCell with column and row counted
 * from 0, so 1, 2 is B3 and 0, 9 is A10, the empty cell to which the tests go to leave a comment.
 * Delays and lost connections are set up before the step that they should affect, since the order
 * of messages is often the point.
 */
import { tablet } from './devices';
import { expect, test } from './editor';
import { drag, findCell, readFormula } from './sheet-cells';

test('a comment is read and written beside its cell, also when somebody moves the cell meanwhile', async ({
  editor,
}) => {
  const { page, core } = editor;
  await core.writeFile('Plain.sheet', JSON.stringify({ sheets: [{ name: 'Costs', cells: { B3: '12' } }] }));
  await editor.open('Plain.sheet');
  const other = await editor.invite();
  await other.open('Plain.sheet');
  await page.bringToFront();
  const pointAt = async (column: number, row: number): Promise<void> => {
    const { x, y } = await findCell(page, column, row);
    // Several steps give the page a series of mouse moves, as from a hand, and not one jump.
    await page.mouse.move(x, y, { steps: 3 });
  };
  const box = page.locator('.mivo-annotation.is-shown');

  await pointAt(1, 2);
  await page.mouse.down();
  await page.mouse.up();
  // The shortcut follows only when the core has the whole click, so the comment is for B3.
  await core.receives(/^mouse type=buttonup/);
  await editor.press('Control+Alt+c');
  await editor.type('Is it');
  // Another window is in front for a while.
  await box.getByRole('textbox').dispatchEvent('focusout');
  // With the other cursor in A1, the new row goes in above everything, and B3 becomes B4 for both.
  await other.press('Control+Home');
  await other.page.evaluate(() => mivo.Map.THIS!.sendVynCommand('.vyn:InsertRowsBefore'));
  // The row has to be in before the writing goes on, as the second half of the text should meet a
  // cell that has moved.
  await expect.poll(async () => (await core.received('vyn .vyn:InsertRowsBefore')).length).toBe(1);
  // No click into the field comes before this: it must have kept both its first words and the
  // keyboard.
  await editor.type(' so much?');
  await expect(box.getByRole('textbox')).toHaveValue('Is it so much?');
  await editor.takesALook();
  // Who goes on elsewhere has finished.
  const elsewhere = await findCell(page, 0, 9);
  // Clicking A10 is all it takes to finish: the box closes and the comment is sent without any
  // button.
  await page.mouse.click(elsewhere.x, elsewhere.y);
  await expect(box).toHaveCount(0);
  await core.receives(/^vyn \.vyn:InsertAnnotation .*so much/);

  // The cell is in row 3 by now, counted from 0. Each attempt leaves for A10 and comes back, since
  // resting on the cell gives no new mouse move; the short timeout leaves room for further
  // attempts.
  await expect(async () => {
    await pointAt(0, 9);
    await pointAt(1, 3);
    await expect(box).toContainText('Is it so much?', { timeout: 500 });
  }).toPass();
  const { x, y } = await findCell(page, 1, 3);
  const below = await findCell(page, 1, 4);
  const place = (await box.boundingBox())!;
  // The box has to begin within 60 pixels sideways and 20 pixels in height of the point that
  // findCell gives for B4.
  expect(Math.abs(place.x - x)).toBeLessThan(60);
  expect(Math.abs(place.y - y)).toBeLessThan(20);
  // The straight way to the middle of the box leads across the cell below.
  await page.mouse.move(below.x, below.y);
  await page.mouse.move(place.x + 100, place.y + 20, { steps: 5 });
  // B5, which was crossed on the way, has no comment, and must not have closed the box of B4.
  await expect(box).toBeVisible();
  await pointAt(0, 9);
  await expect(box).toHaveCount(0);
});

test('a comment belongs to the cell that was just clicked, also before the core has told of that', async ({
  editor,
}) => {
  const { page, core } = editor;
  await core.writeFile('Plain.sheet', JSON.stringify({ sheets: [{ name: 'Costs', cells: { B3: '12' } }] }));
  await editor.open('Plain.sheet');
  const click = async (column: number, row: number): Promise<void> => {
    const { x, y } = await findCell(page, column, row);
    await page.mouse.click(x, y);
  };
  const field = page.getByRole('textbox', { name: 'Comment' });
  // The core's word on the clicked cell comes half a second late, while the shortcut follows the
  // click at once.
  await core.disturb({ answerDelayMs: 500 });
  for (const [text, whole] of [
    ['So much?', 'So much?'],
    ['Really?', 'So much?\nReally?'],
  ] as const) {
    // In the second round B3 has its comment already. The shortcut then opens that one, and the
    // new words go into a line below: "So much?" becomes "So much?\nReally?".
    await click(1, 2);
    await editor.press('Control+Alt+c');
    await editor.type(text);
    await expect(field).toHaveValue(whole);
    // The field can be right before the box has its place, so both positions are read again until
    // they fit.
    await expect(async () => {
      const cell = await findCell(page, 1, 2);
      const { x, y } = (await page.locator('.mivo-annotation.is-shown').boundingBox())!;
      expect([Math.abs(x - cell.x) < 60, Math.abs(y - cell.y) < 20]).toEqual([true, true]);
    }).toPass();
    await click(0, 9);
    // Waiting for A10 makes sure that the next round starts with the cursor away from B3.
    await expect(page.locator('#addressInput')).toHaveValue('A10');
  }
  const sent = (await core.received('vyn .vyn:')).map(({ text }) => text);
  // One insertion and then one edit, and nothing else: a second insertion would mean that the page
  // took B3 for a cell without a comment. In the pattern, \\n stands for a backslash and an n, the
  // line break as it is escaped in the message.
  expect(sent.filter((text) => text.includes('Annotation {'))).toEqual([
    expect.stringContaining('InsertAnnotation'),
    expect.stringMatching(/EditAnnotation .*So much\?\\nReally\?/),
  ]);
});

test('a new comment stays with its cell, whichever way one goes on', async ({ editor }) => {
  const { page, core } = editor;
  // Both sheets have the same cell filled, so only the place in the file tells on which sheet a
  // comment has landed.
  const sheets = ['Costs', 'Sales'].map((name) => ({ name, cells: { B3: '12' } }));
  await core.writeFile('Plain.sheet', JSON.stringify({ sheets }));
  await editor.open('Plain.sheet');
  const address = page.getByLabel('cell address');
  const goTo = async (cell: string): Promise<void> => {
    await address.fill(cell);
    await address.press('Enter');
  };
  // One way leads to another cell, the other to another sheet; neither uses a button of the
  // comment.
  for (const [cell, goOn] of [
    ['B3', () => goTo('D9')],
    ['B4', () => page.getByRole('tab', { name: 'Sales' }).click()],
  ] as const) {
    await goTo(cell);
    // The address has to show the cell first, or the shortcut might still find the one before.
    await expect(address).toHaveValue(cell);
    await editor.press('Control+Alt+c');
    await editor.type(`About ${cell}`);
    await goOn();
  }
  // The comment on B4 is the later one; saving before the core has it could leave it out of the
  // file.
  await core.receives(/^vyn \.vyn:InsertAnnotation .*B4/);
  await editor.press('Control+s');
  // A dot stops at a line end, so each comment must be in the line of its cell, while [^]* runs
  // across lines. Both have to come before the name Sales, and so belong to Costs.
  await expect
    .poll(() => core.readFile('Plain.sheet'))
    .toMatch(/"B3":.*About B3[^]*"B4":.*About B4[^]*Sales/);
});

test('a new comment is there before a command moves its cell or adds a slide', async ({ editor }) => {
  const { page, core } = editor;
  const choose = async (...names: string[]): Promise<void> => {
    // Goes from a menu down to its entries, one click for each name.
    for (const name of names) await page.getByRole('menuitem', { name, exact: true }).click();
  };
  await core.writeFile('Plain.sheet', JSON.stringify({ sheets: [{ name: 'Costs', cells: { A1: '12' } }] }));
  await editor.open('Plain.sheet');
  await editor.press('Control+Alt+c');
  await editor.type('So much?');
  // The comment is still open here. It has to be sent before the row goes in, so that it moves
  // with its cell from A1 to A2; the other way round, it would end up on the new, empty A1.
  await choose('Sheet', 'Insert Rows', 'Rows Above');
  await editor.press('Control+s');
  // [^}]* keeps the match from running past the end of the object in which A2 is described.
  await expect.poll(() => core.readFile('Plain.sheet')).toMatch(/"A2":[^}]*So much\?/);

  await editor.open('A garden on the roof.slides');
  await editor.press('Control+Alt+c');
  await editor.type('Is it ours?');
  await choose('Slide', 'New Slide');
  await core.receives(/InsertAnnotation .*ours/);
  // This prefix fits both InsertAnnotation and InsertPage. The sheet has added insertions of its
  // own before, hence only the last two count, and the comment must be the first of them.
  const sent = (await core.received('vyn .vyn:Insert')).map(({ text }) => text);
  expect(sent.slice(-2)).toEqual([expect.stringContaining('ours'), 'vyn .vyn:InsertPage']);
});

test('who comments on a cell after scrolling away sees both', async ({ editor }) => {
  const { page, core } = editor;
  // The filled B300 gives the sheet something far below, to have a reason to scroll there.
  await core.writeFile(
    'Plain.sheet',
    JSON.stringify({ sheets: [{ name: 'Costs', cells: { B3: '12', B300: '1' } }] }),
  );
  await editor.open('Plain.sheet');
  const before = await findCell(page, 1, 2);
  await page.mouse.click(before.x, before.y);
  await editor.isAtRest();
  await page.mouse.wheel(0, 3000);
  // A negative height means that B3 has left the view at the top.
  await expect.poll(async () => (await findCell(page, 1, 2)).y).toBeLessThan(0);
  await editor.press('Control+Alt+c');
  await editor.type('Is it so much?');
  // The view has to come back by itself: the cell must be inside again, and the box beside it,
  // within the same 20 and 60 pixels as elsewhere.
  await expect(async () => {
    const { x, y } = await findCell(page, 1, 2);
    const box = (await page.locator('.mivo-annotation.is-shown').boundingBox())!;
    expect(y).toBeGreaterThan(0);
    expect(Math.abs(box.y - y)).toBeLessThan(20);
    expect(Math.abs(box.x - x)).toBeLessThan(60);
  }).toPass();
});

test('a comment that got lost with the connection waits until one has shown its cell', async ({ editor }) => {
  const { page, core } = editor;
  await core.writeFile('Plain.sheet', JSON.stringify({ sheets: [{ name: 'Costs', cells: { B3: '12' } }] }));
  await editor.open('Plain.sheet');
  const click = async (column: number, row: number, address: string): Promise<void> => {
    const { x, y } = await findCell(page, column, row);
    await page.mouse.click(x, y);
    // Each click waits until the address tells that the core has followed, so a save after it
    // cannot meet the cell before.
    await expect(page.locator('#addressInput')).toHaveValue(address);
  };
  await click(1, 2, 'B3');
  await editor.press('Control+Alt+c');
  await editor.type('So much?');
  await page.evaluate(() => {
    const socket = app.socket!;
    const { sendMessage } = socket;
    // Swallows a single message: the first one with InsertAnnotation is dropped, and the real
    // function is put back in the same step. All others pass, so the page takes its comment for
    // sent.
    socket.sendMessage = (message) => {
      if (!String(message).includes('InsertAnnotation')) sendMessage.call(socket, message);
      else socket.sendMessage = sendMessage;
    };
  });
  await click(0, 9, 'A10');
  await core.dropConnections();
  const field = page.getByRole('textbox', { name: 'Comment' });
  // The comment was closed by the click at A10, and losing the connection has to bring it back
  // with its words.
  await expect(field).toHaveValue('So much?');
  // The second load shows that the page has opened the document anew, after the one at the start.
  await core.receives(/^load /, 2);
  await editor.isReady();
  const save = page.locator('#annotation-save-new');
  // The cursor has not been back at B3 yet, so this save must leave the field open and keep the
  // text.
  await save.click();
  await expect(field).toHaveValue('So much?');
  await click(1, 2, 'B3');
  await save.click();
  await expect(field).toBeHidden();
  // Leaving the cell and coming back makes the field show what the document holds, not what was
  // left in it.
  await click(0, 9, 'A10');
  await click(1, 2, 'B3');
  await editor.press('Control+Alt+c');
  await expect(field).toHaveValue('So much?');
});

test('with the keyboard alone, one reads the comment of a cell and removes it', async ({ editor }) => {
  const { page, core } = editor;
  const comment = { id: '1', author: 'Amara', dateTime: '2026-03-12T09:30:00', text: 'So much?' };
  const sheet = { name: 'Costs', cells: { A1: { input: '12', comment } } };
  await core.writeFile('Plain.sheet', JSON.stringify({ sheets: [sheet] }));
  await editor.open('Plain.sheet');
  const box = page.locator('.mivo-annotation.is-shown');
  // Takes the keyboard from cell A1 to its comment, and shows the box without any mouse.
  await editor.press('Control+F6');
  await expect(box).toContainText('So much?');
  await editor.press('Escape');
  await expect(box).toHaveCount(0);
  await editor.press('Control+F6');
  // The page is busy, and takes both keys at once.
  const isBusy = page.evaluate(() => {
    // Blocks the page's only thread for 300 ms, so that the keys pile up behind it.
    for (const endMs = Date.now() + 300; Date.now() < endMs;);
  });
  // Nothing waits between the keys: Tab must have reached the menu button when Enter is handled,
  // or Enter would not open the menu.
  await Promise.all([isBusy, editor.press('Tab'), editor.press('Enter')]);
  await expect(page.getByRole('menuitem', { name: 'Modify' })).toBeFocused();
  // The first Escape closes only the menu; the keyboard goes back to the button that opened it,
  // with the box still there.
  await editor.press('Escape');
  await expect(box.getByRole('button', { name: 'Open menu' })).toBeFocused();
  // Enter opens the menu at Modify, ArrowDown goes on to the entry that removes, and Enter chooses
  // it.
  for (const keys of ['Enter', 'ArrowDown', 'Enter']) await editor.press(keys);
  await core.receives(/^vyn \.vyn:DeleteNote /);
  await expect(box).toHaveCount(0);
  // With the box gone, the keyboard has to be with the sheet again, without a click.
  await editor.type('5');
  await core.receives(/^textinput .*5$/);
});

test('who has clicked a comment and types replaces its own cell, and no other', async ({ editor }) => {
  const { page, core } = editor;
  const comment = { id: '1', author: 'Amara', dateTime: '2026-03-12T09:30:00', text: 'So much?' };
  const sheet = { name: 'Costs', cells: { A1: '7', B3: { input: '12', comment } } };
  await core.writeFile('Plain.sheet', JSON.stringify({ sheets: [sheet] }));
  await editor.open('Plain.sheet');
  const box = page.locator('.mivo-annotation.is-shown');
  const pointAt = async (column: number, row: number): Promise<void> => {
    const { x, y } = await findCell(page, column, row);
    await page.mouse.move(x, y, { steps: 3 });
  };
  // The third value is what the formula bar holds after typing 5. With the cursor in A1, the click
  // goes to the comment of another cell, and A1 keeps its 7; with the cursor in B3 it is the
  // cell's own comment, and 5 replaces the 12.
  for (const [column, row, formula] of [
    [0, 0, '7'],
    [1, 2, '5'],
  ] as const) {
    const { x, y } = await findCell(page, column, row);
    await page.mouse.click(x, y);
    // Going away and coming back makes the pointer enter B3, also in the round in which it has
    // just been clicked.
    await pointAt(0, 9);
    await pointAt(1, 2);
    // It lies over the cells behind.
    await box.click();
    await pointAt(0, 9);
    // By then, the box of one's own cell is closed.
    await page.waitForTimeout(500);
    await editor.type('5');
    await editor.isAtRest();
    expect(await readFormula(page)).toBe(formula);
    // Gives up what was typed, so that nothing of it stays in the cell.
    await editor.press('Escape');
    await expect(box).toHaveCount(0);
  }

  // Whoever selects a row after that goes on in the sheet.
  const { x, y } = await findCell(page, 0, 0);
  await page.mouse.click(x, y);
  await pointAt(1, 2);
  await box.click();
  // Twenty pixels left of the cells are the row headers, and the height is that of A1, so this
  // selects row 1.
  await page.mouse.click((await page.locator('#map').boundingBox())!.x - 20, y);
  await editor.press('Delete');
  // An empty formula shows that Delete went to the selected row, and not to the comment clicked
  // before.
  await expect.poll(() => readFormula(page)).toBe('');
});

test.describe('on a tablet', () => {
  test.use({ ...tablet, deviceScaleFactor: 1 });

  test('a tap on a cell shows its comment until one taps elsewhere', async ({ editor }) => {
    const { page, core } = editor;
    await core.writeFile('Plain.sheet', JSON.stringify({ sheets: [{ name: 'Costs', cells: { A1: '12' } }] }));
    await editor.open('Plain.sheet');
    const box = page.locator('.mivo-annotation.is-shown');
    await page.evaluate(() => mivo.Map.THIS!.insertComment());
    await editor.type('So much?');
    // One writes in the dialog.
    await expect(box).toHaveCount(0);
    await page.getByRole('dialog').getByRole('button', { name: 'Save' }).tap();
    await core.receives(/^vyn \.vyn:InsertAnnotation/);
    const tap = async (column: number, row: number): Promise<void> => {
      const { x, y } = await findCell(page, column, row);
      await page.touchscreen.tap(x, y);
      await core.receives(/^mouse type=buttonup/);
    };
    // With late answers, the page still has its cursor at A1 when the second tap comes, though A10
    // has been tapped in between.
    await core.disturb({ answerDelayMs: 500 });
    await tap(0, 9);
    await expect(box).toHaveCount(0);
    // The cursor is still there, and its corner lies over the middle of the cell.
    await tap(0, 0);
    // The address could still be the old A1; only when all answers are in does it tell where the
    // second tap went.
    await editor.isAtRest();
    await expect(page.locator('#addressInput')).toHaveValue('A1');
    await expect(box).toContainText('So much?');
  });
});

test('a marker that is dragged quickly stays where it is dropped, for everybody', async ({ editor }) => {
  const { page } = editor;
  await editor.open('A garden on the roof.slides');
  const other = await editor.invite();
  await other.open('A garden on the roof.slides');
  await page.bringToFront();
  // The first slide with comments is the third.
  for (const user of [page, other.page]) await user.locator('.scroll-annotation-down').click();
  const marker = page.locator('.annotation-marker').first();
  const { x, y } = (await marker.boundingBox())!;
  // Grips the marker 5 pixels inside its corner and moves by 100 and 80, so the corner has to move
  // by the same.
  await drag(page, { x: x + 5, y: y + 5 }, { x: x + 105, y: y + 85 });
  for (const user of [page, other.page])
    await expect(async () => {
      const moved = (await user.locator('.annotation-marker').first().boundingBox())!;
      // A precision of -1 allows a difference of less than 5 pixels. It is tried again until the
      // marker has come to rest, for the one who dragged it as well as for the other.
      expect(moved.x).toBeCloseTo(x + 100, -1);
      expect(moved.y).toBeCloseTo(y + 80, -1);
    }).toPass();
});
