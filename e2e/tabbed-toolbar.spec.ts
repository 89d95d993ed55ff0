/*
 * Works with the toolbar in tabs by mouse and by keyboard, and checks which tab is selected,
 * whether its tools are shown and where the focus is. Commands are followed to the core, since a
 * pressed button alone does not show that anything was sent. The focus has to return to the text
 * field after each tool, because the next keys would otherwise go to the toolbar. Some tests
 * change the size of the window, which hides the tools or makes them scroll.
 */
import { expect, test } from './editor';

/**
 * Given when a document is opened, this starts the editor with the tabs at once; the first test
 * leaves it out and gets there through the menu.
 */
const tabbed = { userinterfacemode: 'folibar' };

test('one writes a table with the tabs, which follow what one works on, and goes back to the menus', async ({
  editor,
  core,
}) => {
  const { page } = editor;
  await editor.open('The roof garden.text');
  await page.getByRole('menuitem', { name: 'View' }).click();
  await page.getByRole('menuitem', { name: 'Use Tabbed view' }).click();
  // The list is found by an entry it holds, as the page may have other lists.
  const styles = page.getByRole('listbox').filter({ has: page.getByRole('option', { name: 'Heading 1' }) });
  await styles.getByRole('option', { name: 'Heading 2' }).click();
  await expect(styles.getByRole('option', { name: 'Heading 2' })).toHaveAttribute('aria-selected', 'true');

  const tab = (name: string) => page.getByRole('tab', { name, exact: true });
  await tab('Insert').click();
  await page.getByRole('tabpanel').getByRole('button', { name: 'Insert Table' }).click();
  await page.getByRole('option', { name: '3 x 2 table' }).or(page.getByLabel('3 x 2 table')).first().click();
  // Nobody has clicked this tab: it comes forward because the caret is now in the new table.
  await expect(tab('Table')).toHaveAttribute('aria-selected', 'true');
  await editor.type('One');
  // Waits until the last letter of "One" has arrived, before the toolbar is changed under it.
  await core.receives(/^textinput .*e$/);

  await tab('View').click();
  await page.getByRole('button', { name: 'Compact view' }).click();
  await expect(page.getByRole('menuitem', { name: 'File' })).toBeVisible();
  await expect(page.locator('.folibar')).toHaveCount(0);
});

test('the keyboard alone gets from the document to tools, styles and menus, and writes on after each', async ({
  editor,
  page,
  core,
}) => {
  await editor.open('The roof garden.text', tabbed);
  const text = page.locator('#clipboard-area');
  // F10 leads to the tabs, right to the next one, down into its tools, and Enter runs the tool
  // that was reached, here the page break.
  for (const key of ['F10', 'ArrowRight', 'ArrowDown', 'Enter']) await editor.press(key);
  await core.receives(/^vyn \.vyn:InsertPagebreak/);
  // Without this, the next keys would start from the toolbar and not from the document.
  await expect(text).toBeFocused();
  await page.getByRole('tab', { name: 'Home' }).click();
  await page.getByRole('tabpanel').getByRole('button', { name: 'Bold' }).press('Space');
  await core.receives(/^vyn \.vyn:Bold/);
  await expect(text).toBeFocused();
  // The next tool is beside it.
  for (const key of ['F10', 'ArrowDown', 'ArrowRight', 'Enter']) await editor.press(key);
  await core.receives(/^vyn \.vyn:Italic/);
  await expect(text).toBeFocused();
  await page.locator('#stylesview').getByRole('option', { name: 'Heading 1' }).press('Enter');
  await expect(text).toBeFocused();
  await page.getByRole('tabpanel').getByRole('button', { name: 'Line Spacing' }).press('Enter');
  // The button has opened a list, in which this goes to the entry that Enter then chooses.
  await editor.press('ArrowDown');
  await editor.press('Enter');
  await core.receives(/^vyn \.vyn:SpacePara15/);
  await expect(text).toBeFocused();
});

