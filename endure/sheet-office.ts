import { expect } from '../e2e/editor';
import { setTimeout } from 'node:timers/promises';
import { drag, findCell, findFillCorner } from '../e2e/sheet-cells';
import { Cells, cellsIn } from '../e2e/typed-cells';
import { Desk, type Office } from './desk';
import { letters } from './letters';
import { pressLong } from './thumbs';
import type { User } from './user';

const columnsEach = 3;
const mostStepsBack = 5;
const firstRow = 2;
/** Taps that follow sooner are one double tap. */
const doubleTapMs = 500;
const keys = [
  ...['Enter', 'Enter', 'Enter', 'Tab', 'Tab', 'ArrowUp', 'ArrowLeft', 'ArrowLeft', 'ArrowDown', 'Delete'],
];

const formats = [
  ['Align Text', 'Centered'],
  ['Number Format', 'Percent'],
  ['Number Format', 'General'],
] as const;

const dialogs = [
  ['Format', 'Cells...'],
  ['Data', 'Sort...'],
  ['Format', 'Rows', 'Height...'],
] as const;

/** Each user has some columns, and a sheet besides. */
export const sheetOffice: Office<Record<string, string>> = {
  documentName: 'Costs.sheet',

  createFile(userCount) {
    const own = Array.from({ length: userCount }, (_, place) => ownSheetOf(place));
    return JSON.stringify({ sheets: ['One', ...own].map((name) => ({ name, cells: {} })) });
  },

  createDesk: (user, place) => new Columns(user, place),

  readFile(file, userCount) {
    // Others are there for their formats.
    const readCells = (sheet: number): [string, string][] =>
      Object.entries(cellsIn(file, sheet)).filter(([, text]) => text !== '');
    const cells = readCells(0);
    return Array.from({ length: userCount }, (_, place) =>
      Object.fromEntries([
        ...cells.filter(([address]) => placeOf(address) === place),
        ...ofOwnSheet(readCells(place + 1)),
      ]),
    );
  },
};

function placeOf(address: string): number {
  return Math.floor((address.charCodeAt(0) - 65) / columnsEach);
}

const ownSheetOf = (place: number): string => `Own ${place + 1}`;

function ofOwnSheet(cells: Iterable<[string, string]>): [string, string][] {
  return [...cells].map(([address, text]) => [`own ${address}`, text]);
}

class Columns extends Desk<Record<string, string>> {
  private readonly cells = new Cells(this.place * columnsEach, firstRow);
  private readonly ownCells = new Cells(0, 1);
  /** Each address with all that its cell has held. */
  private readonly written = new Set<string>();

