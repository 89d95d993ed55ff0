/*
 * Moves a real pointer over the map and checks either the mouse messages that the core gets or the
 * text that is saved after typing over the selection. A shared helper opens the document, finds
 * the middle of the map and shortens each message to its type, click count, buttons and modifier.
 * The tests go from single clicks through drags past the edge to panning, and on to the drop at
 * the end of a selection. Many compute a line from the height of the caret, so they depend on
 * lines of equal height.
 */
import { expect, test, type Editor } from './editor';

/** The middle of the map, and what the core hears of the mouse. */
async function openWithMouse(editor: Editor, documentName = 'The lighthouse.txt') {
  await editor.open(documentName);
  const { mouse } = editor.page;
  const map = (await editor.page.locator('#map').boundingBox())!;
  // Whole pixels keep the sums with offsets exact when places are compared in twips.
  const middle = { x: Math.round(map.x + map.width / 2), y: Math.round(map.y + map.height / 2) };
  /** A pointer that rests may also tell where it is, which depends on how busy the machine is. */
  const messages = async (): Promise<string[]> =>
    (await editor.core.received('mouse '))
      .map(({ text }) => text)
      .filter((text) => !/^mouse type=move .* buttons=0 /.test(text));
  /** Waits for as many as are expected, each as "type count/buttons/modifier". */
  const hears = async (...expected: string[]): Promise<void> =>
    expect
      .poll(async () =>
        (await messages()).map((message) =>
          message.replace(/^mouse type=(\w+) .* count=(\d) buttons=(\d) modifier=(\d+)$/, '$1 $2/$3/$4'),
        ),
      )
      .toEqual(expected);
  const top = (): Promise<number> => editor.page.evaluate(() => mivo.Map.THIS!.getPixelBounds().min.y);
  return { mouse, map, middle, messages, hears, top };
}

test('a click reaches the core where it was made', async ({ editor }) => {
  const { mouse, middle, messages, hears } = await openWithMouse(editor);
  await mouse.click(middle.x, middle.y);
  await hears('buttondown 1/1/0', 'buttonup 1/1/0');
  await mouse.click(middle.x + 100, middle.y + 20);
  // The list is compared from the beginning of the test, so the first click stands in it again.
  await hears('buttondown 1/1/0', 'buttonup 1/1/0', 'buttondown 1/1/0', 'buttonup 1/1/0');
  // The first two numbers of a message are its place. A move of 100 pixels to the right and 20
  // down has to add 1500 and 300 twips.
  const places = (await messages()).map((message) => message.match(/\d+/g)!.slice(0, 2).map(Number));
  const [x, y] = places[0]!;
  // A pixel stands for 15 twips.
  expect(places).toEqual([
    [x, y],
    [x, y],
    [x! + 1500, y! + 300],
    [x! + 1500, y! + 300],
  ]);
});

for (const clickCount of [2, 3, 4])
  test(`${clickCount} quick clicks reach the core with their count`, async ({ editor }) => {
    const { middle, hears } = await openWithMouse(editor);
    const input = await editor.page.context().newCDPSession(editor.page);
    const start = Date.now() / 1000;
    // Three clicks come 0.4, 0.8 and 1.2 seconds after the start, and a press shares its time with
    // its release. The times are handed to the browser, so the test itself need not wait.
    for (let count = 1; count <= clickCount; count += 1)
      for (const type of ['mousePressed', 'mouseReleased'] as const)
        await input.send('Input.dispatchMouseEvent', {
          ...middle,
          type,
          button: 'left',
          clickCount: count,
          // A hand that takes its time. The browser counts by what its user has set.
          timestamp: start + count * 0.4,
        });
    // The first click is written out below, so this begins with the second: for three clicks it
    // gives counts 2 and 3, each with a press and a release.
    const later = Array.from({ length: clickCount - 1 }, (_, index) => [
      `buttondown ${index + 2}/1/0`,
      `buttonup ${index + 2}/1/0`,
    ]);
    await hears('buttondown 1/1/0', 'buttonup 1/1/0', ...later.flat());
  });

test('the core hears of a long press before the release', async ({ editor }) => {
  const { mouse, middle, hears } = await openWithMouse(editor);
  await mouse.move(middle.x, middle.y);
  await mouse.down();
  // Waiting here, with the button still down, shows that the press is not held back until the
  // release.
  await hears('buttondown 1/1/0');
  await mouse.up();
  await hears('buttondown 1/1/0', 'buttonup 1/1/0');
});

