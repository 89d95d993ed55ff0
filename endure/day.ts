import type { Browser } from '@playwright/test';
import type { Core } from '../e2e/core';
import { expect } from '../e2e/editor';
import { Dice } from '../e2e/random';
import type { Desk, Office } from './desk';
import { examine, type Health, measureWork, readTiles } from './health';
import { type Equipment, User } from './user';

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
    // Neighbouring days begin with like numbers otherwise.
    const dice = new Dice(seed ** 2);
    for (let place = 0; place < userCount; place += 1) {
      const equipment: Equipment = {
        isPolling: dice.chance(3) === 0,
        device: dice.pick(['phone', 'tablet', 'desktop', 'desktop', 'desktop', 'desktop']),
      };
      const user = await User.arrive(browser, core, `user ${place + 1}`, seed * 100 + place, equipment);
      users.push(user);
      await user.openAsUsual(office.documentName);
      desks.push(office.createDesk(user, place));
    }
    const contents = desks.map(({ content }) => content);
    for (const desk of desks) await desk.sitDown(contents);
  }

  /** Everybody does some things, and then all of it is in the file. */
  async work(thingsEach: number): Promise<void> {
    const { users, desks } = this;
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
    const saved = await this.saveAll();
    for (const desk of desks) await desk.tidyUp(saved);
    const leader = desks.find(({ user }) => user.isAtMouse);
    const other = desks.find((desk) => desk !== leader);
    if (leader && other) await leader.meet(other);
    for (const user of users) await user.settle();
    await this.saveAll();
    this.health.push(await Promise.all(users.map(({ page }, index) => examine(page, keysMs[index]!))));
    for (const [index, user] of users.entries()) user.note(JSON.stringify(this.health.at(-1)![index]));
  }

  /** Waits until the file has all that everybody did. */
  private async saveAll(): Promise<Content[]> {
    const { office, core, users, desks } = this;
    let saved: Content[] = [];
    await expect(async () => {
      await users[0]!.page.evaluate(() => mivo.Map.THIS!.save());
      saved = office.readFile(await core.readFile(office.documentName), users.length);
      const lost = await Promise.all(desks.map((desk) => desk.findLost(saved)));
      expect(lost).toEqual(users.map(() => ''));
    }).toPass({ timeout: 30_000 });
    return saved;
  }

  /** After the first rounds, all that a page needs is there. */
  private async findLeaks(): Promise<string[]> {
    const { health, users } = this;
    // In some rounds, a page asks something, and nothing can be typed.
    const keysMs = users.map((_, index) =>
      health
        .slice(1)
        .map((round) => round[index]!.keysMs)
        .filter(Number.isFinite),
    );
    const late = await Promise.all(users.map(({ page }, index) => examine(page, keysMs[index]!.at(-1)!)));
    return (health[1] ?? []).flatMap((second, index) => {
      const before = { ...second, keysMs: keysMs[index]![0]! };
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
    const contents = desks.map(({ content }) => content);
    const before = await Promise.all(desks.map((desk) => this.lookAround(desk, contents)));
    // Once nobody has it open, the core forgets the document.
    for (const { page } of users) await page.goto('about:blank');
    for (const [index, desk] of desks.entries()) {
      await desk.user.openAsUsual(office.documentName);
      const after = await this.lookAround(desk, contents);
      for (const [view, tiles] of after.entries()) {
        const common = Object.keys(tiles).filter((key) => key in before[index]![view]!);
        desk.user.note(`compares ${common.length} of ${Object.keys(tiles).length} tiles`);
        expect(common.length).toBeGreaterThan(0);
        expect(common.filter((key) => tiles[key] !== before[index]![view]![key])).toEqual([]);
      }
    }
    expect(users.flatMap(({ complaints }) => complaints)).toEqual([]);
  }

  /** The tiles in sight where everybody can see the same, and at the user's own part. */
  private async lookAround(
    desk: Desk<Content>,
    contents: readonly Content[],
  ): Promise<Record<string, string>[]> {
    const { user } = desk;
    const views: Record<string, string>[] = [];
    for (const go of [() => desk.stepBack(), () => desk.sitDown(contents)]) {
      await go();
      await user.settle();
      views.push(await readTiles(user.page));
    }
    return views;
  }
}
