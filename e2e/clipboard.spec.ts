/*
 * Drives an editor page in a real browser against a sample core and checks copying, cutting and
 * pasting in texts, sheets and slides. A test usually writes a document through the core, opens
 * it, acts with keys, mouse or menu commands, and then compares the clipboard, the messages that
 * reached the core, or the saved file. The clipboard is the state that pages of one browser
 * context share, so copyOutside can play another program and readText can see what that program
 * would get. Waiting is part of the meaning: isAtRest and core.receives let an earlier step
 * arrive, and some tests leave them out to act before the core has answered. Others hold up
 * uploads or the connection, to see what becomes of a paste or a copy under way.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import { startSampleCore } from '../sample-core/main';
import { Core } from './core';
import { phone, tablet } from './devices';
import { Editor, expect, test } from './editor';
import { FailingNetwork } from './failing-network';
import { findCell } from './sheet-cells';
import { locate } from './slide-places';
import { cellsIn } from './typed-cells';

// Without these grants, the calls to navigator.clipboard in the helpers would be refused or wait
// for a prompt. The block about a refusing browser further down sets an empty list instead.
test.use({ permissions: ['clipboard-read', 'clipboard-write'] });

/** More than what is copied at once. */
const long = 'a long line of text\n'.repeat(8000);

/** Opens a document that holds the text. */
async function openText(editor: Editor, text: string): Promise<void> {
  // The file has to be there before the editor opens it by name.
  await editor.core.writeFile('Text.txt', text);
  await editor.open('Text.txt');
}

/**
 * The box spans 3000 to 7000 across and 3000 to 5000 down. A point like (1000, 1000) is therefore
 * on the slide but outside the box.
 */
const box = { kind: 'rectangle', text: 'mine', x: 3000, y: 3000, width: 4000, height: 2000 };
const slideWithText = JSON.stringify({ slides: [{ shapes: [box] }] });

async function openTextOnSlide(page: Page): Promise<void> {
  // (5000, 4000) is the centre of the box: 3000 + 4000 / 2 and 3000 + 2000 / 2. A double click
  // there starts editing its text, where a single click would be about the box itself.
  await page.mouse.dblclick(...(await locate(page, [5000, 4000])));
}

/** What other programs get. */
function readText(page: Page): Promise<string> {
  // The browser allows this only to a page that has the focus, so a test that has worked in
  // another page brings this one to the front first.
  return page.evaluate(() => navigator.clipboard.readText());
}

/** What another program has copied. */
async function copyOutside(page: Page, contents: Record<string, string>): Promise<void> {
  // A page of the same context shares the permissions and the clipboard with the editor, but has
  // none of the editor's own code or selection.
  const program = await page.context().newPage();
  // The clipboard can be used only from a secure origin, and a blank page has none. The root of
  // the editor's own server will do.
  await program.goto(new URL('/', page.url()).href);
  await program.evaluate(async (contents) => {
    // The keys are MIME types. { 'text/plain': ' two' } becomes one clipboard item with a single
    // text blob, and further keys would be other forms of that same item.
    const blobs = Object.entries(contents).map(([type, content]) => [type, new Blob([content], { type })]);
    await navigator.clipboard.write([new ClipboardItem(Object.fromEntries(blobs))]);
  }, contents);
  await program.close();
}

/** The same with its formats. */
function readHtml(page: Page): Promise<string> {
  return page.evaluate(async () => {
    // Looks at the first item alone. getType rejects when that has no HTML, so a caller that may
    // come too early has to retry, as the first test does with toPass.
    const [item] = await navigator.clipboard.read();
    return (await item!.getType('text/html')).text();
  });
}

/** A file whose text keeps its formats. */
function formattedFile(...paragraphs: object[]): string {
  // JSON.stringify keeps the order in which a caller lists the keys, so that order is part of the
  // text that comes out, as are one line for each paragraph and the line break at the end.
  const lines = paragraphs.map((paragraph) => JSON.stringify(paragraph));
  return `{\n  "paragraphs": [\n    ${lines.join(',\n    ')}\n  ]\n}\n`;
}

test('what is cut goes to other programs with its formats and back into the document, and undo brings it back', async ({
  editor,
  core,
  page,
}) => {
  const original = formattedFile({ text: 'one two' });
  await core.writeFile('Text.text', original);
  await editor.open('Text.text');
  await editor.press('Control+End');
  // Selects the last word, 'two', and leaves 'one ' with its blank in front of it.
  await editor.press('Control+Shift+ArrowLeft');
  await editor.press('Control+b');
  await editor.press('Control+x');
  // The browser refuses to read what changes at that moment.
  await expect(async () => expect(await readHtml(page)).toContain('<b>two</b>')).toPass();
  expect(await readText(page)).toBe('two');
  await editor.press('Control+Home');
  await editor.press('Control+v');
  await editor.press('Control+v');
  // Both pastes must have reached the core before saving. At the start of the text they give a
  // bold 'twotwo', followed by the 'one ' that the cut has left.
  await core.receives(/^vyn \.vyn:Paste$/, 2);
  await editor.saves(formattedFile({ text: [{ bold: true, text: 'twotwo' }, 'one '] }));
  // Four steps to undo: the bold type, the cut and the two pastes. The file must then be the
  // original again, character by character.
  for (let step = 0; step < 4; step += 1) await editor.press('Control+z');
  await editor.saves(original);
});

