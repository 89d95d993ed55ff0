/*
 * Works the menus, the toolbar and the context menu as a user would, by pointer or by keyboard
 * alone, and takes the command that reaches the core as proof of the choice. Several tests type
 * into the document afterwards, since the focus has to return there from the menu. The last group
 * cuts the connection while something is open and chooses from it after the page has reconnected.
 */
import { expect, test, type Editor } from './editor';

/** Opens menu after menu, and chooses the last entry. */
async function choose({ page }: Editor, ...names: string[]): Promise<void> {
  // The text matches as a part of an entry, and the first visible match wins. Entries of closed
  // menus are passed over, so the names have to be given in the order in which the menus open.
  for (const name of names)
    await page.locator('#main-menu a').filter({ hasText: name, visible: true }).first().click();
}

test('one formats, undoes, saves and downloads from the menus, and writes on in between', async ({
  editor,
  core,
}) => {
  await editor.open('The roof garden.text');
  await choose(editor, 'Edit', 'Select All');
  await choose(editor, 'Format', 'Text', 'Strikethrough');
  await core.receives(/^vyn \.vyn:Strikeout/);
  // Stops at the open submenu without choosing, so that its check mark can be read.
  await choose(editor, 'Format', 'Text');
  await expect(editor.page.getByRole('menuitemcheckbox', { name: 'Strikethrough' })).toBeChecked();
  await choose(editor, 'Edit', 'Undo');
  await core.receives(/^vyn \.vyn:Undo/);
  // The text is still selected, and typing replaces it.
  await editor.type('New');
  // Each pattern for typed text ends with the last letter, so the test goes on once the whole word
  // has arrived, in one message or in several.
  await core.receives(/^textinput .*w$/);
  await choose(editor, 'File', 'Save');
  await core.receives(/^save /);

  // The waiting begins before the click, or a quick download could be missed.
  const download = editor.page.waitForEvent('download');
  await choose(editor, 'File', 'Download as', 'PDF Document');
  expect((await download).suggestedFilename()).toBe('The roof garden.pdf');
});

test('the keyboard alone is enough, in German and on the full screen, too', async ({ editor, core }) => {
  await editor.open('The roof garden.text', { lang: 'de' });
  await choose(editor, 'Ansicht', 'Vollbild');
  await editor.page.waitForFunction(() => document.fullscreenElement);
  await editor.press('F10');
  await expect(editor.page.getByRole('menuitem', { name: 'Datei' })).toBeFocused();
  // Letters go to entries by their German names, and no pointer helps. The core must then hear of
  // the same command as in English.
  for (const key of ['b', 'a', 'a', 'Enter']) await editor.press(key);
  await core.receives(/^vyn \.vyn:SelectAll/);
  await editor.press('Alt');
  // Both presses of Escape are needed to get out of the submenu level and the menu bar before the
  // text is typed, which would otherwise be taken as more letters for the menu.
  for (const key of ['f', 'ArrowDown', 'Escape', 'Escape']) await editor.press(key);
  await editor.type('Neu');
  await core.receives(/^textinput .*u$/);
});

test('the keyboard gets to the tools around the document, and to what one can do at the caret', async ({
  editor,
  core,
}) => {
  await editor.open('The roof garden.text');
  const { page } = editor;
  await editor.press('Control+F6');
  await expect(page.getByRole('textbox', { name: 'Search' })).toBeFocused();
  await editor.press('Control+F6');
  await expect(page.getByRole('menuitem', { name: 'File' })).toBeFocused();
  await editor.press('Control+F6');
  await expect(page.getByRole('button', { name: 'Save', exact: true })).toBeFocused();
  await editor.press('Control+F6');
  await editor.press('Control+h');
  const phrase = page.getByRole('textbox', { name: 'Find' });
  await expect(phrase).toBeFocused();
  // One step back and one step forward have to end in the same field, so the search field has its
  // place in the round while it is open.
  await editor.press('Control+Shift+F6');
  await editor.press('Control+F6');
  await expect(phrase).toBeFocused();
  await editor.press('Escape');
  await editor.press('Shift+F10');
  await expect(page.getByRole('menuitem', { name: 'Paste', exact: true })).toBeFocused();
  await editor.press('Escape');
  // Menus that are hidden can be brought back.
  const menus = page.getByRole('menubar');
  await editor.click('Show or hide the menus');
  await expect(menus).toBeHidden();
  await editor.press('F10');
  await editor.press('Enter');
  await expect(menus).toBeVisible();
  await editor.type('New');
  await core.receives(/^textinput .*w$/);
});

test('a right click offers what one can do there, and leaves the selection', async ({ editor, core }) => {
  await editor.open('The roof garden.text');
  const word = { x: 330, y: 297 };
  await editor.page.mouse.dblclick(word.x, word.y);
  // The double click has to be dealt with first. A right click that came sooner could find nothing
  // selected to cut.
  await core.receives(/^gettextselection/);
  await editor.page.mouse.click(word.x, word.y, { button: 'right' });
  await editor.page.getByRole('menuitem', { name: 'Cut', exact: true }).click();
  await core.receives(/^vyn \.vyn:Cut/);
});

for (const [what, title, entry, sent, userinterfacemode] of [
  ['a menu', 'Insert', 'Page Break', /InsertPagebreak/, 'classic'],
  ['a palette', 'Font Color', 'Red', /FontColor/, 'classic'],
  ['the size of a table', 'Insert Table', '3 x 2 table', /InsertTable/, 'folibar'],
] as const)
  test(`${what} that one is choosing stays open while the document comes back`, async ({ editor, core }) => {
    const { page } = editor;
    // Buttons and colours are found by their label, entries of the classic menus by the exact text
    // of their link. One helper thus serves all three rows.
    const named = (name: string) => page.locator(`[aria-label="${name}"], a:text-is("${name}")`).first();
    await editor.open('The roof garden.text', { userinterfacemode });
    await named(title).click();
    // Refusing comes before the drop, or the page could connect again at once and the notice might
    // never be seen.
    await core.disturb({ isRefusing: true });
    await core.dropConnections();
    await editor.sees('The server has been disconnected.');
    await core.disturb({ isRefusing: false });
    await editor.isReady();
    // Nothing opens the menu or palette a second time. If it had closed, there would be no visible
    // entry to click.
    await named(entry).click();
    await core.receives(sent);
  });
