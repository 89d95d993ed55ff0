/*
 * Two editors share one document, and one of them takes away the very line in which the other has
 * the caret. The letter that the other types goes out either before or after its page has heard of
 * that, and this order decides whether the letter ends in the document or is offered back. The
 * second editor saves at the end, because the file shows what the document really kept.
 */
import { type Editor, expect, test } from './editor';

/**
 * The messages go over the page's own socket in the given order, past its keyboard handling, so
 * that page need not be in front.
 */
const send = (editor: Editor, messages: string[]): Promise<void> =>
  editor.page.evaluate((all) => all.forEach((message) => app.socket!.sendMessage(message)), messages);

/** The key comes before one can have seen that others have deleted something, however busy the machine is. */
const typeOnceDeleted = ({ page }: Editor, letter: string): Promise<void> =>
  page.evaluate(
    (text) =>
      new Promise<void>((resolve) => mivo.Map.THIS!.on('placedeleted', () => setTimeout(resolve))).then(() =>
        app.socket!.sendMessage(`textinput id=0 text=${text}`),
      ),
    letter,
  );

/** Ends in the middle of the second line. */
async function goToSecondLine(editor: Editor): Promise<void> {
  await editor.press('Control+Home');
  await editor.press('ArrowDown');
  await editor.isAtRest();
}

const notice = 'What you were working on has moved or is gone, so something else may have changed.';

for (const answerDelayMs of [0, 1000])
  test(`others delete the line where one writes, and the core answers after ${answerDelayMs} ms`, async ({
    editor,
    core,
    page,
  }) => {
    await core.writeFile(
      'Lines.text',
      JSON.stringify({ paragraphs: ['one', 'two', 'three'].map((text) => ({ text })) }),
    );
    await editor.open('Lines.text');
    const other = await editor.invite();
    await other.open('Lines.text');
    await goToSecondLine(other);
    // The selection runs from the start of the second line to the start of the third, so deleting
    // it takes the line break along.
    await other.press('Shift+ArrowDown');
    await other.isAtRest();
    await page.bringToFront();
    await goToSecondLine(editor);
    await editor.press('ArrowRight');
    await editor.isAtRest();
    await core.disturb({ answerDelayMs });
    // The listener has to be there before the deletion is sent, so the promise is awaited further
    // down. With a delay this is `false`, and awaiting that does nothing.
    const typed = answerDelayMs === 0 && typeOnceDeleted(editor, 'x');
    await send(other, ['removetextcontext id=0 before=1 after=0']);
    // The page has yet to hear of it.
    if (answerDelayMs > 0) await editor.type('x');
    await typed;
    if (answerDelayMs > 0) await editor.sees(notice);
    else await expect(page.locator('.offered-text q')).toHaveText('x');
    await core.disturb({ answerDelayMs: 0 });
    await send(other, ['save dontTerminateEdit=1 dontSaveIfUnmodified=0']);
    // Sent too early to know, the x lands where the caret has fallen to, in front of "three". Sent
    // after the news, it stays out of the document, which keeps a plain "three".
    await expect
      .poll(() => core.readFile('Lines.text'))
      .toContain(answerDelayMs > 0 ? '"xthree"' : '"three"');
  });

test('others take back the line where one writes', async ({ editor, core, page }) => {
  await core.writeFile('Lines.text', JSON.stringify({ paragraphs: [{ text: 'one' }, { text: 'three' }] }));
  await editor.open('Lines.text');
  const other = await editor.invite();
  await other.open('Lines.text');
  await other.press('End');
  await other.press('Enter');
  await other.type('two');
  await other.isAtRest();
  await page.bringToFront();
  await goToSecondLine(editor);
  await editor.press('ArrowRight');
  await editor.type('x');
  await editor.isAtRest();
  const typed = typeOnceDeleted(editor, 'y');
  // The first undo takes out "two" but leaves the x of the other editor. The second takes out the
  // line break, which joins "one" and "x" to "onex".
  await send(other, ['vyn .vyn:Undo', 'vyn .vyn:Undo']);
  await typed;
  await expect(page.locator('.offered-text q')).toHaveText('y');
  await send(other, ['save dontTerminateEdit=1 dontSaveIfUnmodified=0']);
  await expect.poll(() => core.readFile('Lines.text')).toContain('"onex"');
});
