import { setTimeout } from 'node:timers/promises';
import { devices, type Browser, type BrowserContextOptions, type Locator } from '@playwright/test';
import type { Core } from '../e2e/core';
import { copyNotice, Editor } from '../e2e/editor';
import type { Place } from '../e2e/fingers';
import { paintPicture } from '../e2e/paint-picture';
import { Dice } from '../e2e/random';
import { drag } from '../e2e/sheet-cells';
import { FailingNetwork } from '../e2e/failing-network';
import { expect, glance, longestWaitMs } from './patience';
import { chooseInTabs } from './tabs';
import { dragWithFinger, swipe, tap } from './thumbs';

/** The same when there is no network, when a silent one ends, when a session is over, and what was copied there with it. */
const outageNotice =
  /^(WebSocket (connection to|is already in CLOSING)|Failed to load resource: (net::(?!.* blob:)|the server responded with a status of (503|404 .*\/((write|close)\/\d+$|clipboard\?))))/;

const usualOutagesMs = [0, 100, 700, 2500, 6000];
/** After half a minute, the page gives a silent network up. A wait of 15 seconds may become so long. */
const rareOutagesMs = [15_000, 35_000];
/** Lasts as long as what one does meanwhile, however busy the machine is. */
export const untilDone = Infinity;

/** What is nearer to the edge of the view would make it scroll when one drags there. */
const edgePixels = 60;

export interface Equipment {
  device: 'desktop' | 'phone' | 'tablet';
  /** Where sockets do not get through, the page asks again and again. */
  isPolling: boolean;
}

const screens: BrowserContextOptions[] = [
  { viewport: { width: 1280, height: 800 } },
  { viewport: { width: 1680, height: 950 } },
  { viewport: { width: 1100, height: 700 }, deviceScaleFactor: 2 },
];

const { defaultBrowserType: _, ...phone } = devices['Pixel 7']!;
const tabletSize = { width: 1180, height: 820 };
const touchScreens = {
  phone,
  tablet: { ...phone, viewport: tabletSize, screen: tabletSize, deviceScaleFactor: 2 },
};

/** Of buttons that tablets and phones have as well. */
const shortcuts = { Bold: 'Control+b', Undo: 'Control+z' };

const picture = paintPicture();

/** Somebody with a device, a network, and chances of their own. */
export class User extends Editor {
  /** What the page said on its console that it should not have to say. */
  readonly complaints: string[] = [];
  readonly diary: string[] = [];
  /** In place of menus. */
  hasTabs = false;
  /** No outage comes any more. */
  hasSteadyNetwork = false;
  private readonly dice: Dice;
  private network!: FailingNetwork;

  private constructor(
    editor: Editor,
    readonly name: string,
    /** Also for the display, and for what this user likes. */
    readonly seed: number,
    readonly equipment: Equipment,
  ) {
    super(editor.page, editor.core);
    this.dice = new Dice(seed);
    this.page.on('pageerror', (error) => this.complain(error.stack ?? String(error)));
    this.page.on('console', (message) => {
      const isBad = message.type() === 'error' || message.type() === 'warning';
      const complaint = `${message.text()} ${message.location().url}`;
      const isExpected = outageNotice.test(complaint) || copyNotice.test(complaint);
      if (isBad && !isExpected) this.complain(complaint);
    });
  }

  private complain(what: string): void {
    this.complaints.push(what);
    this.note(what);
  }

  static async arrive(
    browser: Browser,
    core: Core,
    name: string,
    seed: number,
    equipment: Equipment,
  ): Promise<User> {
    const screen =
      equipment.device === 'desktop' ? screens[seed % screens.length] : touchScreens[equipment.device];
    // Without these, menus would only tell the keys with which one copies and pastes.
    const permissions = ['clipboard-read', 'clipboard-write'];
    const context = await browser.newContext({ ...screen, permissions });
    const user = new User(new Editor(await context.newPage(), core), name, seed, equipment);
    user.page.setDefaultTimeout(longestWaitMs);
    user.network = await FailingNetwork.under(user);
    return user;
  }

  /** Others have fingers. */
  get isAtMouse(): boolean {
    return this.equipment.device === 'desktop';
  }

  /** Its panel stands for the menus, and for most dialogs. */
  get isAtPhone(): boolean {
    return this.equipment.device === 'phone';
  }

  /** Clicks or taps. */
  async use(control: Locator, options?: { timeout: number; trial?: boolean }): Promise<void> {
    await (this.isAtMouse ? control.click(options) : control.tap(options));
  }

  /** With the shortcut where there is a keyboard, and else with the button. */
  async useTool(name: keyof typeof shortcuts): Promise<void> {
    if (this.isAtMouse) await this.press(shortcuts[name]);
    else await (this.hasTabs ? this.choose(name) : this.click(name));
  }

