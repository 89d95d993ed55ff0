/*
 * Plays both sides of what stands around the document: a test clicks in the page while it pushes
 * messages as the core or lets a second user join. Then it waits for the page's reply, a visible
 * notice or the state of the map. Permission, following another user and the switch between
 * reading and editing on a tablet are checked this way.
 */
import { tablet } from './devices';
import { expect, test } from './editor';

test('who could not edit, as somebody else had the file, can once it is free', async ({ editor, core }) => {
  await editor.open('Welcome.txt');
  await core.push('perm: readonly');
  await core.push('lockfailed: Ann has it');
  await editor.sees(/Ann has it/);
  await editor.click('OK');
  await editor.click('Edit');
  // The click asks for the lock. The request has to be seen before the answer is pushed, so that
  // the permission to edit comes as a reply to it.
  await core.receives(/^attemptlock$/);
  await core.push('perm: edit');
  await expect(editor.page.getByRole('button', { name: 'Edit' })).toBeHidden();
  await editor.page.waitForFunction(() => mivo.Map.THIS!.isPermissionEdit());
});

test('everybody sees who else is here, and can follow them through the document', async ({ editor }) => {
  await editor.open('The lighthouse.txt');
  const other = await editor.invite();
  // The notice goes by itself, maybe before the other page is ready.
  const notice = editor.page.getByText(/has joined/).waitFor();
  await other.open('The lighthouse.txt');
  await notice;
  // The other caret has to go far down, or following it could not move the view beyond 1000
  // pixels.
  await other.press('Control+End');
  await editor.click('2 users');
  await editor.page.locator('.user-list-item').last().click();
  await editor.page.waitForFunction(() => mivo.Map.THIS!.getPixelBounds().min!.y > 1000);
  // Who types is back at their own caret.
  await editor.type('a');
  await editor.page.waitForFunction(() => mivo.Map.THIS!.getPixelBounds().min!.y < 500);
  await other.page.close();
  await editor.sees(/has left/);
});

test.describe('on a tablet', () => {
  test.use(tablet);

  test('one reads first, and goes back to reading', async ({ editor }) => {
    await editor.visit('Welcome.txt');
    await editor.isReady();
    const tools = editor.page.getByRole('toolbar', { name: 'Tools' });
    await editor.sees('Read-only');
    await expect(tools).toBeHidden();
    await editor.click('Edit');
    await expect(tools).toBeVisible();
    await editor.page.evaluate(() => mivo.Map.THIS!.uiManager.enterReadonlyOrClose());
    await editor.sees('Read-only');
    await expect(tools).toBeHidden();
  });
});
