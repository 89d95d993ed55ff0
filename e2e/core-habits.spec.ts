import type { Disturbances } from '../sample-core/control-client';
import { type Editor, expect, test } from './editor';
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
  await editor.core.writeFile(name, JSON.stringify(content));
  await editor.open(name);
  const other = await editor.invite();
  await other.open(name);
  return other;
}

/** Nobody has been asked, refused or told anything. */
async function isCalm({ page }: Editor): Promise<void> {
  await expect(page.locator('.snackbar, .document-note')).toHaveCount(0);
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
      const { x, y } = await findCell(page, 1, 1);
      await page.mouse.click(x, y);
      for (const figure of ['12', '30', '45', '7']) {
        await page.keyboard.type(figure, { delay: 50 });
        await editor.press('Enter');
      }
      await expect(async () => {
        await editor.press('Control+s');
        const file = await core.readFile('Two.sheet');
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
      await other.press('Enter');
      await page.bringToFront();
      await page.locator('#sidebar-panel #indent input').fill('0.5');
      await page.mouse.click(...(await locate(page, [6000, 1900])));
      await page.keyboard.type(' and mine', { delay: 50 });
      await expect(async () => {
        await editor.press('Control+s');
        expect(await core.readFile('Three.text')).toContain('second and mine');
      }).toPass();
      await isCalm(editor);
    });

    test('one adds a slide, writes its title, and moves that', async ({ editor, page, core }) => {
      const title = { kind: 'text', x: 600, y: 600, width: 7200, height: 900 };
      const slides = ['a', 'b', 'c'].map((text) => ({ shapes: [{ ...title, text }] }));
      const other = await open(editor, 'Three.slides', { slides });
      await other.page.mouse.click(...(await locate(other.page, [3000, 1050])));
      await page.bringToFront();
      await page.locator('.preview-img').nth(1).click();
      await page.locator('#tb_presentation-toolbar_item_insertpage').click();
      await expect(page.locator('.preview-img')).toHaveCount(4);
      await page.mouse.dblclick(...(await locate(page, [3000, 1050])));
      await page.keyboard.type('mine', { delay: 50 });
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
      await expect.poll(readTitles).toEqual([
        ['a', 6],
        ['b', 6],
        ['mine', 36],
        ['c', 6],
      ]);
      await isCalm(editor);
    });
  });