test('who writes, and copies or cuts with nothing selected, keeps what was copied before', async ({
  editor,
  core,
  page,
}) => {
  await core.writeFile('Talk.slides', slideWithText);
  await core.writeFile('Book.sheet', '');
  await core.writeFile('Text.txt', 'one');
  // The text comes last because the lines after the loop go on in it.
  for (const name of ['Talk.slides', 'Book.sheet', 'Text.txt']) {
    await editor.open(name);
    // Set anew for each document, so that a copy that goes wrong in one cannot be hidden by the
    // next.
    await copyOutside(page, { 'text/plain': ' two' });
    // The slide needs a cursor within the text of the box first. In the sheet and the text, one
    // can type at once.
    if (name === 'Talk.slides') await openTextOnSlide(page);
    await editor.type('1');
    await page.waitForFunction(() => mivo.Map.THIS!.isCursorVisible);
    await editor.isAtRest();
    // In a text, letters and arrow keys select nothing, whether or not they have arrived.
    await editor.press('End');
    if (name === 'Book.sheet') await editor.isAtRest();
    await editor.press('Control+c');
    await editor.type(',');
    await editor.press('Control+x');
    // The name is the message of a failure, which otherwise would not tell which of the three
    // documents it was.
    expect(await readText(page), name).toBe(' two');
  }
  // The text was 'one' with the cursor in front: '1' gives '1one', End and ',' give '1one,', and
  // the ' two' that outlived both keys completes it.
  await editor.press('Control+v');
  await editor.saves('1one, two');
});

test('who cuts on a slide with nothing selected keeps the slide, and what was copied before', async ({
  editor,
  core,
  page,
}) => {
  // With a second slide, the first can be cut and one still remains to be counted.
  await core.writeFile('Talk.slides', JSON.stringify({ slides: [{ shapes: [box] }, { shapes: [] }] }));
  await editor.open('Talk.slides');
  await copyOutside(page, { 'text/plain': 'one' });
  // Outside the box, which begins at 3000, so that neither it nor its text is selected.
  await page.mouse.click(...(await locate(page, [1000, 1000])));
  await editor.isAtRest();
  await editor.press('Control+x');
  expect(await readText(page)).toBe('one');
  // Somebody who has clicked a small one means the slide.
  await page.locator('.preview-img').first().click();
  await editor.press('Control+x');
  await editor.sees('Slide 1 of 1');
  await editor.press('Control+s');
  // Only the first slide held 'mine'. That it is gone from the file shows that the slide that was
  // clicked has been cut, and not the empty one.
  await expect.poll(() => core.readFile('Talk.slides')).not.toContain('mine');
});

test('the keys that copy and cut also do so when they wake a dimmed page', async ({ editor, page }) => {
  // The clock has to be replaced before the document opens, so that the timers that dim the page
  // run on it and can be wound forward.
  await page.clock.install();
  await openText(editor, 'one two');
  await editor.press('Control+Shift+ArrowRight');
  // Copying comes first because it leaves the selection for the cut in the second round.
  for (const key of ['c', 'x']) {
    await editor.isAtRest();
    // Otherwise, the second round would find what the first has copied and pass without a cut.
    await page.evaluate(() => navigator.clipboard.writeText('before'));
    // Sixteen minutes, as the format is minutes and seconds. Timers that fall due in between fire
    // without a real wait.
    await page.clock.fastForward('16:00');
    await editor.sees('Please click to resume editing');
    await editor.press(`Control+${key}`);
    await expect.poll(() => readText(page)).toMatch(/^one/);
  }
  // The key that woke the page has also cut: 'one ' is gone together with its blank.
  await editor.saves('two');
});

test('the old keys for cutting, copying and pasting do the same', async ({ editor, page }) => {
  await openText(editor, 'one');
  await editor.press('Control+a');
  await editor.press('Control+Insert');
  await expect.poll(() => readText(page)).toBe('one');
  // The cut leaves the text empty, so the two pastes after it make 'oneone'.
  await editor.press('Shift+Delete');
  await editor.press('Shift+Insert');
  await editor.press('Shift+Insert');
  await editor.saves('oneone');
});