  /** Clicks or taps there. */
  async clickAt(place: Place, count: 1 | 2 = 1): Promise<void> {
    if (this.isAtMouse) await this.page.mouse.click(...place, { clickCount: count });
    else await tap(this, place, count);
  }

  /** With the mouse or a finger. */
  async drag([x, y]: Place, [endX, endY]: Place): Promise<void> {
    if (this.isAtMouse) await drag(this.page, { x, y }, { x: endX, y: endY });
    else await dragWithFinger(this, [x, y], [endX, endY]);
  }

  override async click(name: string): Promise<void> {
    await this.use(this.page.getByRole('button', { name, exact: true }));
  }

  /**
   * Opens menus one in the other, and chooses the last. On a phone, the first is the button that opens the panel, such
   * as "Menu" or "Insert".
   */
  async choose(...names: string[]): Promise<void> {
    if (this.hasTabs) return chooseInTabs(this, names.at(-1)!);
    if (this.isAtPhone) await this.click(names.shift()!);
    for (const name of names) await this.chooseEntry(name);
  }

  /** Of the menu or the panel that is open. */
  async chooseEntry(name: string): Promise<void> {
    const { page } = this;
    const ticked = page.getByRole('menuitemcheckbox', { name, exact: true });
    const entry = this.isAtPhone
      ? page.locator('#mobile-wizard').getByText(name, { exact: true }).filter({ visible: true }).first()
      : // The menu for tables has an "Insert", too.
        page.getByRole('menuitem', { name, exact: true }).or(ticked).last();
    await this.use(entry);
  }

  /** With its button for that. */
  async confirm(dialog: Locator): Promise<void> {
    await this.use(dialog.getByRole('button', { name: 'OK', exact: true }));
    await dialog.waitFor({ state: 'hidden' });
  }

  /** Closes a menu, a dialog or a phone's panel. */
  async leave(opened: Locator): Promise<void> {
    await (this.isAtPhone ? this.page.goBack() : this.press('Escape'));
    await opened.waitFor({ state: 'hidden' });
  }

  /** Who has chosen a format on a phone could choose more. */
  async closePanel(): Promise<void> {
    const panel = this.page.locator('#mobile-wizard');
    const findLevel = async (): Promise<string | undefined> =>
      (await panel.isVisible()) ? panel.locator('#mobile-wizard-title').innerText(glance) : undefined;
    await expect(async () => {
      const level = await findLevel();
      if (level === undefined) return;
      await panel.locator('#mobile-wizard-back').tap({ timeout: 2000 });
      // One more tap on a busy machine could be for the button below the panel, which ends editing.
      await expect.poll(findLevel, { timeout: 5000 }).not.toBe(level);
      expect(await panel.isVisible()).toBe(false);
    }).toPass({ timeout: longestWaitMs });
  }

  /** Turns the wheel or swipes until this is well within the view, or the document ends. */
  async scrollTo(element: Locator): Promise<void> {
    let before: number | undefined;
    await expect(async () => {
      const [box, room] = await Promise.all(
        [element, this.page.locator('#map')].map((element) => element.boundingBox(glance)),
      );
      const middle = room!.y + room!.height / 2;
      const distance = box!.y + box!.height / 2 - middle;
      if (distance === before || Math.abs(distance) + box!.height / 2 < room!.height / 2 - edgePixels) return;
      before = distance;
      if (this.isAtMouse) {
        await this.page.mouse.move(room!.x + room!.width / 2, middle);
        await this.page.mouse.wheel(0, distance);
      } else await swipe(this, -distance);
      throw new Error(`${this.name} is still scrolling.`);
    }).toPass({ timeout: longestWaitMs, intervals: [500] });
  }

  async openAsUsual(documentName: string): Promise<void> {
    await this.open(
      documentName,
      this.equipment.isPolling ? { pageVariables: JSON.stringify({ socketProxy: true }) } : {},
    );
    // Pages keep to themselves what they could not handle, unless somebody wants to read it.
    await this.page.evaluate(() => void (app.console.error = console.error.bind(console)));
  }

  chance(end: number): number {
    return this.dice.chance(end);
  }

  pick<Choice>(choices: readonly Choice[]): Choice {
    return this.dice.pick(choices);
  }

  note(what: string): void {
    this.diary.push(`${new Date().toISOString().slice(11, 23)} ${this.name}: ${what}`);
  }

  /** The tools say so of the next letters. */
  writesInBold(): Promise<boolean> {
    return this.page.evaluate(() => mivo.Map.THIS!.stateChangeHandler.getItemValue('.vyn:Bold') === 'true');
  }