test('right clicks and modifier keys reach the core', async ({ editor }) => {
  const { mouse, middle, hears } = await openWithMouse(editor);
  await mouse.click(middle.x, middle.y, { button: 'right' });
  const first = ['buttondown 1/4/0', 'buttonup 1/4/0'];
  await hears(...first);
  await editor.page.keyboard.down('Shift');
  await mouse.click(middle.x, middle.y);
  await editor.page.keyboard.up('Shift');
  await hears(...first, 'buttondown 1/1/4096', 'buttonup 1/1/4096');
});

test('a drag that leaves the map and the window ends with its release', async ({ editor }) => {
  const { mouse, middle, hears } = await openWithMouse(editor);
  await mouse.move(middle.x, middle.y);
  await mouse.down();
  await mouse.move(middle.x + 50, middle.y);
  await mouse.move(middle.x, -20);
  await mouse.up();
  const drag = ['buttondown 1/1/0', 'move 1/1/0', 'move 1/1/0', 'buttonup 1/1/0'];
  await hears(...drag);
  // Clears the list so that the next move stands alone in it. That move is read directly, because
  // the helper leaves out moves without a button, and such a move is what proves that the drag has
  // ended.
  await editor.core.forgetReceived();
  await mouse.move(middle.x, middle.y);
  await expect
    .poll(async () => (await editor.core.received('mouse ')).map(({ text }) => text))
    .toEqual([expect.stringMatching(/^mouse type=move .* count=1 buttons=0 modifier=0$/)]);
});

test('a selection that is dragged past the edge scrolls the document until the release', async ({
  editor,
}) => {
  const { mouse, map, middle, top } = await openWithMouse(editor);
  const before = await top();
  const edge = map.y + map.height;
  await mouse.move(middle.x, middle.y);
  await mouse.down();
  await mouse.move(middle.x, middle.y + 20);
  // Also while the hand moves on.
  await expect(async () => {
    // Every try moves the pointer twice beyond the edge, so scrolling has to get on although moves
    // keep coming in. The tries go on until the view is more than 100 pixels further down.
    await mouse.move(middle.x, edge + 10);
    await mouse.move(middle.x, edge + 12);
    expect(await top()).toBeGreaterThan(before + 100);
  }).toPass({ intervals: [20] });
  await mouse.up();
  const after = await top();
  // Time enough for a scroll that had not stopped with the release to show itself.
  await editor.page.waitForTimeout(300);
  expect(await top()).toBe(after);
});

test('a quick drag past the edge selects up to the last line that one sees, and the view stays there', async ({
  editor,
}) => {
  const lines = Array.from({ length: 60 }, (_, index) => `line ${index}`);
  await editor.core.writeFile('Lines.txt', lines.join('\n'));
  const { mouse, map, top } = await openWithMouse(editor, 'Lines.txt');
  const { x, y, height } = (await editor.page.locator('.caret-line').boundingBox())!;
  const before = await top();
  const edge = map.y + map.height;
  await mouse.move(x + 1, y + 1.5 * height);
  await mouse.down();
  await mouse.move(x + 1, edge + 10);
  await mouse.up();
  await editor.isAtRest();
  // A busy page may have begun to scroll.
  const last = Math.floor((edge - 1 - y + (await top()) - before) / height);
  await editor.type('!');
  await editor.saves([lines[0], `!${lines[last]}`, ...lines.slice(last + 1)].join('\n'));
});

test('an unhurried hand selects words in the last lines that it sees, and no more', async ({ editor }) => {
  const lines = Array.from({ length: 60 }, (_, index) => `line ${index}`);
  await editor.core.writeFile('Lines.txt', lines.join('\n'));
  const { mouse, map } = await openWithMouse(editor, 'Lines.txt');
  const { x, y, height } = (await editor.page.locator('.caret-line').boundingBox())!;
  const last = Math.floor((map.y + map.height - y) / height) - 1;
  const middleOf = (line: number): number => y + (line + 0.5) * height;
  await mouse.move(x + 1, middleOf(last - 1));
  await mouse.down();
  await mouse.move(x + 1, middleOf(last), { steps: 5 });
  // The pointer rests near the edge but still inside. Had the view scrolled meanwhile, the
  // selection would reach further than one line.
  await editor.page.waitForTimeout(500);
  await mouse.up();
  await editor.type('!');
  // Beside the view, one is still on the same line.
  await mouse.move(x + 1, middleOf(last));
  await mouse.down();
  await mouse.move(map.x + map.width + 10, middleOf(last), { steps: 5 });
  await mouse.up();
  await editor.type('?');
  // The "!" replaced line last - 1 together with its line break, so everything below moved up by
  // one. The second drag therefore met the text of line last + 1, and "?" took its place.
  await editor.saves(
    [...lines.slice(0, last - 1), `!${lines[last]}`, '?', ...lines.slice(last + 2)].join('\n'),
  );
});

