import { setTimeout } from 'node:timers/promises';
import type { Locator } from '@playwright/test';
import { expect } from '../e2e/editor';
import { drag, findCell, findFillCorner } from '../e2e/sheet-cells';
import type { Place } from '../sample-core/sheets/model/places';
import { addressOf, Cells, cellsIn, placeOf } from '../e2e/typed-cells';
import { Desk, type Office } from './desk';
import { letters } from './letters';
import { fillDown, numberIn, type Shift, shiftCells, shiftIndex } from './shifts';
import { dragWithFinger, openContextMenu, pressLong } from './thumbs';
import type { User } from './user';

const columnsEach = 3;
const mostStepsBack = 5;
const sharedSheet = 'One';
/** Taps that follow sooner are one double tap. */
const doubleTapMs = 500;
const keys = [
  ...['Enter', 'Enter', 'Enter', 'Tab', 'Tab', 'ArrowUp', 'ArrowLeft', 'ArrowLeft', 'ArrowDown', 'Delete'],
];

const formats: Record<'menu' | 'panel', readonly [menu: string, name: string][]> = {
  menu: [
    ['Align Text', 'Centered'],
    ['Number Format', 'Percent'],
    ['Number Format', 'General'],
  ],
  panel: [
    ['Alignment', 'Align Center'],
    ['Number Format', 'Format as Percent'],
    ['Character', 'Underline'],
  ],
};

const dialogs = [
  ['Format', 'Cells...'],
  ['Data', 'Sort...'],
  ['Format', 'Rows', 'Height...'],
] as const;

/** Each user has some columns below a heading, and a sheet besides. */
export const sheetOffice: Office<Record<string, string>> = {
  documentName: 'Costs.sheet',

  createFile(userCount) {
    const places = Array.from({ length: userCount }, (_, place) => place);
    const cells = Object.fromEntries(places.map((place) => [headingAddressOf(place), headingOf(place)]));
    const own = places.map((place) => ({ name: ownSheetOf(place), cells: {} }));
    return JSON.stringify({ sheets: [{ name: sharedSheet, cells }, ...own] });
  },

  createDesk: (user, place) => new Columns(user, place),

  readFile(file, userCount) {
    // Others are there for their formats.
    const readCells = (sheet: number): [string, string][] =>
      Object.entries(cellsIn(file, sheet)).filter(([, text]) => text !== '');
    const cells = readCells(0);
    const columns = Array.from({ length: userCount }, (_, place) => {
      const heading = cells.find(([, text]) => text === headingOf(place));
      return heading ? placeOf(heading[0]).column : 0;
    });
    const userOf = (address: string): number =>
      columns.findLastIndex((first) => first <= placeOf(address).column);
    return columns.map((_, place) =>
      Object.fromEntries([
        ...cells.filter(([address]) => userOf(address) === place),
        ...ofOwnSheet(readCells(place + 1)),
      ]),
    );
  },
};

const headingOf = (place: number): string => `user ${place + 1}`;
const headingAddressOf = (place: number): string => addressOf({ column: place * columnsEach, row: 1 });

const ownSheetOf = (place: number): string => `Own ${place + 1}`;

function ofOwnSheet(cells: Iterable<[string, string]>): [string, string][] {
  return [...cells].map(([address, text]) => [`own ${address}`, text]);
}

class Columns extends Desk<Record<string, string>> {
  /** The row of the headings. All below it, in so many columns, is this user's. */
  private readonly area = { column: this.place * columnsEach, row: 1, width: columnsEach };
  private readonly cells = new Cells(this.area.column, this.area.row + 1);
  private readonly ownSheet = ownSheetOf(this.place);
  private readonly ownCells = new Cells(0, 1);
  /** Each address with all that its cell has held. */
  private readonly written = new Set<string>();

