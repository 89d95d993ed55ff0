import type { Page } from '@playwright/test';
import type { Core } from './core';
import { expect, test, Editor } from './editor';
import { randomNumbers } from './random';
import { SilentNetwork } from './silence';
import { Cells, cellsIn } from './typed-cells';
import { write } from './typed-text';
import { locate } from './slide-places';

const notice = 'Not everything that you did while the document was away could be done.';
const keys = [...'abcdefghijklmno', 'Enter', 'Enter', 'Backspace', 'Backspace', 'Home', 'End'];
const steps = ['ArrowLeft', 'ArrowLeft', 'ArrowLeft', 'ArrowRight'];

function* pressKeys(seed: number): Generator<string, never> {
  const random = randomNumbers(seed);
  for (;;) yield [...keys, ...steps][random.next().value % (keys.length + steps.length)]!;
}

/** The caret stands behind the first line, and the core has told so. */
async function openAtLineEnd(editor: Editor, text: string): Promise<void> {
  await editor.core.writeFile('Text.txt', text);
  await editor.open('Text.txt');
  await editor.press('End');
  await editor.page.waitForFunction(() => app.socket!.delivery.isSettled);
}

/** Opens a new document with these sheets, and waits until one is in the first cell. */
async function openSheets(editor: Editor, documentName: string, ...names: string[]): Promise<void> {
  const sheets = names.map((name) => ({ name, cells: {} }));
  await editor.core.writeFile(documentName, JSON.stringify({ sheets }));
  await editor.open(documentName);
  await expect(editor.page.getByLabel('cell address')).toHaveValue('A1');
}

/** For everybody, or for one user alone. */
async function goAway(core: Core, whom?: { viewId: number }): Promise<void> {
  await core.disturb({ isRefusing: true });
  await core.dropConnections(whom);
}

/** Who comes back to the page need not wait for the next attempt to connect, unless one is just failing. */
async function comeBack(core: Core, page: Page): Promise<void> {
  await core.disturb({ isRefusing: false });
  await expect
    .poll(() =>
      page.evaluate(() => {
        window.dispatchEvent(new Event('focus'));
        return app.socket!.connected();
      }),
    )
    .toBe(true);
}

for (const seed of [1, 2, 3])
  test(`whatever keys one presses during outages, the text is as if there had been none (${seed})`, async ({
    editor,
    core,
    page,
  }) => {
    await core.writeFile('Text.txt', '');
    await editor.open('Text.txt');
    let text = '|';
    const pressed = pressKeys(seed);
    const press = async (count: number): Promise<void> => {
      for (let index = 0; index < count; index += 1) {
        const key = pressed.next().value;
        text = write(text, key);
        await editor.press(key);
        await page.waitForTimeout(20);
      }
    };
    for (const outageMs of [0, 700, 2000]) {
      await press(10);
      // What is under way when the connection goes may have to be offered instead.
      await page.waitForFunction(() => app.socket!.delivery.isSettled);
      await goAway(core);
      await press(10);
      await page.waitForTimeout(outageMs);
      await comeBack(core, page);
      await press(10);
      await editor.isReady();
      await expect(page.locator('.held-text')).toHaveCount(0);
    }
    await editor.press('Control+s');
    await core.hasSaved('Text.txt', text.replace('|', ''));
  });

test('what one types after a click waits for its place when the text there will have moved', async ({
  editor,
  core,
  page,
}) => {
  await openAtLineEnd(editor, 'one\ntwo');
  await goAway(core);
  // By then, nothing lies over the document any more.
  await editor.sees('we cannot connect to your document');
  await editor.press('Enter');
  await editor.type('more');
  await editor.press('Control+z');
  await editor.press('Control+y');
  await page.mouse.click(640, 250);
  await editor.type('there');
  await editor.press('Control+s');
  await comeBack(core, page);
  await editor.sees('This was typed while the document was away');
  expect(await core.received('save ')).toEqual([]);
  await editor.press('Control+End');
  // It stays in sight while one looks for the place.
  await page.mouse.move(800, 600);
  await page.mouse.wheel(0, 500);
  await page.waitForFunction(() => mivo.Map.THIS!.scrollOffset().y > 200);
  await editor.click('Insert here');
  await core.hasSaved('Text.txt', 'one\nmore\ntwothere');
});