test('the styles scroll with the wheel, as far as there are more', async ({ editor }) => {
  const { page } = editor;
  await editor.open('The roof garden.text', tabbed);
  const last = page.getByRole('option', { name: 'Caption' });
  // If the last style were in sight from the start, the scrolling below would prove nothing.
  await expect(last).not.toBeInViewport();
  const styles = page.getByRole('listbox').filter({ has: last });
  await styles.hover();
  await page.mouse.wheel(0, 2000);
  // A ratio of 1 asks for the whole entry, not just for an edge of it.
  await expect(last).toBeInViewport({ ratio: 1 });
  // The list has taken the room of other tools.
  await page.setViewportSize({ width: 1000, height: 800 });
  await page.reload();
  await expect(last).toBeAttached();
  await expect(page.locator('.folibar-scroll-wrapper + .scroll-arrow')).toBeVisible();
  // In a window this wide, both ends of the list are in sight together without scrolling.
  await page.setViewportSize({ width: 2400, height: 800 });
  await expect(page.getByRole('option', { name: 'Title', exact: true })).toBeInViewport({ ratio: 1 });
  await expect(last).toBeInViewport({ ratio: 1 });
});

test('the keyboard gets to the tools of any tab, and back from all beside the tabs', async ({
  editor,
  page,
}) => {
  await editor.open('The roof garden.text', tabbed);
  const text = page.locator('#clipboard-area');
  await editor.press('Alt+F10');
  const font = page.getByRole('combobox', { name: 'Font', exact: true });
  // Goes on until the field has the focus, however many tools come before it. If it were never
  // reached, the time limit of the test would end the loop.
  while (!(await font.evaluate((field) => field === document.activeElement)))
    await editor.press('ArrowRight');
  await editor.press('Tab');
  await expect(text).toBeFocused();
  await page.getByRole('tab', { name: 'Insert' }).click();
  await editor.press('Alt+F10');
  // A click before that does not hide where one is.
  await expect(page.getByRole('tabpanel').locator(':focus-visible')).toBeVisible();
  await page.locator('#optionscontainer').getByRole('button', { name: 'Sidebar' }).focus();
  await editor.press('Escape');
  await expect(text).toBeFocused();
});

test('the tools stay as one has left them, also after a low window and a lost connection', async ({
  editor,
  page,
  core,
}) => {
  await editor.open('The roof garden.text', tabbed);
  const tools = page.getByRole('tabpanel');
  const { width, height } = page.viewportSize()!;
  // Waits for the tools to vanish before the window grows again; otherwise the page might never
  // notice that it had been low.
  const passThroughLowWindow = async (): Promise<void> => {
    await page.setViewportSize({ width, height: 250 });
    await expect(tools).toBeHidden();
    await page.setViewportSize({ width, height });
  };
  await passThroughLowWindow();
  await expect(tools).toBeVisible();
  const insert = page.getByRole('tab', { name: 'Insert' });
  await insert.click();
  // The second click on a tab that is already selected folds its tools away, which is the state
  // that has to last from here on.
  await insert.click();
  await passThroughLowWindow();
  await core.dropConnections();
  // The count includes the message from the first start, so the second one tells that the page has
  // set up its toolbar again after the reconnection.
  await core.receives(/^vyn \.vyn:ToolbarMode/, 2);
  await editor.isReady();
  await expect(tools).toBeHidden();
  await insert.click();
  // One click unfolds the tools, and they are those of the tab that was selected before.
  await expect(tools.getByRole('button', { name: 'Insert Table' })).toBeVisible();
});

test('in a low window, the tools for what is selected wait until one wants them', async ({
  editor,
  page,
}) => {
  await page.setViewportSize({ width: 360, height: 225 });
  await editor.open('Team meeting, 12 March.text', tabbed);
  const table = page.getByRole('tab', { name: 'Table' });
  await editor.press('Control+End');
  await expect(async () => {
    // How many lines lie below the table does not matter: each try goes up one line and gives the
    // tab half a second to follow.
    await editor.press('ArrowUp');
    await expect(table).toHaveAttribute('aria-selected', 'true', { timeout: 500 });
  }).toPass();
  // The tab has been selected for the table, yet its tools do not cover the little room there is
  // until the keys below ask for them.
  await expect(page.getByRole('tabpanel')).toBeHidden();
  await editor.press('F10');
  await editor.press('ArrowDown');
  await expect(page.getByRole('tabpanel').locator(':focus')).toBeVisible();
});
