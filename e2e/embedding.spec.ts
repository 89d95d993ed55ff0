/*
 * Puts the editor into an iframe of a host page and checks what the two tell each other by
 * `postMessage`, what reaches the core and who has the keyboard. Most tests serve `hostPage` with
 * the `visitHost` fixture, wait in `editorIn` until the document has loaded, send messages with
 * `say` and read the answers from the page's `told` list. That list is the state the helpers
 * share: it grows until a test empties it or the page is loaded anew. Connections are refused,
 * dropped or given messages through `core`.
 */
import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Frame, Page } from '@playwright/test';
import type { Core } from './core';
import { expect, test as base } from './editor';
import { cellsIn } from './typed-cells';

const test = base.extend<{
  /** Shows a page of another server. */
  visitHost(html: string): Promise<void>;
}>({
  // The server answers any path with the HTML last given, so a test that reloads the page gets the
  // same one again.
  visitHost: async ({ page }, use) => {
    let html = '';
    const server = createServer((_request, response) =>
      response.setHeader('Content-Type', 'text/html').end(html),
    );
    server.listen(0);
    // Port 0 lets the system choose a free port, and `address()` knows it only once the server
    // listens.
    await once(server, 'listening');
    await use(async (newHtml) => {
      html = newHtml;
      await page.goto(`http://localhost:${(server.address() as AddressInfo).port}`);
    });
    // The page is still open here, as this fixture depends on it and so ends first. Its idle
    // connections could otherwise keep the server from closing.
    server.closeAllConnections();
    server.close();
  },
});

/** A page with the editor, which keeps what that says in `told`. */
const hostPage = ({ address }: Core, others = ''): string => `<!doctype html>
<iframe name="editor" src="${address}open/Welcome.txt" width="1000" height="700"></iframe>${others}
<script>
  const told = [];
  const say = (message) => frames.editor.postMessage(message, '*');
  addEventListener('message', ({ data }) => {
    told.push(JSON.parse(data));
    if (told.at(-1).Values.Status === 'Document_Loaded') say({ MessageId: 'Host_PostmessageReady' });
  });
</script>`;

async function editorIn(page: Page): Promise<Frame> {
  // This is passed as a string because `told` is a `const` of the page's script: code run in the
  // page can reach it by name, but it is no property of `window`. An old `Document_Loaded`
  // satisfies the wait too, so whoever waits for a second loading has to empty `told` first.
  await page.waitForFunction(`told.some(({ Values }) => Values.Status === 'Document_Loaded')`);
  return page.frame('editor')!;
}

function say(page: Page, ...messages: object[]): Promise<void> {
  // The messages are posted in one go and in this order. They go to the editor as objects, while
  // what comes back is a JSON string that the host page parses.
  return page.evaluate(`for (const message of ${JSON.stringify(messages)}) say(message);`) as Promise<void>;
}

const idsTold = (page: Page): Promise<string[]> => page.evaluate(`told.map(({ MessageId }) => MessageId)`);

for (const hasForm of [false, true])
  test(`the guide's page ${hasForm ? 'with a form ' : ''}embeds the editor, hears of changes and saves them`, async ({
    page,
    core,
    visitHost,
  }) => {
    const guide = await readFile('docs/integration.md', 'utf8');
    // Takes the first two HTML blocks of the guide by their position: the whole page, then the
    // form that stands in for its iframe. Another HTML block before them would be taken for the
    // page.
    const [portal = '', form = ''] = Array.from(
      guide.matchAll(/```html\n(.*?)```/gs),
      ([, html = '']) => html,
    );
    // With a function as the replacement, a `$` in the form is inserted as it is and not read as a
    // pattern.
    const example = hasForm ? portal.replace(/<iframe.*<\/iframe>\n/s, () => form) : portal;
    await visitHost(example.replaceAll(/(?<=127\.0\.0\.1(:|%3A))9980/g, new URL(core.address).port));
    await expect(page.getByText('Saved', { exact: true })).toBeVisible();
    // Whoever was at something else on the page writes after one click.
    await page.getByRole('button', { name: 'Save', exact: true }).click();
    await page.frameLocator('iframe').locator('#map').click();
    await page.keyboard.type('Hello ');
    // "Saved" was on the page before, so without this step the next wait for it could end before
    // the new save is done, and the file is read only once.
    await expect(page.getByText('Modified', { exact: true })).toBeVisible();
    await page.getByRole('button', { name: 'Save', exact: true }).click();
    await expect(page.getByText('Saved', { exact: true })).toBeVisible();
    expect(await core.readFile('Welcome.txt')).toContain('Hello ');
    // The first frame is the page itself, the second the editor. The policy is read inside the
    // editor because it depends on what the iframe in the guide allows.
    const isPasteAllowed = page
      .frames()[1]!
      .evaluate('document.featurePolicy.allowsFeature("clipboard-read")');
    expect(await isPasteAllowed).toBe(true);
  });

