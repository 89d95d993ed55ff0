/*
 * Drives the editor on an emulated phone and checks how its panel, its menus and dialogs and the
 * browser's history work together. Most tests open a document, show the panel with its properties,
 * and then tap, go back or press long, while the messages that the core receives tell when a step
 * has arrived there. Where timing matters, answers are delayed or connections cut, so that a menu
 * comes late or not at all. Steps that could pass too early are polled or preceded by a check of
 * the starting state, so their order matters.
 */
import type { Locator, Page } from '@playwright/test';
import { phone } from './devices';
import { Editor, expect, test } from './editor';
import { Fingers } from './fingers';
import { FailingNetwork } from './failing-network';
import { locate } from './slide-places';

test.use(phone);

/** A phone whose user edits a document and has opened its properties. */
async function openProperties(editor: Editor, documentName = 'The roof garden.text') {
  const { page } = editor;
  await editor.open(documentName);
  const panel = await openPanel(page);
  // A string matches any part of a button's name, in any case, so a test that needs the beginning
  // passes a pattern instead.
  const row = (name: string | RegExp) => panel.getByRole('button', { name });
  const title = page.locator('#mobile-wizard-title');
  return { panel, row, title };
}

/**
 * Opens the properties by command and event rather than by a button, so it also works when a test
 * has covered or changed the bars. It waits for the right to edit first, and returns the panel
 * once that is visible.
 */
async function openPanel(page: Page): Promise<Locator> {
  await page.waitForFunction(() => mivo.Map.THIS!.isPermissionEdit());
  await page.evaluate(() => {
    const map = mivo.Map.THIS!;
    map.sendVynCommand('.vyn:SidebarShow');
    map.fire('showwizardsidebar', {});
  });
  const panel = page.locator('#mobile-wizard');
  await expect(panel).toBeVisible();
  return panel;
}

/** The panel asks for that a moment after it has opened, and then has new buttons. */
async function hasWholeSidebar(editor: Editor): Promise<void> {
  // Waiting for rest alone could end before the request has even gone out. With the request seen
  // first, the rest that follows includes its answer.
  await editor.core.receives(/^dialogevent -1/);
  await editor.isAtRest();
}

test('"back" leads out of the panel level by level, and then out of editing, and "forward" nowhere', async ({
  editor,
}) => {
  const { page } = editor;
  const { panel, row, title } = await openProperties(editor);
  await row('Font Size').tap();
  await expect(title).toHaveText('Font Size');
  // The first step back leaves only the level of the font size, and the second one closes the
  // panel. Neither may end editing, which is checked after going forward.
  await page.goBack();
  await expect(row('Font Size')).toBeVisible();
  await page.goBack();
  await expect(panel).toBeHidden();
  // Going forward must neither open the panel again nor change the right to edit. The next step
  // back then has to end editing, so no step may be left over in between.
  await page.goForward();
  expect(await page.evaluate(() => mivo.Map.THIS!.isPermissionEdit())).toBe(true);
  await page.goBack();
  await expect.poll(() => page.evaluate(() => mivo.Map.THIS!.isPermissionEdit())).toBe(false);
});

test('"back" closes a menu, and then the search, and one is still in the document', async ({ editor }) => {
  const { page } = editor;
  const canEdit = (): Promise<boolean> => page.evaluate(() => mivo.Map.THIS!.isPermissionEdit());
  await editor.open('The roof garden.text');
  await editor.click('Show the search bar');
  await page.goBack();
  await expect(page.locator('#toolbar-search')).toBeHidden();
  await page.locator('#toolbar-down [aria-haspopup="menu"]').first().tap();
  await expect(page.getByRole('menu')).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('menu')).toBeHidden();
  // The search and the menu have each used up their own step, so editing goes on until the third
  // one.
  expect(await canEdit()).toBe(true);
  await page.goBack();
  await expect.poll(canEdit).toBe(false);

  // From here on one only reads, and the search has to close in the same way without the right to
  // edit. The edit button shows that the document is still there.
  await editor.click('Menu');
  await page.locator('#mobile-wizard').getByText('Search', { exact: true }).tap();
  await expect(page.locator('#toolbar-search')).toBeVisible();
  await page.goBack();
  await expect(page.locator('#toolbar-search')).toBeHidden();
  await expect(page.locator('#mobile-edit-button')).toBeVisible();
});

