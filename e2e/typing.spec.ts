/*
 * Drives a real page through typing, composing, pasting and deleting while the core answers late
 * or its connections drop, then compares what is saved, or what the core received, with the text
 * that was meant. Tests start from openText, or from loseConnection, which calls it and then cuts
 * the connection. Where something has to happen in the middle of typing, the promise of typeFast
 * is kept and awaited only before the check. Disturbances are set once the document is open, so
 * that they don't touch its first opening.
 */
import { setTimeout } from 'node:timers/promises';
import type { Page } from '@playwright/test';
import { phone } from './devices';
import { expect, test, type Editor } from './editor';
import { InputMethod } from './input-method';

async function openText(editor: Editor, text = '') {
  await editor.core.writeFile('Text.txt', text);
  await editor.open('Text.txt');
  return InputMethod.of(editor.page);
}

/** A fast typist, of whom no key is to be lost. */
async function typeFast(editor: Editor, text: string): Promise<void> {
  // At 33 ms a key, the 71 characters of the sentence below take about 2.3 s, and in that time the
  // tests zoom or cut the connection.
  await editor.page.keyboard.type(text, { delay: 33 });
}

/** The connection drops behind the text "before", and the core will be slow to answer. */
async function loseConnection(editor: Editor): Promise<void> {
  await openText(editor, 'before');
  await editor.press('End');
  // Where the caret is must be certain before the loss, or the text is offered.
  await editor.isAtRest();
  // Set before the drop, so that the way back is already slow and leaves time to type before it is
  // complete.
  await editor.core.disturb({ answerDelayMs: 300 });
  await editor.core.dropConnections();
}

async function paste(page: Page, type: string, content: string): Promise<void> {
  // The function runs in the browser, where nothing of this scope exists, so both values go in as
  // an argument.
  await page.evaluate(
    ([type, content]) => {
      const clipboardData = new DataTransfer();
      if (type.startsWith('text/')) clipboardData.setData(type, content);
      else clipboardData.items.add(new File([content], 'file', { type }));
      document.activeElement!.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }));
    },
    [type, content] as const,
  );
}

const sentence = 'The quick brown fox jumps over the lazy dog, and runs on into the wood.';

test('over a slow connection, fast typing with mistakes becomes the text that was meant', async ({
  editor,
  core,
}) => {
  await openText(editor);
  // Keys come every 33 ms and answers after 150, so about four more are typed before the first is
  // answered.
  await core.disturb({ answerDelayMs: 150 });
  await typeFast(editor, 'One wrod');
  for (const key of ['Backspace', 'Backspace', 'Backspace']) await editor.press(key);
  await typeFast(editor, 'ord more');
  // Five steps lead back over " more", so Delete takes the space and the hyphen comes in its
  // place.
  for (let letter = 0; letter < 5; letter += 1) await editor.press('ArrowLeft');
  await editor.press('Delete');
  await typeFast(editor, '-');
  await editor.press('End');
  await editor.press('Enter');
  // Keys that are held.
  for (const key of ['a', 'a', 'a', 'a', 'a', 'Backspace', 'Backspace']) await editor.page.keyboard.down(key);
  await editor.saves('One word-more\naaa');
});

test('what input methods compose arrives as it was chosen, also when they change their mind', async ({
  editor,
}) => {
  const input = await openText(editor);
  // Each text stands in place of the one before it, so "n" and "ni" must leave nothing behind.
  for (const text of ['n', 'ni', 'ni h', 'ni hao', '你好']) await input.compose(text);
  await input.choose('你好');
  await editor.type(',');
  for (const text of ['k', 'か', 'かn', 'かん', 'かんj', 'かんじ', '漢字', '感じ']) await input.compose(text);
  await input.choose('感じ');
  for (const text of ['ㅎ', '하', '한']) await input.compose(text);
  await input.choose('한');
  for (const text of ['ㄱ', '그', '글']) await input.compose(text);
  await input.choose('글');
  // The empty text gives the composition up with nothing chosen, so neither "x" nor "xi" may be
  // saved.
  for (const text of ['x', 'xi', '']) await input.compose(text);
  await editor.type(' ok');
  await editor.saves('你好,感じ한글 ok');
});