test('who copies faster than the core tells what is selected still gets it', async ({ editor, page }) => {
  await openText(editor, 'all of it');
  await editor.press('Control+a');
  // There is deliberately no wait between selecting and copying. With isAtRest here, the answer of
  // the core would already be there and the case would be gone.
  await editor.press('Control+c');
  await expect.poll(() => readText(page)).toBe('all of it');

  await editor.press('End');
  await editor.type(' and more');
  await editor.press('Control+Shift+ArrowLeft');
  // The text is 'all of it and more' by now, and the selection its last word. The clipboard still
  // holds 'all of it' from before, so 'more' can only come from this cut.
  await editor.press('Control+x');
  await expect.poll(() => readText(page)).toBe('more');
});

test('who copies as fast in a text on a slide is not offered its whole box', async ({
  editor,
  core,
  page,
}) => {
  await core.writeFile('Talk.slides', slideWithText);
  await editor.open('Talk.slides');
  await openTextOnSlide(page);
  await editor.press('End');
  await editor.type(' too');
  // Of 'mine too', this selects 'too'. A copy of the whole box would bring 'mine' along.
  await editor.press('Control+Shift+ArrowLeft');
  await editor.press('Control+c');
  await expect.poll(() => readText(page)).toBe('too');
  // Typing replaces the selected 'too', which gives 'mine 2'. This shows that the copy has left
  // both the cursor and the selection in the text.
  await editor.type('2');
  await editor.press('Control+s');
  await expect.poll(() => core.readFile('Talk.slides')).toContain('mine 2');
});

test('a document on another server gives its text, also when that is too long for the clipboard', async ({
  editor,
  core,
}) => {
  const folder = await mkdtemp(join(tmpdir(), 'documents-'));
  // Port 0 lets the system pick a free one, so this second core can run beside the first. Its own
  // folder keeps the documents of the two apart.
  const server = await startSampleCore({ port: 0, documentsFolder: folder, isControlled: true });
  const source = new Editor(await editor.page.context().newPage(), new Core(server.address, folder));
  await openText(source, long);
  await source.press('Control+a');
  // The page must have asked for the selection before the copy. The text is 20 characters times
  // 8000 lines, 160,000 in all.
  await source.core.receives(/^gettextselection/);
  await source.press('Control+c');
  await source.sees('If you are copy and pasting between documents inside');

  await openText(editor, '');
  // The source page was in front until now, and a paste needs the focus here.
  await editor.page.bringToFront();
  await editor.press('Control+v');
  await core.receives(/^vyn \.vyn:Paste$/);
  // What arrives is the whole text and not the notice shown at the source, although the two
  // documents are on different servers.
  await editor.saves(long);
  // The server is closed first, so that it no longer works in the folder that is then removed.
  await server.close();
  await rm(folder, { recursive: true });
});

test('a large selection can be downloaded for other programs', async ({ editor, page }) => {
  await openText(editor, long);
  await editor.press('Control+a');
  await editor.core.receives(/^gettextselection/);
  await editor.press('Control+c');
  await editor.click('OK');
  // Until the download, other programs get this hint in place of the text.
  expect(await readText(page)).toContain('To paste outside MIVO Office, please first click');
  await editor.click('Start download');
  await editor.click('Confirm copy to clipboard');
  // Compared without the white space at both ends, so a final line break that is lost or added on
  // the way does not count.
  expect((await readText(page)).trim()).toBe(long.trim());
});

test('a large selection is pasted whole, also without its formats', async ({ editor, core }) => {
  await openText(editor, long);
  await editor.press('Control+a');
  await core.receives(/^gettextselection/);
  await editor.press('Control+c');
  await editor.click('OK');
  // Drops the selection. A paste over it would replace the text and leave it there once instead of
  // twice.
  await editor.press('Control+End');
  await editor.press('Control+Shift+v');
  await core.receives(/^vyn \.vyn:PasteSpecial$/);
  // The text ends with a line break, so the second copy begins on a line of its own and plain
  // joining gives the expected result.
  await editor.saves(long + long);
});

test('text and pictures come in from other programs, and nothing that they hold runs', async ({
  editor,
  core,
  page,
}) => {
  await openText(editor, '');
  // An image with such an address fails to load, so its handler would change the title if the page
  // ever took in this markup as it stands.
  const html = '<p>a <b>bold</b> word</p><img src="x" onerror="document.title = \'run\'">';
  await copyOutside(page, { 'text/html': html });
  await editor.press('Control+v');
  await core.receives(/^vyn \.vyn:Paste$/);
  await editor.saves('a bold word');

  await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(20, 20);
    canvas.getContext('2d');
    // convertToBlob writes PNG unless told otherwise, which matches the type given to the
    // clipboard item.
    const blob = await canvas.convertToBlob();
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': blob })]);
  });
  await editor.press('Control+v');
  await core.receives(/^paste mimetype=image\/png/);
  // Checked after both pastes, so that a handler from the first has had time to run.
  await expect(page).not.toHaveTitle('run');
});