for (const [way, circumstance, text] of [
  ['a click', '', 'Once\nthen late\nand there was a hint'],
  ['a click', ' and the core knows nobody', 'Once\nthen late\nand there was a hint'],
  ['Control+Home', '', 'then Once\nlate\nand there was a hint'],
  ['Control+Home', ' and the core knows nobody', 'then Once\nlate\nand there was a hint'],
  ['Control+Home', ' before all of it', 'then Once\nlate\nand there was a hint'],
] as const)
  test(`what one writes after ${way} comes there, although the network had fallen silent${circumstance}`, async ({
    editor,
    core,
    page,
  }) => {
    const network = await SilentNetwork.under(editor);
    await core.writeFile('Text.txt', 'Once\nlate\n');
    await editor.open('Text.txt');
    await editor.press('Control+Home');
    await editor.press('ArrowDown');
    await page.waitForFunction(() => app.socket!.delivery.isSettled);
    const { x, y, height } = (await page.locator('.blinking-cursor').boundingBox())!;
    await editor.press('Control+End');
    await editor.isAtRest();
    const isAllLost = circumstance.includes('before');
    if (isAllLost) network.fallSilent();
    await editor.type('and there was a hint');
    if (!isAllLost) await page.waitForFunction(() => app.socket!.delivery.isSettled);
    network.fallSilent();
    if (way === 'a click') await page.mouse.click(x, y + height / 2);
    else await editor.press(way);
    await editor.type('then ');
    await core.disturb({ isForgetful: circumstance.includes('nobody') });
    network.end();
    await editor.press('Control+s');
    await core.hasSaved('Text.txt', text);
  });

for (const isNoticed of [false, true])
  test(`one sees what one types while the network has fallen silent, ${isNoticed ? 'also when the page notices right after it' : 'and nobody has noticed'}`, async ({
    editor,
    core,
    page,
  }) => {
    const network = await SilentNetwork.under(editor);
    await openAtLineEnd(editor, '');
    await editor.type('here ');
    await editor.press('Control+s');
    await editor.sees('All changes saved');
    network.fallSilent();
    await editor.type('and there');
    if (isNoticed) network.breakDown();
    await expect(page.locator('.held-text')).toHaveText('and there');
    if (!isNoticed) await editor.sees('Unsaved changes');
    network.end();
    if (isNoticed) await comeBack(core, page);
    await expect(page.locator('.held-text')).toHaveCount(0);
    await editor.press('Control+s');
    await core.hasSaved('Text.txt', 'here and there');
  });

/** The network falls silent after a key that has only moved the caret, and somebody else moves the text. */
async function loseCaret(editor: Editor): Promise<SilentNetwork> {
  const { core } = editor;
  const network = await SilentNetwork.under(editor);
  await core.writeFile('Text.txt', 'one and more\ntwo\nthree\nfour');
  await editor.open('Text.txt');
  await editor.press('ArrowDown');
  await editor.isAtRest();
  network.fallSilent();
  await editor.press('ArrowRight');
  const other = await editor.invite();
  await other.open('Text.txt');
  await other.press('Enter');
  await core.receives(/^key .*char=13/);
  return network;
}

test('who has only moved the caret from the start of a line before an outage is asked where the next words belong when others have moved the text', async ({
  editor,
  core,
  page,
}) => {
  const network = await loseCaret(editor);
  await core.disturb({ isRefusing: true });
  network.end();
  await page.bringToFront();
  await editor.type('lost');
  await editor.press('Control+h');
  await comeBack(core, page);
  await editor.sees('This was typed while the document was away');
  await page.getByRole('dialog', { name: 'Find and Replace' }).waitFor();
  await editor.press('Escape');
  await editor.press('Control+Home');
  await editor.click('Insert here');
  await editor.press('Control+s');
  await core.hasSaved('Text.txt', 'lost\none and more\ntwo\nthree\nfour');
});

test('a link comes nowhere else when its place was lost while one wrote it', async ({
  editor,
  core,
  page,
}) => {
  const network = await loseCaret(editor);
  await page.bringToFront();
  await editor.press('Control+k');
  await editor.type('here');
  network.end();
  await editor.isReady();
  await page.waitForFunction(() => !mivo.Map.THIS!.textInput.isComingBack);
  await editor.press('Tab');
  // One has not seen the document again before this is done.
  await page.waitForTimeout(1200);
  await editor.type('example.org');
  await editor.press('Enter');
  await editor.sees(notice);
  await editor.press('Control+s');
  await core.hasSaved('Text.txt', '\none and more\ntwo\nthree\nfour');
});

for (const [lost, text] of [
  [[], '\none\ntnewwo\nthree'],
  [['x', 'y'], '\none\ntxynewwo\nthree'],
  [['ArrowRight', 'x', 'Enter'], '\none\ntwx\nnewo\nthree'],
  [['x', 'ArrowLeft'], '\none\ntnewxwo\nthree'],
] as const)
  test(`one goes on in the same line after an outage that others have used to put one above it (${lost.join() || 'nothing'} was lost)`, async ({
    editor,
    core,
    page,
  }) => {
    const network = await SilentNetwork.under(editor);
    await core.writeFile('Text.txt', 'one\ntwo\nthree');
    await editor.open('Text.txt');
    const other = new Editor(await page.context().newPage(), core, core.address);
    await other.open('Text.txt');
    await page.bringToFront();
    for (const key of ['ArrowDown', 'ArrowRight']) await editor.press(key);
    await editor.isAtRest();
    network.fallSilent();
    for (const key of lost) await editor.press(key);
    await other.press('Enter');
    await core.receives(/^key .*char=13/);
    await core.disturb({ isRefusing: true });
    network.end();
    await editor.type('new');
    await comeBack(core, page);
    await editor.press('Control+s');
    await core.hasSaved('Text.txt', text);
  });

