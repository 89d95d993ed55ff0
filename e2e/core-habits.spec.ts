/*
 * Puts the editor before cores that are late, silent or mute, or that write JSON values as texts,
 * and checks that work still ends up right in the document. A core gets its habits before a
 * document is opened, and files are written before anyone opens them. Results are mostly read from
 * the saved file, with saving and reading repeated until the expected content is there. In the
 * first group a colleague has the same document open, and nobody may see a notice by the end.
 */
import type { Disturbances } from '../sample-core/control-client';
import { type Editor, expect, test } from './editor';
import { paintPicture } from './paint-picture';
import { findCell } from './sheet-cells';
import { drag, locate } from './slide-places';
import { cellsIn } from './typed-cells';

test.use({ coreOptions: { pageVariables: {} } });

/** What cores may do in another way than ours. */
const cores: [name: string, habits: Partial<Disturbances>][] = [
  ['tells all late and twice', { newsMs: 300, writingMs: 500, tellsTwice: true, clearsShapeFirst: true }],
  ['says little', { writingMs: 'never', switchesInSilence: true, hidesSlideNames: true }],
  ['never answers a "ping"', { isMute: true }],
];

/** With somebody else there, who is about to do something. */
async function open(editor: Editor, name: string, content: object): Promise<Editor> {
  // The file must exist before either editor opens it. The colleague's page is opened last, so
  // tests bring their own page to the front before they go on with it.
  await editor.core.writeFile(name, JSON.stringify(content));
  await editor.open(name);
  const other = await editor.invite();
  await other.open(name);
  return other;
}

/** Nobody has been asked, refused or told anything. */
async function isCalm({ page }: Editor): Promise<void> {
  // This holds as soon as neither kind of notice is on the page, so it belongs at the end of a
  // test, after all that could bring one up.
  await expect(page.locator('.snackbar, .document-note')).toHaveCount(0);
}

/** Of the shapes on the first slide, in hundreds of twips. */
async function readCorners(editor: Editor, name: string): Promise<number[][]> {
  // Positions come from the file, not the page, so it has to be saved first. Rounding takes up
  // small shifts: 2960 and 3000 both give 30.
  await editor.press('Control+s');
  const { slides } = JSON.parse(await editor.core.readFile(name)) as {
    slides: { shapes: { x: number; y: number }[] }[];
  };
  return slides[0]!.shapes.map(({ x, y }) => [Math.round(x / 100), Math.round(y / 100)]);
}

