/*
 * Presses keys in the page and compares the messages that the core gets with an exact list. The
 * number of messages is taken before the keys, a ping is sent after them, and what lies between
 * the two is filtered down to the kinds that keys can cause. Tables of keys and expected lines go
 * through this path for editing, viewing and Mac shortcuts, and composed text uses its second
 * half. The last tests look at the caret and the scroll offset instead.
 */
import type { Page } from '@playwright/test';
import { expect, test, type Editor } from './editor';
import { InputMethod } from './input-method';

/**
 * The line break at the end belongs to the message, and the lists are compared exactly. Modifiers
 * are added to the code: Enter is 1280, with Shift 1280 + 4096 = 5376, and with Control 1280 +
 * 8192 = 9472.
 */
const key = (code: number, type = 'input'): string => `key type=${type} char=0 key=${code}\n`;

/** Presses the keys and tells what the user's page sent for them. */
async function linesOf(editor: Editor, keys: string): Promise<string[]> {
  const before = (await editor.core.received()).length;
  await editor.press(keys);
  return linesSince(editor, before);
}

async function linesSince({ core, page }: Editor, before: number): Promise<string[]> {
  // Messages keep their order, so nothing comes for the keys after this one.
  const mark = `ping ${before}`;
  // The function runs in the page and cannot see the variables of the test, so the mark is handed
  // over as an argument.
  await page.evaluate((message) => app.socket?.sendMessage(message), mark);
  await core.receives(new RegExp(`^${mark}$`));
  // The count taken earlier serves as an index, so this holds as long as nobody empties the list
  // of received messages in between. The filter also drops the ping itself.
  const texts = (await core.received()).slice(before).map(({ text }) => text);
  return texts.filter((text) => /^(key|windowkey|textinput|removetextcontext|vyn|save) /.test(text));
}

const scrollTop = (page: Page): Promise<number> => page.evaluate(() => mivo.Map.THIS!.scrollOffset().y);

test('each key reaches the core once: as text, as a key or as a command', async ({ editor }) => {
  await editor.open('Welcome.txt');
  for (const [keys, lines] of [
    ['a', ['textinput id=0 text=a']],
    ['Shift+A', ['textinput id=0 text=A', key(4608, 'up')]],
    ['Space', ['key type=input char=32 key=0\n', key(1284, 'up')]],
    ['Enter', ['key type=input char=13 key=1280\n', key(1280, 'up')]],
    ['Shift+Enter', ['key type=input char=13 key=5376\n', key(5376, 'up')]],
    ['Backspace', ['removetextcontext id=0 before=1 after=0']],
    ['Delete', ['removetextcontext id=0 before=0 after=1']],
    ['Escape', [key(1281), key(1281, 'up')]],
    ['Tab', [key(1282), key(1282, 'up')]],
    ['CapsLock', [key(20), key(20, 'up')]],
    ['F2', [key(769), key(769, 'up')]],
    ['F5', []],
    ['ArrowDown', [key(1024), key(1024, 'up')]],
    ['Shift+ArrowLeft', [key(5122), key(5122, 'up')]],
    ['Alt+ArrowLeft', [key(16402), key(17410), key(17410, 'up')]],
    ['Control+ArrowLeft', [key(9218)]],
    ['Control+Backspace', [key(9475)]],
    ['Control+Enter', [key(9472)]],
    ['Control+b', [key(8705)]],
    ['Control+3', [key(8451)]],
    ['Control+F7', [key(8966)]],
    ['Control+z', ['vyn .vyn:Undo']],
    ['Control+y', ['vyn .vyn:Redo']],
    ['Control+.', ['vyn .vyn:SuperScript']],
    ['Control+Alt+f', [key(24594), 'vyn .vyn:InsertFootnote']],
    ['Control+s', ['save dontTerminateEdit=0 dontSaveIfUnmodified=0']],
  ] as const)
    expect.soft(await linesOf(editor, keys), keys).toEqual(lines);
});

test('who may only view scrolls with the arrow keys, and the core decides about commands', async ({
  editor,
}) => {
  await editor.open('The lighthouse.txt', { permission: 'view' });
  for (const [keys, lines] of [
    ['a', []],
    ['Enter', []],
    ['Backspace', []],
    ['ArrowDown', []],
    ['Control+a', [key(8704)]],
    ['Control+z', ['vyn .vyn:Undo']],
  ] as const)
    expect.soft(await linesOf(editor, keys), keys).toEqual(lines);
  // Arrow down sent nothing above, yet it must have moved the view. That tells scrolling in the
  // page from a key that is merely lost.
  await expect.poll(() => scrollTop(editor.page)).toBeGreaterThan(0);
});