for (const [what, selected, lost, isForgetful, text] of [
  ['is not selected again from another place', [], ['Control+Shift+End'], true, undefined],
  ['is left by the key that was lost', ['Shift+ArrowRight'], ['ArrowRight', 'a'], false, 'onaze\ntwo'],
  ['grows by the key that was lost', ['Shift+ArrowRight'], ['Shift+ArrowRight'], false, 'oz\ntwo'],
] as const)
  test(`what one selects right before an outage ${what}`, async ({ editor, core, page }) => {
    const network = await SilentNetwork.under(editor);
    await core.writeFile('Text.txt', 'one\ntwo');
    await editor.open('Text.txt');
    for (const key of ['ArrowRight', ...selected]) await editor.press(key);
    await editor.isAtRest();
    network.fallSilent();
    for (const key of lost) await editor.press(key);
    await core.disturb({ isRefusing: true, isForgetful });
    network.end();
    await editor.sees('The server has been disconnected.');
    await editor.type('z');
    await comeBack(core, page);
    if (!text) await editor.click('Discard');
    await editor.press('Control+s');
    await core.receives(/^save /);
    await core.hasSaved('Text.txt', text ?? 'one\ntwo');
  });

test('a format that one chose right before an outage is that of the next letters', async ({
  editor,
  core,
  page,
}) => {
  const network = await SilentNetwork.under(editor);
  await core.writeFile('Note.text', '');
  await editor.open('Note.text');
  await editor.type('The old one ');
  await page.waitForFunction(() => app.socket!.delivery.isSettled);
  network.fallSilent();
  await editor.press('Control+b');
  await editor.type('bo');
  network.end();
  await editor.type('ld');
  await editor.press('Control+s');
  await expect
    .poll(() => core.readFile('Note.text'))
    .toContain('["The old one ",{"bold":true,"text":"bold"}]');
});

test('a link that one is about to make when the connection goes is made when it is back', async ({
  editor,
  core,
  page,
}) => {
  await core.writeFile('Note.text', '');
  await editor.open('Note.text');
  await editor.press('Control+k');
  await editor.type('here');
  await editor.press('Tab');
  await editor.type('example.');
  await core.dropConnections();
  await editor.sees('The server has been disconnected.');
  await page.waitForFunction(() => mivo.Map.THIS!.docLoaded && app.socket!.delivery.isSettled);
  await editor.type('org');
  await editor.press('Enter');
  await editor.press('Control+s');
  await expect
    .poll(() => core.readFile('Note.text'))
    .toMatch(/"link": ?"http:\/\/example.org".*"text": ?"here"/);
});

test('who saves while the document is away has it saved with all that was typed before', async ({
  editor,
  core,
  page,
}) => {
  await openAtLineEnd(editor, 'one');
  await goAway(core);
  await editor.type(' more');
  await editor.press('Control+s');
  await comeBack(core, page);
  await core.hasSaved('Text.txt', 'one more');
});

for (const [what, name, file, keys, saved] of [
  ['a text', 'Text.txt', 'one', [' ', 'm'], / m/],
  ['a text that is offered', 'Text.txt', 'one', [' ', 'm', 'Control+z', 'x'], / m/],
  ['a sheet', 'Plain.sheet', '{"sheets":[{"name":"One","cells":{}}]}', ['m', 'Enter'], /"A1": ?"m"/],
  ['a sheet without news', 'Plain.sheet', '{"sheets":[{"name":"One","cells":{}}]}', [], /sheets/],
  ['a presentation', 'Talk.slides', '{"slides":[{"shapes":[]}]}', [], /slides/],
] as const)
  test(`${what} is saved once when the network had fallen silent before`, async ({ editor, core, page }) => {
    const network = await SilentNetwork.under(editor);
    await core.writeFile(name, file);
    await editor.open(name);
    await editor.press('End');
    await page.waitForFunction(() => app.socket!.delivery.isSettled);
    network.fallSilent();
    for (const key of keys) await editor.press(key);
    await editor.press('Control+s');
    await page.waitForTimeout(300);
    network.end();
    if (what.includes('offered')) {
      await editor.sees('This was typed while the document was away');
      expect(await core.received('save ')).toEqual([]);
      await editor.click('Insert here');
    }
    await core.receives(/^save /);
    await expect.poll(() => core.readFile(name)).toMatch(saved);
    await editor.isReady();
    expect(await core.received('save ')).toHaveLength(1);
  });

