/*
 * Checks that fast typing over a slow connection loses, doubles or swaps nothing, and measures the
 * slowest key. Each run types the same text into an empty file of its own, closes the page, and
 * compares what the core has saved. The same keys then go to a blank page with a text field, for
 * comparison.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import { ControlClient } from '../sample-core/control-client';
import { startSampleCore } from '../sample-core/main';
import { median, type Benchmark } from './benchmark';

const runs = 2;
const characterCount = 200;
const pauseMs = 1000 / 30;
/**
 * At one key each 33 ms, four or five more are pressed before the first answer is there.
 */
const answerDelayMs = 150;
const longestSaveMs = 10_000;

const sentence = 'The ferry leaves at noon, so be there by 11:30 - or wait for the next one! ';
/**
 * The sentence has 75 characters, so three of them give 225, of which the first 200 are typed.
 */
const text = sentence.repeat(3).slice(0, characterCount);

/** Somebody types as fast as people can, over a slow connection. */
export const fastTyping: Benchmark = async ({ browser }) => {
  const documentsFolder = await mkdtemp(join(tmpdir(), 'documents-'));
  const core = await startSampleCore({ port: 0, documentsFolder, isControlled: true });
  const arrived = [];
  // With two runs, the median takes the second of the sorted values, which is the slower one.
  const slowestMs = [];
  for (let run = 0; run < runs; run += 1) {
    const path = join(documentsFolder, `${run}.txt`);
    await writeFile(path, '');
    const control = new ControlClient(core.address);
    // The delay of the run before would still apply. It is lifted while the page opens and comes
    // back only for the typing.
    await control.disturb({ answerDelayMs: 0 });
    const page = await browser.newPage();
    await page.goto(`${core.address}open/${run}.txt`);
    await page.waitForFunction(() => mivo?.Map.THIS?.initComplete);
    await control.disturb({ answerDelayMs });
    slowestMs.push(await typeAll(page));
    // The core saves what the last reader leaves behind.
    await page.close();
    arrived.push(countInOrder(await readWhenSaved(path)));
  }
  // The core works in this folder, so it has to end before the folder goes.
  await core.close();
  await rm(documentsFolder, { recursive: true });

  const blankPage = await browser.newPage();
  await blankPage.setContent('<textarea autofocus></textarea>');
  const blankMs = await typeAll(blankPage);
  await blankPage.close();
  return [
    {
      name: `Of ${characterCount} characters typed at 30 a second, with answers after ${answerDelayMs} ms, arrived once and in order`,
      value: Math.min(...arrived),
      unit: 'characters',
    },
    {
      name: 'The slowest of these keys, from its press to the changed field',
      value: median(slowestMs),
      unit: 'ms',
      besides: { name: 'in an empty page with a text field', value: blankMs },
    },
  ];
};

/** Tells how long the page was busy with the slowest key. */
async function typeAll(page: Page): Promise<number> {
  await page.evaluate(() => {
    let beginMs = 0;
    // Capturing at the window comes before the handlers of the field, so their work counts. The
    // input event is heard on its way back up, after the field's own handlers.
    window.addEventListener('keydown', () => (beginMs = performance.now()), { capture: true });
    window.addEventListener('input', () => {
      performance.measure('key', { start: beginMs, end: performance.now() });
    });
  });
  await page.keyboard.type(text, { delay: pauseMs });
  return page.evaluate(() =>
    Math.max(...performance.getEntriesByName('key').map(({ duration }) => duration)),
  );
}

/** The core has saved some of it while the user was still typing. */
async function readWhenSaved(path: string): Promise<string> {
  // Past this time, whatever is in the file is returned, so lost characters lead to a lower count
  // and not to an endless wait.
  const endMs = performance.now() + longestSaveMs;
  for (;;) {
    const saved = await readFile(path, 'utf8');
    if (saved.length >= text.length || performance.now() > endMs) return saved;
    await new Promise((resolve) => setTimeout(resolve, 50));
  }
}

/** How far the saved text is the one that was typed. A character too many counts like one too few. */
function countInOrder(saved: string): number {
  let count = 0;
  // The limit is needed because past the end of both texts, undefined would equal undefined
  // forever.
  while (count < text.length && saved[count] === text[count]) count += 1;
  // If the 100th character is saved twice, 100 match, the text is one too long, and the result is
  // 99.
  return count - Math.max(0, saved.length - text.length);
}
