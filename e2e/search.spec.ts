import { expect, test, type Editor } from './editor';

const field = ({ page }: Editor) => page.getByLabel('Search', { exact: true });

const filler = 'A line about boats, bears and beets.\n'.repeat(60);

test('quick typing over a slow line finds the first place, which comes into view', async ({
  editor,
  core,
}) => {
  await core.writeFile('Bees.txt', `One beehive.\n${filler}Another beehive.\n`);
  await editor.open('Bees.txt');
  await core.disturb({ answerDelayMs: 150 });
  await editor.press('Control+F');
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
});

for (const document of ['The lighthouse.txt', 'The night train.slides'])
  test(`a text that is not in "${document}" stays marked, and can be cleared`, async ({ editor }) => {
    await editor.open(document);
    await editor.press('Control+F');
    await editor.type('thex');
    await editor.press('Enter');
    await expect(field(editor)).toHaveClass('search-not-found');
    await expect(field(editor)).not.toHaveClass('search-not-found');
    await expect(field(editor)).toHaveAttribute('aria-invalid', 'true');
    await editor.press('Backspace');
    await editor.press('Enter');
    await expect(field(editor)).not.toHaveAttribute('aria-invalid');
    await expect(editor.page.getByRole('button', { name: 'Find Next' })).toBeEnabled();
    await editor.click('Cancel the search');
    await expect(field(editor)).toHaveValue('');
  });