test('what is copied from a web page keeps its headings, lists and tables, but not the ink of a dark page', async ({
  editor,
  core,
  page,
}) => {
  const source = await page.context().newPage();
  // The pale text colour and the light headings come from the style sheet, the red of one cell
  // from the cell itself. Only the red is expected in the document.
  await source.setContent(`<style>body { background: #0d1117; color: #e6edf3; font: 15px Arial } h2 { font-weight: 400 }</style>
    <h2>Bread</h2><ul><li>flour<ul><li><b>rye</b></li></ul></li></ul>
    <table><tr><td>1</td><td style="color: red">Mix</td></tr></table><p>The <a href="https://a.org/">end</a></p>`);
  await source.bringToFront();
  // Real keys make the browser put together the HTML itself, with the styles it has computed, as
  // it does for somebody who copies from a web page.
  await source.keyboard.press('Control+a');
  await source.keyboard.press('Control+c');

  await core.writeFile('Text.text', '');
  await page.bringToFront();
  await editor.open('Text.text');
  await editor.press('Control+v');
  await core.receives(/^vyn \.vyn:Paste$/);
  await editor.press('Control+s');
  // One entry for each paragraph in reading order. The inner list gives level 1, and the two cells
  // of the row are told apart by 'table' for the first and 'cell' for the next.
  const paragraphs = [
    { style: 'Heading 2', text: 'Bread' },
    { list: 'bullet', style: 'Text body', text: 'flour' },
    { level: 1, list: 'bullet', style: 'Text body', bold: true, text: 'rye' },
    { begins: 'table', columns: 2, text: '1' },
    { begins: 'cell', columns: 2, color: '#ff0000', text: 'Mix' },
    { style: 'Text body', text: ['The ', { link: 'https://a.org/', text: 'end' }] },
  ];
  await core.hasSaved('Text.text', formattedFile(...paragraphs));
});

/** Uploads take so long, and some of them fail. */
async function slowDownUploads(page: Page, { delayMs = 0, isBroken = false }): Promise<void> {
  // Has to be set before the paste that it is meant to hold up, and then stays for the page, also
  // when another document is opened. A broken upload fails only after the delay, which leaves time
  // to type meanwhile.
  await page.route('**/mivo/clipboard?*', async (route) => {
    // The test may be over by then, or the page has given it up.
    await new Promise((resolve) => setTimeout(resolve, delayMs));
    await (isBroken ? route.abort() : route.continue()).catch(() => {});
  });
}

test('whoever types on right after a paste writes behind it, and sees that it waits when that takes long', async ({
  editor,
  page,
}) => {
  await openText(editor, '');
  await copyOutside(page, { 'text/plain': 'pasted' });
  let goOn = (): void => {};
  // The function given to a Promise runs at once, so goOn is already the real one when the first
  // upload comes in. Once it has been called, later uploads pass without waiting.
  const isSeen = new Promise<void>((resolve) => (goOn = resolve));
  await page.route('**/mivo/clipboard?*', async (route) => {
    await isSeen;
    await route.continue();
  });
  await editor.press('Control+v');
  await editor.type(' and typed');
  // The upload is still held here, so what is typed can only be shown as waiting and not yet be in
  // the document.
  await expect(page.locator('.held-text')).toHaveText(' and typed');
  await editor.press('Enter');
  await editor.press('Control+v');
  await editor.press('Control+v');
  await editor.type('!');
  // Released only now, with three pastes and the typing between them queued. They must come out in
  // the order of the keys: 'pasted', ' and typed', a new line, 'pasted' twice and '!'.
  goOn();
  await editor.saves('pasted and typed\npastedpasted!');
  await expect(page.locator('.held-text')).toHaveCount(0);
});

test('other programs get what a cell shows, or what one has selected of its text', async ({
  editor,
  core,
  page,
}) => {
  // Copies anew at each poll. If the first copy comes before the page knows the cell, just reading
  // the clipboard again would not help.
  const copied = async (): Promise<string> => {
    await editor.press('Control+c');
    return readText(page);
  };
  await core.writeFile('Cells.sheet', '{"sheets":[{"name":"One","cells":{"A1":"=2*3","A2":"one two"}}]}');
  await editor.open('Cells.sheet');
  // The cell holds the formula =2*3, and its result is what goes out.
  await expect.poll(copied).toBe('6');
  await editor.press('ArrowDown');
  await editor.press('F2');
  // F2 puts the cursor at the end of 'one two', so three steps back select 'two'.
  for (let letter = 0; letter < 3; letter += 1) await editor.press('Shift+ArrowLeft');
  await expect.poll(copied).toBe('two');
});

