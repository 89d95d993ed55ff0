/*
 * Lets users work together in a text, a sheet, slides and a drawing, with one test for each seed
 * and kind. The seed goes to the day and, unless the environment sets a number, also decides how
 * many users come. However the day ends, the diaries, the messages to the core and pictures of the
 * pages are written out before the pages close.
 */
import { writeFile } from 'node:fs/promises';
import { expect, test } from '../e2e/editor';
import { Day } from './day';
import { sheetOffice } from './sheet-office';
import { createSlidesOffice } from './slides-office';
import { textOffice } from './text-office';

/** Somebody at a desktop, over a socket, and somebody with a phone that asks again and again. */
const usualSeed = '81';
const seeds = (process.env.ENDURE_SEEDS ?? usualSeed).split(',').map(Number);
const rounds = Number(process.env.ENDURE_ROUNDS ?? 1);
/**
 * Unset, zero or not a number falls back on the seed, which gives 1 to 8 users: 81 % 8 is 1, so
 * the usual seed brings 2.
 */
const userCountOf = (seed: number): number => Number(process.env.ENDURE_USERS) || 1 + (seed % 8);

for (const seed of seeds)
  for (const [kind, office] of Object.entries({
    'a text': textOffice,
    'a sheet': sheetOffice,
    slides: createSlidesOffice('Talk.slides'),
    'a drawing': createSlidesOffice('Plan.drawing'),
  }))
    test(`a day with ${kind}, seed ${seed}`, async ({ core, browser }, testInfo) => {
      const userCount = userCountOf(seed);
      // On a busy machine, each user's page takes its time.
      test.setTimeout((2 + rounds) * (1 + userCount) * 60_000);
      const day = new Day<unknown>(office, core, browser);
      try {
        // Within the try, so that users who came before a failure still get their diaries written
        // and their pages closed.
        await day.begin(seed, userCount);
        // Outside of steps, the test runner gets slower with each key.
        for (let round = 1; round <= rounds; round += 1) await test.step(`round ${round}`, () => day.work(5));
        await day.end();
      } finally {
        const complaints = day.users.flatMap(({ complaints }) => complaints);
        // Soft, as a hard failure would skip the files below.
        expect.soft(complaints, 'on the consoles').toEqual([]);
        for (const user of day.users) user.note(`is settled: ${await user.isSettled().catch(String)}`);
        const diary = day.users
          .flatMap(({ diary }) => diary)
          .sort((one, other) => one.slice(0, 12).localeCompare(other.slice(0, 12)));
        await writeFile(testInfo.outputPath('diary.txt'), diary.join('\n'));
        const heard = (await core.received()).map(
          ({ receivedAtMs, viewId, text }) =>
            `${new Date(receivedAtMs).toISOString().slice(11, 23)} view ${viewId}: ${text.trim().slice(0, 200)}`,
        );
        await writeFile(testInfo.outputPath('heard-by-core.txt'), heard.join('\n'));
        for (const { name, page } of day.users)
          await page
            .screenshot({ path: testInfo.outputPath(`${name}.png`), timeout: 10_000 })
            .catch(() => {});
        await Promise.all(day.users.map(({ page }) => page.context().close()));
      }
    });