test('Backspace takes the letter before a caret that is as flat as a line', async ({ editor, core }) => {
  await openText(editor, 'After');
  await editor.type('one');
  await core.receives(/text=e$/);
  const caret = { viewId: '0', rectangle: '1700, 1700, 0, 0', misspelledWord: 0 };
  await core.push(`invalidatecursor: ${JSON.stringify(caret)}`);
  // The caret pushed above has no height, and the page is to make it 1px high. Waiting for that
  // also makes sure that Backspace meets this caret and not the one before it.
  await expect(editor.page.locator('#doc-clipboard-container')).toHaveCSS('--caret-height', '1px');
  await editor.press('Backspace');
  await editor.saves('onAfter');
});

test('emojis, scripts from right to left and dictated lines are typed and deleted as a whole', async ({
  editor,
}) => {
  const input = await openText(editor);
  await input.choose('👩🏽‍🚀');
  await input.choose('👨‍👩‍👧');
  // The family is one sign to the reader but several code points joined together, and Backspace
  // has to take them all, not just the last.
  await editor.press('Backspace');
  for (const letter of 'שלוםx') await input.choose(letter);
  await editor.press('Backspace');
  await input.choose(' First line.\nSecond line.');
  await editor.saves('👩🏽‍🚀שלום First line.\nSecond line.');
  // Now the browser does not know what stands before the caret.
  await editor.press('Control+Home');
  await editor.press('ArrowRight');
  await editor.press('Backspace');
  await editor.saves('שלום First line.\nSecond line.');
});

test('a suggestion takes the place of the word that was typed', async ({ editor }) => {
  const input = await openText(editor);
  await editor.type('I sa teh');
  // The second argument is the typed word that the suggestion replaces; "sa" before it stays as it
  // is.
  await input.compose('the', 'teh');
  await input.choose('the ');
  await editor.type('dog');
  await editor.saves('I sa the dog');
});

test('who zooms in the middle of a word loses no letter of it', async ({ editor, page }) => {
  await openText(editor);
  // Not awaited yet, as the zooms after about 300, 600 and 900 ms have to fall into the typing.
  const typing = typeFast(editor, sentence);
  for (let step = 0; step < 3; step += 1) {
    await page.waitForTimeout(300);
    await page.evaluate(() => mivo.Map.THIS!.zoomIn(1));
  }
  await typing;
  await editor.saves(sentence);
});

for (const [kind, disturbances] of [
  ['a near core', {}],
  ['a core that answers late', { answerDelayMs: 150 }],
] as const)
  test(`when the connection to ${kind} drops, what is typed stays whole`, async ({ editor, core, page }) => {
    await openText(editor, 'before\nafter');
    await editor.press('End');
    await core.disturb(disturbances);
    const typing = typeFast(editor, sentence);
    // The drops come after about 0.9 and 1.8 s, both before the sentence ends at about 2.3 s.
    for (let drop = 0; drop < 2; drop += 1) {
      await page.waitForTimeout(900);
      await core.dropConnections();
    }
    await typing;
    await editor.isReady();
    // What one does next comes after what one has typed.
    await editor.saves(`before${sentence}\nafter`);
  });

test('text for which there is no place any more waits until the user finds one', async ({ editor, core }) => {
  await openText(editor, 'Notes');
  await editor.press('End');
  await editor.type(' of today');
  await core.receives(/text=y$/);
  // Somebody writes something else in its place before the page is back.
  const guest = await editor.invite();
  await guest.open('Text.txt');
  await guest.press('Control+a');
  await core.disturb({ isForgetful: true, answerDelayMs: 500 });
  await core.dropConnections(0);
  await guest.type('Other');
  await editor.type(' and more');
  await editor.sees('This was typed while the document was away');
  // The caret is somewhere else, and no place to go on for who writes without a look at it.
  await editor.press('ArrowLeft');
  await editor.type('!');
  await editor.press('Control+End');
  await editor.type(': ');
  await editor.click('Insert here');
  await editor.type('?');
  // One of the two spaces comes from ": " and one from " and more". The "!" was kept waiting too,
  // on a line of its own, and "?" follows all that was inserted.
  await editor.saves('Other:  and more\n!?');
});

