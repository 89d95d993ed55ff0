import { setTimeout } from 'node:timers/promises';
import type { Browser } from '@playwright/test';
import type { Core } from '../e2e/core';
import { expect } from '../e2e/editor';
import type { Desk, Office } from './desk';
import { examine, type Health, measureWork, readTiles } from './health';
import { User } from './user';

/** So long after all is done, the last tiles are there. */
const lastTilesMs = 1000;

/**
 * Bars differ with what is selected, a longer document has more tiles, and some keys are dearer than others. What writes
 * comments stays from the first one on, with 40 listeners, and each comment has 26. Among the nodes are the browser's
 * own, up to 1000 steps to undo in the hidden field, and the tools that were built last. Each leak is larger after a long day.
 */
const mostGrowth = { elements: 100, nodes: 3000, listeners: 90, megabytes: 10, keysMs: 400 };

/** Some people who write in one document at the same time. */
export class Day<Content> {
  readonly users: User[] = [];
  private readonly desks: Desk<Content>[] = [];
  /** Of each user's page, after each round. */
  private readonly health: Health[][] = [];

  constructor(
    private readonly office: Office<Content>,
    private readonly core: Core,
  ) {}

  async begin(browser: Browser, seed: number, userCount: number): Promise<void> {
    const { office, core, users, desks } = this;
    await core.writeFile(office.documentName, office.createFile(userCount));
    const touchDevice = office.isForTablets && Math.floor(seed / 4) % 2 > 0 ? 'tablet' : 'phone';
    for (let place = 0; place < userCount; place += 1) {
      // Who works alone has another device every day.
      const number = userCount > 1 ? place : seed;
      const device = number % 4 === 3 ? touchDevice : 'desktop';
      const isPolling = (place + seed) % 3 === 2;
      const user = await User.arrive(browser, core, `user ${place + 1}`, seed * 100 + place, {
        device,
        isPolling,
      });
      users.push(user);
      await user.openAsUsual(office.documentName);
      desks.push(office.createDesk(user, place));
    }
    const contents = desks.map(({ content }) => content);
    for (const desk of desks) await desk.sitDown(contents);
  }

  /** Everybody does some things, and then all of it is in the file. */
  async work(thingsEach: number): Promise<void> {
    const { office, core, users, desks } = this;
    const working = desks.map(async (desk) => {
      for (let thing = 0; thing < thingsEach; thing += 1) await desk.work();
    });
    await Promise.all(working);
    for (const user of users) await user.settle();
    const keysMs = await Promise.all(
      desks.map((desk) => measureWork(desk.user.page, () => desk.writeInPeace())),
    );
    for (const user of users) await user.settle();
    for (const desk of desks) await desk.expectKeyboard();
    await users[0]!.page.evaluate(() => mivo.Map.THIS!.save());
    let saved: Content[] = [];
    await expect
      .poll(
        async () => {
          saved = office.readFile(await core.readFile(office.documentName), users.length);
          return Promise.all(desks.map((desk) => desk.findLost(saved)));
        },
        { timeout: 30_000 },
      )
      .toEqual(users.map(() => ''));
    for (const desk of desks) await desk.tidyUp(saved);
    if (desks[1]) await desks[0]!.meet(desks[1]);
    this.health.push(await Promise.all(users.map(({ page }, index) => examine(page, keysMs[index]!))));
    for (const [index, user] of users.entries()) user.note(JSON.stringify(this.health.at(-1)![index]));
  }

  /** After the first rounds, all that a page needs is there. */
  private async findLeaks(): Promise<string[]> {
    const early = this.health[1];
    const last = this.health.at(-1)!;
    const late = await Promise.all(this.users.map(({ page }, index) => examine(page, last[index]!.keysMs)));
    return (early ?? []).flatMap((before, index) => {
      const now = late[index]!;
      return (Object.keys(mostGrowth) as (keyof typeof mostGrowth)[])
        .filter((what) => now[what] > before[what] + mostGrowth[what])
        .map((what) => `${this.users[index]!.name} has ${now[what]} ${what} instead of ${before[what]}`);
    });
  }

  /** What the pages show is what they show after the core has read the document anew, and nobody has complained. */
  async end(): Promise<void> {
    const { office, users, desks } = this;
    // What an outage has left is not gone at once.
    await expect.poll(() => this.findLeaks()).toEqual([]);
    for (const desk of desks) await desk.stepBack();
    for (const user of users) await user.settle();
    await setTimeout(lastTilesMs);
    const before = await Promise.all(users.map(({ page }) => readTiles(page)));
    // Once nobody has it open, the core forgets the document.
    for (const { page } of users) await page.goto('about:blank');
    for (const [index, user] of users.entries()) {
      await user.openAsUsual(office.documentName);
      await desks[index]!.stepBack();
      await setTimeout(lastTilesMs);
      const after = await readTiles(user.page);
      const common = Object.keys(after).filter((key) => key in before[index]!);
      user.note(`compares ${common.length} tiles`);
      expect(common.length).toBeGreaterThan(0);
      expect(common.filter((key) => after[key] !== before[index]![key])).toEqual([]);
    }
    expect(users.flatMap(({ complaints }) => complaints)).toEqual([]);
  }
}