test('on a slide without a caret, one sees what could not be inserted', async ({ editor, core, page }) => {
  await editor.open('A garden on the roof.slides');
  await page.waitForFunction(() => app.socket!.delivery.isSettled);
  await core.disturb({ isForgetful: true });
  await goAway(core);
  await editor.type('lost');
  await comeBack(core, page);
  await editor.sees('This was typed while the document was away');
  await expect(page.getByRole('button', { name: 'Insert here' })).toBeInViewport();
  // Who has had the time to read it has seen that there is no caret.
  await page.waitForTimeout(1100);
  await editor.press('ArrowLeft');
  await editor.type(', too');
  await editor.sees('lost, too');
});

test('who undoes a text on a slide while the document is away needs no caret for that', async ({
  editor,
  core,
  page,
}) => {
  const text = { kind: 'text', x: 600, y: 600, width: 7200, height: 6000, text: 'Kept' };
  await core.writeFile('One.slides', JSON.stringify({ slides: [{ shapes: [text] }] }));
  await editor.open('One.slides');
  await page.mouse.dblclick(...(await locate(page, [3000, 3000])));
  await page.locator('.blinking-cursor').waitFor();
  await editor.press('End');
  await editor.type('undone');
  for (let press = 0; press < 2; press += 1) await editor.press('Escape');
  await page.locator('.blinking-cursor').waitFor({ state: 'detached' });
  await page.waitForFunction(() => app.socket!.delivery.isSettled);
  await goAway(core);
  await page.waitForFunction(() => !app.socket!.connected());
  await editor.press('Control+z');
  await comeBack(core, page);
  await editor.isReady();
  await editor.press('Control+s');
  await expect.poll(() => core.readFile('One.slides')).toMatch(/"text":\s*"Kept"/);
});

for (const isForgetful of [false, true])
  test(`what one writes on several slides while the document is away comes to each of them${isForgetful ? ', although the core knows nobody' : ''}`, async ({
    editor,
    core,
    page,
  }) => {
    const box = { kind: 'text', x: 600, y: 600, width: 7200, height: 6000 };
    const slides = ['First', 'Second'].map((text) => ({ shapes: [{ ...box, text }] }));
    await core.writeFile('Two.slides', JSON.stringify({ slides }));
    await editor.open('Two.slides');
    const openText = async (): Promise<void> => page.mouse.dblclick(...(await locate(page, [7000, 800])));
    await openText();
    await page.locator('.blinking-cursor').waitFor();
    await editor.type(' one');
    await editor.isAtRest();
    await core.disturb({ isForgetful });
    await goAway(core);
    await page.waitForFunction(() => !app.socket!.connected());
    await page.locator('.preview-img').nth(1).click();
    await openText();
    await editor.type(' two');
    await page.locator('.preview-img').nth(0).click();
    await openText();
    await editor.type(' three');
    await comeBack(core, page);
    await editor.isReady();
    await editor.press('Control+s');
    const texts = async (): Promise<string[]> =>
      [...(await core.readFile('Two.slides')).matchAll(/"text":\s*"(.*)"/g)].map(([, text]) => text!);
    await expect.poll(texts).toEqual(['First one three', 'Second two']);
  });

const cellKeys = [
  ...'abcdefghijklmnop',
  ...['Enter', 'Enter', 'Enter', 'Tab', 'Tab', 'ArrowUp', 'ArrowLeft', 'ArrowLeft', 'ArrowDown', 'Delete'],
];

async function readCells(core: Core, name: string, sheet = 0): Promise<Record<string, string>> {
  return cellsIn(await core.readFile(name), sheet);
}

for (const [seed, isForgetful, isSettled] of [
  [1, false, true],
  [2, true, true],
  [3, false, false],
  [4, true, false],
] as const)
  test(`whatever keys one presses in a sheet during outages, all comes into its cell (${seed})`, async ({
    editor,
    core,
    page,
  }) => {
    await core.writeFile('Plain.sheet', '{"sheets":[{"name":"One","cells":{}}]}');
    await editor.open('Plain.sheet');
    await page.getByLabel('cell address').click();
    await editor.type('D20');
    await editor.press('Enter');
    await expect(page.getByLabel('cell address')).toHaveValue('D20');
    const cells = new Cells(3, 20);
    const random = randomNumbers(seed);
    const press = async (count: number): Promise<void> => {
      for (let index = 0; index < count; index += 1) {
        let key = cellKeys[random.next().value % cellKeys.length]!;
        // There, it would change the text.
        if (key === 'Delete' && cells.isWriting) key = 'Enter';
        cells.press(key);
        await editor.press(key);
        await page.waitForTimeout(20);
      }
    };
    await core.disturb({ isForgetful, answerDelayMs: 50 });
    for (const outageMs of [0, 1000]) {
      await press(12);
      if (isSettled) await page.waitForFunction(() => app.socket!.delivery.isSettled);
      await goAway(core);
      await press(12);
      await page.waitForTimeout(outageMs);
      await comeBack(core, page);
      await press(12);
      await editor.isReady();
      await expect(page.locator('.held-text')).toHaveCount(0);
    }
    cells.press('Enter');
    await editor.press('Enter');
    await editor.press('Control+s');
    await expect.poll(() => readCells(core, 'Plain.sheet')).toEqual(Object.fromEntries(cells.texts));
  });

