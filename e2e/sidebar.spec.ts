import { expect, test } from './editor';

test.use({ coreOptions: { pageVariables: {} } });

test('Enter in a field of the sidebar takes its number over and leads back to the text', async ({
  editor,
}) => {
  const { page, core } = editor;
  await editor.open('The roof garden.text');
  const indent = page.locator('#sidebar-panel #indent input');
  await indent.fill('1.5');
  await indent.press('Enter');
  await editor.type('Here');
  await core.receives(/^textinput .*e$/);
  await expect(indent).toHaveValue('1.5');
  const changes = (await core.received('dialogevent')).filter(({ text }) => text.includes('"value"'));
  expect(changes.map(({ text }) => /"data": "([^"]*)"/.exec(text)?.[1])).toEqual(['1.5']);
  expect((await core.received('key type=input')).map(({ text }) => text)).toEqual([]);
});
