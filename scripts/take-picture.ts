// Takes the pictures of the editor that the README shows: `npm run picture`.
import { setTimeout as sleep } from 'node:timers/promises';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium, type Page } from '@playwright/test';
import { startSampleCore } from '../sample-core/main';
import { buildPage } from './build';
import { findChromium } from './find-programs.mjs';

const pictures = [
  { path: 'docs/editor.png', documentName: 'The roof garden.text' },
  { path: 'docs/spreadsheet.png', documentName: 'A year at home.sheet' },
];

await buildPage();
/**
 * The samples go into a folder of their own, which is removed at the end, so taking pictures
 * leaves the usual documents alone.
 */
const documentsFolder = await mkdtemp(join(tmpdir(), 'documents-'));
/**
 * Port 0 lets the system pick a free one; core.address tells which.
 */
const core = await startSampleCore({ port: 0, documentsFolder, hasSamples: true });
const browser = await chromium.launch({ executablePath: findChromium() });
try {
  for (const { path, documentName } of pictures) {
    // At a scale of 2 the picture measures 2560 by 1600 pixels.
    const page = await browser.newPage({ viewport: { width: 1280, height: 800 }, deviceScaleFactor: 2 });
    await page.goto(`${core.address}open/${documentName}`);
    await page.waitForFunction(() => mivo?.Map.THIS?.initComplete);
    await writeFile(path, await takeWhenStill(page));
    await page.close();
  }
} finally {
  // The order matters: closing the core saves what is unsaved, so its folder has to outlast it.
  await browser.close();
  await core.close();
  await rm(documentsFolder, { recursive: true });
}

/** The pages are painted piece by piece; the picture is complete when nothing changes any more. */
async function takeWhenStill(page: Page): Promise<Buffer> {
  // No screenshot equals an empty buffer, so at least two are taken, half a second apart.
  let picture: Buffer = Buffer.alloc(0);
  for (;;) {
    await sleep(500);
    // A running animation would make each screenshot differ from the one before, and the loop
    // would go on.
    const next = await page.screenshot({ animations: 'disabled' });
    if (next.equals(picture)) return picture;
    picture = next;
  }
}