test('Enter leads below where a line of cells began, also when that was before an outage', async ({
  editor,
  core,
  page,
}) => {
  await openSheets(editor, 'Plain.sheet', 'One');
  for (const key of ['ArrowRight', 'a', 'Tab', 'b', 'Tab', 'ArrowDown']) await editor.press(key);
  await expect(page.getByLabel('cell address')).toHaveValue('D2');
  // By then, the page goes on from this cell.
  await page.waitForFunction(() => {
    return app.socket!.delivery.isNewsCertain;
  });
  await core.disturb({ isForgetful: true });
  await goAway(core);
  for (const key of ['ArrowUp', 'c', 'Enter', 'd', 'Enter']) await editor.press(key);
  await comeBack(core, page);
  await editor.press('Control+s');
  await expect.poll(() => readCells(core, 'Plain.sheet')).toEqual({ B1: 'a', C1: 'b', D1: 'c', B2: 'd' });
});

for (const isMoved of [false, true])
  test(`who goes to another sheet while the document is away writes there${isMoved ? ', although others have moved it' : ''}`, async ({
    editor,
    core,
    page,
  }) => {
    await openSheets(editor, 'Two.sheet', 'One', 'Two');
    const other = await editor.invite();
    await other.open('Two.sheet');
    await goAway(core, { viewId: 0 });
    if (isMoved) await other.page.evaluate(() => mivo.Map.THIS!.insertPage(0));
    await page.bringToFront();
    await editor.type('here');
    await editor.press('Enter');
    await page.getByRole('tab', { name: 'Two' }).click();
    await editor.type('there');
    await editor.press('Enter');
    await editor.press('Control+s');
    await comeBack(core, page);
    await expect.poll(() => readCells(core, 'Two.sheet', isMoved ? 1 : 0)).toEqual({ A1: 'here' });
    expect(await readCells(core, 'Two.sheet', isMoved ? 2 : 1)).toEqual({ A1: 'there' });
  });

test('what one writes on a sheet that others delete meanwhile is offered, and comes into no other', async ({
  editor,
  core,
  page,
}) => {
  await openSheets(editor, 'Two.sheet', 'One', 'Two');
  const other = await editor.invite();
  await other.open('Two.sheet');
  await goAway(core, { viewId: 0 });
  await other.page.evaluate(() => mivo.Map.THIS!.deletePage(1));
  await page.bringToFront();
  await editor.type('here');
  await editor.press('Enter');
  await page.getByRole('tab', { name: 'Two' }).click();
  await editor.type('there');
  await editor.press('Enter');
  await editor.press('Control+s');
  await comeBack(core, page);
  await editor.sees('This was typed while the document was away');
  await editor.click('Discard');
  await expect.poll(() => readCells(core, 'Two.sheet')).toEqual({ A1: 'here' });
});

test('one goes on in the same cell after an outage, although others have put a row above it', async ({
  editor,
  core,
  page,
}) => {
  await core.writeFile('Rows.sheet', '{"sheets":[{"name":"One","cells":{"A1":"one","A2":"two"}}]}');
  await editor.open('Rows.sheet');
  const other = await editor.invite();
  await other.open('Rows.sheet');
  await page.bringToFront();
  await editor.press('ArrowDown');
  await editor.press('ArrowDown');
  await expect(page.getByLabel('cell address')).toHaveValue('A3');
  await editor.isAtRest();
  await editor.type('th');
  await core.receives(/^textinput .*text=h/);
  await goAway(core, { viewId: 0 });
  await editor.type('ree');
  await other.page.evaluate(() => mivo.Map.THIS!.sendVynCommand('.vyn:InsertRowsBefore'));
  await core.receives(/InsertRowsBefore/);
  await page.bringToFront();
  await editor.press('Enter');
  await editor.press('Control+s');
  await comeBack(core, page);
  await expect.poll(() => readCells(core, 'Rows.sheet')).toEqual({ A2: 'one', A3: 'two', A4: 'three' });
});

