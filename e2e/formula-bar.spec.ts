import { type Editor, expect, test } from './editor';

async function goTo(editor: Editor, address: string): Promise<void> {
  const field = editor.page.getByLabel('cell address');
  await field.click();
  await editor.type(address);
  await editor.press('Enter');
  await expect(field).toHaveValue(address);
}

/** What the cell with the cursor holds, or will hold. */
async function holds(editor: Editor, formula: string): Promise<void> {
  const read = (): Promise<string | undefined> =>
    editor.page.evaluate(() => {
      const layer = globalThis.mivo?.Map.THIS?.docLayer;
      return layer && 'lastFormula' in layer ? String(layer.lastFormula) : undefined;
    });
  await expect.poll(read).toBe(formula);
}

test('a formula is written in the line above the sheet', async ({ editor }) => {
  await editor.open('A year at home.sheet');
  await goTo(editor, 'F3');
  const line = editor.page.locator('.inputbar_selection_handles');
  await line.click();
  await editor.type('=SUM(B2:B4)*3');
  await editor.press('Shift+ArrowLeft');
  await expect(line.locator('div')).toHaveCount(2);
  await editor.type('2');
  await editor.press('Enter');
  await goTo(editor, 'F3');
  await holds(editor, '=SUM(B2:B4)*2');

  await line.click();
  await editor.type('+1');
  await holds(editor, '=SUM(B2:B4)*2+1');
  await editor.press('Escape');
  await holds(editor, '=SUM(B2:B4)*2');
});

test('a formula outlasts the connection, also when the core has forgotten it', async ({ editor, core }) => {
  await editor.open('A year at home.sheet');
  await goTo(editor, 'F3');
  await editor.page.locator('.inputbar_selection_handles').click();
  await editor.type('=1+2');
  await holds(editor, '=1+2');
  await core.disturb({ isRefusing: true, isForgetful: true });
  // Nobody knows whether the last letters arrive.
  await editor.type('*1');
  await core.dropConnections();
  await expect(editor.page.getByLabel('Formula bar').getByRole('textbox').last()).toBeFocused();
  await editor.type('+3');
  await editor.press('Enter');
  await editor.type('next');
  await editor.press('ArrowUp');
  await editor.press('F2');
  await core.disturb({ isRefusing: false });
  await holds(editor, '=1+2*1+3');
  await editor.type('+4');
  await editor.press('Enter');
  await goTo(editor, 'F3');
  await holds(editor, '=1+2*1+3+4');
  await goTo(editor, 'F4');
  await holds(editor, 'next');
});

test('a formula keeps what is typed before the page hears that the connection is gone', async ({
  editor,
  core,
}) => {
  await editor.open('A year at home.sheet');
  await goTo(editor, 'F3');
  await editor.page.locator('.inputbar_selection_handles').click();
  await editor.type('=1+2');
  await holds(editor, '=1+2');
  await editor.press('ArrowLeft');
  await editor.type('3');
  await holds(editor, '=1+32');
  await core.disturb({ isRefusing: true, isForgetful: true });
  await editor.page.evaluate(() => {
    globalThis.app.socket?.socket?.close();
    document.execCommand('insertText', false, '5');
  });
  await expect(editor.page.getByLabel('Formula bar').getByRole('textbox').last()).toHaveValue('=1+352');
  await editor.type('4');
  await expect(editor.page.getByLabel('Formula bar').getByRole('textbox').last()).toHaveValue('=1+3542');
});

test('a formula keeps its last letters, also when all came before the core had answered the click', async ({
  editor,
  core,
}) => {
  await editor.open('A year at home.sheet');
  await goTo(editor, 'B5');
  await holds(editor, 'We earned');
  await core.disturb({ answerDelayMs: 300, isRefusing: true, isForgetful: true });
  await editor.page.evaluate(() =>
    globalThis.mivo?.Map.THIS?.on('cellformula', ({ formula }) => {
      if (formula.startsWith('=')) globalThis.app.socket?.socket?.close();
    }),
  );
  await goTo(editor, 'F3');
  await editor.page.locator('.inputbar_selection_handles').click();
  await editor.type('=1+2*15');
  await expect(editor.page.getByLabel('Formula bar').getByRole('textbox').last()).toHaveValue('=1+2*15');
});