test('while the server cannot be reached, one writes on and sees it', async ({ editor, core, page }) => {
  await openText(editor);
  await editor.type('Wrod: ');
  await core.disturb({ isRefusing: true });
  await core.dropConnections();
  // The keys below are meant for a page that knows it is away, which it need not know right after
  // the drop.
  await page.waitForFunction(() => mivo.Map.THIS!.isAway);
  // A mistake from before the loss can still be mended.
  for (let letter = 0; letter < 5; letter += 1) await editor.press('Backspace');
  await editor.type('ord: ');
  await editor.type('Seen and held');
  await expect(page.getByText('Seen and held')).toBeVisible();
  await editor.press('Backspace');
  await core.disturb({ isRefusing: false });
  await editor.isReady();
  await editor.seesNo('Seen and hel');
  await editor.saves('Word: Seen and hel');
});

test('a picture that is pasted while typed text waits comes after it', async ({ editor, core, page }) => {
  await loseConnection(editor);
  await editor.type('one');
  await core.receives(/^load /, 2);
  await editor.isReady();
  await paste(page, 'image/png', 'picture');
  // No more than a letter: a text can't hold the picture, and says so in a dialog.
  await editor.type('t');
  await core.receives(/text=t$/);
  // A textinput gives its text, a paste matches without a group and becomes "picture" below, and
  // other messages give null and drop out. Joined, they show the order in which the core got them.
  const texts = (await core.received()).map(({ text }) => /^textinput id=0 text=(.*)|^paste/.exec(text));
  expect(texts.flatMap((match) => (match ? [match[1] ?? 'picture'] : [])).join('')).toBe('onepicturet');
});

test('what was typed in an outage comes before a paste that is still under way then', async ({
  editor,
  core,
  page,
}) => {
  await loseConnection(editor);
  await page.route('**/clipboard?*', async (route) => {
    // This is the promise version from node:timers, not the global one. It holds the paste back
    // for 2 s, so that " three" is typed while " two" is still on its way.
    await setTimeout(2000);
    await route.continue();
  });
  await editor.type(' one');
  await core.receives(/^load /, 2);
  await editor.isReady();
  await paste(page, 'text/plain', ' two');
  await editor.type(' three');
  await editor.saves('before one two three');
});

test.describe('on a phone', () => {
  test.use(phone);

  test('a connection that drops does not take the keyboard away', async ({ editor, core, page }) => {
    await openText(editor, 'before');
    await page.touchscreen.tap(250, 300);
    await core.receives(/^mouse type=buttonup /);
    await expect(page.locator('#clipboard-area')).toBeFocused();
    const typing = typeFast(editor, sentence);
    await page.waitForTimeout(900);
    await core.dropConnections();
    await typing;
    await page.evaluate(() => mivo.Map.THIS!.save());
    await core.hasSaved('Text.txt', `before${sentence}`);
  });

  test('a word that one begins right after an Undo is there once, although the core is slow to answer', async ({
    editor,
    core,
    page,
  }) => {
    const inputMethod = await openText(editor, 'before');
    await page.touchscreen.tap(250, 300);
    await expect(page.locator('#clipboard-area')).toBeFocused();
    // Gives Undo something to take back: the line break must be missing from what is saved.
    await editor.press('Enter');
    await editor.isAtRest();
    await core.disturb({ answerDelayMs: 400 });
    await page.getByRole('button', { name: 'Undo', exact: true }).tap();
    // At 250 ms a step, "n" and "ne" are composed before the core's answer to Undo, which takes at
    // least 400 ms, and the rest after it.
    for (const text of ['n', 'ne', 'new', 'news']) {
      await inputMethod.compose(text);
      await setTimeout(250);
    }
    await inputMethod.choose('news');
    await page.evaluate(() => mivo.Map.THIS!.save());
    await core.hasSaved('Text.txt', 'beforenews');
  });
});