test("the host page hears of a document that can't be loaded", async ({ page, core }) => {
  for (const name of ['Refused.txt', 'Storage away.txt']) {
    // This host page comes from the core itself and writes out the messages it hears, so the test
    // looks for one as text.
    await page.goto(`${core.address}host/${name}`);
    await expect(page.getByText('← App_LoadingStatus {"Status":"Failed"}')).toBeVisible();
  }
});

test('nobody but the page right around the editor can steer it', async ({ page, core, visitHost }) => {
  const endSession = `postMessage('{"MessageId":"Close_Session"}', '*')`;
  await visitHost(hostPage(core));
  const editor = await editorIn(page);
  await editor.evaluate(() => {
    // Counts what arrives in the editor's window, whether or not the editor obeys it. Without the
    // count, an empty result at the end could just mean that nothing had arrived yet.
    Object.assign(window, { heard: 0 });
    window.addEventListener('message', () => (window as unknown as { heard: number }).heard++);
  });
  // Its own page, a frame beside it, and one that has no origin.
  await editor.evaluate(endSession);
  await page.evaluate((call) => {
    // With `allow-same-origin` the frame has the origin of the host page, without it an opaque
    // one. Both send from a window that is not the editor's parent.
    for (const sandbox of ['allow-scripts allow-same-origin', 'allow-scripts']) {
      const frame = document.createElement('iframe');
      frame.setAttribute('sandbox', sandbox);
      frame.srcdoc = `<script>parent.frames.editor.${call}</script>`;
      document.body.append(frame);
    }
  }, endSession);
  await editor.waitForFunction(() => (globalThis as unknown as { heard: number }).heard === 3);
  // The host page itself is still obeyed. Its answer also comes after the three other messages, so
  // the core is asked only when those have been dealt with.
  await say(page, { MessageId: 'Get_Views' });
  await expect.poll(() => idsTold(page)).toContain('Get_Views_Resp');
  expect(await core.received('closedocument')).toEqual([]);
});

