import type { Browser } from '@playwright/test';
import type { Core } from '../e2e/core';
import { Dice } from '../e2e/random';
import type { Desk, Office } from './desk';
import { findLeakingChores } from './leaking-chores';
import { expect, longestWaitMs } from './patience';
import { expectAlike, seeAll, type Sight, useSmallDisplay } from './sight';
import { type Equipment, User } from './user';

/** Shorter days do not look for leaks, which takes longer than they do. */
const roundsToTell = 3;
/** More would only take longer. */
const mostLeakSeekers = 2;

/** Some people who write in one document at the same time. */
export class Day<Content> {
  readonly users: User[] = [];
  private readonly desks: Desk<Content>[] = [];
  private roundCount = 0;

  constructor(
    private readonly office: Office<Content>,
    private readonly core: Core,
    private readonly browser: Browser,
  ) {}

  async begin(seed: number, userCount: number): Promise<void> {
    const { office, core, browser, users, desks } = this;
    await core.writeFile(office.documentName, office.createFile(userCount));
    // Neighbouring days begin with like numbers otherwise.
    const dice = new Dice(seed ** 2);
    await core.disturb({ isForgetful: dice.chance(3) === 0 });
    for (let place = 0; place < userCount; place += 1) {
      const equipment: Equipment = {
        isPolling: dice.chance(3) === 0,
        device: dice.pick(['phone', 'tablet', 'desktop', 'desktop', 'desktop', 'desktop']),
      };
      const user = await User.arrive(browser, core, `user ${place + 1}`, seed * 100 + place, equipment);
      user.note(JSON.stringify(equipment));
      users.push(user);
      await user.openAsUsual(office.documentName);
      desks.push(office.createDesk(user, place));
    }
    const contents = desks.map(({ content }) => content);
    for (const desk of desks) await desk.sitDown(contents);
    for (const user of users) await user.settle();
    // Where the core forgets who comes back, the page knows its user's place by what was written there.
    await this.writeInPeace();
  }

  /** Everybody does some things, and then all of it is in the file. */
  async work(thingsEach: number): Promise<void> {
    const { users, desks } = this;
    const working = desks.map(async (desk) => {
      for (let thing = 0; thing < thingsEach; thing += 1) await desk.work();
    });
    await Promise.all(working);
    for (const user of users) await user.settle();
    await (this.roundCount % 3 === 1 ? this.loseCore() : this.expectPeace());
    for (const user of users) await user.settle();
    await this.expectKeyboards();
    const saved = await this.saveAll();
    for (const [place, desk] of desks.entries()) {
      await desk.tidyUp(saved);
      // Those below find their part by what lies above it.
      saved[place] = desk.content;
    }
    const leaders = desks.filter(({ canLead }) => canLead);
    const leader = leaders[this.roundCount % leaders.length];
    if (leader && desks.length > 1) await leader.meet(desks.filter((desk) => desk !== leader));
    for (const user of users) await user.settle();
    await this.expectKeyboards();
    await this.saveAll();
    await this.expectNobodyElse();
    this.roundCount += 1;
  }

  private async writeInPeace(): Promise<void> {
    await Promise.all(this.desks.map((desk) => desk.writeInPeace()));
  }

  /** While the network is there, no page has to connect anew. */
  private async expectPeace(): Promise<void> {
    const connections = await Promise.all(
      this.users.map(({ page }) => page.evaluateHandle(() => app.socket!.transport)),
    );
    await this.writeInPeace();
    for (const [index, { name }] of this.users.entries()) {
      const isSame = await connections[index]!.evaluate((socket) => socket === app.socket!.transport);
      expect(isSame, `${name} still has the connection of before`).toBe(true);
      await connections[index]!.dispose();
    }
  }

  /** Everybody is away for so long that the core closes the document, types on, and comes back to one that is read anew. */
  private async loseCore(): Promise<void> {
    const { core, desks, users } = this;
    for (const user of users) user.note('the core closes the document');
    const typing = desks.map((desk) => desk.typeInPeace());
    await core.disturb({ isRefusing: true });
    await core.closeDocuments();
    await Promise.all(users.map(({ page }) => page.waitForFunction(() => !app.socket!.connected())));
    await core.disturb({ isRefusing: false });
    await Promise.all(typing);
  }

  /** Who has come back after an outage is not shown twice. */
  private async expectNobodyElse(): Promise<void> {
    const { users } = this;
    const isComplete = (count: number): boolean => Object.keys(mivo.Map.THIS!.viewInfo).length === count;
    for (const { page } of users) await page.waitForFunction(isComplete, users.length);
  }

  private async expectKeyboards(): Promise<void> {
    for (const desk of this.desks) await desk.expectKeyboard();
  }

  /** No chore leaves anything, and neither does a connection that is over. */
  private async findLeaks(): Promise<string[]> {
    for (const user of this.users) user.hasSteadyNetwork = true;
    const seekers = this.desks.slice(0, mostLeakSeekers);
    const leaks = await findLeakingChores(seekers);
    const saved = await this.saveAll();
    for (const desk of seekers) await desk.goOnWith(saved);
    return leaks;
  }

  /** Waits until the file has all that everybody did. */
  private async saveAll(): Promise<Content[]> {
    const { office, core, users, desks } = this;
    let saved: Content[] = [];
    await expect(async () => {
      await users[0]!.save();
      saved = office.readFile(await core.readFile(office.documentName), users.length);
      const lost = await Promise.all(desks.map((desk) => desk.findLost(saved)));
      expect(lost).toEqual(users.map(() => ''));
    }).toPass({ timeout: longestWaitMs });
    return saved;
  }

  /** All pages show the same, also after the core has read the document anew. */
  async end(): Promise<void> {
    const { office, core, users, desks } = this;
    if (this.roundCount >= roundsToTell)
      expect.soft(await this.findLeaks(), 'what stays each time').toEqual([]);
    for (const desk of desks) await desk.leaveThings();
    await this.saveAll();
    const contents = desks.map(({ content }) => content);
    const before = await this.lookAround(contents);
    // Each kind of display has tiles of its own, so the pages of all are compared on the same one.
    const returns = await Promise.all(users.map(useSmallDisplay));
    const [first, ...others] = await this.lookAround(contents);
    for (const [index, sight] of others.entries())
      expectAlike(sight, first!, `what ${users[index + 1]!.name} sees`);
    for (const returnToOwn of returns) await returnToOwn();
    for (const { page } of users) await page.goto('about:blank');
    // Otherwise, the core would go on with what it has in memory.
    await core.closeDocuments();
    for (const user of users) await user.openAsUsual(office.documentName);
    const after = await this.lookAround(contents);
    for (const [index, sight] of after.entries())
      expectAlike(sight, before[index]!, `what ${users[index]!.name} has seen`);
    await this.saveAll();
    // Everybody could go on.
    for (const desk of desks) await desk.sitDown(contents);
    await this.expectKeyboards();
  }

  /** What each user sees. */
  private lookAround(contents: readonly Content[]): Promise<Sight[]> {
    return Promise.all(this.desks.map((desk) => seeAll(desk, contents)));
  }
}