test('who drags on from a double click selects whole words', async ({ editor }) => {
  await editor.core.writeFile('Fox.txt', 'the quick brown fox jumps over it');
  await editor.open('Fox.txt');
  const { mouse } = editor.page;
  const { y, height } = (await editor.page.locator('.caret-line').boundingBox())!;
  const places: number[] = [];
  // The caret goes to the middle of "brown", and then of "over".
  for (const steps of [12, 16]) {
    // Twelve steps lead to "br|own", and sixteen more to 28, which is "ov|er". Both ends lie
    // inside a word, so whole words show in the saved text.
    for (let step = 0; step < steps; step += 1) await editor.press('ArrowRight');
    await editor.isAtRest();
    places.push((await editor.page.locator('.caret-line').boundingBox())!.x);
  }
  const [from, to] = places;
  await mouse.click(from!, y + height / 2);
  // The second press of the double click stays down, and the move belongs to it. Typing then
  // replaces everything from "brown" to "over".
  await mouse.down({ clickCount: 2 });
  await mouse.move(to!, y + height / 2, { steps: 4 });
  await mouse.up({ clickCount: 2 });
  await editor.type('cat');
  await editor.saves('the quick cat it');
});

test('a document that one can only read is panned, and the core hears nothing of it', async ({ editor }) => {
  const { mouse, middle, messages, top } = await openWithMouse(editor, 'Read only.txt');
  const before = await top();
  await mouse.move(middle.x, middle.y);
  await mouse.down();
  await mouse.move(middle.x, middle.y - 50);
  await mouse.move(middle.x, middle.y - 150);
  // The pointer has gone 150 pixels up, but the view follows by 100: the first move of 50 begins
  // the drag and is not made up for.
  await expect.poll(top).toBe(before + 100);
  // Above its beginning there is nothing to see.
  await mouse.move(middle.x, middle.y + 200);
  await expect.poll(top).toBe(before);
  // The drag goes on from wherever a zoom has put the view.
  await editor.page.evaluate(() => globalThis.mivo.Map.THIS!.zoomIn(2));
  const zoomed = await top();
  // Ten pixels up from the last place have to move the view by ten, although the zoom and the stop
  // at the beginning both came in between.
  await mouse.move(middle.x, middle.y + 190);
  await expect.poll(top).toBe(zoomed + 10);
  await mouse.up();
  await editor.page.waitForTimeout(300);
  expect(await messages()).toEqual([]);
});