  /** Types while the network fails in one of the ways in which networks do, until it comes back. */
  async loseNetworkDuring(
    work: () => Promise<void>,
    outageMs = this.pick(this.chance(20) > 0 ? usualOutagesMs : rareOutagesMs),
    /** All that was done on a silent line is done when that goes on. */
    mayGoOn = true,
  ): Promise<void> {
    if (this.hasSteadyNetwork) return work();
    const isSilent = this.chance(2) === 0 && mayGoOn;
    // As where the wireless does not reach. Otherwise, only what was connected is dead.
    const isForAll = isSilent && this.chance(2) === 0;
    const isUnnoticed = isForAll && this.chance(2) === 0;
    const kind = `${isUnnoticed ? 'unnoticed ' : ''}${isSilent ? 'silent' : 'broken'}`;
    const duration = outageMs === untilDone ? 'until that is done' : `for ${outageMs} ms`;
    this.note(`${kind} network ${isForAll ? 'for all ' : ''}${duration}`);
    if (isSilent) this.network.fallSilent({ isForAll });
    else this.network.breakDown();
    const working = work();
    await (outageMs === untilDone ? working : setTimeout(outageMs));
    if (isUnnoticed) this.network.endUnnoticed();
    else this.network.end();
    // This is what browsers tell a page.
    if (!isSilent) await this.page.evaluate(() => window.dispatchEvent(new Event('online')));
    await working;
    await this.settle();
  }

  async reconnect(): Promise<void> {
    this.note('loses the connection for a moment');
    this.network.breakDown();
    await this.page.waitForFunction(() => mivo.Map.THIS!.isAway);
    this.network.end();
    await this.settle();
  }

  /** Waits until one sees that the document is away. Something has to be typed first: a silent network is not noticed otherwise. */
  async seesOutage(): Promise<void> {
    if (!this.hasSteadyNetwork) await this.page.waitForFunction(() => mivo.Map.THIS!.isAway);
  }

  /** Waits until the document has all that this user did. */
  async settle(): Promise<void> {
    await expect.poll(() => this.isSettled(), { message: this.name, timeout: longestWaitMs }).toBe(true);
  }

  isSettled(): Promise<boolean> {
    return this.page.evaluate(() => {
      // Who comes back to a page need not wait for the next attempt to connect.
      if (!app.socket!.connected()) window.dispatchEvent(new Event('focus'));
      return mivo.Map.THIS!.isSettled;
    });
  }

  /** From a file of this name. */
  async insertPicture(name: string): Promise<void> {
    const choosing = this.page.waitForEvent('filechooser');
    await this.choose('Insert', 'Local Image...');
    await (await choosing).setFiles({ name, mimeType: 'image/png', buffer: picture });
  }

  async beginComment(): Promise<void> {
    if (this.isAtMouse) await this.press('Control+Alt+c');
    else await this.choose('Insert', this.isAtPhone ? 'Comment' : 'Comment Ctrl + Alt + C');
  }

  /** Into the box that is open, in place of what is there. Where there is no room for one, there is a dialog instead. */
  async writeComment(
    documentName: string,
    text: string,
    { canFail = false, point }: { canFail?: boolean; point?: () => Promise<void> } = {},
  ): Promise<void> {
    const button = this.page
      .locator('[id^="annotation-save-"]')
      .or(this.page.getByRole('dialog').getByRole('button', { name: 'Save', exact: true }))
      .filter({ visible: true })
      .first();
    await button.waitFor();
    await this.press('Control+a');
    const type = (): Promise<void> => this.type(text);
    await this.settle();
    await (canFail && this.chance(2) === 0 ? this.loseNetworkDuring(type) : type());
    // Others may have moved the box below the edge.
    if (this.isAtMouse) await this.scrollTo(button);
    // While the document is away, the text stays open, and one tries again.
    const question = this.page.getByText('Select what your comment is about');
    await expect(async () => {
      if ((await question.isVisible()) && (await this.isSettled())) await point?.();
      if (await button.isVisible()) await this.use(button, { timeout: 1000 });
      await expect(button).toBeHidden();
    }).toPass({ timeout: longestWaitMs });
    await this.saveUntil(documentName, (file) => file.includes(text));
    // Phones show it as soon as they hear of it, which may be a moment after it was saved.
    const isHeard = (text: string): boolean =>
      mivo.Map.THIS!.comments!.list.all.some(({ data }) => data.text === text);
    await this.page.waitForFunction(isHeard, text);
    await this.closePanel();
  }

  /** The file from before may look right, too, while the page still offers the last words. */
  async save(): Promise<void> {
    await this.page.evaluate(saveAndWait);
  }

  async saveUntil(documentName: string, isRight: (file: string) => boolean): Promise<void> {
    await expect(async () => {
      await this.press('Control+s');
      expect(isRight(await this.core.readFile(documentName)), String(isRight)).toBe(true);
    }).toPass({ timeout: longestWaitMs });
  }
}

function saveAndWait(): Promise<void> {
  const map = mivo.Map.THIS!;
  const hooks = new AbortController();
  return new Promise((resolve) => {
    map.on(
      'commandresult',
      ({ commandName }) => {
        if (commandName !== '.vyn:Save') return;
        hooks.abort();
        resolve();
      },
      hooks.signal,
    );
    map.save();
  });
}
