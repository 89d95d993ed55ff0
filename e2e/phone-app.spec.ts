import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, test, type Page } from '@playwright/test';

/** Opens the phone app's page from its files, with a native part that writes down what it is told. */
async function openApp(page: Page, file: string, query: string): Promise<void> {
  await page.addInitScript(() => {
    // This has to be in place before the page's own scripts run, as they greet the native part
    // while they start. The array is global so that a later call can read it.
    const messages: string[] = [];
    const note = (message: string): void => void messages.push(message);
    Object.assign(globalThis, {
      messages,
      MIVOMessageHandler: {
        postMobileMessage: note,
        postMobileError: note,
        postMobileDebug: note,
        isChromeOS: () => false,
      },
    });
  });
  await page.goto(`${pathToFileURL(resolve('dist/phone', file)).href}?${query}`);
}

function readMessages(page: Page): Promise<string[]> {
  return page.evaluate(() => (globalThis as unknown as { messages: string[] }).messages);
}

test('the phone app greets its native part, asks for the document and speaks its language', async ({
  page,
}) => {
  await openApp(page, 'app.html', 'file_path=file:///a%20b.odt&lang=de');
  await page.waitForFunction(() => bundlejsLoaded && fullyLoadedAndReady);
  // Read only after the start is over, so that the count of load messages below covers all of it.
  const messages = await readMessages(page);
  expect(messages[0]).toBe('HULLO');
  expect(messages[1]).toMatch(/^mivoclient 0\.1 /);
  expect(messages[2]).toMatch(/^load url=.* lang=de deviceFormFactor=desktop/);
  expect(messages.filter((message) => message.startsWith('load '))).toHaveLength(1);
  await expect(page.locator('html')).toHaveAttribute('lang', 'de');
  await expect(page.locator('dialog')).toHaveCount(0);
  expect(await page.evaluate(() => HelpFile)).toContain('id="keyboard-shortcuts"');

  const { opened, bytes } = await page.evaluate(() => ({
    opened: window.open('https://a.example/', 'name', 'width=1'),
    bytes: [...new Uint8Array(Base64ToArrayBuffer('AP8='))],
  }));
  expect({ opened, bytes }).toEqual({ opened: null, bytes: [0, 255] });
  // The page gets no window, and the address goes to the native part instead.
  expect((await readMessages(page)).at(-1)).toBe('HYPERLINK https://a.example/');
});

test('on iOS the Command shortcuts of a hardware keyboard reach the text input', async ({ page }) => {
  await openApp(page, 'app-ios.html', 'file_path=file:///a.odt');
  const keys = await page.evaluate(() => {
    const heard: string[] = [];
    MagicKeyDownHandler = (event) => heard.push(event.key);
    // The result is false when a handler has prevented the default of the key, which works only
    // because the event is cancelable.
    const press = (key: string, metaKey: boolean): boolean =>
      window.dispatchEvent(new KeyboardEvent('keydown', { key, metaKey, cancelable: true }));
    return { isLeftAlone: press('a', false), isTaken: !press('b', true), heard };
  });
  expect(keys).toEqual({ isLeftAlone: true, isTaken: true, heard: ['b'] });
});
