import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from '@playwright/test';
import { ControlClient } from '../sample-core/control-client';
import { startSampleCore, type SampleCore } from '../sample-core/main';

let core: SampleCore;
let documentsFolder: string;

test.beforeAll(async () => {
  documentsFolder = await mkdtemp(join(tmpdir(), 'documents-'));
  const accessToken = `"</script><!--<script>'&\u2028`;
  core = await startSampleCore({ port: 0, documentsFolder, isControlled: true, accessToken });
});

test.afterAll(async () => {
  await core.close();
  await rm(documentsFolder, { recursive: true });
});

test('a document opens in the language of the address, whatever its access token holds', async ({ page }) => {
  const failures: string[] = [];
  page.on('pageerror', (error) => failures.push(error.message));
  page.on('response', (response) => {
    if (!response.ok() && response.status() !== 302) failures.push(`${response.status()} ${response.url()}`);
  });
  await page.goto(`${core.address}open/Welcome.txt?lang=de`);
  await page.waitForFunction(() => globalThis.mivo?.Map.THIS?.initComplete);
  await expect(page.locator('html')).toHaveAttribute('lang', 'de');
  expect(await page.evaluate(() => _VYN('.vyn:Bold'))).toBe('Fett');
  expect(failures).toEqual([]);

  const control = new ControlClient(core.address);
  expect(await control.received('load url=')).toHaveLength(1);
  expect(await control.received('mivoclient ')).toHaveLength(1);
});

test('a page without a document says so', async ({ page }) => {
  await page.goto(`${core.address}open/Welcome.txt`);
  await page.goto(page.url().replace(/\?.*/, ''));
  await expect(page.getByText('Wrong or missing WOPISrc parameter')).toBeVisible();
});