for (const [where, isAlone] of [
  ['the same sheet', true],
  ['the same sheet', false],
  ['another sheet', true],
] as const)
  test(`who writes on ${where} goes on there after the core has read the document anew${isAlone ? '' : ' for all'}`, async ({
    editor,
    core,
    page,
  }) => {
    await openSheets(editor, 'Two.sheet', 'One', 'Other');
    if (!isAlone) await (await editor.invite()).open('Two.sheet');
    await page.bringToFront();
    for (const key of ['ArrowDown', 'ArrowRight', 'ArrowDown']) await editor.press(key);
    await expect(page.getByLabel('cell address')).toHaveValue('B3');
    await editor.isAtRest();
    const isElsewhere = where === 'another sheet';
    if (isElsewhere) {
      await page.getByRole('tab', { name: 'Other' }).click();
      await expect(page.getByLabel('cell address')).toHaveValue('A1');
      await editor.isAtRest();
    }
    await goAway(core);
    await core.closeDocuments();
    if (isElsewhere) await page.getByRole('tab', { name: 'One' }).click();
    await editor.type('here');
    await editor.press('Enter');
    await editor.press('Control+s');
    // The first one to come back gets the number that he had.
    await comeBack(core, page);
    await expect.poll(() => readCells(core, 'Two.sheet')).toEqual({ B3: 'here' });
  });

test('who has selected cells from the last one on writes there after the core has read the document anew', async ({
  editor,
  core,
  page,
}) => {
  await openSheets(editor, 'One.sheet', 'One');
  const keys = ['ArrowDown', 'ArrowDown', 'ArrowRight', 'Shift+ArrowUp', 'Shift+ArrowLeft'];
  for (const key of keys) await editor.press(key);
  await expect(page.getByLabel('cell address')).toHaveValue('A2:B3');
  await editor.isAtRest();
  await goAway(core);
  await core.closeDocuments();
  await editor.type('here');
  await editor.press('Enter');
  await editor.press('Control+s');
  await comeBack(core, page);
  await expect.poll(() => readCells(core, 'One.sheet')).toEqual({ B3: 'here' });
});

const afterInsertion = { A2: 'one', A3: 'two', A6: 'five' };
const afterDeletion = { A1: 'two', A4: 'five' };

for (const [way, isForgetful, command, expected] of [
  ['a silent line', false, 'InsertRowsBefore', afterInsertion],
  ['a silent line', true, 'InsertRowsBefore', afterInsertion],
  ['a slow line', false, 'InsertRowsBefore', afterInsertion],
  ['a slow line', true, 'InsertRowsBefore', afterInsertion],
  ['a silent line', false, 'DeleteRows', afterDeletion],
  ['a silent line', true, 'DeleteRows', afterDeletion],
] as const)
  test(`no text comes into a wrong cell after several on ${way}, when others have moved them by ${command}${isForgetful ? ' and the core knows nobody' : ''}`, async ({
    editor,
    core,
    page,
  }) => {
    const network = await SilentNetwork.under(editor);
    const cells = { A1: 'one', A2: 'two', A5: 'five' };
    await core.writeFile('Rows.sheet', JSON.stringify({ sheets: [{ name: 'One', cells }] }));
    await editor.open('Rows.sheet');
    const other = new Editor(await page.context().newPage(), core, core.address);
    await other.open('Rows.sheet');
    await page.bringToFront();
    for (const key of ['ArrowDown', 'ArrowDown']) await editor.press(key);
    await expect(page.getByLabel('cell address')).toHaveValue('A3');
    await editor.isAtRest();
    if (way === 'a silent line') network.fallSilent();
    else await core.disturb({ answerDelayMs: 2000 });
    for (const key of ['a', 'Enter', 'b', 'Enter', 'c']) await editor.press(key);
    if (way === 'a slow line') await core.receives(/^textinput .*text=c/);
    network.fallSilent();
    await core.disturb({ answerDelayMs: 0, isForgetful });
    await other.page.evaluate((command) => mivo.Map.THIS!.sendVynCommand(`.vyn:${command}`), command);
    await core.receives(new RegExp(command));
    await page.bringToFront();
    network.end();
    await editor.press('Enter');
    await editor.press('Control+s');
    await editor.sees('This was typed while the document was away');
    await editor.click('Discard');
    await expect.poll(() => readCells(core, 'Rows.sheet')).toMatchObject(expected);
  });

test('who writes over a column while the document is away is asked nothing when nobody has moved it', async ({
  editor,
  core,
  page,
}) => {
  const cells = { A1: 'one', A2: 'two', A3: 'three', A4: 'four' };
  await core.writeFile('Rows.sheet', JSON.stringify({ sheets: [{ name: 'One', cells }] }));
  await editor.open('Rows.sheet');
  const other = await editor.invite();
  await other.open('Rows.sheet');
  await page.bringToFront();
  await editor.press('ArrowDown');
  await expect(page.getByLabel('cell address')).toHaveValue('A2');
  await editor.isAtRest();
  await core.disturb({ isForgetful: true });
  await goAway(core, { viewId: 0 });
  for (const key of ['2', 'Enter', '3', 'Enter', '4', 'Enter']) await editor.press(key);
  await editor.press('Control+s');
  await comeBack(core, page);
  await expect.poll(() => readCells(core, 'Rows.sheet')).toEqual({ A1: 'one', A2: '2', A3: '3', A4: '4' });
});