test('"back" leads readers to the page before at once, or closes the tab that a link has opened', async ({
  editor,
  core,
}) => {
  const { page } = editor;
  // This puts a page before the document into the history, for the reader to go back to.
  await page.goto(core.address);
  await editor.open('The roof garden.text');
  await editor.click('Done');
  await editor.click('Menu');
  await page.goBack();
  await expect(page.locator('#mobile-wizard')).toBeHidden();
  await expect(page.locator('#mobile-edit-button')).toBeVisible();
  // Once the menu is closed, a reader needs a single step to leave, as there is no editing to end
  // first.
  await page.goBack();
  await expect(page).toHaveURL(core.address);
  // Coming back by the history loads the document anew, and from there too one step has to be
  // enough.
  await page.goForward();
  await editor.isReady();
  await page.goBack();
  await expect(page).toHaveURL(core.address);

  // The wait begins before the tab is opened, as the event could otherwise pass unheard. The same
  // holds for the closing of the tab below.
  const opened = page.waitForEvent('popup');
  await page.evaluate((address) => open(address), `${core.address}open/Welcome.txt`);
  const tab = await opened;
  await new Editor(tab, core).isReady();
  const closed = tab.waitForEvent('close');
  // The new tab has no page before the document, so going back has to close it instead.
  await tab.evaluate(() => history.back());
  await closed;
});

test('"back" does not throw away the comment that one is writing', async ({ editor }) => {
  const { page } = editor;
  await editor.open('The roof garden.text');
  await page.evaluate(() => mivo.Map.THIS!.insertComment());
  const field = page.getByRole('textbox', { name: 'Comment' });
  await field.fill('Why?');
  // The step back is used up without closing the field while there is text in it. Once the text is
  // emptied, the same step closes the field, and editing goes on.
  await page.goBack();
  await expect(field).toHaveValue('Why?');
  await field.fill('');
  await page.goBack();
  await expect(field).toBeHidden();
  expect(await page.evaluate(() => mivo.Map.THIS!.isPermissionEdit())).toBe(true);
});

test('who taps the way back again on a busy page is still in the editor', async ({ editor }) => {
  const { page } = editor;
  const { panel } = await openProperties(editor);
  // Both clicks happen in one call, before the browser can carry out the first step through the
  // history. Two separate taps could leave the page time to react in between.
  await page.evaluate(() => {
    const back = document.getElementById('mobile-wizard-back')!;
    back.click();
    back.click();
  });
  await expect(panel).toBeHidden();
  // A second step would show only later, as lost editing. There is no change to wait for when all
  // goes well, so the test gives it a fixed time.
  await page.waitForTimeout(200);
  expect(await page.evaluate(() => mivo.Map.THIS!.isPermissionEdit())).toBe(true);
});

// Each function runs inside the page, so it may use only what is global there and nothing from
// this file.
for (const [name, open] of [
  ['Insert hyperlink', () => mivo.Map.THIS!.showHyperlinkDialog()],
  ['MIVO Office', () => mivo.Map.THIS!.showQOAboutDialog()],
] as const)
  test(`"back" closes the dialog "${name}", and nothing below it`, async ({ editor }) => {
    const { page } = editor;
    const { panel } = await openProperties(editor);
    await page.evaluate(open);
    const dialog = page.getByRole('dialog', { name });
    await expect(dialog).toBeVisible();
    await page.goBack();
    await expect(dialog).toBeHidden();
    await expect(panel).toBeVisible();
    // One step for the dialog and one for the panel: if the dialog took two, the panel would have
    // gone already, and if it left one behind, the panel would still be open.
    await page.goBack();
    await expect(panel).toBeHidden();
    expect(await page.evaluate(() => mivo.Map.THIS!.isPermissionEdit())).toBe(true);
    // Who writes goes on with that.
    await page.evaluate(() => mivo.Map.THIS!.focus(true));
    await page.evaluate(open);
    await expect(dialog).toBeVisible();
    // This time no panel is open, and closing the dialog has to give the focus back to the field
    // that takes the typing.
    await page.goBack();
    await expect(page.locator('#clipboard-area')).toBeFocused();
  });

test('a shadow tells that more follows, in each level', async ({ editor }) => {
  const { page } = editor;
  await editor.open('The roof garden.text');
  await editor.click('Insert');
  const panel = page.locator('#mobile-wizard');
  const shadow = page.locator('#mobile-wizard-scroll-indicator');
  // The hidden property is compared rather than the look of the shadow, and the check repeats
  // until it fits, as the shadow follows a change of level or a scroll.
  const hasShadow = (isThere: boolean) => expect(shadow).toHaveJSProperty('hidden', !isThere);
  await hasShadow(true);
  // The level of the table has nothing further down, so the shadow goes. Back in the longer level
  // it has to return, and it goes again once the last entries are scrolled into sight.
  await panel.getByRole('button', { name: 'Table' }).tap();
  await hasShadow(false);
  await page.goBack();
  await hasShadow(true);
  await panel.getByText('Formatting Mark').scrollIntoViewIfNeeded();
  await hasShadow(false);
});

