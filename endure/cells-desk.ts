import { addressOf, Cells, placeOf } from '../e2e/typed-cells';
import { Desk } from './desk';
import { letters } from './letters';
import { writeWord } from './screen-keyboard';
import type { User } from './user';

/** Of the columns that each user has in the morning. */
export const columnsEach = 3;
/** All write there; each has another one besides. */
export const sharedSheet = 'One';
export const mostStepsBack = 5;
const ways = ['Enter', 'Enter', 'Enter', 'Tab', 'Tab', 'ArrowUp', 'ArrowLeft', 'ArrowLeft', 'ArrowDown'];

export const headingOf = (place: number): string => `user ${place + 1}`;
export const headingAddressOf = (place: number): string => addressOf({ column: place * columnsEach, row: 1 });

export const ownSheetOf = (place: number): string => `Own ${place + 1}`;

const ownPrefix = 'own ';

export function ofOwnSheet(cells: Iterable<[string, string]>): [string, string][] {
  return [...cells].map(([address, text]) => [`${ownPrefix}${address}`, text]);
}

const isOnOwnSheet = (address: string): boolean => address.startsWith(ownPrefix);

/** Some columns below a heading, and a sheet besides: what they hold, and how one writes there. */
export abstract class CellsDesk extends Desk<Record<string, string>> {
  /** The row of the headings. All below it, in so many columns, is this user's. */
  protected readonly area = { column: this.place * columnsEach, row: 1, width: columnsEach };
  protected readonly cells = new Cells(this.area.column, this.area.row + 1);
  protected readonly ownSheet = ownSheetOf(this.place);
  protected readonly ownCells = new Cells(0, 1);
  /** Each address with all that its cell has held. */
  protected readonly written = new Set<string>();

  constructor(user: User, place: number) {
    super(user, place);
    this.cells.texts.set(headingAddressOf(place), headingOf(place));
    // A finger that begins on the cell selects others from there.
    if (!user.isAtMouse)
      this.chores.splice(0, Infinity, ...this.chores.map((chore) => () => this.comeBackAfter(chore)));
    this.chores.push(() => this.takeBack());
  }

  override get content(): Record<string, string> {
    const cells = [...this.cells.texts, ...ofOwnSheet(this.ownCells.texts)];
    return Object.fromEntries(cells.filter(([, text]) => text !== ''));
  }

  protected override compare(saved: Record<string, string>, offered: string | undefined): string {
    const { content } = this;
    const isOffered = (address: string): boolean =>
      offered !== undefined &&
      offered.includes(content[address] ?? '') &&
      (saved[address] === undefined || this.written.has(`${address} ${saved[address]}`));
    return Object.keys({ ...saved, ...content })
      .filter((address) => saved[address] !== content[address] && !isOffered(address))
      .map((address) => `${address}: "${content[address]}" has become "${saved[address]}"`)
      .join(', ');
  }

  override async goOnWith(saved: readonly Record<string, string>[]): Promise<void> {
    const { cells, ownCells } = this;
    // What one was writing is on offer.
    await this.user.press('Escape');
    await this.press('Enter');
    for (const { texts } of [cells, ownCells]) texts.clear();
    for (const [address, text] of Object.entries(saved[this.place]!))
      if (isOnOwnSheet(address)) ownCells.texts.set(address.slice(ownPrefix.length), text);
      else cells.texts.set(address, text);
    await this.sitDown();
  }

  protected override async insertBelow(text: string, insert: () => Promise<void>): Promise<void> {
    const { cells } = this;
    cells.column = this.area.column;
    await this.sitDown();
    await insert();
    const keys = new Map([
      ['\n', 'Enter'],
      ['\t', 'Tab'],
    ]);
    for (const letter of text) cells.press(keys.get(letter) ?? letter);
  }

  override async sitDown(): Promise<void> {
    await this.openTools();
    await this.openSheet(sharedSheet);
    await this.goTo(this.cells.address);
  }

  override async pause(): Promise<void> {
    if (this.cells.isWriting) await this.press('Enter');
  }

  override async stepBack(): Promise<void> {
    await this.pause();
    await this.goTo('A1');
  }

  /** Through the common sheet, and those of all users. */
  override async lookAround(
    contents: readonly Record<string, string>[],
    see: () => Promise<boolean>,
  ): Promise<void> {
    await this.pause();
    const shared = contents.map((cells) => Object.keys(cells).filter((address) => !isOnOwnSheet(address)));
    await this.lookAtCells(shared, see);
    for (const [place, cells] of contents.entries()) {
      await this.openSheet(ownSheetOf(place));
      await this.user.settle();
      const addresses = Object.keys(cells).filter(isOnOwnSheet);
      await this.lookAtCells([addresses.map((address) => address.slice(ownPrefix.length))], see);
    }
    await this.openSheet(sharedSheet);
  }

