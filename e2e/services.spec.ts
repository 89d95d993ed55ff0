/*
 * Goes through three windows on top of one open document, the welcome slides, the signing and the
 * feedback, and finishes each. After the welcome and after the feedback a short word is typed,
 * which has to reach the core: so the keyboard belongs to the document again.
 */
import { expect, test } from './editor';

test('one reads what is new, signs the document, and sends feedback', async ({ editor, core }) => {
  const { page } = editor;
  await editor.open('The roof garden.text', { services: 'on' });
  const news = page.frameLocator('.iframe-welcome-modal');
  for (const number of [1, 2, 3]) await news.locator(`#slide-${number}-button`).click();
  await expect(page.locator('.iframe-welcome-wrap')).toHaveCount(0);
  await editor.type('On');
  // Only the last letter is asked for, so it does not matter whether the word comes in one message
  // or letter by letter.
  await core.receives(/^textinput .*n$/);

  const choose = async (...names: string[]): Promise<void> => {
    for (const name of names)
      await page.locator('#main-menu a').filter({ hasText: name, visible: true }).first().click();
  };
  await choose('File', 'Sign document');
  await editor.click('Login');
  await editor.click('BE');
  await page.getByLabel('Please enter the PIN Code').fill('1234');
  await editor.press('Enter');
  await editor.click('Select passport');
  await page.getByRole('menuitem', { name: 'Town council' }).click();
  await editor.click('Sign');
  await page.getByLabel('Type:').selectOption('PDF');
  await editor.click('OK');
  await editor.sees('Document uploaded.');
  await editor.sees('Signed and validated');
  await core.receives(/^exportsignanduploaddocument$/);

  await choose('Help', 'Send Feedback');
  const feedback = page.frameLocator('.iframe-dialog-modal');
  await feedback.getByRole('button', { name: 'Send' }).click();
  await expect(page.locator('.iframe-dialog-wrap')).toHaveCount(0);
  await editor.type('Up');
  await core.receives(/^textinput .*p$/);
});