test('one sees what one types into the panel while the keyboard leaves little room', async ({ editor }) => {
  const { page } = editor;
  await page.setViewportSize({ width: 320, height: 568 });
  const { panel } = await openProperties(editor);
  await page.evaluate(() => mivo.Map.THIS!.sendVynCommand('.vyn:SearchDialog'));
  const field = panel.getByLabel('Find', { exact: true });
  await field.tap();
  // A lower window stands in for the keyboard, which takes 238 of the 568 pixels here.
  await page.setViewportSize({ width: 320, height: 330 });
  const reached = () =>
    field.evaluate((element) => {
      // Asks what lies on top at two points, 4 pixels inside the upper and the lower edge of the
      // field. Something that covers it gives another element, and a point outside the window
      // gives null, so both cases count as not reached.
      const { left, top, bottom } = element.getBoundingClientRect();
      return [top + 4, bottom - 4].every((y) => document.elementFromPoint(left + 20, y) === element);
    });
  await expect.poll(reached).toBe(true);
});

test('each tab begins at its top, whatever was scrolled in another', async ({ editor }) => {
  const { panel, row } = await openProperties(editor);
  await panel.getByRole('tab', { name: 'Paragraph' }).tap();
  await panel.getByRole('spinbutton', { name: 'Indent' }).tap();
  // The test would show nothing if the tab had not been scrolled, so this makes sure that the tap
  // has moved its top out of sight.
  await expect(row('Justified')).not.toBeInViewport();
  await panel.getByRole('tab', { name: 'Character' }).tap();
  await panel.getByRole('tab', { name: 'Paragraph' }).tap();
  await expect(row('Justified')).toBeInViewport();
});

test('a tap into a number selects it', async ({ editor }) => {
  const { panel } = await openProperties(editor);
  await panel.getByRole('tab', { name: 'Paragraph' }).tap();
  const field = panel.getByRole('spinbutton').first();
  // Gives the selected part of the value, which equals the whole value only when all of it is
  // selected.
  const selected = () =>
    field.evaluate((input: HTMLInputElement) =>
      input.value.slice(input.selectionStart!, input.selectionEnd!),
    );
  await field.tap();
  await expect.poll(selected).toBe(await field.inputValue());
});

test('each tap on a number counts, also on a slow line', async ({ editor }) => {
  const { page, core } = editor;
  const { panel } = await openProperties(editor);
  await panel.getByRole('tab', { name: 'Paragraph' }).tap();
  // The panel is opened on a quick line first, so that only the answers to the taps are late.
  await core.disturb({ answerDelayMs: 500 });
  const field = panel.getByRole('spinbutton', { name: 'Indent' });
  const more = panel.getByRole('button', { name: 'Increase', exact: true }).last();
  for (const value of ['0.1', '0.2', '0.3', '0.4']) {
    // With answers 500 ms late and at least 300 ms for each round, the answer to the first tap
    // arrives when the field already shows 0.2. It must not set the field back to 0.1, hence the
    // second look at the same value after the wait.
    await more.tap();
    await expect(field).toHaveValue(value);
    // The core's first answers come in between.
    await page.waitForTimeout(300);
    await expect(field).toHaveValue(value);
  }
  // After the last answer the field must still show the sum of all four taps.
  await editor.isAtRest();
  await expect(field).toHaveValue('0.4');
});

test('the panel stays where it is when the core sends everything anew', async ({ editor }) => {
  const { page } = editor;
  const { row, title } = await openProperties(editor);
  await page.getByRole('tab', { name: 'Paragraph' }).tap();
  await expect(row('Justified')).toBeVisible();
  const askAnew = () => app.socket!.sendMessage('dialogevent -1 {"id":"-1"}');
  await page.evaluate(askAnew);
  // Opening the panel has already sent the first such request, so the ones made here are the
  // second and the third.
  await editor.core.receives(/^dialogevent -1/, 2);
  await expect(row('Justified')).toBeVisible();
  await page.getByRole('tab', { name: 'Character' }).tap();
  await row('Font Name').tap();
  // The same again one level deeper, where the list of fonts is open. The list must stay and still
  // work, so a font is chosen from it afterwards.
  await page.evaluate(askAnew);
  await editor.core.receives(/^dialogevent -1/, 3);
  await expect(title).toHaveText('Font Name');
  await row('DejaVu Serif').first().tap();
  await expect(row(/^Font Name/)).toContainText('DejaVu Serif');
});

