import { expect, test, type Editor } from './editor';

test('each failure of the storage is told, and the work goes on', async ({ editor, core }) => {
  await editor.open('Welcome.txt');
  for (const [kind, text] of [
    ['savediskfull', /Save failed due to no disk space left .* \(127\.0\.0\.1:\d+\) administrator/],
    ['savefailed', 'Document cannot be saved. Check your permissions'],
    ['renamefailed', 'Document cannot be renamed. Check your permissions'],
    ['saveunauthorized', 'Document cannot be saved due to expired or invalid access token.'],
    ['saveasfailed', 'Document cannot be exported.'],
  ] as const) {
    await core.push(`error: cmd=storage kind=${kind}`);
    await editor.sees(text);
    await editor.click('OK');
  }
  await editor.type('x');
  await core.receives(/^textinput .*x$/);
});

test.describe('when someone else has changed the file', () => {
  async function meetConflict(editor: Editor): Promise<void> {
    await editor.core.writeFile('Notes.txt', '');
    await editor.open('Notes.txt');
    await editor.type('mine');
    await editor.core.writeFile('Notes.txt', 'theirs');
    await editor.press('Control+s');
    await editor.sees('What would you like to do with your unsaved changes?');
  }

  test('one can take over their text', async ({ editor, core }) => {
    await meetConflict(editor);
    await editor.click('Discard');
    await editor.sees('Document has changed in storage. Loading the new document.');
    await core.receives(/^load /, 2);
    await editor.isReady();
    await editor.press('Control+End');
    await editor.type('!');
    await editor.saves('theirs!');
  });

  test('one can put the own text in its place', async ({ editor, core }) => {
    await meetConflict(editor);
    await editor.click('Overwrite');
    await core.hasSaved('Notes.txt', 'mine');
    await editor.sees('All changes saved');
  });

  test('one can save to a new file, or leave everything as it is', async ({ editor, core }) => {
    await editor.open('Welcome.txt');
    await core.push('wopi: {"BaseFileName":"Welcome.txt","UserCanNotWriteRelative":false}');
    await core.push('error: cmd=storage kind=documentconflict');
    await editor.click('Cancel');
    await expect(editor.page.locator('dialog')).toHaveCount(0);
    await core.push('error: cmd=storage kind=documentconflict');
    await editor.click('Save to new file');
    await core.receives(/^saveas url=wopi:Welcome_new\.txt /);
  });
});

test('after saving under another name, the page goes on in the new file', async ({ editor, core }) => {
  await core.writeFile('Old.txt', 'old');
  await core.writeFile('New.txt', '');
  await editor.open('Old.txt');
  await core.push(`saveas: url=${core.address}documents/New.txt filename=New.txt`);
  await core.receives(/^load url=\S+New\.txt/);
  await editor.isReady();
  await expect(editor.page.getByLabel('Document name')).toHaveValue('New.txt');
  await editor.type('more');
  await editor.press('Control+s');
  await core.hasSaved('New.txt', 'more');
  await core.hasSaved('Old.txt', 'old');
  await editor.page.reload();
  await editor.isReady();
  await expect(editor.page.getByLabel('Document name')).toHaveValue('New.txt');
});
