import { setTimeout } from 'node:timers/promises';
import type { Locator } from '@playwright/test';
import type { Place } from '../e2e/fingers';
import { expect } from './patience';
import { openTab, workWithTabs } from './tabs';
import { fingerChores } from './thumbs';
import { untilDone, type User } from './user';

/** One kind of document, and how several people work in it without getting in each other's way. */
export interface Office<Content> {
  documentName: string;
  /** The document as they find it in the morning. */
  createFile(userCount: number): string;
  createDesk(user: User, place: number): Desk<Content>;
  /** What is at each desk, according to the file. */
  readFile(file: string, userCount: number): Content[];
}

const fastTypistMs = 40;
/** One reads what the page asks before one answers. */
const readingMs = 1500;

/** All of these need the document. */
const vainKeys = ['Control+b', 'Control+y', 'Control+a', 'Control+Home', 'PageDown'];
const vainTools =
  '[id$="_item_bold"], [id$="_item_insertpage"], [id$="_item_deletepage"], .preview-img, .spreadsheet-tab';

/** The part of the document that one user writes in. */
export abstract class Desk<Content> {
  /** What else one does in a day. None of it changes the document in the end. */
  readonly chores: (() => Promise<void>)[] = [];
  /** Those that are still to come before one of them comes again. */
  private readonly deck: (() => Promise<void>)[] = [];
  /** In place of menus. */
  protected readonly likesTabs: boolean;

  constructor(
    readonly user: User,
    readonly place: number,
  ) {
    this.likesTabs = !user.isAtPhone && user.chance(3) === 0;
    if (user.isAtMouse) this.chores.push(() => this.zoom());
    else this.chores.push(...fingerChores(user));
    if (!user.isAtPhone) this.chores.push(() => this.openMenu());
  }

  /** What it must hold by now. */
  abstract readonly content: Content;

  /** Goes to the beginning of this user's part. `contents` is what all parts hold. */
  abstract sitDown(contents: readonly Content[]): Promise<void>;

  protected async openTools(): Promise<void> {
    if (this.likesTabs) await workWithTabs(this.user);
  }

  // ---- What is typed is in the document, or on offer --------------------------------------------------------

  /** What this user wrote and the saved document does not have; empty when all is as it should be. */
  async findLost(saved: readonly Content[]): Promise<string> {
    return this.compare(saved[this.place]!, await this.findOffered());
  }

  /** The same for this user's part, and what the page offers to insert. */
  protected abstract compare(saved: Content, offered: string | undefined): string;

  /** What the page could not find the place of. */
  private async findOffered(): Promise<string | undefined> {
    return (await this.isAsked()) ? (await this.offer.locator('q').textContent())! : undefined;
  }

  /** Where the last words belong. One decides that when the others rest: until then, what they write moves the place. */
  protected isAsked(): Promise<boolean> {
    return this.offer.isVisible();
  }

  private get offer(): Locator {
    return this.user.page.locator('.offered-text');
  }

  /** Answers what the page asks. */
  async tidyUp(saved: readonly Content[]): Promise<void> {
    const text = await this.findOffered();
    if (text === undefined) return;
    const { user } = this;
    const isInserted = user.chance(3) > 0;
    const answer = isInserted ? 'inserts' : 'discards';
    user.note(`is asked where ${JSON.stringify(text)} belongs, and ${answer} it`);
    await setTimeout(readingMs);
    const choose = async (name: string): Promise<void> => {
      await user.click(name);
      // On phones, a key that comes sooner would press the button once more.
      await this.offer.waitFor({ state: 'hidden' });
    };
    if (!isInserted) await choose('Discard');
    await this.goOnWith(saved);
    // What one has pressed to get there may have come to it.
    const wanted = isInserted && (await this.findOffered());
    if (wanted) await this.insertBelow(wanted, () => choose('Insert here'));
    await user.settle();
    await this.pause();
  }

  /** Goes to a free place, and takes the text in there. */
  protected abstract insertBelow(text: string, insert: () => Promise<void>): Promise<void>;