test('whoever types into cells and on slides while a paste is under way writes behind it', async ({
  editor,
  core,
  page,
}) => {
  await slowDownUploads(page, { delayMs: 1000 });
  await core.writeFile('Cells.sheet', '{"sheets":[{"name":"One","cells":{"C3":"end"}}]}');
  await editor.open('Cells.sheet');
  await copyOutside(page, { 'text/plain': 'pasted' });
  await editor.press('Control+v');
  // This key has to wait for the paste as well. If it overtook it, 'pasted' would land in A2
  // instead of A1.
  await editor.press('ArrowDown');
  await editor.type('typed');
  await editor.press('Enter');
  await editor.press('Control+s');
  await expect
    .poll(async () => cellsIn(await core.readFile('Cells.sheet')))
    .toEqual({ A1: 'pasted', A2: 'typed', C3: 'end' });

  await core.writeFile('Talk.slides', slideWithText);
  await editor.open('Talk.slides');
  await openTextOnSlide(page);
  await editor.press('End');
  await editor.press('Control+v');
  await editor.type(' and typed');
  await editor.press('Control+s');
  // 'mine', then the paste at its end, then what was typed during the second that the upload took.
  await expect.poll(() => core.readFile('Talk.slides')).toContain('minepasted and typed');
});

test('who clicks and types while a paste is on its way is asked nothing, and that comes after the paste', async ({
  editor,
  page,
}) => {
  await openText(editor, 'one\ntwo\nthree');
  await copyOutside(page, { 'text/plain': 'a\nb\n' });
  await slowDownUploads(page, { delayMs: 1000 });
  await editor.press('Control+v');
  // Behind the last line.
  await page.mouse.click(800, 400);
  // The click must wait along with the letters. The paste in front moves the text down by two
  // lines, and 'four' still belongs behind 'three'.
  await editor.type('four');
  await editor.saves('a\nb\none\ntwo\nthreefour');
});

test('a paste whose upload fails says so, and what was typed meanwhile stays', async ({ editor, page }) => {
  await openText(editor, '');
  await copyOutside(page, { 'text/plain': 'pasted' });
  await slowDownUploads(page, { delayMs: 500, isBroken: true });
  await editor.type('one');
  await editor.press('Control+v');
  await editor.type(' two');
  await editor.sees('Nothing was pasted.');
  // 'one' was there before the paste and ' two' was held during it. The failed upload must let go
  // of the held text without adding anything.
  await editor.saves('one two');
});

for (const isSilent of [true, false])
  test(`a paste comes to nothing when the line ${isSilent ? 'falls silent' : 'is cut'} meanwhile, and says so, and what was typed stays`, async ({
    editor,
    page,
  }) => {
    // Comes before the document is opened, so that its connection is already one that the test can
    // disturb.
    const network = await FailingNetwork.under(editor);
    await openText(editor, '');
    await copyOutside(page, { 'text/plain': 'pasted' });
    await editor.type('one two three');
    // The first three words must have reached the core, so that only what follows the paste is
    // held when the line fails.
    await editor.isAtRest();
    // A second is enough for the line to fail while the upload is still under way.
    await slowDownUploads(page, { delayMs: 1000 });
    await editor.press('Control+v');
    await editor.type(' four');
    if (isSilent) network.fallSilent({ isForAll: true });
    else network.breakDown();
    await editor.type(' five');
    // Otherwise, the notice that the document is away takes its place at once.
    if (isSilent) await editor.sees('Nothing was pasted.');
    await expect(page.locator('.held-text')).toHaveText(' four five');
    // A paste while the document is away must not be made up for later: the text saved at the end
    // has no 'pasted' in it.
    await editor.press('Control+v');
    if (isSilent) network.endUnnoticed();
    else network.end();
    // Only after the return is ' six' typed, and it has to come behind the held ' four five'.
    await page.waitForFunction(() => !mivo.Map.THIS!.isAway);
    await editor.type(' six');
    await editor.saves('one two three four five six');
  });

test('what is copied while the document is away can be pasted when it is back', async ({
  editor,
  core,
  page,
}) => {
  await openText(editor, 'one two');
  await editor.press('Control+a');
  await editor.press('Control+c');
  await editor.press('End');
  await editor.press('Control+Shift+ArrowLeft');
  // Once the connection is gone, the core cannot be asked any more. The page can copy 'two' only
  // because its content has arrived by now.
  await page.waitForFunction(() => mivo.Map.THIS!.clipboard!.selectionContent.includes('>two<'));
  await editor.isAtRest();
  // Refusal comes first. In the other order, the page could connect again before the test sees it
  // away.
  await core.disturb({ isRefusing: true });
  await core.dropConnections();
  await page.waitForFunction(() => mivo.Map.THIS!.isAway);
  await editor.press('Control+c');
  // The clipboard held 'one two' from the first copy, so 'two' shows that copying worked without
  // the core.
  await expect.poll(() => readText(page)).toBe('two');
  await editor.press('Control+v');
  await editor.sees('The server has been disconnected.');
  await core.disturb({ isRefusing: false });
  await page.waitForFunction(() => !mivo.Map.THIS!.isAway);
  // Behind the text.
  await page.mouse.click(800, 400);
  await editor.press('Control+v');
  await core.receives(/^vyn \.vyn:Paste$/);
  // Just one more 'two': the paste that was tried while the document was away is not repeated on
  // return.
  await editor.saves('one twotwo');
});