test.describe('where the drop of a selection covers the next line', () => {
  /** Selects the first word, and finds the middle of the drop below its end. */
  async function selectWord(editor: Editor) {
    await editor.core.writeFile('Two lines.txt', 'garden\nflowerbeds and lilies\n');
    await editor.open('Two lines.txt');
    const caret = (await editor.page.locator('.caret-line').boundingBox())!;
    await editor.page.mouse.dblclick(caret.x + 10, caret.y + 8);
    const handle = editor.page.locator('.text-selection-handle-end');
    await expect(handle).toBeAttached();
    await expect(handle).toBeHidden();
    // The handle has a box while it is still hidden, so its place can be measured before the mouse
    // brings it out.
    const drop = (await handle.boundingBox())!;
    // It shows when the mouse comes to the end of the word.
    await editor.page.mouse.move(drop.x - 2, drop.y - 5);
    await expect(handle).toBeVisible();
    return { x: drop.x + 10, y: drop.y + 10 };
  }
  const typeAndSave = async (editor: Editor, text: string, saved: string): Promise<void> => {
    await editor.type(text);
    await editor.saves(saved);
  };

  test('the mouse reaches the text, also in an unsteady hand', async ({ editor }) => {
    const { x, y } = await selectWord(editor);
    const { mouse } = editor.page;
    await mouse.move(x, y);
    await mouse.down();
    await mouse.move(x + 1, y + 1);
    await mouse.up();
    // The small move did not count as dragging the drop. The caret went to the line below, in the
    // middle of "flowerbeds", and "garden" is no longer selected.
    await typeAndSave(editor, 'X', 'garden\nflowerbeXds and lilies\n');
  });

  test('a double click selects the word below', async ({ editor }) => {
    const { x, y } = await selectWord(editor);
    await editor.page.mouse.dblclick(x, y);
    await typeAndSave(editor, 'Roses', 'garden\nRoses and lilies\n');
  });

  test('so it does when the drop goes during the second press', async ({ editor }) => {
    const { x, y } = await selectWord(editor);
    // With slower answers the drop is still there at the first click and goes while the second
    // press is held. The check between press and release makes sure of that order.
    await editor.core.disturb({ answerDelayMs: 100 });
    const { mouse } = editor.page;
    await mouse.click(x, y);
    await mouse.down({ clickCount: 2 });
    await expect(editor.page.locator('.text-selection-handle-end')).toBeHidden();
    await mouse.up({ clickCount: 2 });
    await typeAndSave(editor, 'Roses', 'garden\nRoses and lilies\n');
  });

  test('the mouse drags the drop along its line, and the selection with it', async ({ editor }) => {
    const { x, y } = await selectWord(editor);
    const { mouse } = editor.page;
    await mouse.move(x, y);
    await mouse.down();
    await mouse.move(x + 30, y + 5, { steps: 5 });
    await mouse.up();
    await editor.core.receives(/^selecttext type=end /);
    // Both presses come from the double click that selected the word. The drag of the drop adds
    // none, as it reaches the core as a change of the selection's end.
    expect(await editor.core.received('mouse type=buttondown')).toHaveLength(2);
    await typeAndSave(editor, 'Roses', 'Roses\nflowerbeds and lilies\n');
  });

  test.describe('on a screen that one can touch', () => {
    test.use({ hasTouch: true });

    test('a finger on the drop leaves the selection', async ({ editor }) => {
      const { x, y } = await selectWord(editor);
      await editor.page.touchscreen.tap(x, y);
      // Had the tap gone through to the text, the word would have landed in the second line.
      // Instead it replaces "garden", which is still selected.
      await typeAndSave(editor, 'Garden', 'Garden\nflowerbeds and lilies\n');
    });
  });
});

test('text that comes without a key, as from dictation, does not overtake a click', async ({ editor }) => {
  const { mouse, middle } = await openWithMouse(editor);
  // The text is inserted while the release is being handled, and no key is pressed for it. If it
  // were sent ahead of waiting mouse messages, the order below would differ.
  await editor.page.evaluate(() =>
    window.addEventListener('mouseup', () => document.execCommand('insertText', false, 'said')),
  );
  await mouse.click(middle.x, middle.y);
  await editor.core.receives(/^textinput .*said/);
  const order = (await editor.core.received()).map(
    ({ text }) => /^(mouse type=button|textinput)/.exec(text)?.[0],
  );
  // The pattern cuts press and release down to the same words, so one click gives two equal
  // entries. Other messages give undefined and are dropped.
  expect(order.filter(Boolean)).toEqual(['mouse type=button', 'mouse type=button', 'textinput']);
});

test('one hits the line under the pointer, also when somebody else writes above it meanwhile', async ({
  editor,
  core,
}) => {
  const { page } = editor;
  const lines = Array.from({ length: 20 }, (_, index) => `line ${index}`);
  await core.writeFile('Shared.txt', lines.join('\n'));
  await editor.open('Shared.txt');
  const other = await editor.invite();
  await other.open('Shared.txt');
  // The other user's page was opened last, so this one has to come to the front before keys and
  // mouse are used in it.
  await page.bringToFront();
  for (let line = 0; line < 8; line += 1) await editor.press('ArrowDown');
  await editor.takesALook();
  const { x, y, height } = (await page.locator('.blinking-cursor').boundingBox())!;
  const findCaret = (): Promise<number> =>
    page.evaluate(() => mivo.Map.THIS!.docLayer!.ownCaret.bounds!.north);
  const caretBefore = await findCaret();
  await page.mouse.move(x + 200, y + 2.5 * height);
  await page.mouse.down();
  await other.press('Enter');
  // The new line at the top has to arrive while the button is down. The text then moves under a
  // resting pointer, and the release must still count for the line that was pressed.
  await expect.poll(findCaret).not.toBe(caretBefore);
  await page.mouse.up();
  await editor.type('!');
  await editor.saves(`\n${lines.join('\n').replace('line 10', 'line 10!')}`);
});
