/*
 * Drives an editor against a core that can refuse connections, send broken frames, change its
 * identity or serve two users. The `core` fixture plays the server's part and `editor` the user's.
 * Steps depend on each other, so tests wait for a text on the page or a message at the core before
 * they go on.
 */
import { expect, test } from './editor';

for (const isRead of [true, false])
  test(`a document opens as soon as its server can be reached, ${isRead ? 'after' : 'and takes away'} the notice about that`, async ({
    editor,
    core,
  }) => {
    await core.disturb({ isRefusing: true });
    await editor.visit('Welcome.txt');
    const notice = 'we cannot connect to your document';
    await editor.sees(notice);
    // When this is skipped, the notice is still open as the core comes back, so the last `seesNo`
    // shows that connecting takes it away.
    if (isRead) await editor.click('OK');
    await core.disturb({ isRefusing: false });
    await editor.isReady();
    await editor.seesNo(notice);
    await editor.sees('All changes saved');
  });

test('broken frames do no harm to the good ones around them', async ({ editor, core }) => {
  await editor.open('Welcome.txt');
  await core.push('wopi: {"BaseFileName":');
  await core.push('tile: part=x tileposx=', new Uint8Array([137, 80, 78, 71]));
  await core.push('invalidatecursor: null');
  await core.push('', new Uint8Array([255, 0]));
  // This frame is whole: its message appears only if the four before it have not stopped the
  // handling of frames.
  await core.push('error: cmd=storage kind=savefailed');
  await editor.sees('Document cannot be saved.');
  await editor.click('OK');
  await editor.type('x');
  await core.receives(/^textinput .*x$/);
});

test('another server has other scripts, so the page loads anew with the token in force', async ({
  editor,
  core,
}) => {
  await editor.open('Welcome.txt');
  await editor.page.evaluate(() => app.socket!.renewToken('new'));
  await core.changeIdentity({ Version: '2.0' });
  await core.dropConnections();
  await editor.sees('Server is now reachable. We have to refresh the page now.');
  // Waiting begins before the click, or a quick load could be missed.
  const loading = editor.page.waitForEvent('load');
  await editor.click('RELOAD');
  await loading;
  await editor.isReady();
  await editor.seesNo('refresh the page');
  expect(await editor.page.evaluate(() => accessToken)).toBe('new');
  expect(editor.page.url()).not.toContain('new');
});

test('two users see and keep what the other one writes', async ({ editor, core }) => {
  await core.writeFile('Notes.txt', '');
  await editor.open('Notes.txt');
  const guest = await editor.invite();
  await guest.open('Notes.txt');
  const picture = (): Promise<string> =>
    guest.page.locator('#document-canvas').evaluate((canvas: HTMLCanvasElement) => canvas.toDataURL());
  // The text is painted on a canvas, so a change in its pixels shows that Ann's words have
  // arrived.
  const before = await picture();

  await editor.type('Ann');
  await core.receives(/^textinput .*n$/, 2);
  await expect.poll(picture).not.toBe(before);
  await guest.press('Control+End');
  await guest.type(' & Ben');
  await guest.saves('Ann & Ben');
  await editor.sees('All changes saved');
});
