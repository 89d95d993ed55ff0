/*
 * Checks that a new comment is held back when its place has changed under the writer, until the
 * writer selects a place again. Each scene offers the same steps for one kind of document: select
 * a line, insert something above, remove the third line. So one test body serves the text and the
 * sheet, each with two kinds of interference by a second editor. The first save must keep the
 * words in the field and send nothing; after a new selection, the next one must reach the expected
 * word. The last test delays the core's answers instead of cutting the connection.
 */
import { expect, test, type Editor } from './editor';
import { findCell } from './sheet-cells';

test.use({ viewport: { width: 1800, height: 900 } });

const words = ['alpha', 'beta', 'gamma', 'delta', 'epsilon'];

interface Scene {
  documentName: string;
  content: object;
  select(editor: Editor, line: number): Promise<void>;
  /** What somebody else does in the first line, and to what is in the third. */
  insertAbove: string[];
  remove(other: Editor): Promise<void>;
}

/**
 * Goes straight to the page's socket, past menus and keyboard, and keeps the order of the list.
 */
const send = (editor: Editor, messages: string[]): Promise<void> =>
  editor.page.evaluate((all) => all.forEach((message) => app.socket!.sendMessage(message)), messages);

const scenes: Record<string, Scene> = {
  'a text': {
    documentName: 'Words.text',
    content: { paragraphs: words.map((text) => ({ text })) },
    async select(editor, line) {
      await editor.page.locator('#map').click({ position: { x: 700, y: 600 } });
      // The click gives the keyboard to the text; from the start of it, the steps down count the
      // same wherever the click went.
      await editor.press('Control+Home');
      for (let step = 0; step < line; step += 1) await editor.press('ArrowDown');
      await editor.press('Shift+End');
    },
    insertAbove: ['key type=input char=13 key=1280'],
    async remove(other) {
      await this.select(other, 2);
      await other.isAtRest();
      for (const key of ['Delete', 'Delete']) await other.press(key);
    },
  },
  'a sheet': {
    documentName: 'Words.sheet',
    content: {
      sheets: [{ name: 'One', cells: Object.fromEntries(words.map((text, i) => [`A${i + 1}`, text])) }],
    },
    async select(editor, line) {
      const { x, y } = await findCell(editor.page, 0, line);
      await editor.page.mouse.click(x, y);
    },
    insertAbove: ['vyn .vyn:InsertRowsBefore'],
    async remove(other) {
      await this.select(other, 2);
      // A page in the background sends clicks late.
      await expect(other.page.getByLabel('cell address')).toHaveValue('A3');
      await send(other, ['vyn .vyn:DeleteRows']);
    },
  },
};

// The number is the line to select for the second save: an insertion above pushes gamma from 2 to
// 3, while a removal brings delta to 2.
for (const [where, scene] of Object.entries(scenes))
  for (const [what, line, expected] of [
    ['others write above it in an outage', 3, 'gamma'],
    ['others delete what it is about', 2, 'delta'],
  ] as const)
    test(`a new comment in ${where} comes to nothing else when ${what}`, async ({ editor, core, page }) => {
      const { documentName } = scene;
      await core.writeFile(documentName, JSON.stringify(scene.content));
      await editor.open(documentName);
      const other = await editor.invite();
      await other.open(documentName);
      await page.bringToFront();
      await scene.select(editor, 2);
      await editor.isAtRest();
      await editor.press('Control+Alt+c');
      await editor.type('Why?');
      if (what === 'others delete what it is about') await scene.remove(other);
      else {
        // Refusing comes before dropping, or the page could be back before the insertion. Only the
        // view with this id is dropped, so the other editor can still send.
        await core.disturb({ isRefusing: true, isForgetful: true });
        await core.dropConnections(await page.evaluate(() => mivo.Map.THIS!.docLayer!.viewId));
        await send(other, scene.insertAbove);
        await core.disturb({ isRefusing: false });
        await page.evaluate(() => window.dispatchEvent(new Event('focus')));
        await editor.isReady();
      }
      await editor.sees('Select what your comment is about, and then save it.');
      const save = page.locator('#annotation-save-new');
      await save.click();
      await expect(page.getByRole('textbox', { name: 'Comment' })).toHaveValue('Why?');
      // Asked only after the field was seen to keep its text, so the save has been dealt with by
      // then.
      expect(await core.received('vyn .vyn:InsertAnnotation')).toEqual([]);
      await editor.takesALook();
      await scene.select(editor, line);
      await save.click();
      await core.receives(/^vyn \.vyn:InsertAnnotation/);
      await core.closeDocuments();
      // Exactly one line of the file may hold the comment, and the expected word has to be in the
      // same line.
      const commented = (await core.readFile(documentName)).split('\n').filter((each) => /Why/.test(each));
      expect(commented).toEqual([expect.stringContaining(expected)]);
    });

test('a new comment waits, too, when others have moved the clicked word and nobody could see that yet', async ({
  editor,
  core,
  page,
}) => {
  const { documentName, content, select, insertAbove } = scenes['a text']!;
  await core.writeFile(documentName, JSON.stringify(content));
  await editor.open(documentName);
  const other = await editor.invite();
  await other.open(documentName);
  await page.bringToFront();
  await select(editor, 2);
  // Takes the caret to the start of gamma, whose position is then read from the caret's box.
  await editor.press('Home');
  await editor.isAtRest();
  const { x, y } = (await page.locator('.blinking-cursor').boundingBox())!;
  // From here on the page learns of changes a second late, and still shows gamma in its old place
  // when it is double-clicked.
  await core.disturb({ answerDelayMs: 1000 });
  await send(other, insertAbove);
  // The insertion has to be with the core before the double click, or there would be nothing that
  // the page has missed.
  await core.receives(/^key .*char=13/);
  await page.mouse.dblclick(x + 10, y + 8);
  await editor.press('Control+Alt+c');
  await editor.type('Why?');
  await page.locator('#annotation-save-new').click();
  await editor.sees('Select what your comment is about, and then save it.');
  await expect(page.getByRole('textbox', { name: 'Comment' })).toHaveValue('Why?');
  expect(await core.received('vyn .vyn:InsertAnnotation')).toEqual([]);
});