test('a page that fits the screen is in its middle again when the panel has gone', async ({ editor }) => {
  const { page } = editor;
  await editor.visit('A path under review.text');
  await editor.isReady();
  const topAndBottom = () =>
    page.evaluate(() => {
      const map = mivo.Map.THIS!;
      // The origin of the document gives the room above it. What is left of the view's height
      // after that room and the document is the room below: with a view of 700, a top of 100 and a
      // document of 500, both are 100.
      const top = map.latLngToContainerPoint({ lat: 0, lng: 0 }).y;
      return [top, map.getSize().y - top - map.getDocSize().y].map(Math.round);
    });
  const [before = 0] = await topAndBottom();
  // Without clear room above the page at first, its move up into the smaller view could not be
  // told from standing still.
  expect(before).toBeGreaterThan(50);
  const comments = page.getByRole('button', { name: 'Comments', exact: true });
  await comments.tap();
  // The panel leaves little room, and the page moves up into it.
  await page.locator('#mobile-wizard').getByText('Delete “think about”').tap();
  await expect.poll(async () => (await topAndBottom())[0]).toBeLessThan(10);
  await comments.tap();
  await expect(page.locator('#mobile-wizard')).toBeHidden();
  // Both rooms have to be back within 3 pixels of the first one, which allows for rounding.
  // Checking only the upper one would miss a view whose height is still wrong.
  await expect
    .poll(async () => (await topAndBottom()).every((room) => Math.abs(room - before) < 3))
    .toBe(true);
});

test('the menu of a tool says what it is for, and leads back to the tool', async ({ editor }) => {
  const { panel, row, title } = await openProperties(editor);
  await panel.getByRole('tab', { name: 'Paragraph' }).tap();
  await row('Bulleted List').last().tap();
  await expect(title).toHaveText('Bulleted List');
  // The menu is a level of its own, so its way back ends in the tab it was opened from and not
  // outside the panel.
  await panel.getByRole('button', { name: 'Back', exact: true }).tap();
  await expect(row('Justified')).toBeVisible();
});

test('the menu of a tool does not open over the document when one has left the panel before it came', async ({
  editor,
}) => {
  const { page, core } = editor;
  const { panel, row } = await openProperties(editor);
  await panel.getByRole('tab', { name: 'Paragraph' }).tap();
  // The delay begins only now, so that the panel and its tab are complete and the menu alone is
  // still on its way when one leaves.
  await core.disturb({ answerDelayMs: 500 });
  await row('Bulleted List').last().tap();
  await page.goBack();
  // The menu arrives after one has gone, and the core has to be told to close it, or it would keep
  // a window that nobody sees.
  await core.receives(/^windowcommand \d+ close/);
  await expect(panel).toBeHidden();
  // On a quick line again, the same tool must open its menu as usual, so the late one may leave
  // nothing behind that blocks it.
  await core.disturb({ answerDelayMs: 0 });
  await openPanel(page);
  await panel.getByRole('tab', { name: 'Paragraph' }).tap();
  await row('Bulleted List').last().tap();
  await expect(page.locator('#mobile-wizard-title')).toHaveText('Bulleted List');
});

