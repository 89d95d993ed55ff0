/*
 * Takes comments and tracked changes in a text through the layouts in which they appear: boxes
 * beside the text in a wide window, small pictures that open a pop-up in a narrow one, and both
 * pictures and a dialog for writing on a tablet. The helpers open a text, bring in a second person
 * and find a box by the words in it. Results are read from the page, from the messages to the core
 * or from the saved file. Many tests end by typing, because the keyboard has to be back in the
 * text once a comment is done with.
 */
import { devices, type Locator } from '@playwright/test';
import { expect, test, type Editor } from './editor';

const wide = { width: 1800, height: 900 };
const narrow = { width: 1280, height: 800 };

/** The box beside the document, or its copy in a pop-up. */
function comment(editor: Editor, text: string): Locator {
  // Any text in the box counts, that of its buttons too: "Save" finds the box in which a new
  // comment is being written. If several fit, the last one in the page is taken.
  return editor.page.locator('.mivo-annotation:visible').filter({ hasText: text }).last();
}

async function choose(editor: Editor, text: string, command: string): Promise<void> {
  await comment(editor, text).getByRole('button', { name: 'Open menu' }).click();
  // The entries are looked up in the whole page, not in the box. Without exact, "Remove" would
  // also fit "Remove Thread", and "Resolve" would fit "Resolve Thread".
  await editor.page.getByRole('menuitem', { name: command, exact: true }).click();
}

async function openText(
  editor: Editor,
  text = 'one two three',
  parameters?: Record<string, string>,
): Promise<void> {
  // Each line becomes a paragraph, and a line break at the end adds an empty one: 'line\n'
  // repeated 150 times makes 151.
  const file = { paragraphs: text.split('\n').map((line) => ({ text: line })) };
  await editor.core.writeFile('Text.text', JSON.stringify(file));
  await editor.open('Text.text', parameters);
}

/** Somebody else has it open, too. */
async function openTogether(editor: Editor): Promise<Editor> {
  await openText(editor);
  const other = await editor.invite();
  await other.open('Text.text');
  return other;
}

async function expectKeyboardInText(editor: Editor): Promise<void> {
  await editor.type('zero');
  // The pattern looks only at the last letter, so it fits whether the letters are sent one by one
  // or together.
  await editor.core.receives(/^textinput .*o$/);
}

/** The comment is about the first word. */
async function write(editor: Editor, text: string): Promise<void> {
  await editor.press('Control+Alt+C');
  await editor.type(text);
  await editor.page.locator('#annotation-save-new').click();
  // Returns when the core has the comment. Its box may come later, so whoever needs it has to wait
  // for it.
  await editor.core.receives(/^vyn \.vyn:InsertAnnotation/);
}

/** By the small picture beside the text. */
async function openThread({ page }: Editor, text: string): Promise<Locator> {
  await page.getByRole('button', { name: /^Comment: / }).click();
  const thread = page.getByRole('dialog', { name: 'Comment' });
  await expect(thread).toContainText(text);
  return thread;
}