const sheetToCopy = { sheets: [{ name: 'One', cells: { A1: 'old', A2: 'new' } }] };
// Each case is a way to change the selection that the page cannot learn the content of by itself,
// with the document it needs. In both, 'old' is copied first and 'new' is where the action leads.
for (const [what, documentName, content, goOn] of [
  [
    'a click on another cell',
    'Cells.sheet',
    sheetToCopy,
    async (page: Page) => {
      // findCell takes the column first and then the row, both from 0, so this is A2.
      const { x, y } = await findCell(page, 0, 1);
      await page.mouse.click(x, y);
    },
  ],
  ['a key to another cell', 'Cells.sheet', sheetToCopy, (page: Page) => page.keyboard.press('ArrowDown')],
  [
    'a double click on a word',
    'Text.text',
    { paragraphs: [{ text: 'old' }, { text: 'new' }] },
    (page: Page) => page.mouse.dblclick(342, 241),
  ],
] as const)
  test(`after ${what} while the document is away, nothing is copied, and one is told`, async ({
    editor,
    core,
    page,
  }) => {
    await core.writeFile(documentName, JSON.stringify(content));
    await editor.open(documentName);
    // In the text, the first paragraph has to be selected by hand. In the sheet, the cell under
    // the cursor is copied without that.
    if (documentName === 'Text.text') await editor.press('Shift+End');
    await editor.isAtRest();
    await editor.press('Control+c');
    await expect.poll(() => readText(page)).toBe('old');
    if (documentName === 'Text.text') await editor.press('End');
    await editor.isAtRest();
    await core.disturb({ isRefusing: true });
    await core.dropConnections();
    await page.waitForFunction(() => mivo.Map.THIS!.isAway);
    await goOn(page);
    await editor.press('Control+c');
    await editor.sees('Nothing was copied.');
    // It is not enough that 'new' is missing. 'old' must go, too, or one would paste it in the
    // belief that the last copy had worked.
    await expect.poll(() => readText(page)).not.toBe('old');
  });

test('what one has typed over is not copied on a silent line', async ({ editor, page }) => {
  const network = await FailingNetwork.under(editor);
  await openText(editor, 'old');
  await editor.press('Control+a');
  await editor.isAtRest();
  network.fallSilent({ isForAll: true });
  await page.evaluate(() => app.socket!.delivery.ask());
  // The page has to know that it is away before the key is pressed. Until then, this would be the
  // case of an ordinary slow answer.
  await page.waitForFunction(() => mivo.Map.THIS!.isAway);
  // Typed over the selected 'old'. What the page knew of the selection no longer holds, though no
  // core can say so.
  await editor.press('n');
  await editor.press('Control+c');
  await editor.sees('Nothing was copied.');
  await expect.poll(() => readText(page)).not.toBe('old');
});

for (const isCut of [false, true])
  test(`what one selects and copies on a silent line ${isCut ? 'is not copied when that is cut' : 'is copied once that goes on'}, and nothing older is pasted`, async ({
    editor,
    core,
    page,
  }) => {
    const network = await FailingNetwork.under(editor);
    await core.writeFile('Cells.sheet', '{"sheets":[{"name":"One","cells":{"A1":"old","A2":"new"}}]}');
    await editor.open('Cells.sheet');
    await editor.press('Control+c');
    await expect.poll(() => readText(page)).toBe('old');
    const { x, y } = await findCell(page, 0, 1);
    network.fallSilent({ isForAll: true });
    await page.mouse.click(x, y);
    // A2 is selected and copied with no answer to be had, while the clipboard still holds 'old'
    // from A1.
    await editor.press('Control+c');
    if (isCut) network.end();
    else network.endUnnoticed();
    if (isCut) await editor.sees('Nothing was copied.');
    else await expect.poll(() => readText(page)).toBe('new');
    await expect.poll(() => readText(page)).not.toBe('old');
    await editor.isReady();
    // Column 2 and row 0 are C1, an empty cell, so the file shows whether anything was pasted.
    const target = await findCell(page, 2, 0);
    await page.mouse.click(target.x, target.y);
    await editor.press('Control+v');
    if (isCut) await editor.sees('please re-copy');
    else await core.receives(/^vyn \.vyn:Paste$/);
    await editor.press('Escape');
    await editor.press('Control+s');
    // After a cut line, C1 must be missing altogether. Otherwise it holds 'new', and in neither
    // case 'old'.
    const pasted = isCut ? {} : { C1: 'new' };
    await expect
      .poll(async () => cellsIn(await core.readFile('Cells.sheet')))
      .toEqual({ A1: 'old', A2: 'new', ...pasted });
  });