test.describe('the menu in the level of a tool', () => {
  // The middle of this shape is at 3000 + 6000 / 2 = 6000 and 3000 + 1500 / 2 = 3750, which is
  // where the fingers touch it below.
  const line = { kind: 'line', x: 3000, y: 3000, width: 6000, height: 1500, fill: '#2b7a4b' };

  // Each test begins with the line selected, the panel showing its properties and the menu of its
  // style open on top. The shape has to be tapped before the panel opens, as the panel shows what
  // belongs to the selection.
  test.beforeEach(async ({ editor }) => {
    const { page, core } = editor;
    await core.writeFile('Line.slides', JSON.stringify({ slides: [{ shapes: [line] }] }));
    await editor.open('Line.slides');
    const fingers = new Fingers(await page.context().newCDPSession(page));
    await fingers.touch([await locate(page, [6000, 3750])], 50);
    await fingers.touch([], 100);
    const panel = await openPanel(page);
    // The sidebar comes anew shortly after opening, so a tap before that could hit a button that
    // is about to be replaced.
    await hasWholeSidebar(editor);
    await panel.getByRole('button', { name: 'Line Style' }).tap();
    await expect(page.locator('#popup-XLineStyle')).toContainText('– – –');
    await expect(page.locator('#mobile-wizard-title')).toHaveText('Line Style');
  });

  test('leads back to the tool when one has chosen, and with the way back', async ({ editor }) => {
    const { page, core } = editor;
    const tool = page.getByRole('button', { name: 'Line Style' });
    const choice = page.getByRole('button', { name: '– – –' });
    const title = page.locator('#mobile-wizard-title');
    // A choice closes the menu by itself. The tool must be in sight again afterwards, not just
    // somewhere in the level.
    await choice.tap();
    await expect(title).toHaveText('Line');
    await expect(tool).toBeInViewport();
    await tool.tap();
    await expect(choice).toBeVisible();
    await page.getByRole('button', { name: 'Back', exact: true }).tap();
    // Leaving without a choice has to tell the core to close the menu.
    await core.receives(/^windowcommand \d+ close/);
    await expect(title).toHaveText('Line');
    await expect(tool).toBeInViewport();
    await page.goBack();
    await expect(page.locator('#mobile-wizard')).toBeHidden();
  });

  test('stays when the core sends the tool anew, and goes with the tool', async ({ editor }) => {
    const { page, core } = editor;
    // The second word of the latest request is the id of the sidebar. The updates below need it,
    // as the panel has to take them for changes to this very sidebar.
    const sidebar = (await core.received('dialogevent'))
      .map(({ text }) => text)
      .at(-1)!
      .split(' ')[1];
    // Pushes a change of a single control, as if the core had sent it on its own.
    const update = (control: object) =>
      core.push(
        `wiredialog: ${JSON.stringify({ id: sidebar, jsontype: 'sidebar', action: 'update', control })}`,
      );
    // First the whole sidebar comes anew, which must leave the open menu alone. The updates of the
    // single toolbox follow only when that is done.
    await page.evaluate(() => app.socket!.sendMessage('dialogevent -1 {"id":"-1"}'));
    await core.receives(/^dialogevent -1/, 2);
    await editor.isAtRest();
    await expect(page.getByRole('button', { name: '– – –' })).toBeVisible();
    const children = [
      { type: 'toolitem', id: 'XLineStyle', command: '.vyn:XLineStyle', text: 'Dashes' },
      { type: 'toolitem', id: 'endarrowstyle', command: '.vyn:Arrows', text: 'Not for phones' },
    ];
    // The new text of the tool becomes the title of its open menu, while the choices stay. The
    // second item is there to show that an update does not bring in tools which the phone leaves
    // out.
    await update({ type: 'toolbox', id: 'linetools', children });
    await expect(page.locator('#mobile-wizard-title')).toHaveText('Dashes');
    await expect(page.getByRole('button', { name: '– – –' })).toBeVisible();
    await expect(page.locator('#linetools')).not.toContainText('Not for phones');
    // Without its tool the menu has no place to lead back to, so it closes, and the core is told.
    // The close button shows that the panel is at its top level again.
    await update({ type: 'toolbox', id: 'linetools', children: [] });
    await core.receives(/^windowcommand \d+ close/);
    await expect(page.locator('#mobile-wizard-title')).toHaveText('Line');
    await expect(page.getByRole('button', { name: 'Close', exact: true })).toBeVisible();
  });

  test('is gone after an outage, as the core no longer knows it', async ({ editor }) => {
    const { page, core } = editor;
    await core.dropConnections();
    await expect(page.locator('#mobile-wizard-title')).toHaveText('Line');
    await editor.isReady();
    // The panel asks for its sidebar again after the connection is back. Only then are its buttons
    // the ones that will stay, and the menu can be opened anew.
    await core.receives(/^dialogevent -1/, 2);
    await editor.isAtRest();
    await page.getByRole('button', { name: 'Line Style' }).tap();
    await page.getByRole('button', { name: '– – –' }).tap();
    await expect(page.locator('#mobile-wizard-title')).toHaveText('Line');
    // No command to close the old menu may have gone out, as its id means nothing to the core
    // after the outage.
    expect(await core.received('windowcommand')).toEqual([]);
  });

  test('does not open when one has left before it came, and opens once when one is back by then', async ({
    editor,
  }) => {
    const { page, core } = editor;
    const tool = page.getByRole('button', { name: 'Line Style' });
    const title = page.locator('#mobile-wizard-title');
    // Leaves the menu that is open from the start, which accounts for the first message to close.
    // The one for the late menu is therefore the second.
    await page.goBack();
    await core.receives(/^windowcommand \d+ close/);
    await core.disturb({ answerDelayMs: 500 });
    await tool.tap();
    await page.goBack();
    await core.receives(/^windowcommand \d+ close/, 2);
    await expect(title).toHaveText('Line');
    // All of this takes place while the answers are still on their way, so two menus are asked for
    // and one is wanted. Waiting for rest makes sure that the other has come too, and that it has
    // neither closed nor doubled the open one.
    await tool.tap();
    await page.goBack();
    await tool.tap();
    await expect(page.getByRole('button', { name: '– – –' })).toBeVisible();
    await editor.isAtRest();
    await expect(title).toHaveText('Line Style');
  });

  test('is closed by a long press on the document', async ({ editor }) => {
    const { page, core } = editor;
    const fingers = new Fingers(await page.context().newCDPSession(page));
    // The finger stays down until the menu for the document has come, as lifting it early would
    // make the press a tap.
    await fingers.touch([await locate(page, [6000, 3750])], 50);
    await core.receives(/^windowcommand \d+ close/);
    await expect(page.locator('#mobile-wizard-title')).toHaveText('Edit');
    await fingers.touch([], 100);
    // One step back leads to the level of the line, not to the menu of the tool, which the long
    // press has closed.
    await page.goBack();
    await expect(page.locator('#mobile-wizard-title')).toHaveText('Line');
  });
});