  constructor(user: User, place: number) {
    super(user, place);
    this.cells.texts.set(headingAddressOf(place), headingOf(place));
    // A finger that begins on the cell selects others from there.
    if (!user.isAtMouse)
      this.chores.splice(0, Infinity, ...this.chores.map((chore) => () => this.comeBackAfter(chore)));
    this.chores.push(
      () => this.takeBack(),
      () => this.calculate(),
      () => this.calculate(),
      () => this.writeInOwnSheet(),
      () => this.writeInOwnSheet(),
      () => this.fill(),
      () => this.comment(),
      () => this.formatCell(),
      () => this.lookAtDialog(),
    );
    if (!user.isAtPhone) this.chores.push(() => this.formatInDialog());
    if (!user.isAtMouse)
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
    // Elsewhere, a formula could refer to itself.
    return (
      !text.includes('=') && text.split('\n').every((line) => line.split('\t').length <= this.area.width)
    );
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

  protected override async pressNext(): Promise<void> {
    const { area, cells, user } = this;
    let key = user.pick(user.chance(2) > 0 ? letters.cell : keys);
    // There, it would change the text.
    if (key === 'Delete' && cells.isWriting) key = 'Enter';
    const column = cells.column - area.column;
    const leaves =
      (column === 0 && key === 'ArrowLeft') ||
      (column === area.width - 1 && key === 'Tab') ||
      (cells.row === area.row + 1 && key === 'ArrowUp');
    await this.press(leaves ? 'Enter' : key);
  }

  override async press(key: string, cells = this.cells): Promise<void> {
    for (const cell of this.cells.texts) this.written.add(cell.join(' '));
    cells.press(key);
    this.user.note(`${key} → ${cells.address}`);
    await this.user.press(key);
  }

  private async pressAll(keys: Iterable<string>, cells = this.cells): Promise<void> {
    for (const key of keys) await this.press(key, cells);
  }

  private async takeBack(): Promise<void> {
    // The last change is on this sheet. Enter also ends a line of cells, which one need not find again by the address.
    await this.pressAll(['x', 'Enter']);
    await this.undoAndRedo(1 + this.user.chance(mostStepsBack));
    await this.goTo(this.cells.address);
  }

  // ---- Formulas ---------------------------------------------------------------------------------------------

  /** With a number, and a formula below that refers to it and to other cells. */
  private async calculate(): Promise<void> {
    const { user } = this;
    await this.pause();
    // A line of cells ends.
    await this.pressAll(['Enter', String(user.chance(10)), 'Enter']);
    const near = this.pickNear();
    if (user.chance(2) === 0)
      await user.doAnyway(() => this.pressAll([...`=SUM(${near},${this.above()})*3`, 'Enter']));
    else {
      await user.settle();
      await this.pressAll(`=SUM(${near},`);
      await this.pointAt(this.above());
      await this.pressAll([...`,${user.chance(9)})*2`, 'Enter']);
    }
    await user.settle();
  }

  private above({ column, row } = this.cells): string {
    return addressOf({ column, row: row - 1 });
  }

  /** Cells further up, of this user, of others or on the own sheet. */
  private pickNear(): string {
    const { area, cells, ownCells, user } = this;
    if (user.chance(4) === 0) return `'${this.ownSheet}'!A${1 + user.chance(ownCells.row)}`;
    const column = Math.max(0, area.column - 2 + user.chance(area.width + 4));
    const row = cells.row - 1 - user.chance(cells.row - area.row - 1);
    const first = addressOf({ column, row });
    const last = addressOf({ column, row: row + user.chance(cells.row - row) });
    return first === last ? first : `${first}:${last}`;
  }

  /** Clicks or taps the cell, and so puts it into the formula. */
  private async pointAt(address: string, cells = this.cells): Promise<void> {
    const { user } = this;
    const { column, row } = placeOf(address);
    const { x, y } = await findCell(user.page, column, row - 1);
    user.note(`points at ${address}`);
    if (user.isAtMouse) await user.page.mouse.click(x, y);
    else await user.page.touchscreen.tap(x, y);
    for (const letter of address) cells.press(letter);
  }

  /** What the status bar tells of a formula is what its cells give. */
  async checkResult(desks: readonly Columns[]): Promise<void> {
    const { cells, user } = this;
    const formulas = [...cells.texts].filter(([, text]) => text.startsWith('='));
    if (formulas.length === 0) return;
    const [address, formula] = user.pick(formulas);
    const result = numberIn(formula, sharedSheet, (sheet, address) => {
      const texts = desks.map(({ cells, ownCells, ownSheet }) =>
        sheet === sharedSheet ? cells.texts : sheet === ownSheet ? ownCells.texts : undefined,
      );
      return texts.map((each) => each?.get(address)).find(Boolean) ?? '';
    });
    user.note(`looks at ${formula} in ${address}, which is ${result}`);
    await this.goTo(address);
    await expect.poll(() => readSum(user), `${user.name}: ${formula} in ${address}`).toBe(result);
    await this.goTo(cells.address);
  }

  // ---- Rows and columns that come and go --------------------------------------------------------------------

  override get canLead(): boolean {
    return true;
  }

  /** One puts in a row or a column or takes one out, while another writes. */
  override async meet(others: readonly Columns[]): Promise<void> {
    const { user } = this;
    const desks = [this, ...others];
    const writer = user.pick(others);
    // A line of cells ends, before anybody goes elsewhere.
    for (const desk of desks) await desk.press('Enter');
    const { shift, isBesideAll } = this.pickShift(desks);
    const isUndone = user.chance(3) === 0;
    if (shift.by > 0 && user.chance(2) === 0) {
      await writer.pressAll(`=SUM(${writer.above()},`);
      await writer.user.settle();
      await this.carryOut(shift);
      if (!isUndone) for (const desk of desks) desk.follow(shift);
      await writer.pressAll([...'2)*3', 'Enter']);
      await writer.user.settle();
      if (isUndone) await this.undo();
    } else {
      const writing = isBesideAll ? writer.writeInPeace() : undefined;
      await this.carryOut(shift);
      if (isUndone) await this.undo();
      await writing;
      if (!isUndone) for (const desk of desks) desk.follow(shift);
    }
    await this.goTo(this.cells.address);
    for (const desk of others) await desk.isAt(desk.cells.address);
    await Promise.all(desks.map((desk) => desk.checkResult(desks)));
    // To take that back later would move what others write.
    for (let step = 0; step < mostStepsBack; step += 1) await this.endLine();
  }

  /** `isBesideAll` means that what others write lies on one side of it. */
  private pickShift(desks: readonly Columns[]): { shift: Shift; isBesideAll: boolean } {
    const { area, user } = this;
    const sheet = sharedSheet;
    const firstColumn = Math.min(...desks.map(({ area }) => area.column));
    return user.pick([
      { shift: { sheet, axis: 'row', at: 1, by: area.row === 1 ? 1 : -1 }, isBesideAll: true },
      { shift: { sheet, axis: 'row', at: area.row + 1, by: 1 }, isBesideAll: true },
      { shift: { sheet, axis: 'row', at: area.row + 1 + user.chance(10), by: -1 }, isBesideAll: false },
      { shift: { sheet, axis: 'row', at: area.row + 1 + user.chance(10), by: 1 }, isBesideAll: false },
      { shift: { sheet, axis: 'column', at: 0, by: firstColumn === 0 ? 1 : -1 }, isBesideAll: true },
      {
        shift: { sheet, axis: 'column', at: area.column + 1, by: area.width === columnsEach ? 1 : -1 },
        isBesideAll: true,
      },
    ]);
  }

  private async carryOut({ axis, at, by }: Shift): Promise<void> {
    const { user } = this;
    const place = axis === 'row' ? { column: 0, row: at } : { column: at, row: 1 };
    const what = axis === 'row' ? 'Rows' : 'Columns';
    const side = axis === 'row' ? 'Above' : 'Before';
    const address = addressOf(place);
    await this.goTo(address);
    if (user.chance(2) === 0) {
      const name = by < 0 ? `Delete ${what}` : `Insert ${what} ${side}`;
      user.note(`chooses "${name}" at the header of ${address}`);
      await user.settle();
      await this.openHeaderMenu(axis, place);
      await user.chooseEntry(name);
    } else {
      const names = by < 0 ? [`Delete ${what}`] : [`Insert ${what}`, `${what} ${side}`];
      user.note(`chooses "${names.at(-1)}" at ${address}`);
      await user.choose(...(user.isAtPhone ? ['Menu'] : []), 'Sheet', ...names);
    }
    await user.settle();
  }

  private async openHeaderMenu(axis: Shift['axis'], { column, row }: Place): Promise<void> {
    const { page } = this.user;
    const cell = await findCell(page, column, row - 1);
    const { x, y } = (await page.locator('#map').boundingBox())!;
    await openContextMenu(this.user, axis === 'row' ? [x - 15, cell.y] : [cell.x, y - 8]);
  }

  private async undo(): Promise<void> {
    const { user } = this;
    user.note('takes that back');
    if (user.isAtMouse) await user.press('Control+z');
    else await user.click('Undo');
    await user.settle();
  }

  private follow(shift: Shift): void {
    const { area } = this;
    shiftCells(this.cells, sharedSheet, shift);
    shiftCells(this.ownCells, this.ownSheet, shift);
    this.written.clear();
    if (shift.sheet !== sharedSheet) return;
    if (shift.axis === 'row') area.row = shiftIndex(area.row, shift)!;
    else {
      const end = shiftIndex(area.column + area.width - 1, shift)!;
      area.column = shiftIndex(area.column, shift)!;
      area.width = end - area.column + 1;
    }
  }

  private async writeInOwnSheet(): Promise<void> {
    const { user, ownCells, ownSheet } = this;
    const { page } = user;
    // A line of cells ends where one leaves the sheet.
    await this.press('Enter');
    user.note('goes to another sheet');
    await user.use(page.getByRole('tab', { name: ownSheet, exact: true }));
    // Nobody writes before the sheet is there.
    await user.settle();
    // After some outages, the core has forgotten where one was there.
    const shown = await page.getByLabel('cell address').inputValue();
    if (shown !== ownCells.address) await this.goTo(ownCells.address);
    await this.pressAll(['o', 'w', 'n', 'Enter', String(user.chance(10)), 'Enter'], ownCells);
    if (user.chance(2) === 0) {
      await user.settle();
      await this.pressAll('=SUM(', ownCells);
      await this.pointAt(this.above(ownCells), ownCells);
      await this.pressAll([...')*2', 'Enter'], ownCells);
      await user.settle();
    }
    if (user.chance(2) === 0) {
      const axis = user.pick(['row', 'row', 'column'] as const);
      const shift: Shift = {
        sheet: ownSheet,
        axis,
        at: axis === 'row' ? 1 + user.chance(ownCells.row) : 0,
        by: axis === 'row' ? user.pick([1, -1]) : ownCells.column === 0 ? 1 : -1,
      };
      await this.carryOut(shift);
      this.follow(shift);
      await this.goTo(ownCells.address);
    }
    await user.use(page.getByRole('tab', { name: sharedSheet, exact: true }));
  }

  // ---- Chores -----------------------------------------------------------------------------------------------

  /** Drags the corner of a cell over the next ones, and sometimes empties them again. */
  private async fill(): Promise<void> {
    const { cells, user } = this;
    await this.pause();
    // A line of cells ends.
    await this.press('Enter');
    const text = user.pick(['do', `=SUM(${this.above()},2)*3`]);
    await this.pressAll([...text, 'ArrowDown', 'ArrowUp']);
    const { column, row, address } = cells;
    // At the edge of the view, it would scroll.
    await this.goTo(addressOf({ column, row: row + 12 }));
    await this.goTo(address);
    await user.settle();
    const { page } = user;
    user.note('fills the next two cells');
    const corner = await findFillCorner(page, column, row - 1);
    const first = await findCell(page, column, row - 1);
    const last = await findCell(page, column, row + 1);
    if (user.isAtMouse) await drag(page, corner, last);
    else await dragWithFinger(user, [corner.x, corner.y], [last.x, last.y]);
    const filled = [0, 1, 2].map(
      (rows) => [addressOf({ column, row: row + rows }), fillDown(text, rows)] as const,
    );
    for (const [address, text] of filled) cells.texts.set(address, text);
    if (user.chance(2) === 0) {
      user.note('and empties them');
      if (user.isAtMouse) await drag(page, first, last);
      await user.press('Delete');
      for (const [address] of filled) cells.texts.delete(address);
    }
    await this.goTo(address);
  }

  private async comment(): Promise<void> {
    const { user, cells } = this;
    const { page } = user;
    await this.pause();
    const { address } = cells;
    const text = `Why, ${user.name}?`;
    user.note(`comments on ${address}`);
    if (user.isAtMouse) await user.press('Control+Alt+c');
    else if (user.isAtPhone) await user.choose('Insert', 'Comment');
    else await user.click('Insert Comment');
    await user.writeComment(sheetOffice.documentName, text);
    const remove = page.getByRole('menuitem', { name: 'Remove', exact: true });
    await expect(async () => {
      // A second click would close it.
      if (!(await remove.isVisible())) {
        const menu = await this.findCommentMenu(text);
        await menu.waitFor({ timeout: 2000 });
        await user.use(menu);
      }
      await expect(remove).toBeVisible({ timeout: 2000 });
    }).toPass({ timeout: 60_000 });
    await user.use(remove);
    await user.saveUntil(sheetOffice.documentName, (file) => !file.includes(text));
    if (user.isAtPhone) await user.closePanel();
    await this.goTo(address);
  }

  /** Phones list all comments in the panel; others show one beside its cell. */
  private async findCommentMenu(text: string): Promise<Locator> {
    const { cells, user } = this;
    const { page } = user;
    const menuIn = (box: Locator): Locator => box.getByRole('button', { name: 'Open menu' });
    if (user.isAtPhone) {
      const panel = page.locator('#mobile-wizard');
      if (!(await panel.isVisible())) await user.click('Comments');
      return menuIn(panel.getByRole('article').filter({ hasText: text }));
    }
    const { x, y } = await findCell(page, cells.column, cells.row - 1);
    if (user.isAtMouse) {
      await page.mouse.move(x, y + 100);
      await page.mouse.move(x, y, { steps: 3 });
    } else {
      await page.touchscreen.tap(x, y + 100);
      await setTimeout(doubleTapMs);
      await page.touchscreen.tap(x, y);
    }
    return menuIn(page.locator('.mivo-annotation.is-shown'));
  }

  private async formatCell(): Promise<void> {
    const { user } = this;
    await this.pause();
    const names = user.pick(user.isAtPhone ? formats.panel : formats.menu);
    user.note(`formats a cell: ${names[1]}, and bold`);
    await user.choose('Format', ...names);
    if (user.isAtPhone) await user.closePanel();
    if (user.isAtMouse) await user.press('Control+b');
    else await user.click('Bold');
    await this.write();
  }

  private async formatInDialog(): Promise<void> {
    const { user } = this;
    await this.pause();
    user.note('formats a cell in the dialog');
    await user.choose('Format', 'Cells...');
    const dialog = user.page.getByRole('dialog').first();
    await user.use(dialog.getByRole('tab', { name: 'Font', exact: true }));
    await user.use(dialog.getByRole('checkbox', { name: 'Italic', exact: true }));
    await user.use(dialog.getByRole('button', { name: 'OK', exact: true }));
    await dialog.waitFor({ state: 'hidden' });
    await this.write();
  }

  private async lookAtDialog(): Promise<void> {
    const { cells, user } = this;
    // What one was writing would be entered then.
    await this.pause();
    if (!user.isAtPhone && user.chance(2) === 0) return this.openDialog(...user.pick(dialogs));
    const { address } = cells;
    await this.goTo(address);
    await user.settle();
    const [axis, entry] = user.pick([
      ['row', 'Row Height...'],
      ['column', 'Column Width...'],
    ] as const);
    user.note(`opens the dialog ${entry} at the header`);
    await this.openHeaderMenu(axis, cells);
    await user.chooseEntry(entry);
    await this.leaveDialog(entry);
    await this.goTo(address);
  }

  /** The first tap goes to the next cell, and the second one goes on with what is there. */
  private async tapIntoCell(): Promise<void> {
    const { cells, user } = this;
    await this.seeNextCells();
    const next = addressOf({ column: cells.column, row: cells.row + 1 });
    if (cells.texts.get(next)?.startsWith('=')) return;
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
    await this.pressAll(['x', 'Enter']);
  }

  /** Ends the line of cells, and has what comes next in sight. */
  private async seeNextCells(): Promise<void> {
    const { cells, user } = this;
    await this.endLine();
    await this.goTo(new Cells(cells.column, cells.row + 5).address);
    await this.goTo(cells.address);
    await user.settle();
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

/** Of the selected cells, as the status bar tells it. */
function readSum({ page }: User): Promise<number | undefined> {
  return page.evaluate(() => {
    const state = String(mivo.Map.THIS!.stateChangeHandler.getItemValue('.vyn:StateTableCell'));
    const sum = /Sum: (\S+)/.exec(state)?.[1]!.replaceAll(',', '');
    if (sum === undefined) return undefined;
    return sum.endsWith('%') ? Number.parseFloat(sum) / 100 : Number(sum);
  });
}
