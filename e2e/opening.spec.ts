import { expect, test } from './editor';

for (const [documentName, text] of [
  ['Refused.txt', 'Failed to load the document. Please ensure the file type is supported'],
  ['Too slow.txt', 'This document is either malformed or is taking more resources than allowed.'],
  ['Storage away.txt', /Failed to read document from storage.*\(127\.0\.0\.1:\d+\)/],
  ['Unknown host.txt', 'Unauthorized WOPI host.'],
  ['Disk full.txt', 'No disk space left on server'],
  ['Too many users.txt', 'This service is limited to 10 documents, and 20 connections total by the admin.'],
  ['Out of service.txt', 'Service is unavailable.'],
] as const)
  test(`"${documentName}" does not open, and the page says why and stops trying`, async ({ editor }) => {
    await editor.visit(documentName);
    await editor.sees(text);
    await editor.click('OK');
    await editor.sees('Not connected');
    await editor.seesNo(/ing\.\.\.$/);
  });

for (const [parameters, text] of [
  ['', 'Wrong or missing WOPISrc parameter'],
  ['WOPISrc=%E0%A4%A&lang=%%', 'Failed to load the document.'],
] as const)
  test(`an address with the parameters "${parameters}" gets an answer`, async ({ editor, core }) => {
    await editor.page.goto(`${core.address}browser/any/app.html?${parameters}`);
    await editor.sees(text);
    await expect(editor.page.locator('dialog')).toHaveCount(1);
  });

test('what an address asks for stays in its own field of the request', async ({ editor, core }) => {
  await editor.open('Welcome.txt', { timestamp: '1 password=x', lang: 'no-such language=<b>' });
  await core.receives(/^load url=\S+ timestamp=1%20password\S+ lang=no-such%20language\S+ device\S+$/);
});

test('a password is asked for until it is right', async ({ editor }) => {
  await editor.visit('Password to view.txt');
  await editor.sees('Document requires password to view.');
  await editor.type('guess');
  await editor.press('Enter');
  await editor.sees('Wrong password provided. Please try again.');
  await editor.type('secret');
  await editor.press('Enter');
  await editor.isReady();
  await editor.sees('All changes saved');
});

test('without the password for changes one can still read', async ({ editor }) => {
  await editor.visit('Password to edit.txt');
  await editor.sees('Hit Cancel to open in view-only mode.');
  await editor.click('Cancel');
  await editor.sees('Read-only');
});

test('a document whose last session is still being closed opens by itself', async ({ editor }) => {
  await editor.visit('Still closing.txt');
  await editor.sees('Cleaning up the document from the last session.');
  await editor.isReady();
  await editor.seesNo('Cleaning up');
});

test('a document that never gets free is given up', async ({ editor }) => {
  await editor.page.clock.install();
  await editor.visit('Always closing.txt');
  await expect(async () => {
    await editor.page.clock.fastForward(50_000);
    await expect(editor.page.getByText('please try again later')).toBeVisible({ timeout: 50 });
  }).toPass({ intervals: [20] });
});

test.describe('with a core that checks tokens', () => {
  test.use({ coreOptions: { accessToken: 'valid' } });

  test('a page with another token is turned away', async ({ editor }) => {
    await editor.visit('Welcome.txt', { pageVariables: '{"accessToken":"outdated"}' });
    await editor.sees('Unauthorized WOPI host.');
  });

  test('a user whose token runs out soon is told so', async ({ editor }) => {
    const accessTokenTTL = String(Date.now() + 5 * 60_000);
    await editor.open('Welcome.txt', { pageVariables: JSON.stringify({ accessTokenTTL }) });
    await editor.sees('Your session will expire in');
  });
});

test.describe('with a sidebar that comes a moment later', () => {
  test.use({ coreOptions: { pageVariables: {} } });

  test('the tiles in sight are asked for once', async ({ editor, core }) => {
    await core.disturb({ imageDelayMs: 300 });
    await editor.open('The roof garden.text');
    await expect(editor.page.locator('#sidebar-panel')).toBeVisible();
    await core.receives(/^tileprocessed/, 12);
    expect(await core.received('tilecombine')).toHaveLength(1);
  });
});