test('what a hostile host says becomes no markup, no style, no address and no message of its own', async ({
  page,
  core,
  visitHost,
}) => {
  // Parsed as HTML, this would close an attribute and add an image whose failed loading sets
  // `isTaken`. Shown as text, it does nothing, and the test finds it on screen.
  const markup = `"><img src=x onerror="window.isTaken = true">`;
  await visitHost(hostPage(core));
  const editor = await editorIn(page);
  // The list is compared as a whole below, so what opening the document has sent must not be in
  // it.
  await core.forgetReceived();
  await say(
    page,
    { MessageId: 'Insert_Button', Values: { id: markup, imgurl: 'javascript:isTaken=true', hint: markup } },
    {
      MessageId: 'Insert_Button',
      Values: { id: 'b', imgurl: 'https://x/"); } body { display: none } a { b: url("', hint: 'B' },
    },
    { MessageId: 'Hide_Button', Values: { id: `"], body, [a="` } },
    { MessageId: 'Hide_Menu_Item', Values: { id: `"], body, [a="` } },
    { MessageId: 'Disable_Default_UIAction', Values: { action: '__proto__', disable: { UI_Save: true } } },
    { MessageId: 'Action_ShowBusy', Values: { Label: markup } },
    { MessageId: 'Reset_Access_Token', Values: { token: 'a\nclosedocument' } },
    { MessageId: 'Action_Export', Values: { Format: 'pdf options=x\nclosedocument' } },
    { MessageId: 'Action_Paste', Values: { Mimetype: 'text/plain\nclosedocument', Data: 'x' } },
    { MessageId: 'Action_RemoveView', Values: { ViewId: '0\nclosedocument' } },
    { MessageId: 'CallPythonScript', ScriptFile: 'a.py$b?c', Function: 'd\nclosedocument', Values: {} },
    'no message' as unknown as object,
    { MessageId: { toString: 'x' } },
  );
  await expect(editor.getByText(markup).first()).toBeVisible();
  // This save comes last and marks the end: when the core has it, the messages before it have had
  // their turn.
  await say(page, { MessageId: 'Action_Save', Values: { ExtendedData: 'a b\nclosedocument' } });
  await core.receives(/^save /);
  // Apart from tiles, client state and pings, one line may have reached the core. The space and
  // the line break of the value arrive as `%20` and `%0A`, so `closedocument` stays part of the
  // save and does not become a line of its own.
  expect(
    (await core.received()).map(({ text }) => text).filter((text) => !/^(tile|client|ping)/.test(text)),
  ).toEqual(['save dontTerminateEdit=0 dontSaveIfUnmodified=0 extendedData=a%20b%0Aclosedocument']);
  expect(
    await editor.evaluate(() => ['isTaken' in window, document.querySelectorAll('[onerror]').length]),
  ).toEqual([false, 0]);
  // One of the image addresses and the two ids with `body` in them would hide the whole page if
  // they got into a style sheet or a selector unescaped.
  await expect(editor.locator('body')).toBeVisible();
});

test('once the storage names an origin, no other host page hears anything', async ({
  page,
  core,
  visitHost,
}) => {
  await visitHost(hostPage(core));
  await editorIn(page);
  await core.push('wopi: {"BaseFileName":"Welcome.txt","PostMessageOrigin":"https://portal.example"}');
  // This second message names no origin, so the one named before has to stay in force. The new
  // file name in the field shows that the page has taken in both.
  await core.push('wopi: {"BaseFileName":"Other.txt"}');
  await expect(page.frameLocator('iframe').getByLabel('Document name')).toHaveValue('Other.txt');
  await page.evaluate('told.length = 0');
  await say(page, { MessageId: 'Get_Views' }, { MessageId: 'Action_Save' });
  // The save arrives, so the editor still obeys this page and merely tells it nothing. `Get_Views`
  // was sent before it, and its answer would be due by now.
  await core.receives(/^save /);
  expect(await idsTold(page)).toEqual([]);
});

test('what the host page has hidden is still hidden after a lost connection', async ({
  page,
  core,
  visitHost,
}) => {
  await visitHost(hostPage(core));
  const editor = await editorIn(page);
  const save = editor.locator('#menu-save');
  await editor.getByRole('menuitem', { name: 'File' }).click();
  await expect(save).toBeVisible();
  await say(page, { MessageId: 'Hide_Menu_Item', Values: { id: 'save' } });
  await expect(save).toBeHidden();
  // Otherwise `editorIn` would find the `Document_Loaded` of the first connection and not wait for
  // the second.
  await page.evaluate('told.length = 0');
  await core.dropConnections();
  await editorIn(page);
  // The open menu stays, and the new ones come when it is closed.
  await page.keyboard.press('Escape');
  await editor.getByRole('menuitem', { name: 'File' }).click();
  // The visible print entry proves that the menu is open. In a closed menu the save entry would be
  // hidden anyway.
  await expect(editor.locator('#menu-print')).toBeVisible();
  await expect(save).toBeHidden();
});

