/*
 * Covers what the page tells and does around saving: failures of the storage, conflicts with
 * someone else's version, a change of file name, and edits not yet saved. Failures are mostly
 * pushed as messages in the name of the core, while a real conflict comes from rewriting the file
 * behind the editor's back. The outcome is read from the page, from the messages the core
 * receives, and from the stored files.
 */
import { expect, test, type Editor } from './editor';
import { FailingNetwork } from './failing-network';
import { drag, locate } from './slide-places';
import { cellsIn } from './typed-cells';

test('each failure of the storage is told, and the work goes on', async ({ editor, core }) => {
  await editor.open('Welcome.txt');
  for (const [kind, text] of [
    ['savediskfull', /Save failed due to no disk space left .* \(127\.0\.0\.1:\d+\) administrator/],
    ['savefailed', 'Document cannot be saved. Check your permissions'],
    ['renamefailed', 'Document cannot be renamed. Check your permissions'],
    ['saveunauthorized', 'Document cannot be saved due to expired or invalid access token.'],
    ['saveasfailed', 'Document cannot be exported.'],
  ] as const) {
    // Each message is confirmed with OK before the next one is pushed, so a text that is seen
    // belongs to its own kind of error.
    await core.push(`error: cmd=storage kind=${kind}`);
    await editor.sees(text);
    await editor.click('OK');
  }
  // After five dialogs, a key must still reach the document and the core.
  await editor.type('x');
  await core.receives(/^textinput .*x$/);
});

test.describe('when someone else has changed the file', () => {
  // Leaves the question open for the caller to answer. The order matters: the other text has to be
  // written after the file was opened and before the save, or the storage would hold nothing newer
  // than what the editor has loaded.
  async function meetConflict(editor: Editor): Promise<void> {
    await editor.core.writeFile('Notes.txt', '');
    await editor.open('Notes.txt');
    await editor.type('mine');
    await editor.core.writeFile('Notes.txt', 'theirs');
    await editor.press('Control+s');
    await editor.sees('What would you like to do with your unsaved changes?');
  }

  test('one can take over their text', async ({ editor, core }) => {
    await meetConflict(editor);
    await editor.click('Discard');
    await editor.sees('Document has changed in storage. Loading the new document.');
    // The first load was the opening of the file, so the second shows that the new version is
    // being fetched. Typing must wait for it, or the mark would go into the old text.
    await core.receives(/^load /, 2);
    await editor.isReady();
    await editor.press('Control+End');
    await editor.type('!');
    await editor.saves('theirs!');
  });

  test('one can put the own text in its place', async ({ editor, core }) => {
    await meetConflict(editor);
    await editor.click('Overwrite');
    await core.hasSaved('Notes.txt', 'mine');
    await editor.sees('All changes saved');
  });

  test('one can save to a new file, or leave everything as it is', async ({ editor, core }) => {
    await editor.open('Welcome.txt');
    // The name given here comes back in the save at the end, with _new before the extension:
    // Welcome.txt becomes Welcome_new.txt.
    await core.push('wopi: {"BaseFileName":"Welcome.txt","UserCanNotWriteRelative":false}');
    await core.push('error: cmd=storage kind=documentconflict');
    await editor.click('Cancel');
    // The first question has to be gone before the next is pushed, or the click on the other
    // answer could hit the old one.
    await expect(editor.page.locator('dialog')).toHaveCount(0);
    await core.push('error: cmd=storage kind=documentconflict');
    await editor.click('Save to new file');
    await core.receives(/^saveas url=wopi:Welcome_new\.txt /);
  });

  test('an answer on a dimmed page counts, too', async ({ editor, core }) => {
    // The clock must be replaced before the page loads, so that the page's own timers run on it
    // and sixteen idle minutes pass at once.
    await editor.page.clock.install();
    await editor.open('Welcome.txt');
    await core.push('wopi: {"BaseFileName":"Welcome.txt","UserCanNotWriteRelative":false}');
    await editor.page.clock.fastForward('16:00');
    await editor.sees('Please click to resume editing');
    await core.push('error: cmd=storage kind=documentconflict');
    await editor.click('Save to new file');
    await core.receives(/^saveas url=wopi:Welcome_new\.txt /);
    await editor.seesNo('Please click to resume editing');
  });

  test('during an outage, nobody can answer, and after it the question comes again', async ({
    editor,
    core,
  }) => {
    const network = await FailingNetwork.under(editor);
    await meetConflict(editor);
    network.breakDown();
    await editor.sees('The server has been disconnected.');
    // This click falls into the outage and must settle nothing: the question is still to be seen,
    // and the same answer counts only after the document has been loaded again.
    await editor.click('Overwrite');
    await editor.sees('What would you like to do with your unsaved changes?');
    network.end();
    await core.receives(/^load /, 2);
    await editor.isReady();
    await editor.click('Overwrite');
    await core.hasSaved('Notes.txt', 'mine');
  });
});

