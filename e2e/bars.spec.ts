/*
 * Uses the toolbar and the search by mouse and by keyboard, and checks where the focus goes
 * afterwards. The test types on after leaving a bar, and the core has to receive that as text
 * input. The last tests measure how much of a very small window is left for a sheet.
 */
import { expect, test, type Editor } from './editor';

const documentName = 'The roof garden.text';

/** The toolbar's button, or the status bar's. */
const button = (editor: Editor, name: string) =>
  editor.page.getByRole('toolbar').getByRole('button', { name, exact: true });

test('who selects words formats them with the toolbar, and goes on writing', async ({ editor }) => {
  const { page } = editor;
  await editor.open(documentName);
  await editor.press('Control+Shift+ArrowRight');
  for (const name of ['Italic', 'Align Center']) {
    await button(editor, name).click();
    await expect(button(editor, name)).toHaveAttribute('aria-pressed', 'true');
  }
  await button(editor, 'Font Color').click();
  await page.getByRole('gridcell', { name: 'Red', exact: true }).click();
  await editor.core.receives(/^vyn \.vyn:FontColor .*16711963/);

  const size = page.locator('#toolbar-up').getByRole('combobox', { name: 'Font Size' });
  await size.click();
  await editor.type('33');
  await editor.press('Enter');
  await expect(size).toHaveValue('33');
  // Enter has to give the focus back to the document; otherwise these letters would land in the
  // field for the font size.
  await editor.type('My');
  await editor.core.receives(/^textinput id=0 text=M/);
});

test('the keyboard alone gets to the tools, to the search and back', async ({ editor }) => {
  await editor.open(documentName);
  await editor.press('Alt+F10');
  await expect(button(editor, 'Save')).toBeFocused();
  // Counts no tools on the way, so a new one between Save and Bold changes nothing here.
  while (!(await button(editor, 'Bold').evaluate((element) => element === document.activeElement)))
    await editor.press('ArrowRight');
  await editor.press('Enter');
  await expect(button(editor, 'Bold')).toHaveAttribute('aria-pressed', 'true');

  await editor.press('Control+F');
  await editor.type('beehives');
  await editor.press('Enter');
  await editor.sees('1 word, 8 characters');
  for (const key of ['ArrowRight', 'ArrowRight', 'ArrowRight']) await editor.press(key);
  // Twice, to show that a search leaves the focus on the button and it can be pressed again.
  for (let time = 0; time < 2; time += 1) await editor.press('Enter');
  await expect(button(editor, 'Find Next')).toBeFocused();
  await editor.press('Escape');
  await editor.type('hives');
  await editor.core.receives(/^textinput id=0 text=h/);
});

for (const userinterfacemode of ['classic', 'folibar'])
  test(`in very large print, a sheet has half of the window, and the search is at hand (${userinterfacemode})`, async ({
    editor,
    page,
  }) => {
    await page.setViewportSize({ width: 360, height: 225 });
    await editor.open('A year at home.sheet', { userinterfacemode });
    // Measured anew at each poll, as the layout may still be settling; half of the window is 112.5
    // pixels.
    const height = async (): Promise<number> =>
      (await page.locator('#document-container').boundingBox())!.height;
    await expect.poll(height).toBeGreaterThan(225 / 2);
    await editor.press('Control+f');
    await expect(page.locator('#search-input')).toBeInViewport({ ratio: 1 });
    await editor.press('Escape');
    await expect.poll(height).toBeGreaterThan(225 / 2);
  });