test('in a read-only document, keys send nothing', async ({ editor }) => {
  await editor.open('Read only.txt');
  for (const keys of ['a', 'Enter', 'Delete', 'ArrowDown', 'Control+b', 'Control+z'])
    expect.soft(await linesOf(editor, keys), keys).toEqual([]);
});

test('the document shows what an input method composes, and each change costs no more than it must', async ({
  editor,
}) => {
  await editor.open('Welcome.txt');
  const before = (await editor.core.received()).length;
  const inputMethod = await InputMethod.of(editor.page);
  for (const text of ['n', 'に', 'にほ']) await inputMethod.compose(text);
  await inputMethod.choose('日本');
  await editor.type('x');
  // Text travels percent-encoded, but a deletion counts characters: "にほ" is six bytes in UTF-8 and
  // is taken away with before=2.
  const text = (typed: string): string => `textinput id=0 text=${encodeURIComponent(typed)}`;
  const deletion = (count: number): string => `removetextcontext id=0 before=${count} after=0`;
  // "に" shares no beginning with "n", so one character is deleted first. "にほ" goes on from "に", so
  // "ほ" alone is sent. "日本" again shares nothing and replaces both characters.
  expect(await linesSince(editor, before)).toEqual([
    text('n'),
    ...[deletion(1), text('に'), text('ほ')],
    ...[deletion(2), text('日本'), text('x')],
  ]);
});

test.describe('on a Mac', () => {
  // Nothing but the user agent differs from the other tests, so the page has to tell a Mac by it.
  test.use({ userAgent: 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) Chrome/140 Safari/537.36' });

  test('the command key makes shortcuts and moves the caret', async ({ editor }) => {
    await editor.open('Welcome.txt');
    for (const [keys, lines] of [
      ['Meta+b', [key(8705)]],
      ['Meta+z', ['vyn .vyn:Undo']],
      ['Meta+Shift+z', [key(12304), 'vyn .vyn:Redo']],
      ['Meta+ArrowLeft', [key(1028)]],
      ['Meta+ArrowDown', [key(9221)]],
    ] as const)
      expect.soft(await linesOf(editor, keys), keys).toEqual(lines);
  });
});

test('who clicks on a bar beside the document types on where the caret is', async ({ editor }) => {
  await editor.open('Welcome.txt');
  for (const bar of ['.main-nav', '#toolbar-down']) {
    // Where nothing stands.
    await editor.page.locator(bar).click({ position: { x: 900, y: 20 } });
    await editor.type('x');
  }
  // One x is typed after the click on each of the two bars, hence the 2.
  await editor.core.receives(/^textinput id=0 text=x/, 2);
});

test('Ctrl+Home and Ctrl+End show where one is, also who was there already and has scrolled away', async ({
  editor,
  page,
}) => {
  // Waits until the offset has changed, so that the next check does not look at the old view. A
  // distance with no room left in its direction would fail here, which is why the table scrolls up
  // from the end and down from the beginning.
  const scroll = async (y: number): Promise<void> => {
    const before = await scrollTop(page);
    await page.mouse.move(500, 500);
    await page.mouse.wheel(0, y);
    await expect.poll(() => scrollTop(page)).not.toBe(before);
  };
  const paragraphs = Array.from({ length: 150 }, (_, i) => ({ text: `Line ${i + 1}` }));
  await editor.core.writeFile('Text.text', JSON.stringify({ paragraphs }));
  await editor.open('Text.text');
  const caret = page.locator('.blinking-cursor');
  for (const [keys, distance] of [
    [['Control+End'], -2000],
    [['Control+Home'], 2000],
    [['Control+a', 'Control+End'], -2000],
    [['Control+a', 'Control+Home'], 2000],
  ] as const) {
    for (const key of keys) await editor.press(key);
    await expect(caret).toBeInViewport();
    await editor.isAtRest();
    await scroll(distance);
    await expect(caret).not.toBeInViewport();
    // The caret is already where this key leads. The view has to come back although the caret does
    // not move.
    await editor.press(keys.at(-1)!);
    await expect(caret).toBeInViewport();
  }

  const cells = { A1: '1', A200: '2' };
  await editor.core.writeFile('Long.sheet', JSON.stringify({ sheets: [{ name: 'Costs', cells }] }));
  await editor.open('Long.sheet');
  await editor.press('Control+End');
  await expect(page.locator('#addressInput')).toHaveValue('A200');
  await editor.isAtRest();
  const end = await scrollTop(page);
  await scroll(-2000);
  await editor.press('Control+End');
  // A precision of -2 allows a difference of less than 50 pixels.
  await expect.poll(() => scrollTop(page)).toBeCloseTo(end, -2);
});
