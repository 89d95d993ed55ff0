import type { Page } from '@playwright/test';
import { expect, test } from './editor';

const keys = [...'abcdefghijklmno', 'Enter', 'Enter', 'Backspace', 'Backspace', 'Home', 'End'];
const steps = ['ArrowLeft', 'ArrowLeft', 'ArrowLeft', 'ArrowRight'];

/** The same keys for the same seed. */
function* pressKeys(seed: number): Generator<string, never> {
  let state = seed;
  for (;;) {
    state = (state * 48271) % (2 ** 31 - 1);
    yield [...keys, ...steps][state % (keys.length + steps.length)]!;
  }
}

/** What a key makes of a text, with "|" for the caret. */
function write(text: string, key: string): string {
  if (key === 'ArrowLeft') return text.replace(/([^])\|/, '|$1');
  if (key === 'ArrowRight') return text.replace(/\|([^])/, '$1|');
  if (key === 'Home') return text.replace(/(.*)\|/, '|$1');
  if (key === 'End') return text.replace(/\|(.*)/, '$1|');
  if (key === 'Backspace') return text.replace(/[^]?\|/, '|');
  return text.replace('|', `${key === 'Enter' ? '\n' : key}|`);
}

/** Who comes back to the page need not wait for the next attempt to connect. */
async function comeBack(page: Page): Promise<void> {
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
}

for (const seed of [1, 2, 3])
  test(`whatever keys one presses during outages, the text is as if there had been none (${seed})`, async ({
    editor,
    core,
    page,
  }) => {
    await core.writeFile('Text.txt', '');
    await editor.open('Text.txt');
    let text = '|';
    const pressed = pressKeys(seed);
    const press = async (count: number): Promise<void> => {
      for (let index = 0; index < count; index += 1) {
        const key = pressed.next().value;
        text = write(text, key);
        await editor.press(key);
        await page.waitForTimeout(20);
      }
    };
    for (const outageMs of [0, 700, 2000]) {
      await press(10);
      // What is under way when the connection goes may have to be offered instead.
      await page.waitForFunction(() => app.socket!.delivery.isSettled);
      await core.disturb({ isRefusing: true });
      await core.dropConnections();
      await press(10);
      await page.waitForTimeout(outageMs);
      await core.disturb({ isRefusing: false });
      await comeBack(page);
      await press(10);
      await editor.isReady();
      await expect(page.locator('.held-text')).toHaveCount(0);
    }
    await editor.press('Control+s');
    await core.hasSaved('Text.txt', text.replace('|', ''));
  });

test('what one types after a click waits for its place when the text there will have moved', async ({
  editor,
  core,
  page,
}) => {
  await core.writeFile('Text.txt', 'one\ntwo');
  await editor.open('Text.txt');
  await editor.press('End');
  await page.waitForFunction(() => app.socket!.delivery.isSettled);
  await core.disturb({ isRefusing: true });
  await core.dropConnections();
  // By then, nothing lies over the document any more.
  await editor.sees('we cannot connect to your document');
  await editor.press('Enter');
  await editor.type('more');
  await editor.press('Control+z');
  await editor.press('Control+y');
  await page.mouse.click(640, 250);
  await editor.type('there');
  await core.disturb({ isRefusing: false });
  await comeBack(page);
  await editor.sees('This was typed while the document was away');
  await editor.press('Control+End');
  await editor.click('Insert here');
  await editor.press('Control+s');
  await core.hasSaved('Text.txt', 'one\nmore\ntwothere');
});