test('while the document is away, the host page hears what is unsaved, its save waits, and closing asks first', async ({
  page,
  core,
  visitHost,
}) => {
  await visitHost(hostPage(core).replace('Welcome.txt', 'Welcome.txt?closebutton=1'));
  const editor = await editorIn(page);
  const told = (id: string): Promise<unknown[]> =>
    page.evaluate(`told.filter(({ MessageId }) => MessageId === '${id}').map(({ Values }) => Values)`);
  await editor.locator('#map').click();
  await expect.poll(() => told('Doc_ModifiedStatus')).toEqual([{ Modified: false }]);
  // Otherwise nobody knows where the click has led, and what one types is offered.
  await editor.waitForFunction(() => app.socket!.delivery.hasToldAll);

  // Refusing comes before dropping, or the page could connect again at once and would not be away.
  await core.disturb({ isRefusing: true });
  await core.dropConnections();
  await editor.waitForFunction(() => mivo.Map.THIS!.isAway);
  await page.keyboard.type('Hello ');
  await expect.poll(async () => (await told('Doc_ModifiedStatus')).at(-1)).toEqual({ Modified: true });
  await say(page, { MessageId: 'Action_Save', Values: { Notify: true } });
  await say(page, { MessageId: 'Action_SaveAs', Values: { Filename: 'Copy.txt', Notify: true } });
  // Two saves were asked for, but while the document is away there is one answer, a failure. The
  // success follows below, after the core accepts connections again.
  await expect.poll(() => told('Action_Save_Resp')).toEqual([{ success: false }]);
  // Typed after the save was asked for, and yet the file holds "Hello again " in the end: the
  // waiting save takes along what is written meanwhile.
  await page.keyboard.type('again ');
  await editor.locator('#closebutton').click();
  await editor.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();

  await core.disturb({ isRefusing: false });
  await expect.poll(() => told('Action_Save_Resp')).toEqual([{ success: false }, { success: true }]);
  expect(await core.readFile('Welcome.txt')).toContain('Hello again ');
  await expect.poll(async () => (await told('Doc_ModifiedStatus')).at(-1)).toEqual({ Modified: false });
  // Cancelling has kept the document open. With nothing unsaved, the same button then closes it
  // without a question, and the host page hears of that once.
  expect(await told('UI_Close')).toEqual([]);
  await editor.locator('#closebutton').click();
  await expect.poll(() => told('UI_Close')).toHaveLength(1);
});

test('who writes in a cell while the host page saves writes on there, and goes on as usual', async ({
  page,
  core,
  visitHost,
}) => {
  await core.writeFile('Costs.sheet', JSON.stringify({ sheets: [{ name: 'One' }] }));
  await visitHost(hostPage(core).replace('Welcome.txt', 'Costs.sheet'));
  const editor = await editorIn(page);
  // Asks for a save as the host page does, then polls the file until its cells hold exactly these
  // texts in this order.
  const saves = async (...texts: string[]): Promise<void> => {
    await say(page, { MessageId: 'Action_Save' });
    await expect.poll(async () => Object.values(cellsIn(await core.readFile('Costs.sheet')))).toEqual(texts);
  };
  await editor.locator('#map').click();
  await page.keyboard.type('Total revenue');
  await saves('Total revenue');
  // One thinks about it for a while.
  await page.waitForTimeout(1500);
  // Neither a click nor F2 comes before this, so the text must go on in the same cell. If the save
  // had ended the writing, these letters would replace "Total revenue".
  await page.keyboard.type(' in March');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type('12');
  await saves('Total revenue in March', '12');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type('34');
  await saves('Total revenue in March', '12', '34');
  // Arrow keys still lead through a text that one corrects.
  for (const key of ['Enter', 'ArrowUp', 'F2']) await page.keyboard.press(key);
  await page.waitForTimeout(1000);
  await say(page, { MessageId: 'Action_Save' });
  // Three saves came from `saves`, and this is the fourth. The file does not change with it, so
  // only the core can tell that it has arrived.
  await core.receives(/^save /, 4);
  await page.keyboard.press('ArrowLeft');
  await page.keyboard.type('5');
  // From the end of "34", ArrowLeft leads between the two digits, and the 5 makes it "354". Had
  // the arrow left the cell, the 5 would stand elsewhere.
  await saves('Total revenue in March', '12', '354');
  // Whoever has seen that their own save has closed it is out of that text.
  await page.keyboard.press('Control+s');
  await page.waitForTimeout(1500);
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type('6');
  await saves('Total revenue in March', '12', '354', '6');
  await page.keyboard.press('ArrowDown');
  await page.keyboard.type('7');
  await saves('Total revenue in March', '12', '354', '6', '7');
});