  constructor(user: User, place: number) {
    super(user, place);
    // A finger that begins on the cell selects others from there.
    if (!user.isAtMouse)
      this.chores.splice(0, Infinity, ...this.chores.map((chore) => () => this.comeBackAfter(chore)));
    this.chores.push(
      () => this.takeBack(),
      () => this.calculate(),
      () => this.writeInOwnSheet(),
    );
    if (user.isAtMouse)
      this.chores.push(
        () => this.fill(),
        () => this.comment(),
        () => this.formatCell(),
        () => this.formatInDialog(),
        () => this.lookAtDialog(),
      );
    else
      this.chores.push(
        () => this.tapIntoCell(),
        () => this.pressCell(),
      );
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

  protected override async goOnWith(saved: readonly Record<string, string>[]): Promise<void> {
    const { cells } = this;
    cells.texts.clear();
    for (const [address, text] of Object.entries(saved[this.place]!))
      if (!address.startsWith('own ')) cells.texts.set(address, text);
    // A line of cells ends.
    await this.user.press('Escape');
    await this.press('Enter');
    await this.sitDown();
  }

  protected override hasPlaceFor(text: string): boolean {
    return text.split('\n').every((line) => line.split('\t').length <= columnsEach);
  }

  protected override async insertBelow(text: string, insert: () => Promise<void>): Promise<void> {
    const { cells } = this;
    cells.column = this.place * columnsEach;
    await this.sitDown();
    await insert();
    const keys = new Map([
      ['\n', 'Enter'],
      ['\t', 'Tab'],
    ]);
    for (const letter of text) cells.press(keys.get(letter) ?? letter);
  }

  override async sitDown(): Promise<void> {
    await this.goTo(this.cells.address);
  }

  override async pause(): Promise<void> {
    if (this.cells.isWriting) await this.press('Enter');
  }

  override async stepBack(): Promise<void> {
    await this.pause();
    await this.goTo('A1');
  }

  override async lookAt(place: number): Promise<void> {
    await this.pause();
    await this.goTo(new Cells(place * columnsEach, 1).address);
  }

  /** One puts a row or a column before everything and takes it out again, while the other writes. */
  override async meet(other: Desk<Record<string, string>>): Promise<void> {
    const { user } = this;
    const [what, side] = user.pick([
      ['Rows', 'Above'],
      ['Columns', 'Before'],
    ] as const);
    user.note(`inserts and deletes ${what}`);
    // A line of cells ends.
    await this.press('Enter');
    await this.stepBack();
    const writing = other.writeInPeace();
    await this.user.choose('Sheet', `Insert ${what}`, `${what} ${side}`);
    await user.settle();
    await this.user.choose('Sheet', `Delete ${what}`);
    await writing;
    await user.settle();
    await this.goTo(this.cells.address);
    // To take that back later would move what others write.
    for (let step = 0; step < mostStepsBack; step += 1) await this.endLine();
  }

  protected override async pressNext(): Promise<void> {
    const { cells, user } = this;
    let key = user.pick(user.chance(2) > 0 ? letters.cell : keys);
    // There, it would change the text.
    if (key === 'Delete' && cells.isWriting) key = 'Enter';
    const column = cells.column - this.place * columnsEach;
    const leaves =
      (column === 0 && key === 'ArrowLeft') ||
      (column === columnsEach - 1 && key === 'Tab') ||
      (cells.row === firstRow && key === 'ArrowUp');
    await this.press(leaves ? 'Enter' : key);
  }

  override async press(key: string, cells = this.cells): Promise<void> {
    for (const cell of this.cells.texts) this.written.add(cell.join(' '));
    cells.press(key);
    this.user.note(`${key} → ${cells.address}`);
    await this.user.press(key);
  }

  private async takeBack(): Promise<void> {
    // The last change is on this sheet. Enter also ends a line of cells, which one need not find again by the address.
    for (const key of ['x', 'Enter']) await this.press(key);
    await this.undoAndRedo(1 + this.user.chance(mostStepsBack));
    await this.goTo(this.cells.address);
  }

  private async calculate(): Promise<void> {
    await this.pause();
    await this.user.doAnyway(async () => {
      for (const letter of `=SUM(${this.user.chance(9)},2)*3`) await this.press(letter);
      await this.press('Enter');
    });
  }

  /** Drags the corner of a cell over the next ones, and sometimes empties them again. */
  private async fill(): Promise<void> {
    const { cells, user } = this;
    await this.pause();
    // A line of cells ends.
    for (const key of ['Enter', 'd', 'o', 'ArrowDown', 'ArrowUp']) await this.press(key);
    const { column, row, address } = cells;
    // At the edge of the view, it would scroll.
    await this.goTo(new Cells(column, row + 12).address);
    await this.goTo(address);
    await user.settle();
    const { page } = user;
    user.note('fills the next two cells');
    const corner = await findFillCorner(page, column, row - 1);
    const first = await findCell(page, column, row - 1);
    const last = await findCell(page, column, row + 1);
    await drag(page, corner, last);
    const filled = [row, row + 1, row + 2].map((row) => new Cells(column, row).address);
    for (const address of filled) cells.texts.set(address, 'do');
    if (user.chance(2) === 0) {
      user.note('and empties them');
      await drag(page, first, last);
      await user.press('Delete');
      for (const address of filled) cells.texts.delete(address);
    }
    await this.goTo(address);
  }

  private async comment(): Promise<void> {
    const { user, cells } = this;
    const { page } = user;
    await this.pause();
    const { address, column, row } = cells;
    const text = `Why, ${user.name}?`;
    user.note(`comments on ${address}`);
    await user.press('Control+Alt+c');
    await user.writeComment(sheetOffice.documentName, text);
    const { x, y } = await findCell(page, column, row - 1);
    const remove = page.getByRole('menuitem', { name: 'Remove', exact: true });
    await expect(async () => {
      await page.mouse.move(x, y + 100);
      await page.mouse.move(x, y, { steps: 3 });
      const menu = page.locator('.mivo-annotation.is-shown').getByRole('button', { name: 'Open menu' });
      // A second click would close it.
      if (!(await remove.isVisible())) await menu.click({ timeout: 2000 });
      await expect(remove).toBeVisible({ timeout: 2000 });
    }).toPass({ timeout: 60_000 });
    await remove.click();
    await user.saveUntil(sheetOffice.documentName, (file) => !file.includes(text));
  }

  private async formatCell(): Promise<void> {
    const { user } = this;
    await this.pause();
    const names = user.pick(formats);
    user.note(`formats a cell: ${names[1]}, and bold`);
    await this.user.choose('Format', ...names);
    await user.press('Control+b');
    await this.write();
  }

  private async formatInDialog(): Promise<void> {
    const { user } = this;
    await this.pause();
    user.note('formats a cell in the dialog');
    await this.user.choose('Format', 'Cells...');
    const dialog = user.page.getByRole('dialog').first();
    await dialog.getByRole('tab', { name: 'Font', exact: true }).click();
    await dialog.getByRole('checkbox', { name: 'Italic', exact: true }).click();
    await dialog.getByRole('button', { name: 'OK', exact: true }).click();
    await dialog.waitFor({ state: 'hidden' });
    await this.write();
  }

  private async lookAtDialog(): Promise<void> {
    // What one was writing would be entered then.
    await this.pause();
    await this.openDialog(...this.user.pick(dialogs));
  }

  /** The first tap goes to the next cell, and the second one goes on with what is there. */
  private async tapIntoCell(): Promise<void> {
    const { cells, user } = this;
    await this.seeNextCells();
    cells.row += 1;
    const { column, row, address } = cells;
    user.note(`taps into ${address}`);
    const { x, y } = await findCell(user.page, column, row - 1);
    await user.page.touchscreen.tap(x, y);
    await this.isAt(address);
    await setTimeout(doubleTapMs);
    await user.page.touchscreen.tap(x, y);
    await user.page.waitForFunction(() => mivo.Map.THIS!.isCursorVisible);
    await user.type('tap');
    cells.texts.set(address, `${cells.texts.get(address) ?? ''}tap`);
    await user.press('Enter');
    cells.row += 1;
  }

  private async pressCell(): Promise<void> {
    const { cells, user } = this;
    await this.seeNextCells();
    user.note(`rests a finger on ${cells.address}`);
    const { x, y } = await findCell(user.page, cells.column, cells.row - 1);
    await pressLong(user, [x, y]);
  }

  private async comeBackAfter(chore: () => Promise<void>): Promise<void> {
    await this.endLine();
    await this.user.settle();
    await chore();
    await this.goTo(this.cells.address);
  }

  private async endLine(): Promise<void> {
    for (const key of ['x', 'Enter']) await this.press(key);
  }

  /** Ends the line of cells, and has what comes next in sight. */
  private async seeNextCells(): Promise<void> {
    const { cells, user } = this;
    await this.endLine();
    await this.goTo(new Cells(cells.column, cells.row + 5).address);
    await this.goTo(cells.address);
    await user.settle();
  }

  private async writeInOwnSheet(): Promise<void> {
    const { user, ownCells } = this;
    const { page } = user;
    // A line of cells ends where one leaves the sheet.
    await this.press('Enter');
    user.note('goes to another sheet');
    await page.getByRole('tab', { name: ownSheetOf(this.place), exact: true }).click();
    // Nobody writes before the sheet is there.
    await user.settle();
    // After some outages, the core has forgotten where one was there.
    const shown = await page.getByLabel('cell address').inputValue();
    if (shown !== ownCells.address) await this.goTo(ownCells.address);
    for (const key of ['o', 'w', 'n', 'Enter']) await this.press(key, ownCells);
    await page.getByRole('tab', { name: 'One', exact: true }).click();
  }

  private async goTo(address: string): Promise<void> {
    const { page } = this.user;
    const field = page.getByLabel('cell address');
    await field.click();
    await field.fill(address);
    await field.press('Enter');
    await this.isAt(address);
  }

  private async isAt(address: string): Promise<void> {
    await this.user.page.waitForFunction(
      (address) => document.querySelector<HTMLInputElement>('#addressInput')!.value === address,
      address,
    );
  }
}