test('a notice does not close the panel, and a dialog leaves what was open before', async ({ editor }) => {
  const { page } = editor;
  const { panel, row, title } = await openProperties(editor);
  // The notice and the dialog are asked for in one go, so that they come close together and one
  // could push the other away.
  await page.evaluate(() => {
    mivo.Map.THIS!.uiManager.showSnackbar('Ben has joined');
    mivo.Map.THIS!.sendVynCommand('.vyn:WordCountDialog');
  });
  await expect(title).toHaveText('Word Count');
  await editor.sees('Ben has joined');
  // This step belongs to the dialog alone, and the properties below it have to appear again.
  await page.goBack();
  await editor.core.receives(/^windowcommand \d+ close/);
  await expect(row(/^Font Name/)).toBeVisible();
  await expect(panel).toBeVisible();
});

test('a long press on the document closes a dialog for good, and leaves what was open before', async ({
  editor,
}) => {
  const { page } = editor;
  const { panel, row, title } = await openProperties(editor);
  await page.evaluate(() => mivo.Map.THIS!.sendVynCommand('.vyn:WordCountDialog'));
  await expect(title).toHaveText('Word Count');
  const fingers = new Fingers(await page.context().newCDPSession(page));
  await fingers.touch([[150, 200]], 50);
  await expect(panel.getByText('Copy', { exact: true })).toBeVisible();
  await fingers.touch([], 100);
  await editor.core.receives(/^windowcommand \d+ close/);
  // The dialog has been closed in the core, so the way back from the menu of the long press must
  // skip it and show the properties. One more step then closes the panel.
  await page.goBack();
  await expect(row(/^Font Name/)).toBeVisible();
  await page.goBack();
  await expect(panel).toBeHidden();
});

test('a finger pulls the panel down, and lets it come back when it stops early', async ({ editor }) => {
  const { page } = editor;
  const { panel } = await openProperties(editor);
  const fingers = new Fingers(await page.context().newCDPSession(page));
  // Pulls in five equal moves with pauses, for a distance of 60 at 12, 24, 36, 48 and 60 pixels.
  // The place of the panel is measured anew each time, as the finger has to start 8 pixels below
  // its upper edge.
  const pull = async (distance: number): Promise<void> => {
    const { y } = (await panel.boundingBox())!;
    await fingers.touch([[300, y + 8]], 50);
    for (let step = 1; step <= 5; step += 1) await fingers.move([[300, y + 8 + (distance * step) / 5]], 100);
    await fingers.touch([], 100);
  };
  // A pull of 60 pixels is too short to close the panel, and one of 250 is enough.
  await pull(60);
  await expect(panel).toBeVisible();
  await pull(250);
  await expect(panel).toBeHidden();
});

test('the caret stays in sight above the panel', async ({ editor }) => {
  const { page } = editor;
  await editor.open('The roof garden.text');
  const fingers = new Fingers(await page.context().newCDPSession(page));
  // A tap far down puts the caret where the panel will come. The check for more than 450 below
  // makes sure of that before the panel opens.
  await fingers.touch([[150, 640]], 50);
  await fingers.touch([], 100);
  await editor.core.receives(/^mouse type=buttonup/);
  const caret = () =>
    page.evaluate(() => {
      const map = mivo.Map.THIS!;
      // The lower left corner of the caret counts, so its whole foot must be inside the view and
      // not just its top.
      const { y } = map.latLngToContainerPoint(map.docLayer!.ownCaret.bounds!.getSouthWest());
      return { y, isInSight: y > 0 && y <= map.getSize().y };
    });
  await expect.poll(async () => (await caret()).y).toBeGreaterThan(450);
  await openPanel(page);
  await expect.poll(caret).toMatchObject({ isInSight: true });
});

