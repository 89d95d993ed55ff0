/*
 * Brings pictures into documents by the file dialog, the clipboard and dropping, and checks what
 * the core receives and what the saved file contains. Several tests get in the way of an
 * insertion: another user deletes the slide, the connection fails, or the upload is held back
 * while typing goes on. The picture must then either come to its proper place or be given up with
 * a message, and text typed meanwhile must survive.
 */
import { resolve } from 'node:path';
import type { Page, Route } from '@playwright/test';
import { type Editor, expect, test } from './editor';
import { paintPicture } from './paint-picture';

test.use({ permissions: ['clipboard-read', 'clipboard-write'] });

const picture = { name: 'red.png', mimeType: 'image/png', buffer: paintPicture() };

async function choosePicture({ page }: Editor): Promise<void> {
  // Waiting starts before the clicks, as the event would be missed if it came while nobody
  // listened.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('menuitem', { name: 'Insert', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Local Image...' }).click();
  await (await chooser).setFiles(picture);
}

/** Where the frame of the selected picture is, in the window. */
async function frameOf(page: Page): Promise<{ x: number; y: number; width: number; height: number }> {
  const handles = page.locator('.shape-frame').first();
  await expect(handles).toBeAttached();
  return (await handles.boundingBox())!;
}

for (const name of ['Text.text', 'Sheet.sheet', 'Slides.slides', 'Drawing.drawing'])
  test(`a picture from the disk and one from the clipboard come into ${name}`, async ({ editor }) => {
    await editor.core.writeFile(name, '');
    await editor.open(name);
    await choosePicture(editor);
    await editor.core.receives(/^insertfile name=\d+ type=graphic$/);
    await editor.press('Control+s');
    // Reads the file afresh whenever it is polled, since saving takes time. A file without
    // pictures gives no match, which counts as 0.
    const countOf = async (): Promise<number> =>
      (await editor.core.readFile(name)).match(/"picture-\w+"/g)?.length ?? 0;
    // The file names it where it stands, and again where its data are.
    await expect.poll(countOf).toBe(2);

    // Arguments for the page have to be serialisable, so the bytes travel as base64 and become a
    // Blob again there. Control+v then finds a PNG on the clipboard.
    await editor.page.evaluate(async (data) => {
      const blob = new Blob([Uint8Array.from(atob(data), (byte) => byte.charCodeAt(0))], {
        type: 'image/png',
      });
      await navigator.clipboard.write([new ClipboardItem({ 'image/png': blob })]);
    }, picture.buffer.toString('base64'));
    await editor.press('Escape');
    await editor.press('Control+v');
    await editor.core.receives(/^paste mimetype=image\/png/);
    await editor.press('Control+s');
    // One more mention than the 2 from before is enough to show that the pasted picture came in
    // addition to the first.
    await expect.poll(countOf).toBeGreaterThan(2);
  });

test('a picture that one has looked for while others delete the slide does not come onto the next one', async ({
  editor,
  core,
  page,
}) => {
  await core.writeFile('Two.slides', JSON.stringify({ slides: [{ shapes: [] }, { shapes: [] }] }));
  await editor.open('Two.slides');
  const other = await editor.invite();
  await other.open('Two.slides');
  await page.bringToFront();
  const chooser = page.waitForEvent('filechooser');
  await page.evaluate(() => document.getElementById('insertgraphic')!.click());
  // The order matters: the dialog is open before the slide is deleted, and the file is handed over
  // only after this page shows a single slide. The place meant at the click no longer exists by
  // then.
  await chooser;
  await other.page.evaluate(() => mivo.Map.THIS!.deletePage());
  await expect(page.locator('.preview-img')).toHaveCount(1);
  await (await chooser).setFiles(picture);
  await editor.sees('What you clicked has moved, so nothing has changed.');
  expect(await core.received('insertfile ')).toEqual([]);
});

test('a picture that was chosen while the document is away is not inserted, and one is told', async ({
  editor,
}) => {
  await editor.core.writeFile('Text.text', '');
  await editor.open('Text.text');
  await editor.type('before');
  await editor.isAtRest();
  // Dropping the connections alone would let the editor come back soon. Refusing new ones keeps it
  // away until the flag is taken back below.
  await editor.core.disturb({ isRefusing: true, isForgetful: true });
  await editor.core.dropConnections();
  await editor.page.waitForFunction(() => !globalThis.mivo?.Map.THIS?.docLoaded);
  await editor.page.locator('#insertgraphic').setInputFiles(picture);
  await editor.sees('The server has been disconnected.');
  await editor.sees('The image was not inserted.');
  await editor.type(' behind');
  await editor.core.disturb({ isRefusing: false });
  // It may have been meant for the place behind the picture.
  await expect(editor.page.locator('.offered-text q')).toHaveText(' behind');
  await editor.isReady();
  await editor.press('ArrowUp');
  // Text typed while the document was away is offered first, and this click puts it in at the
  // caret, which gives 'before behind' in one piece.
  await editor.click('Insert here');
  await editor.press('Control+s');
  await expect.poll(() => editor.core.readFile('Text.text')).toContain('"before behind"');
  // The picture must not be sent late either, now that the connection is back.
  expect(await editor.core.received('insertfile ')).toEqual([]);
});