test.describe('beside the text', () => {
  test.use({ viewport: wide });

  test('two people comment, answer, resolve and remove', async ({ editor }) => {
    const other = await openTogether(editor);
    await write(editor, 'Why?');
    await choose(other, 'Why?', 'Reply');
    await other.type('So.');
    // Leaving the field is enough.
    await other.page.locator('#map').click({ position: { x: 500, y: 500 } });
    await editor.sees('So.');
    // Chosen at the answer, it still resolves the whole thread, and so the question goes from the
    // other page as well.
    await choose(editor, 'So.', 'Resolve Thread');
    await other.seesNo('Why?');
    await editor.core.receives(/^vyn \.vyn:ReplyComment .*"So\."/);
    // Leaving the field must send the answer once, and not again when the thread is resolved.
    expect(await editor.core.received('vyn .vyn:ReplyComment')).toHaveLength(1);
  });

  test('what one writes stays as it is while others answer, delete the comment, and the window changes', async ({
    editor,
    page,
  }) => {
    const other = await openTogether(editor);
    await write(other, 'Why?');
    await choose(editor, 'Why?', 'Reply');
    await editor.type('Because ');
    await write(other, 'And why not?');
    await editor.sees('And why not?');
    await editor.type('of ');
    // Takes away the very comment that is being answered, while the field for the answer is open.
    await choose(other, 'Why?', 'Remove Thread');
    await editor.seesNo('And why not?');
    await editor.type('that');
    // The narrower window has no room for boxes beside the text, so the open field has to survive
    // the change of layout, too.
    await page.setViewportSize(narrow);
    await editor.type(', you see');
    // This has to move the caret inside the field; if it went to the text, the field would lose
    // the keyboard.
    await editor.press('Control+Home');
    const field = page.getByRole('textbox', { name: 'Reply' });
    await expect(field).toHaveValue('Because of that, you see');
    await expect(field).toBeFocused();
    // The comment that it would answer is gone, and it becomes one of its own, about what one selects.
    await page.locator('#map').click({ position: { x: 500, y: 500 } });
    await editor.click('Reply');
    await other.sees('Because of that, you see');
  });

  test('a link in a comment asks before it leads away, whichever button one clicks it with', async ({
    editor,
    page,
  }) => {
    await openText(editor);
    await write(editor, 'See https://example.org/a');
    const link = comment(editor, 'See').getByRole('link');
    // Browsers open a link in a new tab on a middle click, without an ordinary click event, so
    // both buttons need a test.
    for (const button of ['left', 'middle'] as const) {
      await link.click({ button });
      await expect(page.getByRole('button', { name: 'Open link' })).toBeVisible();
      await editor.press('Escape');
    }
    // Counts the tabs after both clicks: the question must have come instead of a new page, not in
    // addition to it.
    expect(page.context().pages()).toHaveLength(1);
  });

  for (const [where, keys] of [
    ['above', ['Control+Home']],
    ['below', ['Control+End']],
  ] as const)
    test(`who comments on a text ${where} the view is taken there`, async ({ editor, page }) => {
      // Long enough that the caret can be out of view at either end.
      await openText(editor, 'one two three\n'.repeat(150));
      for (const key of keys) await editor.press(key);
      await expect(page.locator('.blinking-cursor')).toBeInViewport();
      await page.mouse.move(500, 500);
      // Scrolls away from the caret: down when it is at the start, up when it is at the end.
      await page.mouse.wheel(0, where === 'above' ? 2500 : -2500);
      await expect(page.locator('.blinking-cursor')).not.toBeInViewport();
      await editor.press('Control+Alt+C');
      const field = page.getByRole('textbox', { name: 'Comment' });
      await expect(field).toBeFocused();
      // A ratio of 1 asks for the whole field, not just for an edge of it.
      await expect(field).toBeInViewport({ ratio: 1 });
      await editor.type('Why?');
      await expect(field).toHaveValue('Why?');
    });

  test('a text that is being written when the connection goes is not lost', async ({
    editor,
    core,
    page,
  }) => {
    await openText(editor);
    await write(editor, 'Why?');
    // With slow answers, the connection goes while some of them may still be on their way.
    await core.disturb({ answerDelayMs: 400 });
    await choose(editor, 'Why?', 'Reply');
    await editor.type('Half a sen');
    // Refusing comes first, so that the page cannot connect again at once and the outage lasts.
    await core.disturb({ isRefusing: true });
    await core.dropConnections();
    // The rest of the word should be typed when the page itself knows that it is offline.
    await page.waitForFunction(() => !app.socket!.connected());
    await editor.type('tence');
    // Two Tabs and Enter press the button that sends the answer. Offline, the text must stay in
    // its field instead.
    await editor.press('Tab');
    await editor.press('Tab');
    await editor.press('Enter');
    const field = page.getByRole('textbox', { name: 'Reply' });
    await expect(field).toHaveValue('Half a sentence');
    await core.disturb({ isRefusing: false, answerDelayMs: 0 });
    // Tells the page that somebody is back at the window, after the core has begun to accept
    // connections again.
    await page.evaluate(() => window.dispatchEvent(new Event('focus')));
    await editor.isReady();
    await expect(field).toHaveValue('Half a sentence');
    await editor.sees('Why?');
    await editor.click('Reply');
    await expect(field).toBeHidden();
    await editor.sees('Half a sentence');
    // The attempt while offline must not be made up for later: only the click after the outage
    // counts.
    expect(await core.received('vyn .vyn:ReplyComment')).toHaveLength(1);
  });

  test('on a slow connection, a new comment comes to where one has just clicked, and the view stays there', async ({
    editor,
    core,
    page,
  }) => {
    await openText(editor, 'line\n'.repeat(150));
    await editor.isAtRest();
    // Moves the view alone; the caret stays at the start of the text, far above.
    await page.evaluate(() => mivo.Map.THIS!.fire('scrollto', { x: 0, y: 2500 }));
    await core.disturb({ answerDelayMs: 300 });
    const { x, y } = (await page.locator('#map').boundingBox())!;
    // The shortcut follows before the core has answered the click, when the page knows only the
    // old caret.
    await page.mouse.click(x + 500, y + 500);
    await editor.press('Control+Alt+C');
    await editor.type('Here');
    await expect(comment(editor, 'Save')).toBeInViewport({ ratio: 1 });
    // The click was 500 pixels below the top of the view. A box at the old caret would be at the
    // top or outside, so more than 400 tells that it belongs to the click.
    await expect.poll(async () => (await comment(editor, 'Save').boundingBox())?.y).toBeGreaterThan(y + 400);
    await editor.isAtRest();
    // Checked when all answers are in, as a late one could still pull the view to the old caret.
    expect(await page.evaluate(() => mivo.Map.THIS!.scrollOffset().y)).toBe(2500);
  });

  test('what one was writing when closing the page has been saved', async ({ editor, core, page }) => {
    await openText(editor);
    await editor.press('Control+Alt+C');
    await editor.type('Not to be lost');
    // By default, Playwright closes a page without its beforeunload handlers; with this it goes as
    // when a person closes the tab, and the page can still send.
    await page.close({ runBeforeUnload: true });
    await core.receives(/^vyn \.vyn:InsertAnnotation .*Not to be lost/);
  });

  test('an answer that got lost with the connection is open again', async ({ editor, core, page }) => {
    await openText(editor);
    await write(editor, 'Why?');
    await choose(editor, 'Why?', 'Reply');
    await editor.type('So.');
    await page.evaluate(() => {
      const socket = app.socket!;
      const { sendMessage } = socket;
      // Drops the first message with ReplyComment and puts the real function back, so the page
      // believes that the answer is on its way.
      socket.sendMessage = (message) => {
        if (!String(message).includes('ReplyComment')) sendMessage.call(socket, message);
        else socket.sendMessage = sendMessage;
      };
    });
    await editor.click('Reply');
    const field = page.getByRole('textbox', { name: 'Reply' });
    // The page takes the answer for sent and closes the field, which makes its return after the
    // drop worth a test.
    await expect(field).toBeHidden();
    await core.dropConnections();
    await expect(field).toHaveValue('So.');
    await editor.isReady();
    await editor.click('Reply');
    await core.receives(/^vyn \.vyn:ReplyComment .*So\./);
  });

  test('the field for an answer at the end of a long thread is in view, also in a lower window', async ({
    editor,
    page,
  }) => {
    // The low window leaves little room under a long thread, so its end does not fit by itself.
    await page.setViewportSize({ ...wide, height: 600 });
    await editor.open('A path under review.text');
    await page.mouse.move(500, 400);
    await page.mouse.wheel(0, 1000);
    await comment(editor, 'Skylarks').click();
    // It might have been a double click.
    await expect(page.locator('.annotation-active')).toContainText('Skylarks');
    await page.mouse.wheel(0, -200);
    // An ordinary click would first scroll the button into view, and change the very position from
    // which the field has to be brought in sight.
    await page.locator('#comment-annotation-menu-6').dispatchEvent('click');
    await page.getByRole('menuitem', { name: 'Reply', exact: true }).click();
    // Four lines make the field grow while one writes, and its lower end has to stay in view.
    await editor.type('One\nTwo\nThree\nFour');
    for (const height of [600, 450]) {
      await page.setViewportSize({ ...wide, height });
      await expect(async () => {
        const view = (await page.locator('#map').boundingBox())!;
        const answer = (await page.locator('#annotation-reply-6').boundingBox())!;
        // The view of the text must end above the lower edge of the window, and the answer above
        // the end of that view; both have to hold again after the window gets lower.
        expect(view.y + view.height).toBeLessThan(height);
        expect(answer.y + answer.height).toBeLessThan(view.y + view.height);
      }).toPass();
    }
  });

  test('the boxes of a long text come and go with the view, and what is written in one stays', async ({
    editor,
    page,
  }) => {
    // One comment in each of 80 paragraphs, numbered from 1, so that a box tells by its text where
    // it belongs.
    const paragraphs = Array.from({ length: 80 }, (_, i) => {
      const text = `Question ${i + 1}.`;
      const comments = [{ id: String(i + 1), author: 'Amara', dateTime: '2026-03-12T09:30:00', text }];
      return { text: [{ comments, text: 'word' }] };
    });
    await editor.core.writeFile('Text.text', JSON.stringify({ paragraphs }));
    await editor.open('Text.text');
    // Only direct children of the column count, which leaves out copies of a box elsewhere in the
    // page.
    const boxes = page.locator('#comment-column > .mivo-annotation');
    await choose(editor, 'Question 2.', 'Reply');
    await editor.type('Because ');
    await page.mouse.move(500, 500);
    // Far more than the text is high, so it ends at the last comment whatever the height of a
    // line.
    await page.mouse.wheel(0, 100_000);
    await editor.sees('Question 80.');
    // A box out of view is taken out of the page, not just hidden, hence the count of 0.
    await expect(boxes.filter({ hasText: 'Question 4.' })).toHaveCount(0);
    await page.mouse.wheel(0, -100_000);
    await editor.sees('Question 4.');
    // Typed without a click into the field: text and keyboard must have outlasted the way down and
    // back.
    await editor.type('of it.');
    await expect(page.getByRole('textbox', { name: 'Reply' })).toHaveValue('Because of it.');
    const texts = await boxes.locator('.mivo-annotation-content').allTextContents();
    // The boxes that come back must be put in the order of the text, around the one with the open
    // field.
    expect(texts.slice(0, 5)).toEqual([1, 2, 3, 4, 5].map((number) => `Question ${number}.`));
  });

  test('the Tab key leads through all comments of a long text, and the view goes along', async ({
    editor,
    page,
  }) => {
    const paragraphs = Array.from({ length: 200 }, (_, i) => {
      const comments = [
        { id: String(i), author: 'Amara', dateTime: '2026-03-12T09:30:00', text: `No. ${i}.` },
      ];
      // Of 0 to 199, only 10, 100 and 190 leave 10 when divided by 90, so the comments are far
      // apart and not in view together.
      return { text: [i % 90 === 10 ? { comments, text: 'word' } : 'word'] };
    });
    await editor.core.writeFile('Text.text', JSON.stringify({ paragraphs }));
    await editor.open('Text.text');
    await editor.sees('No. 10.');
    await editor.press('Control+F6');
    for (const number of [10, 100, 190]) {
      const box = page.getByRole('article', { name: `No. ${number}.` });
      await expect(box).toBeFocused();
      await expect(box).toBeInViewport({ ratio: 1 });
      // The first Tab goes from the box to its menu button, the second to the next box, which may
      // not have been in view yet.
      await editor.press('Tab');
      await editor.press('Tab');
    }
  });

  test('whatever takes the keyboard for a while leaves a comment open, and one writes on there', async ({
    editor,
    page,
  }) => {
    await openText(editor);
    await write(editor, 'Why do we ask?');
    await choose(editor, 'Why do we ask?', 'Reply');
    const field = page.getByRole('textbox', { name: 'Reply' });
    const answered = comment(editor, 'Why do we ask?').locator('.mivo-annotation-content');
    let written = 'So';
    await editor.type(written);
    // Each name is also what is typed after its interruption, so the field tells which one broke
    // the writing: after the first it holds "So a menu".
    for (const [what, interrupt] of Object.entries({
      'a menu': async () => {
        await page.getByRole('menuitem', { name: 'Format', exact: true }).click();
        await editor.press('Escape');
      },
      'an alert': async () => {
        await page.evaluate(() => mivo.Map.THIS!.fire('error', { msg: 'The printer is out of paper.' }));
        await editor.click('OK');
      },
      'the words that one answers': () => answered.click(),
      'some of them, selected': () => answered.dblclick(),
      'an empty place of the page': () => page.locator('.main-nav').click({ position: { x: 1000, y: 5 } }),
    })) {
      await interrupt();
      await editor.type(` ${what}`);
      written += ` ${what}`;
      await expect(field, what).toHaveValue(written);
    }
    // None of these counts as leaving the field, so no answer may have been sent halfway.
    expect(await editor.core.received('vyn .vyn:ReplyComment')).toEqual([]);
  });

  // The two interfaces differ in the role of their top entries and in where Undo is found: in the
  // Edit menu or on the Home tab.
  for (const [userinterfacemode, role, home] of [
    ['classic', 'menuitem', 'Edit'],
    ['folibar', 'tab', 'Home'],
  ] as const)
    test(`one looks around and takes words back while one writes a comment (${userinterfacemode})`, async ({
      editor,
      page,
    }) => {
      await openText(editor, '', { userinterfacemode });
      await editor.type('zero');
      await editor.press('Control+Alt+C');
      await editor.type('Why?');
      // Opens Insert and then goes on to where Undo is, and neither may close the comment.
      for (const name of ['Insert', home]) await page.getByRole(role, { name, exact: true }).click();
      const undo = page.getByRole(role === 'tab' ? 'button' : 'menuitem', { name: /^Undo/ });
      // There can be more than one Undo in the page, so the first visible one is used.
      await undo.filter({ visible: true }).first().click();
      const field = page.getByRole('textbox', { name: 'Comment' });
      await expect(field).not.toHaveValue('Why?');
      await editor.type(' How?');
      // How much a single Undo takes back is left open: "Why How?", "W How?" and " How?" all fit,
      // but the question mark after Why has to be gone.
      await expect(field).toHaveValue(/^W?h?y? How\?$/);
      const sent = (await editor.core.received('vyn .vyn:')).map(({ text }) => text);
      // Undo must have worked on the field alone: the core gets neither an Undo for the text nor a
      // comment.
      expect(sent.filter((text) => /Undo|Annotation/.test(text))).toEqual([]);
    });

  test('who chooses something else in the menu of a comment has finished what is open there', async ({
    editor,
  }) => {
    await openText(editor);
    await write(editor, 'Why?');
    await choose(editor, 'Why?', 'Reply');
    await editor.type('So.');
    // Modify belongs to the same comment, and choosing it has to send the open answer rather than
    // throw it away.
    await choose(editor, 'Why?', 'Modify');
    await editor.core.receives(/^vyn \.vyn:ReplyComment .*So\./);
    // This time the field for Modify is open, and it must not keep the removed comment in the
    // page.
    await choose(editor, 'Why?', 'Remove');
    await expect(comment(editor, 'Why?')).toHaveCount(0);
  });

  test('after the mouse was at a comment, one writes on in the text', async ({ editor, page }) => {
    const by = { author: 'Ben', dateTime: '2026-03-10T14:05:00' };
    // Three parts in one paragraph: plain words, a word with a comment and an inserted one, so
    // that there is a box for a comment and one for a change.
    const text = [
      'one ',
      { comments: [{ id: '1', ...by, text: 'Why?' }], text: 'two' },
      { change: { index: 1, kind: 'insert', ...by }, text: ' three' },
    ];
    await editor.core.writeFile('Text.text', JSON.stringify({ paragraphs: [{ text }] }));
    await editor.open('Text.text');
    const box = comment(editor, 'Why?');
    const change = comment(editor, 'Insert');
    const menuButton = box.getByRole('button', { name: 'Open menu' });
    let written = '';
    for (const [what, use] of Object.entries({
      'its menu, closed by Escape': async () => {
        await menuButton.click();
        await editor.press('Escape');
      },
      'its menu, closed by a second click': async () => {
        await menuButton.click();
        // Holds the button down for 600 ms, so that press and release are far apart and the menu
        // must not open again on release.
        await menuButton.click({ delay: 600 });
      },
      'its text': () => box.locator('.mivo-annotation-content').click(),
      'a field that one leaves as it was': async () => {
        await choose(editor, 'Why?', 'Modify');
        await editor.click('Cancel');
      },
      "a change's comment": async () => {
        // A change takes a comment as well, written in the change's own box and closed with Save.
        await change.getByRole('button', { name: 'Open menu' }).click();
        await page.getByRole('menuitem', { name: 'Comment' }).click();
        await editor.type('Yes');
        await change.getByRole('button', { name: 'Save' }).click();
      },
    })) {
      await use();
      await editor.type(` ${what}.`);
      written += ` ${what}.`;
    }
    await editor.press('Control+s');
    // All that was typed must stand in one piece before "one ", where the caret was at the start:
    // no click at a comment may have moved it or swallowed a letter.
    await expect.poll(() => editor.core.readFile('Text.text')).toContain(`"${written}one "`);
  });

  test('what one types right after Escape goes to the text', async ({ editor }) => {
    await openText(editor);
    await editor.press('Control+Alt+C');
    await editor.type('Why?');
    // Typing does not wait for Escape to take effect, as with somebody who is quick.
    await Promise.all([editor.press('Escape'), editor.type('abc')]);
    // The first letter is the one at risk, since the field might still take it while it closes.
    await editor.core.receives(/^textinput .*a$/);
  });

  test('a change is accepted by one and rejected by another', async ({ editor }) => {
    await editor.open('A path under review.text');
    const other = await editor.invite();
    await other.open('A path under review.text');
    await comment(editor, 'think about').getByRole('button', { name: 'Accept change' }).click();
    await other.seesNo('think about');
    // The roles are swapped for the second change, so each page has to show a decision made on the
    // other.
    await comment(other, 'decide on').getByRole('button', { name: 'Reject change' }).click();
    await editor.seesNo('decide on');
  });

  test('a double click decides on one change, though the next one comes under the pointer', async ({
    editor,
    page,
  }) => {
    await editor.open('A path under review.text');
    const changes = page.getByRole('article', { name: /(Insert|Delete) “/ });
    // Bound to the words of one change, while the list above counts whatever changes are left.
    const decided = changes.filter({ hasText: 'decide on' });
    await decided.click();
    await decided.getByRole('button', { name: 'Accept change' }).click();
    await expect(changes).toHaveCount(2);
    // A click count of 2 makes this the second half of a double click at the same place, where the
    // next change has moved up by now.
    await page.mouse.down({ clickCount: 2 });
    await page.mouse.up({ clickCount: 2 });
    await editor.isAtRest();
    // The wait before it gives a wrong second decision time to show; it would leave only one
    // change.
    await expect(changes).toHaveCount(2);
  });

  test('the toolbar decides on the change that is selected, also where another one ends', async ({
    editor,
    core,
    page,
  }) => {
    const change = { author: 'Ben', dateTime: '2026-03-12T09:30:00' };
    // The deletion ends exactly where the insertion begins, so the position of the caret alone
    // does not tell which of them is meant.
    const text = [
      { text: 'old', change: { ...change, index: 1, kind: 'delete' } },
      { text: 'n', change: { ...change, index: 2, kind: 'insert' } },
      ' rest',
    ];
    await core.writeFile('Text.text', JSON.stringify({ paragraphs: [{ text: 'First' }, { text }] }));
    await editor.open('Text.text', { userinterfacemode: 'folibar' });
    const selected = page.locator('.annotation-active');
    await page.getByRole('tab', { name: 'Review' }).click();
    // Looks only in the toolbar's panel, since the boxes have buttons of their own for deciding.
    const tool = (name: string): Locator =>
      page.getByRole('tabpanel').getByRole('button', { name, exact: true });
    await comment(editor, 'Insert').click();
    await expect(selected).toContainText('Insert');
    await tool('Previous').click();
    await expect(selected).toContainText('Delete');
    await tool('Next').click();
    await expect(selected).toContainText('Insert');
    // The keyboard comes to that one, and not to the first.
    await editor.press('Control+F6');
    await expect(selected).toBeFocused();
    await tool('Reject').click();
    // A list with one entry asks for exactly one box: the insertion is rejected, and its neighbour
    // is still undecided.
    await expect(page.locator('.mivo-annotation')).toHaveText([/Delete/]);
  });

  // Without an entry, the button itself does the work; otherwise it opens the menu, and the entry
  // is pressed there.
  for (const [button, entry] of [
    ['Accept change', undefined],
    ['Open menu', 'Resolve'],
    ['Open menu', 'Remove'],
  ] as const)
    test(`who presses the key for "${entry ?? button}" types on in the text`, async ({
      editor,
      core,
      page,
    }) => {
      await editor.open('A path under review.text');
      await editor.sees(/decide on/);
      const box = comment(editor, entry ? 'Measured twice' : 'decide on');
      await box.getByRole('button', { name: button }).focus();
      // With late answers, x is typed while the box may still be there, and must go to the text
      // all the same.
      await core.disturb({ answerDelayMs: 300 });
      await editor.press('Enter');
      if (entry) {
        await page.getByRole('menuitem', { name: entry, exact: true }).focus();
        await editor.press('Enter');
      }
      // Fits the command of each row in the table: accepting, resolving or deleting.
      await core.receives(/^vyn \.vyn:(AcceptTrackedChange|ResolveComment|DeleteComment) /);
      await editor.type('x');
      await core.receives(/^textinput .*x$/);
    });

  test('whoever is about to answer a comment that somebody deletes is back in the text', async ({
    editor,
    page,
  }) => {
    const other = await openTogether(editor);
    await write(other, 'Why?');
    await comment(editor, 'Why?').getByRole('button', { name: 'Open menu' }).click();
    const reply = page.getByRole('menuitem', { name: 'Reply' });
    await expect(reply).toBeVisible();
    // Removes the comment under the open menu. The menu has the keyboard at that moment, and must
    // not take it along when it goes.
    await choose(other, 'Why?', 'Remove');
    await expect(reply).toBeHidden();
    await expectKeyboardInText(editor);
  });

  test('whoever reads a comment by keyboard when somebody resolves it is back in the text', async ({
    editor,
    page,
  }) => {
    const other = await openTogether(editor);
    await write(other, 'Why?');
    await editor.sees('Why?');
    await editor.press('Control+F6');
    // The box itself has the keyboard here, and is about to be taken out of the page by somebody
    // else.
    await expect(page.getByRole('article', { name: /Why\?/ })).toBeFocused();
    await choose(other, 'Why?', 'Resolve');
    await editor.seesNo('Why?');
    await expectKeyboardInText(editor);
  });

  test('changes are still there to be decided on after an outage', async ({ editor, core }) => {
    await editor.open('A path under review.text');
    await editor.sees(/^Delete “.*think about/);
    await core.dropConnections();
    // Waits for the second load, the one after the outage; the boxes then have to work with the
    // document as it was opened again.
    await core.receives(/^load /, 2);
    await editor.isReady();
    await comment(editor, 'think about').getByRole('button', { name: 'Accept change' }).click();
    await editor.seesNo('think about');
    await editor.sees(/decide on/);
  });

  test('with the keyboard alone one finds a comment, answers it and is back in the text', async ({
    editor,
    page,
  }) => {
    await openText(editor);
    await write(editor, 'Why?');
    await editor.sees('Why?');
    // The second comment is about the other end of the line, so there are two between which to
    // choose.
    await editor.press('End');
    await write(editor, 'And then?');
    await editor.sees('And then?');
    await editor.press('Home');
    await editor.isAtRest();
    // Goes to the comment where the caret is, and so to "Why?", though "And then?" was written
    // last.
    await editor.press('Control+F6');
    await expect(page.getByRole('article', { name: /^Comment: .*Why\?/ })).toBeFocused();
    // Tab reaches the menu button, Enter opens the menu, ArrowDown goes on to Reply and Enter
    // chooses it.
    await editor.press('Tab');
    await editor.press('Enter');
    await editor.press('ArrowDown');
    await editor.press('Enter');
    await editor.type('So.');
    // From the field, two Tabs lead to the button that sends the answer, and Enter presses it.
    await editor.press('Tab');
    await editor.press('Tab');
    await editor.press('Enter');
    await expect(comment(editor, 'So.')).toBeVisible();
    await expectKeyboardInText(editor);
  });
});

