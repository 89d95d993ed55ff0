/*
 * Opens documents under awkward conditions, an access token full of special characters and a page
 * whose load event comes late, and checks that the editor still starts as usual. Both compare what
 * the page shows with what the core has told or received.
 */
import { expect, test } from './editor';

// The quotes, the script tags, the comment start, the ampersand and the line separator each mean
// something in HTML or in a script.
test.use({ coreOptions: { accessToken: `"</script><!--<script>'&\u2028` } });

test('a document opens in the language of the address, whatever its access token holds', async ({
  editor,
  core,
  page,
}) => {
  const failures: string[] = [];
  page.on('pageerror', (error) => failures.push(error.message));
  page.on('response', (response) => {
    // A redirect does not count as ok, but is no failure here.
    if (!response.ok() && response.status() !== 302) failures.push(`${response.status()} ${response.url()}`);
  });
  await editor.open('Welcome.txt', { lang: 'de' });
  await expect(page.locator('html')).toHaveAttribute('lang', 'de');
  await editor.sees('Alle Änderungen gespeichert');
  expect(await page.evaluate(() => _VYN('.vyn:Bold'))).toBe('Fett');
  expect(failures).toEqual([]);

  // One of each: the page neither connected nor loaded the document a second time.
  expect(await core.received('load url=')).toHaveLength(1);
  expect(await core.received('mivoclient ')).toHaveLength(1);
});

test('a page that takes long to load still shows all that the core has told meanwhile', async ({
  editor,
  page,
}) => {
  await page.route('**/late.png', async (route) => {
    // The picture holds back the page's load event until it is aborted, while the core's messages
    // go on coming in.
    await new Promise((resolve) => setTimeout(resolve, 1500));
    await route.abort();
  });
  await page.addInitScript(() =>
    document.addEventListener('DOMContentLoaded', () => {
      const picture = document.createElement('img');
      picture.src = '/late.png';
      document.head.append(picture);
    }),
  );
  await editor.open('Team meeting, 12 March.text');
  await expect(page.locator('.mivo-ruler')).toBeVisible();
  await expect(page.locator('.cursor-overlay .blinking-cursor')).toBeVisible();
});
