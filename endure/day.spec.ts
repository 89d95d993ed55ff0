import { writeFile } from 'node:fs/promises';
import { test, expect } from '../e2e/editor';
import type { Desk } from './desk';
import { textOffice } from './text-office';
import { User } from './user';

const seeds = (process.env.ENDURE_SEEDS ?? '1').split(',').map(Number);
const rounds = Number(process.env.ENDURE_ROUNDS ?? 2);

for (const seed of seeds)
  test(`a day with a text (seed ${seed})`, async ({ core, browser }, testInfo) => {
    test.setTimeout(600_000);
    const office = textOffice;
    const userCount = 2;
    await core.writeFile(office.documentName, office.createFile(userCount));
    const users: User[] = [];
    const desks: Desk[] = [];
    try {
      for (let place = 0; place < userCount; place += 1) {
        const user = await User.arrive(browser, core, `user ${place + 1}`, seed * 100 + place, {
          isPhone: false,
          isPolling: false,
        });
        users.push(user);
        await user.openAsUsual(office.documentName);
        const desk = office.createDesk(user, place);
        desks.push(desk);
        await desk.sitDown();
      }
      for (let round = 0; round < rounds; round += 1) {
        await Promise.all(
          desks.map(async (desk) => {
            for (let index = 0; index < 5; index += 1) await desk.work();
          }),
        );
        for (const user of users) await user.settle();
        await users[0]!.press('Control+s');
        await expect
          .poll(async () => office.readFile(await core.readFile(office.documentName), userCount))
          .toEqual(desks.map(({ content }) => content));
      }
      expect(users.flatMap(({ complaints }) => complaints)).toEqual([]);
    } finally {
      const diary = users.flatMap(({ diary }) => diary).sort();
      await writeFile(testInfo.outputPath('diary.txt'), diary.join('\n'));
      for (const user of users) await user.page.context().close();
    }
  });