for (const isAlone of [true, false])
  test(`what one has just written on another sheet is there once, although the core told nothing of it any more${isAlone ? '' : ' and still knows the user'}`, async ({
    editor,
    core,
    page,
  }) => {
    await openSheets(editor, 'Two.sheet', 'One', 'Two');
    if (!isAlone) {
      // As long as somebody is there, it remembers all.
      const other = await editor.invite();
      await other.open('Two.sheet');
      await page.bringToFront();
    }
    await page.getByRole('tab', { name: 'Two' }).click();
    await page.waitForFunction(() => app.socket!.delivery.isSettled);
    await core.disturb({ answerDelayMs: isAlone ? 2000 : 4000 });
    for (const key of ['a', 'Enter', 'b', 'Enter']) await editor.press(key);
    await page.getByRole('tab', { name: 'One' }).click();
    for (const key of ['c', 'Enter', 'd']) await editor.press(key);
    await core.receives(/^textinput .*text=d/);
    await goAway(core, { viewId: 0 });
    await core.disturb({ answerDelayMs: 0 });
    await editor.press('Enter');
    await comeBack(core, page);
    await editor.isReady();
    await editor.press('Control+s');
    await expect.poll(() => readCells(core, 'Two.sheet', 0)).toEqual({ A1: 'c', A2: 'd' });
    expect(await readCells(core, 'Two.sheet', 1)).toEqual({ A1: 'a', A2: 'b' });
  });

for (const isForgetful of [false, true])
  test(`what one writes on two sheets while the document is away is there once, although it goes again right after${isForgetful ? ' and the core knows nobody' : ''}`, async ({
    editor,
    core,
    page,
  }) => {
    await openSheets(editor, 'Two.sheet', 'One', 'Two');
    await core.disturb({ isForgetful });
    await goAway(core);
    for (const key of ['a', 'Enter']) await editor.press(key);
    await page.getByRole('tab', { name: 'Two' }).click();
    for (const key of ['b', 'Enter', 'c', 'Enter']) await editor.press(key);
    await page.getByRole('tab', { name: 'One' }).click();
    await editor.press('d');
    await comeBack(core, page);
    await core.receives(/^textinput .*text=c/);
    await goAway(core);
    await editor.press('e');
    await comeBack(core, page);
    await editor.press('Enter');
    await editor.press('Control+s');
    await expect.poll(() => readCells(core, 'Two.sheet', 0)).toEqual({ A1: 'a', A2: 'de' });
    expect(await readCells(core, 'Two.sheet', 1)).toEqual({ A1: 'b', A2: 'c' });
  });

for (const [documentName, content] of [
  ['Text.txt', ''],
  ['Cells.sheet', JSON.stringify({ sheets: [{ name: 'One', cells: {} }] })],
] as const)
  test(`a laptop that was closed over night in the middle of a sentence goes on in the morning (${documentName})`, async ({
    editor,
    core,
    page,
  }) => {
    const network = await SilentNetwork.under(editor);
    await page.clock.install();
    await core.writeFile(documentName, content);
    await editor.open(documentName);
    await editor.isReady();
    await editor.type('one');
    network.fallSilent({ isForAll: true });
    await editor.type(' two');
    await page.clock.fastForward('09:00:00');
    network.end();
    await page.evaluate(() => window.dispatchEvent(new Event('online')));
    await editor.type(' three');
    await page.waitForFunction(() => app.socket!.connected() && app.socket!.delivery.isSettled);
    await editor.press('Enter');
    await expect(async () => {
      await editor.press('Control+s');
      expect(await core.readFile(documentName)).toContain('one two three');
    }).toPass();
  });

