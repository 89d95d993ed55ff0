/*
 * Searches in texts and on a slide, with the focus on where the caret and the view are afterwards.
 * The caret is checked by typing on and comparing the saved text, which shows exactly where the
 * letters went. Delays in the core's answers let keys and clicks overtake a search that is still
 * running.
 */
import { expect, test, type Editor } from './editor';
import { locate } from './slide-places';

const field = ({ page }: Editor) => page.getByLabel('Search', { exact: true });

/**
 * Sixty lines push whatever follows out of view. Their words also begin like some of the phrases
 * searched for, so that "bears or" is found up to "bears " and fails only with the next letter.
 */
const filler = 'A line about boats, bears and beets.\n'.repeat(60);

test('quick typing over a slow line finds the first place, which comes into view', async ({
  editor,
  core,
}) => {
  await core.writeFile('Bees.txt', `One beehive.\n${filler}Another beehive.\n`);
  await editor.open('Bees.txt');
  await core.disturb({ answerDelayMs: 150 });
  await editor.press('Control+F');
  // A key every 60 ms against answers after 150 ms means that further letters are typed before the
  // first answer is there. The s typed later must land behind the first beehive, not the second.
  await editor.page.keyboard.type('beehive', { delay: 60 });
  // What follows waits for the search, whose answer is still on its way.
  await editor.press('Escape');
  await editor.type('s');
  await editor.saves(`One beehives.\n${filler}Another beehive.\n`);

  await editor.press('Control+F');
  await editor.page.keyboard.type('another', { delay: 60 });
  const topOfView = () => editor.page.evaluate(() => mivo.Map.THIS!.scrollOffset().y);
  await expect.poll(topOfView).toBeGreaterThan(500);
  // There is no other place, so the caret stays, but the user has scrolled away from it.
  await editor.page.mouse.move(600, 400);
  await expect(async () => {
    await editor.page.mouse.wheel(0, -5000);
    await expect.poll(topOfView, { timeout: 500 }).toBe(0);
  }).toPass();
  await editor.press('Enter');
  await expect.poll(topOfView).toBeGreaterThan(500);

  // Whoever does not wait for the answer is led there, too.
  await editor.press('Escape');
  await editor.press('Control+Home');
  await expect.poll(topOfView).toBe(0);
  await editor.press('Control+F');
  await editor.type('another');
  await editor.press('Escape');
  await expect.poll(topOfView).toBeGreaterThan(500);
});

for (const document of ['The lighthouse.txt', 'The night train.slides'])
  test(`a text that is not in "${document}" stays marked, and can be cleared`, async ({ editor }) => {
    await editor.open(document);
    await editor.press('Control+F');
    await editor.type('thex');
    await editor.press('Enter');
    // The class shows only for a moment and has to be caught before its disappearance is checked.
    // The mark that stays is the attribute.
    await expect(field(editor)).toHaveClass('search-not-found');
    await expect(field(editor)).not.toHaveClass('search-not-found');
    await expect(field(editor)).toHaveAttribute('aria-invalid', 'true');
    // This leaves "the", which is found, so the mark must go.
    await editor.press('Backspace');
    await editor.press('Enter');
    await expect(field(editor)).not.toHaveAttribute('aria-invalid');
    await expect(editor.page.getByRole('button', { name: 'Find Next' })).toBeEnabled();
    await editor.click('Cancel the search');
    await expect(field(editor)).toHaveValue('');
  });

