/*
 * Ends sessions in several ways and checks what the page says and whether one can write again. The
 * core pushes a close message with its reason, and where the document is to come back, the
 * connections are cut after that. takesText then shows that keys reach the core again. Who is put
 * out by the owner has to stay out instead, which putOut brings about, and leaves checks that the
 * way to the host page is still open. The last test needs no close message, only a clock that runs
 * ahead.
 */
import { phone } from './devices';
import { expect, test, type Editor } from './editor';

/** Others may have moved the text meanwhile, so that only a click is sure to say where one writes. */
async function takesText(editor: Editor): Promise<void> {
  await editor.isReady();
  await editor.page.mouse.click(600, 300);
  await editor.type('x');
  await editor.core.receives(/^textinput .*x$/);
}

for (const [reason, text] of [
  ['shuttingdown', 'Server is shutting down for maintenance (auto-saving)'],
  ['docdisconnected', 'Oops, there is a problem connecting the document'],
  ['recycling', 'Server is down, restarting automatically. Please wait.'],
  ['documentconflict', 'Loading the new document. Your version is available as revision.'],
  ['versionrestore: prerestore_ack', 'Restoring older revision.'],
  ['reloadafterrename', 'Reloading the document after rename'],
] as const)
  test(`after "close: ${reason}" the page says why and brings the document back`, async ({
    editor,
    core,
  }) => {
    // The clock has to be in place before the page opens, so that the page's timers run on it and
    // can be moved ahead.
    await editor.page.clock.install();
    await editor.open('Welcome.txt');
    await core.push(`close: ${reason}`);
    // What a breaking connection still carried may be lost.
    await editor.sees(text);
    await core.dropConnections();
    await editor.page.clock.fastForward(10_000);
    // Opening sent the first load, so a second one shows that the page has asked for the document
    // again.
    await core.receives(/^load /, 2);
    await takesText(editor);
  });

for (const reason of ['idle', 'oom'])
  test(`after "close: ${reason}" a click brings the document back, also when the server can't be reached yet`, async ({
    editor,
    core,
  }) => {
    await editor.open('Welcome.txt');
    await core.push(`close: ${reason}`);
    const notice = editor.page.getByText('Idle document - please click to reload and resume editing');
    await expect(notice).toBeVisible();
    await core.dropConnections();
    await editor.sees('Not connected');
    // The refusal begins before the click and ends only after the page has said that it goes on
    // trying.
    await core.disturb({ isRefusing: true });
    await notice.click();
    await editor.sees('It comes back by itself.');
    await core.disturb({ isRefusing: false });
    await takesText(editor);
    await editor.seesNo('It comes back by itself.');
  });

async function putOut(editor: Editor): Promise<void> {
  await editor.core.push('close: ownertermination');
  await editor.sees('Session terminated by document owner');
  await editor.click('OK');
}

/** By our own button, which tells the host page. */
async function leaves(editor: Editor): Promise<void> {
  // The listener is on its way to the page before the click and is awaited after it. Added later,
  // it could miss the message.
  const isTold = editor.page.evaluate(
    () =>
      new Promise<void>((resolve) =>
        mivo.Map.THIS!.on('postMessage', ({ msgId }) => msgId === 'UI_Close' && resolve()),
      ),
  );
  await editor.click('Close document');
  await isTold;
}

test('who is put out by the owner stays out, and can leave', async ({ editor }) => {
  await editor.open('Welcome.txt', { closebutton: '1' });
  await putOut(editor);
  await editor.sees('Not connected');
  await editor.page.mouse.click(600, 300);
  await editor.type('x');
  await editor.sees('Not connected');
  // No tool looks as if it still worked.
  await expect(editor.page.locator('#toolbar-up')).toHaveAttribute('inert');
  await leaves(editor);
});

test.describe('on a phone', () => {
  test.use(phone);

  test('who is put out while they write in a cell can leave', async ({ editor }) => {
    await editor.open('The trees of the town.sheet', { closebutton: '1' });
    await editor.type('x');
    await expect(editor.page.getByRole('button', { name: 'Accept' })).toBeVisible();
    await putOut(editor);
    await leaves(editor);
  });
});

test('the page dims when nobody is there, and a click anywhere or the next key wakes it', async ({
  editor,
  core,
}) => {
  await editor.page.clock.install();
  await editor.open('Welcome.txt');
  // Two parts are minutes and seconds, so 16 minutes pass at once.
  await editor.page.clock.fastForward('16:00');
  await editor.sees('Please click to resume editing');
  await core.receives(/^userinactive/);
  await editor.page.mouse.click(20, 400);
  await editor.seesNo('Please click to resume editing');
  await editor.type('x');
  await core.receives(/^textinput .*x$/);
  // Who leaves while an answer is due comes back to a line that seems dead.
  await editor.isAtRest();
  await editor.page.clock.fastForward('16:00');
  await editor.sees('Please click to resume editing');
  // The key that wakes the page also does its work. Backspace takes away the x from before, then y
  // comes in its place: yWelcome. Were the first key swallowed, the file would begin with
  // xyWelcome.
  for (const key of ['Backspace', 'y', 'Control+s']) await editor.press(key);
  await expect.poll(() => core.readFile('Welcome.txt')).toMatch(/^yWelcome/);
  await editor.isAtRest();
  await editor.page.clock.fastForward('16:00');
  await editor.sees('Please click to resume editing');
  await editor.press('Control+f');
  await editor.seesNo('Please click to resume editing');
  await expect(editor.page.locator('#search-input')).toBeFocused();
});