  /** Takes the document as it is. */
  abstract goOnWith(saved: readonly Content[]): Promise<void>;

  // ---- Work -------------------------------------------------------------------------------------------------

  /** Whether the device has what it takes for `meet`. */
  get canLead(): boolean {
    return this.user.isAtMouse;
  }

  /** Works together with one of the others, while the rest of them wait. */
  async meet(_others: readonly Desk<Content>[]): Promise<void> {}

  /** Puts something into the document that stays there at the end of the day, while the others wait. */
  async leaveThings(): Promise<void> {}

  abstract press(key: string): Promise<void>;

  /** Does what the next key is to do, if it does no harm here. */
  protected abstract pressNext(): Promise<void>;

  /** The same with a key that belongs to typing, and so does not need the document. */
  protected abstract typeNext(): Promise<void>;

  /** Leaves what one was at, with nothing selected. */
  abstract stepBack(): Promise<void>;

  /** Goes from view to view until all parts were in sight. `see` tells whether something is there for the first time. */
  abstract lookAround(contents: readonly Content[], see: () => Promise<boolean>): Promise<void>;

  /** Ends what is half done, so that the document has it. */
  async pause(): Promise<void> {}

  /** Goes to where a letter moves nothing else. */
  async beginLine(): Promise<void> {
    await this.pause();
  }

  async work(): Promise<void> {
    if (await this.isAsked()) return;
    const { user } = this;
    const what = user.chance(10);
    if (what < 3) await this.write();
    else if (what < 5) await this.writeThroughOutage();
    else {
      await user.settle();
      await this.dealChore()();
    }
  }

  /** The last letters are still under way when the network fails. All else has arrived. */
  protected async writeThroughOutage(): Promise<void> {
    const { user } = this;
    await user.settle();
    await this.typeOn();
    if (user.chance(3) > 0) await user.loseNetworkDuring(() => this.typeOn());
    else {
      const tryMore = async (): Promise<void> => {
        await this.typeOn();
        await user.seesOutage();
        await this.tryInVain();
        await this.typeOn();
      };
      await user.loseNetworkDuring(tryMore, untilDone, false);
    }
  }

  /** Tries something that needs the document. Nothing comes of it, but what is typed afterwards may have no place. */
  protected async tryInVain(): Promise<void> {
    const { user } = this;
    const { page } = user;
    const pickPlaceIn = async (element: Locator): Promise<Place> => {
      const { x, y, width, height } = (await element.boundingBox())!;
      return [x + (width * (1 + user.chance(8))) / 10, y + (height * (1 + user.chance(8))) / 10];
    };
    const map = page.locator('#map');
    const things = page.locator(`#map, ${vainTools}`).filter({ visible: true });
    const attempts: Record<string, () => Promise<void>> = {
      'to click': async () => user.clickAt(await pickPlaceIn(things.nth(user.chance(await things.count())))),
      'to drag': async () => user.drag(await pickPlaceIn(map), await pickPlaceIn(map)),
    };
    if (user.isAtMouse) attempts['a key'] = () => user.press(user.pick(vainKeys));
    const [what, attempt] = user.pick(Object.entries(attempts));
    user.note(`tries in vain: ${what}`);
    await attempt();
  }

  private dealChore(): () => Promise<void> {
    const { chores, deck, user } = this;
    if (deck.length === 0) deck.push(...chores);
    return deck.splice(user.chance(deck.length), 1)[0]!;
  }

  /** A few words while nothing else happens. */
  async writeInPeace(write = () => this.write(20)): Promise<void> {
    if (!(await this.isAsked())) await write();
    await this.user.settle();
    await this.pause();
  }

  /** The same whether or not the document is there. */
  async typeInPeace(): Promise<void> {
    await this.writeInPeace(() => this.typeOn(20));
  }

  /** The next key would go to the document. */
  async expectKeyboard(): Promise<void> {
    const { name, page, isAtMouse } = this.user;
    // Other screens have a keyboard only while one writes. A real one goes on where nothing else takes the key.
    const free = isAtMouse ? '' : ', body:not(:has(:focus))';
    await expect(page.locator(`#clipboard-area:focus${free}`), name).toHaveCount(1);
  }