test('the text stays where it is while the keyboard goes and the panel comes', async ({ editor }) => {
  const { page } = editor;
  await editor.open('The roof garden.text');
  const fingers = new Fingers(await page.context().newCDPSession(page));
  await fingers.touch([[150, 330]], 50);
  await fingers.touch([], 100);
  await editor.core.receives(/^mouse type=buttonup/);
  const top = () => page.evaluate(() => mivo.Map.THIS!.getPixelBounds().min.y);
  const height = () => page.evaluate(() => mivo.Map.THIS!.getSize().y);
  // A lower window stands in for the open keyboard. The position is read only once the map has
  // taken on the smaller size, or it would still be the one from before.
  await page.setViewportSize({ width: 390, height: 440 });
  await expect.poll(height).toBeLessThan(400);
  const before = await top();
  // The panel is asked for before the window grows again, so the two changes of size overlap as
  // they do when a keyboard goes.
  await openPanel(page);
  await page.setViewportSize({ width: 390, height: 780 });
  // Once the panel has its room, what is left is no more than before.
  await expect(page.locator('#mobile-wizard')).toHaveCSS('position', 'relative');
  await expect.poll(height).toBeLessThan(400);
  expect(await top()).toBe(before);
});

test('who picks a comment sees its text, and the view goes no further than that takes', async ({
  editor,
}) => {
  const { page } = editor;
  await editor.open('A path under review.text');
  const view = () =>
    page.evaluate(() => {
      const map = mivo.Map.THIS!;
      const { min, max } = map.getPixelBounds();
      const [x, y] = map.comments!.list.all[0]!.position;
      // A comment counts as in sight only when its position lies strictly inside the view, on both
      // axes.
      return { left: min.x, top: min.y, isInSight: x > min.x && x < max.x && y > min.y && y < max.y };
    });
  // At first the comment must be out of sight, or picking it would not have to move the view at
  // all.
  expect(await view()).toMatchObject({ top: 0, isInSight: false });
  await editor.click('Comments');
  await page.locator('#mobile-wizard .mivo-annotation').first().tap();
  await expect.poll(view).toMatchObject({ top: 0, isInSight: true });
  // Going back to the list and picking the same comment again must not move the view further, so
  // its left edge is kept for comparison.
  const { left } = await view();
  await page.goBack();
  await page.locator('#mobile-wizard .mivo-annotation').first().tap();
  // The view should not change this time, so it offers nothing to wait for. The comments that are
  // visible show that the tap has worked.
  await expect(page.locator('#mobile-wizard .mivo-annotation').filter({ visible: true })).toHaveCount(2);
  expect(await view()).toEqual({ left, top: 0, isInSight: true });
});

test('who writes goes on after a look at the panel, as set there', async ({ editor }) => {
  const { page } = editor;
  await editor.open('The roof garden.text');
  const fingers = new Fingers(await page.context().newCDPSession(page));
  await fingers.touch([[150, 250]], 50);
  await fingers.touch([], 100);
  await editor.core.receives(/^mouse type=buttonup/);
  const panel = await openPanel(page);
  await panel.getByRole('button', { name: 'Underline' }).tap();
  await editor.core.receives(/^vyn \.vyn:Underline/);
  await page.getByRole('button', { name: 'Close', exact: true }).tap();
  await expect(panel).toBeHidden();
  await editor.type('Hello');
  // One message for each of the five letters, so all of the word has arrived before the state of
  // the button is checked.
  await editor.core.receives(/^textinput /, 5);
  await expect(page.getByRole('button', { name: 'Underline' })).toHaveAttribute('aria-pressed', 'true');
  expect(await page.evaluate(() => mivo.Map.THIS!.canAcceptKeyboardInput())).toBe(true);
});

test('the menu of a long press is gone once one goes on to something else', async ({ editor }) => {
  const { page } = editor;
  await editor.open('The roof garden.text');
  const fingers = new Fingers(await page.context().newCDPSession(page));
  await fingers.touch([[150, 250]], 50);
  const panel = page.locator('#mobile-wizard');
  await expect(panel.getByText('Copy', { exact: true })).toBeVisible();
  // This global tells whether the panel holds the menu of a long press. It has to be cleared when
  // something else takes the panel, even though the menu was never closed by hand.
  expect(await page.evaluate(() => contextMenuWizard)).toBe(true);
  await fingers.touch([], 100);
  await page.getByRole('button', { name: 'Format' }).tap();
  await expect(panel.getByRole('tab', { name: 'Character' })).toBeVisible();
  expect(await page.evaluate(() => contextMenuWizard)).toBe(false);
  await page.getByRole('button', { name: 'Close', exact: true }).tap();
  await expect(panel).toBeHidden();
});