test('other programs get the figure that one sees, also when others have changed it since one selected it', async ({
  editor,
  core,
  page,
}) => {
  await core.writeFile('Cells.sheet', '{"sheets":[{"name":"One","cells":{"A1":"5"}}]}');
  await editor.open('Cells.sheet');
  const other = await editor.invite();
  await other.open('Cells.sheet');
  await other.type('6');
  await other.press('Enter');
  // 13 is the code of the Enter key. Before it arrives, the 6 is still being typed and A1 remains
  // 5.
  await core.receives(/^key type=input char=13 /);
  await page.bringToFront();
  await editor.isAtRest();
  // The cursor here has not moved since the document was opened, so the new figure has to come
  // without a new selection.
  await editor.press('Control+c');
  await expect.poll(() => readText(page)).toBe('6');
});

/** Like the menus and buttons for it. */
async function choose(page: Page, command: string): Promise<void> {
  // If there is no map or clipboard yet, the optional chaining lets this do nothing, and the test
  // fails only at what it waits for next.
  await page.evaluate(
    (command) => globalThis.mivo.Map.THIS?.clipboard?.filterExecCopyPaste(command),
    command,
  );
}

test('the address of a link is copied from its menu, and not what is selected of it', async ({
  editor,
  core,
  page,
}) => {
  // The '&' shows that the address goes out as it is, and not escaped as in HTML.
  const link = 'https://one.example/?a=1&b=2';
  await core.writeFile('Text.text', formattedFile({ text: [{ link, text: 'linked' }] }));
  await editor.open('Text.text');
  // With everything selected, an ordinary copy would give 'linked', which tells the two apart.
  await editor.press('Control+a');
  await page.mouse.click(...(await locate(page, [1900, 1900])), { button: 'right' });
  await page.getByText('Copy Hyperlink Location').click();
  await expect.poll(() => readText(page)).toBe(link);
  await editor.isAtRest();
  // Read once more after things have settled, as a late answer about the selection must not
  // overwrite the address.
  expect(await readText(page)).toBe(link);
  await editor.press('Control+End');
  await editor.press('Enter');
  await editor.press('Control+v');
  await editor.press('Control+s');
  // The original has the address under "link" and 'linked' as its text. Only the pasted one can
  // have it as "text".
  await expect.poll(() => core.readFile('Text.text')).toContain(`"text":"${link}"`);
});

test('menus copy and paste by themselves where the browser lets them', async ({ editor, core, page }) => {
  await openText(editor, 'one');
  await editor.press('Control+a');
  await choose(page, '.vyn:Copy');
  await expect.poll(() => readText(page)).toBe('one');
  await editor.press('End');
  await choose(page, '.vyn:Paste');
  // Waits for the first paste before the second is chosen. Together with the original word they
  // make 'oneoneone'.
  await core.receives(/^vyn \.vyn:Paste$/);
  await choose(page, '.vyn:PasteSpecial');
  await core.receives(/^vyn \.vyn:PasteSpecial$/);
  await editor.saves('oneoneone');
});

test('who is in a field copies and pastes there from the menu, and not in the document', async ({
  editor,
  page,
}) => {
  // Hides the helper of the same name within this test: here the real menus are clicked, one name
  // after another, since the focus in the field is what matters.
  const choose = async (...names: string[]): Promise<void> => {
    for (const name of names) await page.getByRole('menuitem', { name }).first().click();
  };
  await openText(editor, 'one two');
  await editor.press('Control+f');
  await editor.type('two');
  await editor.press('Enter');
  await expect(page.getByRole('textbox', { name: 'Search' })).toBeFocused();
  // The word is found and selected in the text, too.
  await page.waitForFunction(() => mivo.Map.THIS!.clipboard!.selectionContent.includes('two'));
  await editor.press('Home');
  // One letter is selected in the field and the whole word in the document, so 't' or 'two' on the
  // clipboard tells which of them was copied.
  await editor.press('Shift+ArrowRight');
  await choose('Edit', 'Copy');
  await expect.poll(() => readText(page)).toBe('t');
  await editor.press('End');
  await choose('Edit', 'Paste');
  // The pasted letter goes behind the word in the field. The file saved afterwards is unchanged.
  await expect(page.getByRole('textbox', { name: 'Search' })).toHaveValue('twot');
  await editor.saves('one two');
});

