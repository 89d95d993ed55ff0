import type { Place } from '../sample-core/sheets/model/places';
import { findCell } from '../e2e/sheet-cells';
import { addressOf, placeOf } from '../e2e/typed-cells';
import { CellsDesk, columnsEach, mostStepsBack, sharedSheet } from './cells-desk';
import { expect } from './patience';
import { numberIn, type Shift, shiftCells, shiftIndex } from './shifts';
import { openContextMenu } from './thumbs';
import type { User } from './user';

/** Formulas go on meaning the same cells while rows and columns come and go. */
export abstract class FormulaDesk extends CellsDesk {
  constructor(user: User, place: number) {
    super(user, place);
    this.chores.push(
      () => this.calculate(),
      () => this.calculate(),
      () => this.writeInOwnSheet(),
      () => this.writeInOwnSheet(),
    );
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

  protected above({ column, row } = this.cells): string {
    return addressOf({ column, row: row - 1 });
  }

  /** Cells further up, of this user, of others or on the own sheet. */
  private pickNear(): string {
    const { area, cells, ownCells, user } = this;
    if (user.chance(4) === 0)
      return `'${this.ownSheet}'!${addressOf({ column: ownCells.column, row: 1 + user.chance(ownCells.row) })}`;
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
    // The view may still follow what one has typed.
    await user.settle();
    const cell = await findCell(user.page, column, row - 1);
    const isInSight = ({ x, y }: typeof cell): boolean =>
      Boolean(document.elementFromPoint(x, y)?.closest('#map'));
    // Otherwise, a bar would take the tap, or what the page asks about the last words.
    const canPoint = (await user.page.evaluate(isInSight, cell)) && (await this.canGoOn());
    if (!canPoint) return this.pressAll(address, cells);
    user.note(`points at ${address}`);
    await user.clickAt([cell.x, cell.y]);
    for (const letter of address) cells.press(letter);
  }

  /** What the status bar tells of a formula is what its cells give. */
  async checkResult(desks: readonly FormulaDesk[]): Promise<void> {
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
    // A phone has closed its keyboard behind the address.
    await this.endLine();
  }

  // ---- Rows and columns that come and go --------------------------------------------------------------------

  override get canLead(): boolean {
    return true;
  }

  /** One puts in a row or a column or takes one out, while another writes. */
  override async meet(others: readonly FormulaDesk[]): Promise<void> {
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
      await writer.user.doWhileKnown(() => this.carryOut(shift));
      if (!isUndone) for (const desk of desks) desk.follow(shift);
      await writer.pressAll([...'2)*3', 'Enter']);
      await writer.user.settle();
      if (isUndone) await this.undo();
      // Nobody but the writer knows which cells the formula means by now.
      await writer.tidyUp(await this.readSaved(desks.length));
    } else {
      const writing = isBesideAll ? writer.writeInPeace() : undefined;
      await (writing ? this.carryOut(shift) : this.carryOutAnyway(shift, desks));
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

  /** Whoever is told that something may be missing looks whether it is this, and does it again. */
  private async carryOutAnyway(shift: Shift, desks: readonly FormulaDesk[]): Promise<void> {
    const { user } = this;
    await user.doAnyway(() => this.carryOut(shift));
    if (!(await user.isToldOfLoss())) return;
    const saved = await this.readSaved(desks.length);
    const moved = await Promise.all(desks.map((desk) => desk.findLost(saved)));
    if (moved.join('') !== '') return;
    user.note('does that once more');
    await this.carryOut(shift);
  }

  /** What is at each desk. */
  protected abstract readSaved(userCount: number): Promise<Record<string, string>[]>;

  /** `isBesideAll` means that what others write lies on one side of it. */
  private pickShift(desks: readonly FormulaDesk[]): { shift: Shift; isBesideAll: boolean } {
    const { area, user } = this;
    const sheet = sharedSheet;
    const firstColumn = Math.min(...desks.map(({ area }) => area.column));
    // Whose row goes is in the next one, and stays there when the row comes back.
    const nextRow = Math.min(...desks.map(({ cells }) => cells.row));
    const row = area.row + 1 + user.chance(nextRow - area.row - 1);
    return user.pick([
      { shift: { sheet, axis: 'row', at: 1, by: area.row === 1 ? 1 : -1 }, isBesideAll: true },
      { shift: { sheet, axis: 'row', at: area.row + 1, by: 1 }, isBesideAll: true },
      { shift: { sheet, axis: 'row', at: row, by: -1 }, isBesideAll: false },
      { shift: { sheet, axis: 'row', at: row, by: 1 }, isBesideAll: false },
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

  protected async openHeaderMenu(axis: Shift['axis'], { column, row }: Place): Promise<void> {
    const { page } = this.user;
    const cell = await findCell(page, column, row - 1);
    const { x, y } = (await page.locator('#map').boundingBox())!;
    await openContextMenu(this.user, axis === 'row' ? [x - 15, cell.y] : [cell.x, y - 8]);
  }

  private async undo(): Promise<void> {
    const { user } = this;
    user.note('takes that back');
    await user.useTool('Undo');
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
    await this.openSheet(ownSheet);
    // Nobody writes before the sheet is there.
    await user.settle();
    // After some outages, the core has forgotten where one was there.
    const shown = await page.getByLabel('cell address').inputValue();
    if (shown !== ownCells.address) await this.goTo(ownCells.address);
    const number = String(user.chance(10));
    await user.doWhileKnown(() => this.pressAll(['o', 'w', 'n', 'Enter', number, 'Enter'], ownCells));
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
    await this.openSheet(sharedSheet);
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