test('each button opens what it is for at the first tap, whatever is open', async ({ editor }) => {
  const { page } = editor;
  await editor.open('The roof garden.text');
  const title = page.locator('#mobile-wizard-title');
  const button = (name: string) => page.getByRole('button', { name, exact: true }).first();
  // The buttons are tapped in this order with nothing closed in between. The second "Format" comes
  // after the comments, so it also tests the way back to something that was open earlier.
  const titles: [button: string, title: string][] = [
    ['Format', 'Properties'],
    ['Insert', 'Insert'],
    ['Comments', 'Comment'],
    ['Format', 'Properties'],
    ['Menu', 'Menu'],
  ];
  await expect(button('Format')).toBeEnabled();
  for (const [name, expected] of titles) {
    await button(name).tap();
    // The name of the button is given as the message, so that a failure tells which round it was.
    await expect(title, name).toContainText(expected);
  }
  // However many things were opened one after the other, a single step back must close the panel,
  // and one tap must open the menu again.
  await page.goBack();
  await expect(page.locator('#mobile-wizard')).toBeHidden();
  await button('Menu').tap();
  await expect(title).toHaveText('Menu');
});

test('a finger leaves no button lit up', async ({ editor }) => {
  const { row } = await openProperties(editor);
  await hasWholeSidebar(editor);
  const bold = row('Bold');
  for (const state of ['true', 'false']) {
    await bold.tap();
    await expect(bold).toHaveAttribute('aria-pressed', state);
  }
  // The browser still counts the button as hovered after the tap. Without this check, the clear
  // background below could simply mean that no hover was there.
  expect(await bold.evaluate((element) => element.matches(':hover'))).toBe(true);
  await expect(bold.locator('..')).toHaveCSS('background-color', 'rgba(0, 0, 0, 0)');
});

test('the properties open although the network has fallen silent, as soon as the document is back', async ({
  editor,
}) => {
  const { page } = editor;
  // The network has to be set up before the document opens, so that the connection already runs
  // through it.
  const network = await FailingNetwork.under(editor);
  await editor.open('The roof garden.text');
  await page.waitForFunction(() => mivo.Map.THIS!.isPermissionEdit());
  network.fallSilent();
  const button = page.getByRole('button', { name: 'Format', exact: true });
  // The core cannot answer this tap while the network is silent, so the wish to see the properties
  // has to outlast the waiting.
  await button.tap();
  // A slow connection shows that the page is waiting.
  await page.evaluate(() => mivo.Map.THIS!.showBusy('Connecting...'));
  await expect(page.locator('#mobile-wizard')).toContainText('Connecting');
  await page.evaluate(() => mivo.Map.THIS!.hideBusy());
  network.end();
  await page.locator('#mobile-wizard').getByRole('button', { name: 'Font Size' }).tap();
  await expect(page.locator('#mobile-wizard-title')).toHaveText('Font Size');
  // One step leaves the level of the font size, and the other closes the panel.
  for (let step = 0; step < 2; step += 1) await page.goBack();
  await expect(page.locator('#mobile-wizard')).toBeHidden();
  // Who was writing goes on with that.
  expect(await page.evaluate(() => document.activeElement?.id)).toBe('clipboard-area');
});

test('a question that comes before the document fills the screen, and leads back', async ({ editor }) => {
  const { page } = editor;
  // The core does not answer.
  await page.routeWebSocket(/./, () => {});
  await editor.visit('Welcome.txt');
  // The event below needs a listener, so the test waits until the panel for phones exists.
  await page.waitForFunction(() => globalThis.mivo?.Map.THIS?.uiManager?.phonePanel);
  await page.evaluate(() => {
    const list = { type: 'listbox', id: 'charset', text: 'Characters', entries: ['Unicode', 'Western'] };
    const data = { id: '1', type: 'dialog', enabled: true, title: 'Text Import', children: [list] };
    mivo.Map.THIS!.fire('mobilewizard', { data });
  });
  const back = page.getByRole('button', { name: 'Back', exact: true });
  await expect(back).toBeVisible();
  const panel = page.locator('#mobile-wizard');
  // With no document to leave room for, the panel takes nearly the whole height of the screen.
  expect((await panel.boundingBox())!.height).toBeGreaterThan(700);
  await panel.getByRole('button', { name: 'Characters' }).tap();
  // A choice in the list leads back to the question itself, which must stay open and still offer
  // its way back.
  await panel.getByRole('button', { name: 'Western' }).tap();
  await expect(page.locator('#mobile-wizard-title')).toHaveText('Text Import');
  await expect(back).toBeVisible();
});