test.describe('where there is no room beside the text', () => {
  test.use({ viewport: narrow });

  test('the pictures tell how many have written, also those below that come last', async ({
    editor,
    page,
  }) => {
    await editor.open('A path under review.text');
    // The list asks for exactly these pictures in this order; an empty text is a picture without a
    // number.
    await expect(page.getByRole('button', { name: /^Comment: / })).toHaveText(['2', '', '', '', '', '3']);
  });

  test('a small picture opens the thread, where one answers while others do', async ({ editor, page }) => {
    const other = await openTogether(editor);
    await write(other, 'Why?');
    const thread = await openThread(editor, 'Why?');
    await choose(editor, 'Why?', 'Reply');
    await editor.type('Because');
    await other.page.getByRole('button', { name: /^Comment: / }).click();
    await choose(other, 'Why?', 'Reply');
    await other.type('No idea.');
    await other.click('Reply');
    await expect(thread).toContainText('No idea.');
    await editor.type(' it is');
    await expect(thread.getByRole('textbox', { name: 'Reply' })).toHaveValue('Because it is');
    // The pop-up goes, and the text stays open.
    await page.setViewportSize({ width: 1240, height: 700 });
    await expect(thread).toBeHidden();
    // Typed while the pop-up is hidden: the field must have kept the keyboard as well as its text.
    await editor.type(' so.');
    await editor.click('Reply');
    await other.sees('Because it is so.');
  });

  for (const author of ['Amara', 'Dmitri'])
    test(`the thread of ${author} covers nothing of the line that it is about`, async ({ editor, page }) => {
      await editor.open('A path under review.text');
      const picture = page.getByRole('button', { name: `Comment: ${author}` }).first();
      await picture.click();
      const thread = page.getByRole('dialog', { name: 'Comment' });
      await expect(async () => {
        const [line, shown] = [(await picture.boundingBox())!, (await thread.boundingBox())!];
        // The thread may be above or below, but must not share any height with the line of its
        // picture.
        expect(shown.y > line.y + line.height || shown.y + shown.height < line.y).toBe(true);
      }).toPass();
    });

  test('a new comment leaves the words in sight that it is about', async ({ editor, page }) => {
    // Makes one paragraph of 280 characters, which wraps, so End stops at the right edge of the
    // first line and not at the end of the text.
    await openText(editor, 'one two three '.repeat(20));
    await editor.press('End');
    const caret = page.locator('.blinking-cursor');
    await expect(caret).toBeInViewport();
    // Measured before the selection, while the caret still stands in the line that must stay in
    // sight.
    const line = (await caret.boundingBox())!;
    await editor.press('Control+Shift+ArrowLeft');
    await editor.press('Control+Alt+C');
    await expect(async () => {
      const box = (await page.locator('.mivo-annotation.is-shown').boundingBox())!;
      expect(box.y).toBeGreaterThanOrEqual(line.y + line.height);
      // The selected word is at the right edge, so a box placed straight below it could reach out
      // of the window.
      expect(box.x + box.width).toBeLessThan(narrow.width);
    }).toPass();
  });

  test('in very large print, a thread is all in view', async ({ editor, page }) => {
    // Strong magnification leaves a page only few pixels to lay itself out in, which such a small
    // window imitates.
    await page.setViewportSize({ width: 360, height: 225 });
    await openText(editor);
    await write(editor, 'Why?');
    await page.getByRole('button', { name: /^Comment: / }).press('Enter');
    await expect(page.getByRole('dialog', { name: 'Comment' })).toBeInViewport({ ratio: 1 });
  });

  test('Escape takes the thread away once it is answered, and one writes on', async ({ editor, page }) => {
    await openText(editor);
    await write(editor, 'Why?');
    await page.getByRole('button', { name: /^Comment: / }).click();
    await choose(editor, 'Why?', 'Reply');
    await editor.type('So.');
    await editor.click('Reply');
    const thread = page.getByRole('dialog', { name: 'Comment' });
    await expect(thread).toContainText('So.');
    // Escape reaches the pop-up only if the keyboard is inside it, so this waits until it has come
    // there from the closed field.
    await expect.poll(() => thread.evaluate((popup) => popup.contains(document.activeElement))).toBe(true);
    await editor.press('Escape');
    await expect(thread).toBeHidden();
    await expectKeyboardInText(editor);
  });

  test('what one types while a thread is open goes to the text, where the caret is', async ({
    editor,
    page,
  }) => {
    await openText(editor);
    await write(editor, 'Why?');
    const thread = await openThread(editor, 'Why?');
    await expectKeyboardInText(editor);
    await expect(thread).toBeHidden();
    // Keys that change the text without writing a letter must also go there. Each one needs the
    // thread opened anew, since it was closed before or goes away with the key.
    for (const [key, message] of [
      ['Backspace', /^removetextcontext .*before=1/],
      ['Control+z', /^vyn \.vyn:Undo/],
    ] as const) {
      await page.getByRole('button', { name: /^Comment: / }).click();
      await expect(thread).toBeVisible();
      await editor.press(key);
      await editor.core.receives(message);
    }
  });

  test('after a click in a thread, a blank and letters go to the text, and other keys do not', async ({
    editor,
    page,
  }) => {
    await openText(editor);
    await write(editor, 'Why?');
    await editor.press('End');
    // Selects "three", the last word, so that any key that reaches the text would replace or
    // delete it.
    await editor.press('Control+Shift+ArrowLeft');
    const thread = await openThread(editor, 'Why?');
    await thread.getByText('Why?').click();
    // Had these reached the text, "three" would be gone and the line broken; after a click in the
    // thread they must do nothing there.
    for (const key of ['Delete', 'Enter']) await editor.press(key);
    await editor.type(' ');
    // Until now, a second click might have followed the first one.
    await page.waitForTimeout(400);
    await expect(thread).toBeHidden();
    await editor.type('four five');
    await editor.press('Control+s');
    // The blank has replaced "three": one blank was there after "two", the typed one follows,
    // hence two before "four".
    await expect.poll(() => editor.core.readFile('Text.text')).toContain(' two  four five');
  });

  test('a click in the text closes the thread, takes the caret there and saves an answer', async ({
    editor,
    page,
  }) => {
    await openText(editor);
    await write(editor, 'Why?');
    const thread = await openThread(editor, 'Why?');
    await choose(editor, 'Why?', 'Reply');
    await editor.type('So.');
    const { x, y, width } = (await page.locator('#map').boundingBox())!;
    // Behind the only line.
    await page.mouse.click(x + width / 2, y + 110);
    await expect(thread).toBeHidden();
    await editor.type('!');
    await editor.press('Control+s');
    await expect.poll(() => editor.core.readFile('Text.text')).toContain('two three!');
    // The same click has finished the answer, and must have sent it just once.
    expect(await editor.core.received('vyn .vyn:ReplyComment')).toHaveLength(1);
  });

  test('who goes on to the next change sees it, and no longer the thread before', async ({
    editor,
    page,
  }) => {
    await editor.open('Team meeting, 12 March.text', { userinterfacemode: 'folibar' });
    const picture = page.getByRole('button', { name: 'Comment: Ben' }).first();
    await picture.click();
    const thread = page.getByRole('dialog', { name: 'Comment' });
    await expect(thread).toContainText('Of March');
    await page.getByRole('tab', { name: 'Review' }).click();
    // Moves on to a change in the text, so the thread opened by hand has to give way.
    await page.getByRole('tabpanel').getByRole('button', { name: 'Next', exact: true }).click();
    await expect(thread).toBeHidden();
    // The caret is in the change now, and one can answer a comment all the same.
    await picture.click();
    await choose(editor, 'Of March', 'Reply');
    await editor.type('Yes');
    await expect(thread.getByRole('textbox', { name: 'Reply' })).toHaveValue('Yes');
    // The first Escape is for the field, the second for the thread around it.
    await editor.press('Escape');
    await editor.press('Escape');
    await expect(thread).toBeHidden();
  });
});