test('who was put out by the owner leaves by our own button, and the host page hears of that', async ({
  page,
  core,
  visitHost,
}) => {
  await visitHost(hostPage(core).replace('Welcome.txt', 'Welcome.txt?closebutton=1'));
  const editor = await editorIn(page);
  await core.push('close: ownertermination');
  await editor.getByRole('button', { name: 'OK' }).click();
  await editor.getByRole('button', { name: 'Close document' }).click();
  // `told` holds everything since the page was loaded, so only its end is compared, including the
  // order.
  await expect
    .poll(async () => (await idsTold(page)).slice(-3))
    .toEqual(['Session_Closed', 'close', 'UI_Close']);
});

test('in a small frame that appears late, all menus and the way out can be reached', async ({
  page,
  core,
  visitHost,
}) => {
  // An iframe with `display: none` has no size, so the editor starts without any room and has to
  // arrange its menus when it is shown with 480 pixels.
  const narrow = hostPage(core)
    .replace('Welcome.txt', 'Welcome.txt?closebutton=1')
    .replace('width="1000"', 'width="480" style="display: none"');
  await visitHost(narrow);
  const editor = await editorIn(page);
  await page.evaluate(`document.querySelector('iframe').style.display = ''`);
  await editor.locator('.top-tools > .is-end').click();
  await editor.getByRole('menuitem', { name: 'Help' }).click();
  await expect(editor.locator('#menu-about')).toBeVisible();
  await page.keyboard.press('Escape');
  await editor.locator('#closebutton').click();
  await expect.poll(() => idsTold(page)).toContain('UI_Close');
});

test('the keyboard is in the document from the start, unless one turns to a field of the host page', async ({
  page,
  core,
  visitHost,
}) => {
  // While the core refuses, the document cannot load, so the focus checked next does not depend on
  // an open document.
  await core.disturb({ isRefusing: true });
  await visitHost(hostPage(core, '<input />'));
  await expect(page.locator('iframe')).toBeFocused();
  const field = page.locator('input');
  // The editor's scripts are still starting, and may take the keyboard once more.
  await expect(async () => {
    // The whole block is repeated until the field has kept the keyboard for half a second after
    // being focused.
    await field.focus();
    await page.waitForTimeout(500);
    await expect(field).toBeFocused({ timeout: 100 });
  }).toPass();
  await core.disturb({ isRefusing: false });
  await editorIn(page);
  await page.keyboard.type('Search');
  await expect(field).toHaveValue('Search');

  // The second half is the opposite case: after the reload nobody turns to the field, and the
  // typed text has to reach the document.
  await page.reload();
  await editorIn(page);
  await page.keyboard.type('Hello');
  await core.receives(/^textinput .*H/);
});

test('a sheet that the host page hides, also while it opens, has its cells below their headers', async ({
  editor,
  page,
}) => {
  await page.goto(editor.address);
  await page.setContent(
    `<iframe style="width: 1200px; height: 700px" hidden src="${editor.address}open/The trees of the town.sheet"></iframe>`,
  );
  const frame = page.frames()[1]!;
  const setHidden = (isHidden: boolean): Promise<void> =>
    page
      .locator('iframe')
      .evaluate((element, value) => void element.toggleAttribute('hidden', value), isHidden);
  const corner = (): Promise<number[]> =>
    frame.evaluate(() => {
      const { min } = mivo.Map.THIS!.getPixelBounds();
      return [document.getElementById('map')!.offsetLeft, min.x, min.y];
    });
  // The iframe is still hidden here. Waiting for the cell cursor makes sure that the sheet has
  // opened without a size before it is first shown.
  await frame.waitForFunction(() => globalThis.mivo?.Map.THIS?.docLayer?.sheets?.cells.cursor.corePixels);
  await setHidden(false);
  // The map starts 49 pixels from the left, and the view starts at the very top left of the sheet.
  // Any scrolling left over from the time without a size would show in the last two numbers.
  await expect.poll(corner).toEqual([49, 0, 0]);
  await setHidden(true);
  // Being hidden takes effect in the frame a little later. Shown again too early, the editor might
  // not have noticed the size of zero at all.
  await frame.waitForFunction(() => document.getElementById('map')!.offsetWidth === 0);
  await page.waitForTimeout(100);
  await setHidden(false);
  await expect.poll(corner).toEqual([49, 0, 0]);
});