for (const [name, habits] of cores)
  test.describe(`with a core that ${name}, while a colleague works elsewhere`, () => {
    test.beforeEach(({ core }) => core.disturb({ ...habits, answerDelayMs: 100 }));

    test('one goes to another sheet, and fills a column there', async ({ editor, page, core }) => {
      const sheets = ['One', 'Two'].map((name) => ({ name, cells: {} }));
      const other = await open(editor, 'Two.sheet', { sheets });
      await other.type('theirs');
      await other.press('Enter');
      await page.bringToFront();
      await page.getByRole('tab', { name: 'Two' }).click();
      // Columns and rows count from 0, so 1, 1 is B2. Each Enter goes one cell down, which puts
      // the four figures in B2 to B5.
      const { x, y } = await findCell(page, 1, 1);
      await page.mouse.click(x, y);
      for (const figure of ['12', '30', '45', '7']) {
        await page.keyboard.type(figure, { delay: 50 });
        await editor.press('Enter');
      }
      // Saving is part of what is repeated: a file saved before the last figure reached the core
      // would stay incomplete however often it was read.
      await expect(async () => {
        await editor.press('Control+s');
        const file = await core.readFile('Two.sheet');
        // The whole second sheet is compared, so the colleague's "theirs" must not have strayed
        // into it either.
        expect(cellsIn(file, 1)).toEqual({ B2: '12', B3: '30', B4: '45', B5: '7' });
      }).toPass();
      // The page has pressed no Escape by itself.
      expect((await core.received('key ')).filter(({ text }) => text.includes('key=1281'))).toEqual([]);
      await isCalm(editor);
    });

    test('one leaves a field of the sidebar for the text, and writes there', async ({
      editor,
      page,
      core,
    }) => {
      const paragraphs = ['first', 'second', 'third'].map((text) => ({ text }));
      const other = await open(editor, 'Three.text', { paragraphs });
      await other.press('Control+End');
      // The new paragraph goes in at the end, so the second one, which is clicked below, keeps its
      // place.
      await other.press('Enter');
      await page.bringToFront();
      await page.locator('#sidebar-panel #indent input').fill('0.5');
      // No Enter has been pressed in the field, so this click alone leaves it. The place is to the
      // right of the short word, so the caret lands behind "second".
      await page.mouse.click(...(await locate(page, [6000, 1900])));
      await page.keyboard.type(' and mine', { delay: 50 });
      await expect(async () => {
        await editor.press('Control+s');
        expect(await core.readFile('Three.text')).toContain('second and mine');
      }).toPass();
      await isCalm(editor);
    });

    test('one adds a slide, writes its title, and moves that', async ({ editor, page, core }) => {
      // Covers 600 to 7800 across and 600 to 1500 down, so the clicks at 3000, 1050 hit it.
      const title = { kind: 'text', x: 600, y: 600, width: 7200, height: 900 };
      const slides = ['a', 'b', 'c'].map((text) => ({ shapes: [{ ...title, text }] }));
      const other = await open(editor, 'Three.slides', { slides });
      await other.page.mouse.click(...(await locate(other.page, [3000, 1050])));
      await page.bringToFront();
      await page.locator('.preview-img').nth(1).click();
      await page.locator('#tb_presentation-toolbar_item_insertpage').click();
      // Until the fourth preview is there, a double click could still land in the title of slide
      // "b".
      await expect(page.locator('.preview-img')).toHaveCount(4);
      await page.mouse.dblclick(...(await locate(page, [3000, 1050])));
      await page.keyboard.type('mine', { delay: 50 });
      // Escape has to end the writing, and the caret has to be gone, before a drag can move the
      // shape instead of selecting text in it.
      await expect(page.locator('.blinking-cursor')).toBeVisible();
      await editor.press('Escape');
      await expect(page.locator('.blinking-cursor')).toBeHidden();
      // The second time, the core may yet have to tell of the first.
      await drag(page, [3000, 1050], [3500, 2050], [4000, 3050]);
      await drag(page, [4000, 3050], [4500, 3550], [5000, 4050]);
      const readTitles = async () => {
        await editor.press('Control+s');
        const { slides } = JSON.parse(await core.readFile('Three.slides')) as {
          slides: { shapes: { text?: string; y: number }[] }[];
        };
        return slides.map(({ shapes: [title] }) => [title!.text ?? '', Math.round(title!.y / 100)]);
      };
      // The drags go down by 2000 and then 1000, so the title ends at 600 + 3000 = 3600, which is
      // read as 36. The new slide follows the second, which was selected when it was added.
      await expect.poll(readTitles).toEqual([
        ['a', 6],
        ['b', 6],
        ['mine', 36],
        ['c', 6],
      ]);
      await isCalm(editor);
    });
  });