test('after saving under another name, the page goes on in the new file', async ({ editor, core }) => {
  await core.writeFile('Old.txt', 'old');
  await core.writeFile('New.txt', '');
  await editor.open('Old.txt');
  await core.push(`saveas: url=${core.address}documents/New.txt filename=New.txt`);
  await core.receives(/^load url=\S+New\.txt/);
  await editor.isReady();
  await expect(editor.page.getByLabel('Document name')).toHaveValue('New.txt');
  // New.txt was empty, so the saved file must hold exactly this word, while Old.txt keeps its own.
  await editor.type('more');
  await editor.press('Control+s');
  await core.hasSaved('New.txt', 'more');
  await core.hasSaved('Old.txt', 'old');
  // A reload must lead to the new file, too, and not back to the one that was opened first.
  await editor.page.reload();
  await editor.isReady();
  await expect(editor.page.getByLabel('Document name')).toHaveValue('New.txt');
});

test('a new slide, a moved shape and a comment count as unsaved before the core has them, and closing the page asks', async ({
  editor,
  core,
  page,
}) => {
  const network = await FailingNetwork.under(editor);
  // The box covers 2000 to 7000 across and 2000 to 6000 down, so a click at 4000, 4000 selects it,
  // and the drag to 5000, 5000 takes hold inside it.
  const box = { kind: 'rectangle', x: 2000, y: 2000, width: 5000, height: 4000, text: '' };
  await core.writeFile('One.slides', JSON.stringify({ slides: [{ shapes: [box] }] }));
  await editor.open('One.slides');
  await page.mouse.click(...(await locate(page, [4000, 4000])));
  await page.locator('.shape-frame').waitFor();
  // These are functions, so that each edit happens only in its own step, when the answers are
  // being held back.
  const edits = {
    'a moved shape': () => drag(page, [4000, 4000], [5000, 5000]),
    'a new slide': () => page.locator('[id$="_item_insertpage"]').click(),
    'a comment': async () => {
      await editor.press('Control+Alt+c');
      await editor.type('Nice');
      // The comment counts as soon as it is typed, even before its own save button is pressed.
      await editor.sees('Unsaved changes');
      await page.locator('#annotation-save-new').click();
    },
  };
  // Each step needs a saved document to begin with, which the save at the end of the step before
  // provides.
  for (const [name, edit] of Object.entries(edits))
    await test.step(name, async () => {
      await editor.isAtRest();
      await editor.sees('All changes saved');
      network.holdAnswers();
      await edit();
      await editor.sees('Unsaved changes');
      // The wait begins before the page is asked to close, or the question could come and go
      // unnoticed. Dismissing it keeps the page open for the next edit.
      const question = page.waitForEvent('dialog');
      await page.close({ runBeforeUnload: true });
      await (await question).dismiss();
      network.letAnswersGo();
      await editor.isAtRest();
      await editor.sees('Unsaved changes');
      await editor.press('Control+s');
    });
  await editor.sees('All changes saved');
  // With nothing unsaved, no question may hold the page back. Closing in this way does not wait
  // for the end, hence the poll.
  await page.close({ runBeforeUnload: true });
  await expect.poll(() => page.isClosed()).toBe(true);
});

test('the name of the document stays where it is, however long ago it was saved', async ({
  editor,
  page,
}) => {
  await page.clock.install();
  await editor.open('Welcome.txt');
  await editor.type('a');
  await editor.press('Control+s');
  const places = new Set<number>();
  // The times add up to 3, 15 and 75 seconds, which gives one digit, two digits and then minutes.
  // These texts differ in width, and the set keeps a single place only if the name has not moved
  // for any of them.
  for (const [ms, time] of [
    [3000, /: \d sec/],
    [12_000, /: \d\d sec/],
    [60_000, /: \d min/],
  ] as const) {
    await page.clock.runFor(ms);
    await expect(page.locator('#menu-last-mod')).toHaveText(time);
    places.add((await page.locator('#document-name-input').boundingBox())!.x);
  }
  expect(places.size).toBe(1);
});

test('who types on right after a save is still in the cell, and who looks up first begins it anew', async ({
  editor,
  core,
  page,
}) => {
  await core.writeFile('Figures.sheet', JSON.stringify({ sheets: [{ name: 'One', cells: { A1: '4' } }] }));
  await editor.open('Figures.sheet');
  await editor.press('ArrowRight');
  const looksUp = async (): Promise<void> => {
    await editor.isAtRest();
    await page.waitForTimeout(1000);
  };
  // In B1, the formula follows the save at once and is added to the text: 12=A1*2. In B2, the
  // pause comes first, so the formula replaces the 12.
  for (const hasLookedUp of [false, true]) {
    await editor.type('12');
    await editor.press('Control+s');
    if (hasLookedUp) await looksUp();
    await editor.type('=A1*2');
    await editor.press('Enter');
  }
  await editor.type('56');
  await editor.press('Control+s');
  await looksUp();
  // After the pause, Delete empties the whole cell instead of a character in it, so B3 is missing
  // from the saved sheet.
  await editor.press('Delete');
  await editor.press('Control+s');
  await expect
    .poll(async () => cellsIn(await core.readFile('Figures.sheet')))
    .toEqual({ A1: '4', B1: '12=A1*2', B2: '=A1*2' });
});
