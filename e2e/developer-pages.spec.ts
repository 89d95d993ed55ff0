/*
 * Opens the pages under `browser/latest` that lead to the editor or hold it in frames, and
 * compares what they show with what the core received. The load messages in particular tell
 * whether a document's name survived the way through the addresses.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './editor';

const pageOf = ({ address }: { address: string }, name: string): string => `${address}browser/latest/${name}`;

/**
 * Call it before the page is opened, or early alerts are missed. The array goes on filling after
 * it is returned. Accepting is necessary, as an open alert halts the page.
 */
function alertsOf(page: Page): string[] {
  const alerts: string[] = [];
  page.on('dialog', (dialog) => {
    alerts.push(dialog.message());
    void dialog.accept();
  });
  return alerts;
}

test('"debug.html" posts the token and keeps what else its address says', async ({ page, core }) => {
  // The wait starts before the visit, since the page may post while `goto` is still under way.
  const posted = page.waitForRequest(
    (request) => request.method() === 'POST' && request.url().includes('mivo.html'),
  );
  await page.goto(pageOf(core, 'debug.html?file_path=/tmp/The%20roof%20garden.text&lang=de'));
  const request = await posted;
  // The `%20` of `file_path` is decoded first, and then the whole source is encoded once, slashes
  // included. `lang=de` passes through as it is.
  const source = encodeURIComponent(`${core.address}wopi/files/tmp/The roof garden.text`);
  expect(request.url()).toBe(pageOf(core, `mivo.html?WOPISrc=${source}&lang=de`));
  expect(request.headers()['content-type']).toContain('multipart/form-data');
  await core.receives(/^load url=.*roof.* lang=de/);
});

test('"framed.doc.html" writes into the document, and tells how saving went', async ({ page, core }) => {
  const alerts = alertsOf(page);
  await page.goto(pageOf(core, 'framed.doc.html'));
  await expect(page.locator('#usage')).toBeVisible();
  expect(alerts).toEqual(['Incorrect usage, please follow the instructions at the top of this page.']);

  await page.goto(pageOf(core, 'framed.doc.html?file_path=/Welcome.txt'));
  await core.receives(/^load url=.*Welcome/);
  await expect(page.frameLocator('iframe').getByText('All changes saved')).toBeVisible();
  const status = page.locator('#ModifiedStatus');
  await page.getByRole('button', { name: 'Insert text' }).click();
  await expect(status).toHaveText('Modified');
  await core.disturb({ isSavingBroken: true });
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(status).toHaveText('Error during save');
  await core.disturb({ isSavingBroken: false });
  // Nothing is inserted between the two attempts, so the change that failed to be saved must still
  // count as unsaved.
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(status).toHaveText('Saved');
  expect(await core.readFile('Welcome.txt')).toContain('Type your text and press Insert text');
});

test('"multidocs.html" opens each document once, and shows one at a time', async ({ page, core }) => {
  const alerts = alertsOf(page);
  await page.goto(pageOf(core, 'multidocs.html'));
  const path = page.locator('#path');
  const open = async (name: string): Promise<void> => {
    await path.fill(name);
    await path.press('Enter');
  };
  // A name without an extension opens no frame. It takes no number either: the next document is
  // still `doc-0`.
  await open('/a/without extension');
  await expect(page.locator('iframe')).toHaveCount(0);
  await open('/a/Welcome.txt');
  // It takes the keyboard once it is there.
  await expect(page.locator('#doc-0')).toBeFocused();
  await page.getByText('Add new Document').click();
  await open('/a/Welcome.txt');
  expect(alerts).toEqual(['already opened']);
  await open('/a/50% & <b>#1.txt');
  await expect(page.locator('#doc-link-1')).toHaveText('50% & <b>#1.txt');
  await expect(page.locator('#doc-1')).toBeVisible();
  // The name is encoded twice on its way: `%` becomes `%25` and then `%2525`, a space `%20` and
  // then `%2520`, and `&` becomes `%26` and then `%2526`.
  await core.receives(/^load url=file.*50%2525%2520%2526/);
  await page.locator('#doc-link-0 a').click();
  await expect(page.locator('#doc-1')).toBeHidden();
});