test.describe('with a core whose JSON knows only texts', () => {
  // The contents below are texts that look like other values: a style and a sheet called "1",
  // comments that say "true" and "false". They have to come through as the texts they are.
  test.beforeEach(({ core }) => core.disturb({ writesTexts: true }));

  test('one works in a text, and gets a comment back that the core refuses', async ({
    editor,
    page,
    core,
  }) => {
    const told = { index: 1, kind: 'insert', author: 'Ann', dateTime: '2026-03-10T14:05:00' };
    // Row 0 begins the table and row 1 a further cell; with one column, that makes two rows. The
    // empty paragraph after them gives Control+End a place outside the table.
    const table = ['one', 'two'].map((text, row) => ({ begins: row ? 'cell' : 'table', columns: 1, text }));
    const paragraphs = [{ text: ['All ', { change: told, text: 'new' }] }, ...table, { text: '' }];
    await core.writeFile('Work.text', JSON.stringify({ paragraphs }));
    // Has to be set up before the document opens its socket. The handler replaces the forwarding
    // of the page's messages, so it sends on all but the new comment; the core's messages still
    // pass by themselves.
    await page.routeWebSocket(/\/ws/, (socket) => {
      const server = socket.connectToServer();
      socket.onMessage((message) => {
        if (!String(message).includes('.vyn:InsertAnnotation')) server.send(message);
      });
    });
    await editor.open('Work.text');
    const commandValues = { Commands: [], ParagraphStyles: ['1', 'true'] };
    await core.push(`commandvalues: ${JSON.stringify({ commandName: '.vyn:StyleApply', commandValues })}`);
    await page.locator('.styles-select input').click();
    await expect(page.getByRole('option', { name: 'true', exact: true })).toBeVisible();
    await editor.press('Escape');
    await editor.press('Control+Alt+c');
    await editor.type('true');
    await page.locator('#annotation-save-new').click();
    await editor.press('Control+Home');
    await editor.press('ArrowDown');
    await expect(page.locator('.table-select-marker')).toHaveCount(3);

    await editor.press('Control+End');
    const picture = { name: 'red.png', mimeType: 'image/png', buffer: paintPicture() };
    await page.locator('#insertgraphic').setInputFiles(picture);
    // The picture has to be in the text before Shift+ArrowLeft can select it from the caret behind
    // it.
    await core.receives(/^insertfile /);
    await editor.press('Shift+ArrowLeft');
    const { x, y, width, height } = (await page.locator('.shape-frame').first().boundingBox())!;
    // Pictures in a text stay where they are.
    await page.mouse.move(x + width / 3, y + height / 3);
    await page.mouse.down();
    await page.mouse.move(x + width, y + height, { steps: 4 });
    await page.mouse.up();
    const items = [
      { type: 'menu', text: 'Nothing', menu: [] },
      { type: 'command', command: '.vyn:Cut' },
    ];
    await core.push(`contextmenu: ${JSON.stringify({ menu: items })}`);
    // Escape closes the menu without cutting, so the picture is still there to be undone.
    await page.getByRole('menuitem', { name: 'Cut' }).press('Escape');
    expect(await core.received('vyn .vyn:TransformDialog')).toEqual([]);
    // There is something to undo, and nothing to redo.
    await page.getByRole('menuitem', { name: 'Edit', exact: true }).click();
    await page.getByRole('menuitem', { name: 'Repair' }).click();
    const dialog = page.getByRole('dialog', { name: 'Repair Document' });
    // Repairing back to this row undoes the picture, and its frame goes with it.
    await dialog.getByRole('row').last().click();
    await dialog.getByRole('button', { name: 'Ok' }).click();
    await expect(page.locator('.shape-frame')).toHaveCount(0);

    const change = page.getByRole('article', { name: 'Insert “new”' });
    await expect(change).toHaveCount(1);
    // Others have accepted it.
    await core.push('commandvalues: {"commandName":".vyn:AcceptTrackedChanges","redlines":[]}');
    await expect(change).toHaveCount(0);
    // The core never got the comment, so its text must still be in the field for another try.
    await expect(page.getByRole('textbox', { name: 'Comment' })).toHaveValue('true');
  });

  test('one writes figures and a comment in a sheet, and takes them back', async ({ editor, page, core }) => {
    await core.writeFile('Work.sheet', JSON.stringify({ sheets: [{ name: '1', cells: { A1: 'x' } }] }));
    await editor.open('Work.sheet');
    await expect(page.getByRole('tab', { name: '1', exact: true })).toBeVisible();
    // Counts from 0 as well: 1, 1 is B2, 0, 9 is A10 and 1, 3 is B4, where the two Enters leave
    // the cursor for the comment.
    const at = async (column: number, row: number) => {
      const { x, y } = await findCell(page, column, row);
      return [x, y] as const;
    };
    await page.mouse.click(...(await at(1, 1)));
    for (const key of ['1', 'Enter', '2', 'Enter']) await editor.press(key);
    await editor.press('Control+Alt+c');
    await editor.type('false');
    // Clicking another cell ends the writing of the comment, and only then is it sent.
    await page.mouse.click(...(await at(0, 9)));
    await core.receives(/^vyn \.vyn:InsertAnnotation/);
    await editor.isAtRest();
    await page.mouse.move(...(await at(1, 3)), { steps: 3 });
    await expect(page.locator('.mivo-annotation.is-shown')).toContainText('false');
    const read = async () => {
      await editor.press('Control+s');
      return cellsIn(await core.readFile('Work.sheet'));
    };
    await expect.poll(read).toEqual({ A1: 'x', B2: '1', B3: '2', B4: '' });
    // One step each for the comment, the "2" and the "1", which leaves A1 as it was in the file.
    for (let step = 0; step < 3; step += 1) await editor.press('Control+z');
    await expect.poll(read).toEqual({ A1: 'x' });
  });

  // Runs from 5000, 4000 to 8000, 5000, so a click at 6500, 4500 hits its middle.
  const line = { kind: 'connector', x: 5000, y: 4000, width: 3000, height: 1000, fill: '#2b7a4b' };

  test('one drags the end of a line that is alone on its slide', async ({ editor, page, core }) => {
    await core.writeFile('Work.slides', JSON.stringify({ slides: [{ shapes: [line] }] }));
    await editor.open('Work.slides');
    await page.mouse.click(...(await locate(page, [6500, 4500])));
    await expect(page.locator('.drag-transform-marker')).toHaveCount(3);
    await drag(page, [5000, 4000], [4000, 2500], [3000, 1800]);
    await expect.poll(() => readCorners(editor, 'Work.slides')).toEqual([[30, 18]]);
  });

  test('one ties a line to a box in a drawing, and moves both', async ({ editor, page, core }) => {
    const box = { kind: 'rectangle', x: 1000, y: 1000, width: 2000, height: 1600, fill: '#2b7a4b' };
    await core.writeFile('Work.drawing', JSON.stringify({ slides: [{ shapes: [box, line] }] }));
    await editor.open('Work.drawing');
    await page.mouse.click(...(await locate(page, [6500, 4500])));
    await expect(page.locator('.drag-transform-marker')).toHaveCount(3);
    // The box reaches from 1000 to 3000 across and 1000 to 2600 down, so 3000, 1800 is the middle
    // of its right edge, where the line gets tied.
    await drag(page, [5000, 4000], [4000, 2500], [3000, 1800]);
    // The core must have heard of the tie before the box moves, or the line would stay behind.
    await core.receives(/"HandleNum":\{"type":"long","value":1\}.*"OrdNum":\{"type":"long","value":1\}/);
    await editor.press('Escape');
    await page.mouse.click(...(await locate(page, [2000, 2000])));
    // Eight markers instead of the line's three show that the box is now selected.
    await expect(page.locator('.drag-transform-marker')).toHaveCount(8);
    await drag(page, [2000, 2000], [2500, 2500], [3000, 3000]);
    // The box moves by 1000 both ways, from 1000, 1000 to 2000, 2000. The tied end goes along from
    // 3000, 1800 to 4000, 2800, though only the box was dragged.
    await expect
      .poll(() => readCorners(editor, 'Work.drawing'))
      .toEqual([
        [20, 20],
        [40, 28],
      ]);
  });
});