  /** Keys come at their own pace, however long the page takes for them. */
  protected async write(count = 5 + this.user.chance(30), pressNext = () => this.pressNext()): Promise<void> {
    await Promise.all(
      Array.from({ length: count }, async (_, index) => {
        await setTimeout(index * fastTypistMs);
        return pressNext();
      }),
    );
  }

  /** Types on, whether or not the document is there. */
  async typeOn(count?: number): Promise<void> {
    await this.write(count, () => this.typeNext());
  }

  // ---- Common chores ----------------------------------------------------------------------------------------

  /** Takes some steps back and forth again. */
  protected async undoAndRedo(count: number): Promise<void> {
    const { user } = this;
    user.note(`undoes and redoes ${count} steps`);
    await user.settle();
    if (!user.isAtMouse && user.chance(2) === 0) return this.tapBackAndForth(count);
    for (const key of ['Control+z', 'Control+y'])
      for (let step = 0; step < count; step += 1) await user.press(key);
    await user.settle();
  }

  /** The buttons say how far one can go back. */
  private async tapBackAndForth(mostSteps: number): Promise<void> {
    const { user } = this;
    const undo = user.page.getByRole('button', { name: 'Undo', exact: true });
    const openTools = async (): Promise<void> => {
      await user.page.waitForFunction(() => app.socket!.delivery.hasToldAll);
      // Another tab comes by itself when a step has selected a shape.
      if (user.hasTabs) await openTab(user, 'Home');
    };
    let count = 0;
    for (await openTools(); count < mostSteps && (await undo.isEnabled()); count += 1) {
      await undo.tap();
      await openTools();
    }
    for (; count > 0; count -= 1) {
      await user.click('Redo');
      await openTools();
    }
  }

  /** Looks at a dialog that these menus lead to. */
  protected async openDialog(...names: readonly string[]): Promise<void> {
    const { user } = this;
    user.note(`opens the dialog ${names.at(-1)}`);
    await user.choose(...names);
    await this.leaveDialog(names.at(-1)!);
  }

  /** `entry` is what has opened it. */
  protected async leaveDialog(entry: string): Promise<void> {
    const { user } = this;
    // On phones, it takes the place of the menu, whose entry has dots behind the name.
    const dialog = user.page.getByRole('dialog').filter({ hasNotText: entry }).first();
    await dialog.waitFor();
    await user.leave(dialog);
  }

  /** Opens a dialog with these menus, chooses something on one of its pages, and confirms that. */
  protected async chooseInDialog(names: readonly string[], page: string, choice: string): Promise<void> {
    const { user } = this;
    user.note(`chooses "${choice}" in the dialog ${names.at(-1)}`);
    await user.settle();
    await user.choose(...names);
    const dialog = user.page.getByRole('dialog').first();
    await user.use(dialog.getByRole('tab', { name: page, exact: true }));
    await dialog.getByLabel(choice, { exact: true }).check();
    await user.confirm(dialog);
    // The tools follow it.
    await user.settle();
  }

  private async zoom(): Promise<void> {
    const { user } = this;
    user.note('zooms');
    await user.page.locator('[id$="_item_zoomin"]').click();
    await this.write();
    await user.page.locator('[id$="_item_zoomout"]').click();
  }

  private async openMenu(): Promise<void> {
    const { user } = this;
    if (user.hasTabs) return this.lookIntoTabs();
    const name = user.pick(['File', 'Edit', 'View', 'Insert', 'Format']);
    user.note(`opens the menu ${name}`);
    await user.choose(name);
    const menu = user.page.getByRole('menu').first();
    await menu.waitFor();
    await user.leave(menu);
  }

  private async lookIntoTabs(): Promise<void> {
    this.user.note('looks into the tabs');
    for (const name of ['File', 'Layout', 'Review', 'Format', 'View', 'Home']) await openTab(this.user, name);
  }
}
