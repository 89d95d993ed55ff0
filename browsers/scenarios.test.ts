/*
 * Plays one set of scenarios in Firefox and again in WebKit, against a sample core that is started
 * for them. Its documents are files in a temporary folder: a scenario writes or picks one, works
 * on it through the keys and clicks of a User, then polls the page or reads the file again. Core,
 * folder and browser are shared, so what one scenario saves is still there for the next. Functions
 * given to waitFor and evaluate travel to the page as source text and see only the arguments
 * passed along.
 */
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import { ControlClient, type ReceivedMessage } from '../sample-core/control-client';
import { startSampleCore, type SampleCore } from '../sample-core/main';
import { startFirefox } from './firefox';
import type { Place, RemotePage } from './remote-page';
import { User } from './user';
import { startWebKit } from './webkit';

/** What was on screen when a test failed. */
const picturesFolder = join(import.meta.dirname, '../test-results/browsers');

describe.each([
  ['Firefox', startFirefox],
  ['WebKit', startWebKit],
])('%s', (browserName, startBrowser) => {
  let folder: string;
  let server: SampleCore;
  let page: RemotePage;
  let user: User;

  beforeAll(async () => {
    folder = await mkdtemp(join(tmpdir(), 'documents-'));
    server = await startSampleCore({
      port: 0,
      documentsFolder: folder,
      isControlled: true,
      hasSamples: true,
    });
    page = await startBrowser();
    user = new User(page, new ControlClient(server.address));
  });

  afterAll(async () => {
    // When beforeAll fails halfway, page or server may still be unset, hence the question marks.
    // The folder goes last, once the core that works in it is closed.
    await page?.close();
    await server?.close();
    await rm(folder, { recursive: true });
  });

  // The small browser of WebKit's library now and then crashes, which is no fault of ours.
  beforeEach(async () => {
    // An error counts as a no. The new browser needs a new User, since a User keeps the page it
    // was made with; core and folder stay as they are.
    if (await page.evaluate('true').catch(() => false)) return;
    await page.close();
    page = await startBrowser();
    user = new User(page, new ControlClient(server.address));
  });

  afterEach(async ({ task }) => {
    if (task.result?.state !== 'fail') return;
    await mkdir(picturesFolder, { recursive: true });
    // When no picture can be taken, an empty file is written, so that this error does not add to
    // that of the test.
    await writeFile(
      join(picturesFolder, `${browserName}, ${task.name}.png`),
      await page.takePicture().catch(() => ''),
      'base64',
    );
  });

  async function openText(name: string, text: string): Promise<void> {
    await writeFile(join(folder, name), text);
    await user.open(name);
  }

  async function saves(name: string, text: string): Promise<void> {
    await user.press('Control+s');
    // The key press may return before the file is written, so the file is read until its whole
    // content is as expected.
    await expect.poll(() => readFile(join(folder, name), 'utf8'), { timeout: 15_000 }).toBe(text);
  }

  test('a text opens with caret and ruler, and keeps what is typed', async () => {
    await user.open('The roof garden.text');
    for (const selector of ['.blinking-cursor', '.mivo-ruler'])
      await user.waitFor((selector) => document.querySelector(selector)?.checkVisibility(), selector);
    await openText('First.txt', 'one');
    await user.press('End');
    await user.type(' two');
    await saves('First.txt', 'one two');
  });

  test('a sheet takes what one writes, and calculates', async () => {
    await user.open('A year at home.sheet');
    // Columns and rows count from 0, so column 8 and row 17 are the cell I18.
    await user.clickAt(await findCell(8, 17));
    await user.type('=2*21');
    await user.press('Enter');
    // Enter has moved on to the cell below; the way back up makes I18 the current cell again.
    await user.press('ArrowUp');
    await user.waitFor(() => document.querySelector<HTMLInputElement>('#addressInput')?.value === 'I18');
    await user.waitFor(() => Reflect.get(mivo.Map.THIS!.docLayer!, 'lastFormula') === '=2*21');
  });

  test('whoever goes from the mouse to the keyboard sees where that is', async () => {
    await user.open('The roof garden.text', '?userinterfacemode=folibar');
    await user.click('Help');
    // The click has left the keyboard with the document, so it is F10 that takes it to a tab.
    await user.waitFor(() => document.activeElement?.id === 'clipboard-area');
    await user.press('F10');
    await user.waitFor(() => document.activeElement?.matches('[role=tab]:focus-visible'));
  });

  test('slides are copied and pasted where one has clicked them, and the keyboard stays there', async () => {
    await user.open('12 slides.slides');
    // Index 1 is the second small picture, and the place is 20 pixels in from its corner.
    const { x, y } = await user.evaluate(() => {
      const { left, top } = document.querySelectorAll('.preview-img')[1]!.getBoundingClientRect();
      return { x: left + 20, y: top + 20 };
    });
    await user.clickAt({ x, y });
    await user.press('ArrowDown');
    await user.press('Control+c');
    await user.press('Control+v');
    // Pasting makes 13 of the 12 slides and cutting makes 12 again, so each count proves that its
    // key reached the slides.
    await user.waitFor(() => document.querySelectorAll('.preview-img').length === 13);
    await user.press('Control+x');
    await user.waitFor(() => document.querySelectorAll('.preview-img').length === 12);
    await user.press('ArrowUp');
    await user.waitFor(() => document.activeElement?.id === 'preview-frame-part-2');
  });

  test('slides have small pictures, and play for mouse and keyboard', async () => {
    await user.open('The night train.slides');
    // The count is checked too, because every() is also true of an empty list.
    await user.waitFor(() => {
      const pictures = [...document.querySelectorAll<HTMLImageElement>('.preview-img')];
      return pictures.length === 4 && pictures.every((picture) => picture.src.startsWith('blob:'));
    });
    await user.press('F5');
    // While the keyboard is inside a frame, the outer document names the frame itself as its
    // active element.
    await user.waitFor(() => document.activeElement?.matches('iframe.slideshow-frame'));
    await user.press('Escape');
    await user.waitFor(() => !document.querySelector('iframe.slideshow-frame'));
  });

  test('a drawing takes a shape, and the text in it', async () => {
    await openText('Plan.drawing', '');
    await user.click('#tb_editbar_item_insertshapes');
    await user.click('Rectangle');
    await user.waitFor(() => document.querySelector('.drag-transform-marker'));
    await user.type('Rain');
    await user.press('Escape');
    await user.press('Control+s');
    await expect
      .poll(() => readFile(join(folder, 'Plan.drawing'), 'utf8'), { timeout: 15_000 })
      .toContain('"text": "Rain"');
  });

  test('while the connection is away, only typing goes on, and arrives once it is back', async () => {
    await openText('Outage.txt', 'one');
    await user.press('End');
    // ' two' is to follow 'one', so the End key must have been delivered before the connection
    // goes.
    await user.waitFor(() => app.socket!.delivery.hasToldAll);
    // Refusing comes first; the other way round, the page could connect again between the two
    // calls.
    await user.core.disturb({ isRefusing: true });
    await user.core.dropConnections();
    await user.type(' two');
    // The keyboard stays with the document.
    await user.click('#tb_editbar_item_bold');
    await user.type(' three');
    await user.core.disturb({ isRefusing: false });
    // This condition also acts: each poll sends the window a focus event before it asks whether
    // the socket is connected.
    await user.waitFor(() => {
      window.dispatchEvent(new Event('focus'));
      return app.socket!.connected();
    });
    // What follows something that came to nothing may have been meant for another place.
    await user.waitFor(() => document.querySelector('.offered-text q')?.textContent === ' three');
    await user.waitFor(() => !mivo.Map.THIS!.isAway);
    await user.press('ArrowUp');
    // A click that comes too soon is for what was there before.
    await user.waitFor(() => document.querySelector('.offered-text:not([aria-disabled])'));
    await user.click('Insert here');
    await saves('Outage.txt', 'one two three');
  });

  test('who copies at once after selecting all gets all, and pastes it once', async () => {
    await openText('Keys.txt', 'one');
    // There is no waiting between these keys, as haste is what is tested. End drops the selection,
    // so the paste adds to the text: pasted twice it would be 'oneoneone', and over the selection
    // just 'one'.
    await user.press('Control+a');
    await user.press('Control+c');
    await user.press('End');
    await user.press('Control+v');
    await saves('Keys.txt', 'oneone');
    // Other programs get the text, too, once the core has told it.
    await expectCopied('one');
  });

  test('of a cell, other programs get what one sees, and other cells all', async () => {
    const cells = { A1: { input: '850', number: 'currency' } };
    await openText('Rent.sheet', JSON.stringify({ sheets: [{ name: 'One', cells }] }));
    await user.waitFor(() => mivo.Map.THIS!.clipboard!.cellInput === '850');
    await user.press('Control+c');
    await expectCopied('€850.00');
    // Column 2 and row 3 are C4. The click also takes the keyboard back from the search field,
    // where expectCopied has left it.
    await user.clickAt(await findCell(2, 3));
    await user.press('Control+v');
    await user.press('Control+s');
    const readCells = async (): Promise<unknown> =>
      JSON.parse(await readFile(join(folder, 'Rent.sheet'), 'utf8')).sheets[0].cells;
    await expect.poll(readCells, { timeout: 15_000 }).toEqual({ A1: cells.A1, C4: cells.A1 });
  });

  /** What other programs would paste. */
  async function expectCopied(text: string): Promise<void> {
    await user.click('#search-input');
    const paste = async (): Promise<string> => {
      // Selecting all first lets each attempt replace what the one before has pasted.
      await user.press('Control+a');
      await user.press('Control+v');
      return user.evaluate(() => document.querySelector<HTMLInputElement>('#search-input')!.value);
    };
    await expect.poll(paste, { timeout: 15_000 }).toBe(text);
  }

  test('menus copy, and paste once', async () => {
    await openText('Menus.txt', 'one');
    await user.press('Control+a');
    await user.waitFor(() => mivo.Map.THIS!.clipboard!.selectionType === 'text');
    await user.click('Edit');
    await user.click('Copy');
    await user.press('End');
    await user.click('Edit');
    await user.click('Paste');
    await saves('Menus.txt', 'oneone');
  });

  test('each turn of the wheel with Ctrl zooms by one level', async () => {
    await user.open('The lighthouse.txt');
    await user.zoomAt({ x: 600, y: 400 }, -100);
    await user.waitFor(() => mivo.Map.THIS!.getZoom() === 11);
  });

  test('a dialog takes the keyboard, and gives it back', async () => {
    await openText('Dialog.text', JSON.stringify({ paragraphs: [{ text: 'one' }] }));
    await user.press('End');
    await user.press('Control+k');
    await user.sees('Insert hyperlink');
    await user.press('Escape');
    await user.seesNo('Insert hyperlink');
    // 'one!' comes about only if both the keyboard and the caret are back at the end of the text.
    await user.type('!');
    await user.press('Control+s');
    const read = (): Promise<string> => readFile(join(folder, 'Dialog.text'), 'utf8');
    await expect.poll(read, { timeout: 15_000 }).toContain('one!');
  });

  test('a comment is written beside the text', async () => {
    await user.open('The roof garden.text');
    await user.press('Control+Alt+c');
    await user.type('Why?');
    await user.click('#annotation-save-new');
    const sent = (): Promise<ReceivedMessage[]> => user.core.received('vyn .vyn:InsertAnnotation');
    await expect.poll(async () => (await sent()).at(-1)?.text, { timeout: 15_000 }).toContain('Why?');
    await user.waitFor(() => document.activeElement?.id === 'clipboard-area');
  });

  /** The middle of a cell on the page. */
  function findCell(column: number, row: number): Promise<Place> {
    return user.evaluate(
      (column, row) => {
        const map = mivo.Map.THIS!;
        // The cell's middle is in pixels of the whole sheet. Taking off the view's corner and
        // adding the container's gives the place in the window: a cell from 100 to 180, seen from
        // 40 on in a container at 10, has its middle at 10 + 140 - 40 = 110. Nothing is scrolled,
        // so the cell must be in sight.
        const { min, max } = map.docLayer!.sheetGeometry!.getCellRect(column, row);
        const { left, top } = map.getContainer().getBoundingClientRect();
        const view = map.getPixelBounds().min;
        return { x: left + (min.x + max.x) / 2 - view.x, y: top + (min.y + max.y) / 2 - view.y };
      },
      column,
      row,
    );
  }
});