for (const isLost of [false, true])
  test(`what one types while a picture is uploaded ${isLost ? 'is kept when the line fails, and one is told of the picture' : 'comes behind it'}`, async ({
    editor,
    core,
    page,
  }) => {
    await core.writeFile('Text.text', '');
    await editor.open('Text.text');
    await editor.type('one');
    await editor.isAtRest();
    // Catches the upload and holds it: the promise yields the Route, and the request stays pending
    // until continue is called. When the line is to fail, it is never continued.
    const upload = new Promise<Route>((resolve) => void page.route(/insertfile/, resolve));
    await page.locator('#insertgraphic').setInputFiles(picture);
    // Typing goes on only when the upload is under way, or ' two' might be written before the
    // picture has its place.
    await upload;
    await editor.type(' two');
    await editor.sees('Uploading...');
    await editor.type(' three');
    if (isLost) {
      await core.dropConnections();
      await editor.sees('The image was not inserted.');
    } else await (await upload).continue();
    await editor.isReady();
    await editor.seesNo('Uploading...');
    await editor.press('Control+s');
    // If the line fails, the text is a single run. Otherwise the picture stands between 'one' and
    // ' two three' as U+FFFC, the object replacement character.
    const text = isLost ? /"one two three"/ : /"one",.*"\ufffc"},\s*" two three"/;
    await expect.poll(() => core.readFile('Text.text')).toMatch(text);
  });

test('a picture that is dropped goes into the document, and beside it nowhere', async ({ editor, page }) => {
  await editor.open('The roof garden.text');
  const browser = await page.context().newCDPSession(page);
  const path = resolve('docs/editor.png');
  const dropOn = async (place: string): Promise<void> => {
    const { x, y, width, height } = (await page.locator(place).boundingBox())!;
    const at = { x: x + width / 2, y: y + height / 2 };
    const data = { items: [], files: [path], dragOperationsMask: 1 };
    // A drop needs the enter and over events before it, all at the middle of the target.
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
      await browser.send('Input.dispatchDragEvent', { type, ...at, data });
  };
  // The map comes last. If the toolbar or the search field let the browser open the file, the
  // editor would no longer be there to receive this drop.
  for (const place of ['#toolbar-up', '#search-input', '#map']) await dropOn(place);
  await editor.core.receives(/^paste mimetype=image/);
  // The browser would have opened it here or in another tab.
  expect(page.context().pages()).toEqual([page]);
});

test('who chose a file that is no picture reads so, and writes on', async ({ editor }) => {
  await editor.core.writeFile('Text.text', '');
  await editor.open('Text.text');
  // Name and type still claim a PNG, so only the bytes show that this is none.
  const noPicture = { ...picture, buffer: Buffer.from('no picture') };
  await editor.page.locator('#insertgraphic').setInputFiles(noPicture);
  await editor.sees('Uploading file to server failed with status: 415');
  await editor.press('Enter');
  await editor.type('on');
  await editor.press('Control+s');
  await expect.poll(() => editor.core.readFile('Text.text')).toContain('"text":"on"');
});

test('a picture in a text has a frame when it is selected, and is resized by its corner', async ({
  editor,
}) => {
  await editor.core.writeFile('Text.text', '');
  await editor.open('Text.text');
  const { page } = editor;
  await editor.page.locator('#insertgraphic').setInputFiles(picture);
  await editor.core.receives(/^insertfile /);
  // The caret stands behind the new picture, which counts as one character, so this selects just
  // the picture.
  await editor.press('Shift+ArrowLeft');
  const { x, y, width, height } = await frameOf(page);
  await page.mouse.move(x + width, y + height);
  await page.mouse.down();
  // Dragging the lower right corner to the middle halves both sides: a frame 200 pixels wide ends
  // at 100. The precision of -1 in the check below allows a difference of less than 5 pixels.
  await page.mouse.move(x + width / 2, y + height / 2, { steps: 5 });
  await page.mouse.up();
  await editor.core.receives(/^vyn \.vyn:MoveShapeHandle/);
  // There is no frame for a moment.
  await expect(async () => expect((await frameOf(page)).width).toBeCloseTo(width / 2, -1)).toPass();
});