  /** Goes down the columns of each part in turn. */
  private async lookAtCells(
    parts: readonly (readonly string[])[],
    see: () => Promise<boolean>,
  ): Promise<void> {
    const { user } = this;
    const places = parts.map((addresses) => addresses.map(placeOf));
    const lastRow = Math.max(1, ...places.flat().map(({ row }) => row));
    const findRow = async (): Promise<number> =>
      placeOf(await user.page.getByLabel('cell address').inputValue()).row;
    await this.goTo('A1');
    for (const part of places) {
      await this.goTo(addressOf({ column: Math.max(0, ...part.map(({ column }) => column)), row: 1 }));
      // Columns that have been in sight here have been so further down, too.
      if (!(await see())) continue;
      while ((await findRow()) < lastRow) {
        await user.press('PageDown');
        await see();
      }
    }
  }

  protected async openSheet(name: string): Promise<void> {
    const tab = this.user.page.getByRole('tab', { name, exact: true });
    // A second tap would be for another name.
    if ((await tab.getAttribute('aria-selected')) !== 'true') await this.user.use(tab);
  }

  /** On a phone or tablet, some of the time with the keyboard on its screen. */
  protected override async write(count?: number, pressNext?: () => Promise<void>): Promise<void> {
    const { user } = this;
    if (user.isAtMouse || user.chance(2) === 0 || !(await this.hasKeyboard()))
      return super.write(count, pressNext);
    for (let cells = 1 + user.chance(4); cells > 0; cells -= 1) await this.writeWords();
  }

  /** Phones show theirs once there is something to write. */
  private hasKeyboard(): Promise<boolean> {
    return this.user.page.evaluate(() => mivo.Map.THIS!.hasFocus());
  }

  /** With the keyboard on the screen, and on to the next cell. */
  protected async writeWords(): Promise<void> {
    const { cells, user } = this;
    for (let words = 1 + user.chance(2); words > 0; words -= 1)
      await writeWord(user, (old, text) => {
        cells.replaceLast(old, text);
        this.noteWritten();
      });
    await this.press('Enter');
  }

  /** Otherwise, half of a cell would be in the document, and half on offer. */
  protected override async tryInVain(): Promise<void> {
    await this.press('Enter');
    await super.tryInVain();
  }

  protected override async pressNext(): Promise<void> {
    const { cells, user } = this;
    // In a cell that is being written, it would change the text.
    if (user.chance(20) === 0 && !cells.isWriting) await this.press('Delete');
    else await this.typeNext();
  }

  protected override async typeNext(): Promise<void> {
    const { area, cells, user } = this;
    const key = user.pick(user.chance(2) > 0 ? letters.cell : ways);
    const column = cells.column - area.column;
    const leaves =
      (column === 0 && key === 'ArrowLeft') ||
      (column === area.width - 1 && key === 'Tab') ||
      (cells.row === area.row + 1 && key === 'ArrowUp');
    await this.press(leaves ? 'Enter' : key);
  }

  override async press(key: string, cells = this.cells): Promise<void> {
    this.noteWritten();
    cells.press(key);
    this.noteWritten();
    this.user.note(`${key} → ${cells.address}`);
    await this.user.press(key);
  }

  /** A core may enter what was only half written when it notices that the connection is gone. */
  private noteWritten(): void {
    for (const cell of [...this.cells.seen, ...ofOwnSheet(this.ownCells.seen)])
      this.written.add(cell.join(' '));
  }

  protected async pressAll(keys: Iterable<string>, cells = this.cells): Promise<void> {
    for (const key of keys) await this.press(key, cells);
  }

  private async takeBack(): Promise<void> {
    // The last change is on this sheet. Enter also ends a line of cells, which one need not find again by the address.
    await this.endLine();
    await this.undoAndRedo(1 + this.user.chance(mostStepsBack));
    await this.goTo(this.cells.address);
  }

  private async comeBackAfter(chore: () => Promise<void>): Promise<void> {
    await this.endLine();
    await this.user.settle();
    await chore();
    await this.goTo(this.cells.address);
  }

  protected async endLine(): Promise<void> {
    await this.pressAll(['x', 'Enter']);
  }

  protected async goTo(address: string): Promise<void> {
    const { page } = this.user;
    // Nobody names a cell before they have seen where rows and columns are now.
    await page.waitForTimeout(300);
    const field = page.getByLabel('cell address');
    await field.click();
    await field.fill(address);
    await field.press('Enter');
    for (const cells of [this.cells, this.ownCells]) cells.endLine();
    await this.isAt(address);
  }

  protected async isAt(address: string): Promise<void> {
    await this.user.page.waitForFunction(
      (address) => document.querySelector<HTMLInputElement>('#addressInput')!.value === address,
      address,
    );
  }
}