test('a text keeps its first letter when the page hears late that one writes', async ({
  editor,
  core,
  page,
}) => {
  await openSheets(editor, 'Plain.sheet', 'One');
  // As on a busy machine.
  await page.evaluate(() => {
    const map = app.socket!.map as { fire: (name: string, event?: unknown) => unknown };
    const fire = map.fire.bind(map);
    map.fire = (name, event) =>
      name === 'commandstatechanged' ? setTimeout(() => fire(name, event), 600) : fire(name, event);
  });
  await editor.press('o');
  await page.waitForTimeout(300);
  await editor.press('n');
  await core.disturb({ isForgetful: true });
  await goAway(core);
  await editor.press('e');
  await comeBack(core, page);
  await editor.isReady();
  await editor.press('Enter');
  await editor.press('Control+s');
  await expect.poll(() => readCells(core, 'Plain.sheet')).toEqual({ A1: 'one' });
});

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 780 }, isMobile: true, hasTouch: true });

  test('the keyboard stays while the document comes back to somebody who writes on a slide', async ({
    editor,
    core,
  }) => {
    const { page } = editor;
    const text = { kind: 'text', x: 600, y: 600, width: 7200, height: 6000, text: '' };
    await core.writeFile('One.slides', JSON.stringify({ slides: [{ shapes: [text] }] }));
    await editor.open('One.slides');
    await page.mouse.dblclick(...(await locate(page, [3000, 3000])));
    await page.locator('.blinking-cursor').waitFor();
    const field = await page.evaluateHandle(() => {
      const state = { losses: 0 };
      document.activeElement!.addEventListener('blur', () => (state.losses += 1));
      return state;
    });
    await core.dropConnections();
    await page.locator('.blinking-cursor').waitFor({ state: 'detached' });
    await page.locator('.blinking-cursor').waitFor();
    expect(await field.evaluate(({ losses }) => losses)).toBe(0);
  });

  test('one can tap into the text of a slide to insert there what is on offer', async ({ editor, core }) => {
    const { page } = editor;
    const text = { kind: 'text', x: 4200, y: 600, width: 3600, height: 6000, text: '' };
    await core.writeFile('One.slides', JSON.stringify({ slides: [{ shapes: [text] }] }));
    await editor.open('One.slides');
    await page.waitForFunction(() => app.socket!.delivery.isSettled);
    await core.disturb({ isForgetful: true });
    await goAway(core);
    await editor.type('lost');
    await comeBack(core, page);
    await editor.sees('This was typed while the document was away');
    const { x, width } = (await page.locator('.offered-text').boundingBox())!;
    expect(x + width).toBeLessThanOrEqual(page.viewportSize()!.width);
    await page.mouse.dblclick(...(await locate(page, [7000, 6300])));
    await page.locator('.blinking-cursor').waitFor();
    await editor.click('Insert here');
    await editor.press('Control+s');
    await expect.poll(() => core.readFile('One.slides')).toMatch(/"text":\s*"lost"/);
  });
});

for (const [what, lost, saved, isTold] of [
  ['is centred', ['a', '.vyn:CenterPara', 'b'], { align: 'center', text: 'oneab' }, false],
  ['is centred without a letter', ['.vyn:CenterPara'], { align: 'center', text: 'one' }, false],
  ['is centred with a key', ['a', 'Control+e', 'b'], { align: 'center', text: 'oneab' }, false],
  ['is in a list', ['a', '.vyn:DefaultBullet'], { list: 'bullet', text: 'onea' }, false],
  ['may be in a list already', ['.vyn:DefaultBullet', 'a'], { text: 'onea' }, true],
  ['may have a table', ['.vyn:InsertTable?Columns=2&Rows=5'], { text: 'one' }, true],
  ['was only looked at', ['.vyn:WordCountDialog', 'a'], { text: 'onea' }, false],
] as const)
  test(`a paragraph that ${what} when the network has fallen silent ${isTold ? 'stays as it is, and one is told' : 'is as one wanted it'}`, async ({
    editor,
    core,
    page,
  }) => {
    const network = await SilentNetwork.under(editor);
    await core.writeFile('Note.text', JSON.stringify({ paragraphs: [{ text: 'one' }, { text: 'two' }] }));
    await editor.open('Note.text');
    await editor.press('End');
    await editor.isAtRest();
    network.fallSilent();
    for (const step of lost)
      if (step.startsWith('.')) await page.evaluate((step) => mivo.Map.THIS!.sendVynCommand(step), step);
      else await editor.press(step);
    network.end();
    if (isTold) await editor.sees(notice);
    await editor.isReady();
    await page.waitForFunction(() => !mivo.Map.THIS!.textInput.isComingBack);
    if (!isTold) await expect(page.getByText(notice)).toHaveCount(0);
    await editor.press('Control+s');
    await core.receives(/^save /);
    await expect
      .poll(async () => JSON.parse(await core.readFile('Note.text')).paragraphs)
      .toEqual([saved, { text: 'two' }]);
  });

test('what one writes into a new row of a sheet comes into no other when that may be missing', async ({
  editor,
  core,
  page,
}) => {
  const network = await SilentNetwork.under(editor);
  await core.writeFile('Plain.sheet', '{"sheets":[{"name":"One","cells":{"A1":"old"}}]}');
  await editor.open('Plain.sheet');
  await expect(page.getByLabel('cell address')).toHaveValue('A1');
  await editor.isAtRest();
  network.fallSilent();
  await page.evaluate(() => mivo.Map.THIS!.sendVynCommand('.vyn:InsertRowsBefore'));
  await editor.type('new');
  await editor.press('Enter');
  network.end();
  await editor.sees(notice);
  await editor.sees('This was typed while the document was away');
  await editor.click('Discard');
  await editor.press('Control+s');
  await core.receives(/^save /);
  expect(await readCells(core, 'Plain.sheet')).toEqual({ A1: 'old' });
});