test.describe('on a tablet', () => {
  test.use(tablet);

  test('who pastes with a tap types on with real keys', async ({ editor, core, page }) => {
    await editor.open('The trees of the town.sheet');
    const { x, y } = await findCell(page, 3, 3);
    await page.touchscreen.tap(x, y);
    await editor.isAtRest();
    await choose(page, '.vyn:Copy');
    // The copy must have reached the core before the paste is chosen.
    await core.receives(/^vyn \.vyn:Copy$/);
    await choose(page, '.vyn:Paste');
    await core.receives(/^vyn \.vyn:Paste$/);
    await editor.type('5');
    // The digit arrives as text input, so the tap on a menu has not taken the keyboard away from
    // the document.
    await core.receives(/^textinput id=0 text=5$/);
  });
});

test.describe('where the browser refuses', () => {
  // Replaces the grants from the top for this block, including the phone within it.
  test.use({ permissions: [] });

  test('the user is told the keys, and paste special waits for them', async ({ editor, core, page }) => {
    await openText(editor, 'one');
    await editor.press('Control+a');
    // Copying with keys needs no grant, unlike the paste from a menu that follows.
    await editor.press('Control+c');
    await choose(page, '.vyn:Paste');
    await editor.sees('so use these keyboard shortcuts:');
    await editor.click('OK');
    await editor.press('Control+Shift+Alt+v');
    await editor.sees('Close popup to ignore paste special');
    // The ordinary keys, but with the popup open they must lead to PasteSpecial and not to a plain
    // paste.
    await editor.press('Control+v');
    await core.receives(/^vyn \.vyn:PasteSpecial$/);
    await expect(page.locator('dialog')).toHaveCount(0);
    await editor.type('!');
    // 33 is the code of '!'. That it arrives shows that the closed popup has given the keyboard
    // back to the document.
    await core.receives(/^key type=input char=33 /);
  });

  test.describe('on a phone', () => {
    test.use(phone);

    test('the keyboard that the hint is about stays', async ({ editor, core, page }) => {
      await openText(editor, 'one');
      await page.touchscreen.tap(250, 300);
      await core.receives(/^mouse type=buttonup /);
      // An on-screen keyboard goes away when the field that it writes into loses the focus. The
      // same check after the hint shows that its button has not taken it.
      await expect(page.locator('#clipboard-area')).toBeFocused();
      await choose(page, '.vyn:Paste');
      await editor.sees('Please use the copy/paste buttons on your on-screen keyboard.');
      await page.getByRole('button', { name: 'OK' }).tap();
      await expect(page.locator('dialog')).toHaveCount(0);
      await expect(page.locator('#clipboard-area')).toBeFocused();
    });
  });
});

test('words of a comment can be copied, also while others write, and one is back in the document', async ({
  editor,
  core,
  page,
}) => {
  // There is room for the comment beside the text.
  await page.setViewportSize({ width: 1800, height: 900 });
  await core.writeFile('Text.text', formattedFile({ text: 'one two' }));
  await editor.open('Text.text');
  const other = await editor.invite();
  await other.open('Text.text');
  await page.bringToFront();
  await editor.press('Control+Alt+c');
  await editor.type('Whyever should one?');
  await page.locator('#annotation-save-new').click();
  // The position is near the left edge of the comment, on its first word, which the double click
  // selects.
  await page.getByText('Whyever should one?').dblclick({ position: { x: 10, y: 8 } });
  // Typed by the other editor while the word in the comment is selected. The change to the
  // document must not undo that selection.
  await other.type('zero ');
  await editor.isAtRest();
  await editor.takesALook();
  await editor.press('Control+c');
  await expect.poll(() => readText(page)).toBe('Whyever');
  await page.locator('#map').click({ position: { x: 400, y: 400 } });
  await editor.press('Control+a');
  await editor.press('Control+c');
  // The click has led back into the document, so everything is copied from there, including the
  // 'zero ' that the other has put in front.
  await expect.poll(() => readText(page)).toBe('zero one two');
});

test('nothing leaves a document whose host forbids copying, but one can still copy within it', async ({
  editor,
  core,
  page,
}) => {
  const name = 'Not to be copied.txt';
  await editor.core.writeFile(name, 'secret');
  await editor.open(name);
  await editor.press('Control+a');
  await editor.press('Control+c');
  await core.receives(/^vyn \.vyn:Copy$/);
  expect(await readText(page)).toContain('Copying from the document disabled');
  // Decoded first, as an address within the HTML may be percent-encoded and would then slip past
  // the pattern.
  expect(decodeURIComponent(await readHtml(page))).not.toMatch(/clipboard\?|Tag=/);
  const ownAddress = await page.evaluate(() => globalThis.mivo.Map.THIS!.clipboard!.address.current);
  // Even somebody who knows the address gets nothing there, whatever was left out of the HTML.
  expect((await page.request.get(ownAddress)).status()).toBe(403);
  await editor.press('End');
  await editor.press('Control+v');
  await core.receives(/^vyn \.vyn:Paste$/);
  // Pasting back into the same document still works, although the clipboard itself holds just the
  // notice.
  await editor.saves('secretsecret');
});
