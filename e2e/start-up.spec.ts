import { expect, test } from './editor';

test.use({ coreOptions: { accessToken: `"</script><!--<script>'&\u2028` } });

test('a document opens in the language of the address, whatever its access token holds', async ({
  editor,
  core,
  page,
}) => {
  const failures: string[] = [];
  page.on('pageerror', (error) => failures.push(error.message));
  page.on('response', (response) => {
    if (!response.ok() && response.status() !== 302) failures.push(`${response.status()} ${response.url()}`);
  });
  await editor.open('Welcome.txt', { lang: 'de' });
  await expect(page.locator('html')).toHaveAttribute('lang', 'de');
  await editor.sees('Alle Änderungen gespeichert');
  expect(await page.evaluate(() => _VYN('.vyn:Bold'))).toBe('Fett');
  expect(failures).toEqual([]);

  expect(await core.received('load url=')).toHaveLength(1);
  expect(await core.received('mivoclient ')).toHaveLength(1);
});