test.describe('on an upright tablet', () => {
  // Playwright does not accept defaultBrowserType inside a describe block, as another browser
  // would need a new worker, so it is taken out of the device's settings.
  const { defaultBrowserType: _browser, ...tablet } = devices['iPad (gen 7)']!;
  test.use({ ...tablet, deviceScaleFactor: 1 });

  test('the pictures stand beside the text, and a tap there closes a thread', async ({ editor, page }) => {
    await editor.open('A path under review.text');
    await page.evaluate(() => mivo.Map.THIS!.sendVynCommand('.vyn:SidebarDeck.PropertyDeck'));
    const picture = page.getByRole('button', { name: /^Comment: / }).first();
    // The text gets its new width some time after the command, so the sizes are read again until
    // the picture stands to the right of it.
    await expect(async () => {
      const text = (await page.locator('#map').boundingBox())!;
      expect(text.width).toBeLessThan(600);
      expect((await picture.boundingBox())!.x).toBeGreaterThan(text.x + text.width);
    }).toPass();
    await picture.tap();
    const thread = page.getByRole('dialog', { name: 'Comment' });
    await expect(thread).toBeVisible();
    await page.touchscreen.tap(200, 750);
    await expect(thread).toBeHidden();
    // The dialog in which one writes has all of the new comment.
    await editor.press('Control+Alt+C');
    await expect(page.getByRole('dialog').getByLabel('Comment')).toBeFocused();
    // The dialog replaces the box for a new comment; with both in view, there would be two fields
    // for one text.
    await expect(page.locator('#comment-container-new')).toBeHidden();
  });

  test('after a look at a thread and its menu, one writes on in the text', async ({ editor, page }) => {
    await openText(editor);
    await editor.press('Control+Alt+C');
    await editor.type('Why?');
    await page.getByRole('dialog').getByRole('button', { name: 'Save' }).tap();
    for (const entry of ['Reply', 'Modify']) {
      await page.getByRole('button', { name: /^Comment: / }).tap();
      await choose(editor, 'Why?', entry);
      await page.getByRole('button', { name: 'Cancel' }).tap();
      // Typed right after Cancel, without a tap into the text, so it goes to wherever the keyboard
      // was left.
      await editor.type(` ${entry} `);
    }
    await editor.press('Control+s');
    // Both words in a row show that the caret stayed where it was; the two blanks between them are
    // the end of the first and the start of the second.
    await expect.poll(() => editor.core.readFile('Text.text')).toContain(' Reply  Modify ');
  });

  test('who comments after scrolling away sees what the comment is about', async ({ editor, core, page }) => {
    await openText(editor, 'one two three\n'.repeat(150));
    await editor.press('Control+Home');
    await editor.isAtRest();
    await page.evaluate(() => mivo.Map.THIS!.fire('scrollto', { x: 0, y: 2500 }));
    const isCaretInSight = (): Promise<boolean> =>
      page.evaluate(() => {
        const map = mivo.Map.THIS!;
        // Compares the caret's place with the visible part of the map, both in the map's own
        // coordinates.
        return map.getBounds().contains(map.docLayer!.ownCaret.bounds!);
      });
    await expect.poll(isCaretInSight).toBe(false);
    await page.evaluate(() => mivo.Map.THIS!.insertComment());
    // Starting a comment has to bring the caret back into view by itself, from 2500 down to the
    // start of the text.
    await expect.poll(isCaretInSight).toBe(true);

    // What one has just tapped is in sight already, also before the core has told that the caret is there.
    await editor.click('Cancel');
    // The caret is still at the start of the text, out of view again, until the tap moves it.
    await page.evaluate(() => mivo.Map.THIS!.fire('scrollto', { x: 0, y: 1000 }));
    await core.disturb({ answerDelayMs: 300 });
    await page.touchscreen.tap(300, 500);
    await core.receives(/^mouse type=buttonup/);
    // Begins the comment while the page knows only the old caret, as the answer to the tap takes
    // 300 ms.
    await page.evaluate(() => mivo.Map.THIS!.insertComment());
    // Going back to the old caret would bring the offset close to 0, so more than 500 tells that
    // the view stayed near 1000.
    expect(await page.evaluate(() => mivo.Map.THIS!.scrollOffset().y)).toBeGreaterThan(500);
    await expect.poll(isCaretInSight).toBe(true);
  });
});