test('who has searched in vain goes on reading, and writes on where they were, wherever the pointer rests', async ({
  editor,
  page,
  core,
}) => {
  const text = `One beehive.\n${filler}`;
  await core.writeFile('Bees.txt', text);
  await editor.open('Bees.txt');
  // Where the caret has gone, the core tells a moment after it has answered.
  await core.disturb({ newsMs: 50 });
  await editor.press('End');
  await editor.type(' Two');
  const { x, y, width } = (await page.locator('#map').boundingBox())!;
  // The pointer stays over the scroll bar for the rest of the test.
  await page.mouse.move(x + width - 14, y + 300);
  await expect(page.locator('#map')).toHaveClass(/over-scroll-bar/);
  const search = async (phrase: string, ...keys: string[]): Promise<void> => {
    await editor.press('Control+F');
    await editor.type(phrase);
    for (const key of keys) await editor.press(key);
  };
  const topOfView = () => page.evaluate(() => mivo.Map.THIS!.scrollOffset().y);
  await page.mouse.wheel(0, 600);
  await expect.poll(topOfView).toBe(600);
  await search('beets or');
  await expect(field(editor)).toHaveAttribute('aria-invalid', 'true');
  await editor.press('Escape');
  await expect(page.locator('.blinking-cursor')).toBeAttached();
  await editor.isAtRest();
  // The caret is back in the first line, but the view must not have jumped there. Only typing
  // brings it to the top.
  expect(await topOfView()).toBeGreaterThan(300);
  await editor.type(' three');
  await expect.poll(topOfView).toBe(0);
  // Three times Backspace empties the field again, so the caret must return from the place that
  // "boa" had found.
  await search('boa', 'Backspace', 'Backspace', 'Backspace', 'Escape');
  await editor.type(' four');
  // From here on, Escape is pressed before the answer to the search has come.
  await core.disturb({ answerDelayMs: 300 });
  await search('bears or', 'Escape');
  await editor.type(' five');
  // Only the first full stop is replaced, the one after "One beehive", so all four words must have
  // gone to the end of that line.
  await editor.saves(text.replace('.', '. Two three four five'));
});

test('who has gone on in the text stays there when there is nothing more to find', async ({
  editor,
  page,
  core,
}) => {
  await core.writeFile('Bees.txt', `beehive\n${filler}`);
  await editor.open('Bees.txt');
  const { x, y } = (await page.locator('.blinking-cursor').boundingBox())!;
  await editor.press('Control+End');
  await editor.press('Control+F');
  await editor.type('beehive');
  await editor.isAtRest();
  // The double click selects the only beehive, and "bee" replaces it. The search then has nothing
  // left to find, and the s must follow where the user was typing: bees.
  await page.mouse.dblclick(x + 10, y + 8);
  await editor.type('bee');
  await editor.click('Find Next');
  await expect(field(editor)).toHaveAttribute('aria-invalid', 'true');
  await editor.type('s');

  await core.disturb({ answerDelayMs: 300 });
  await editor.press('Control+F');
  await editor.type('bears or');
  // The click reaches the end of the first line while the answer is still under way. A late answer
  // must not take the caret away from there, or the exclamation mark would land elsewhere.
  await page.mouse.click(x + 400, y + 8);
  await editor.type('!');
  await editor.saves(`bees!\n${filler}`);
});

test('on a slide, too', async ({ editor, page, core }) => {
  const box = { kind: 'text', x: 3000, y: 3000, width: 9000, height: 1500, text: 'Bring water and bread' };
  await core.writeFile('Box.slides', JSON.stringify({ slides: [{ shapes: [box] }] }));
  await editor.open('Box.slides');
  // What one has found before says nothing about the next search.
  await editor.press('Control+F');
  await editor.type('water');
  await editor.press('Enter');
  await editor.isAtRest();
  // The point lies inside the box, which covers 3000 to 12000 across and 3000 to 4500 down, and
  // the double click starts editing its text.
  await page.mouse.dblclick(...(await locate(page, [5000, 3300])));
  await editor.press('End');
  await editor.type(' and');
  await editor.press('Control+F');
  await editor.type('wine');
  await editor.press('Enter');
  await expect(field(editor)).toHaveAttribute('aria-invalid', 'true');
  await editor.press('Escape');
  await editor.type(' salt');
  // The last words may still be on their way at the first save, so saving is repeated along with
  // the check.
  await expect(async () => {
    await editor.press('Control+s');
    expect(await core.readFile('Box.slides')).toContain('Bring water and bread and salt');
  }).toPass();
});
