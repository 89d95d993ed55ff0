import { findCell } from '../e2e/sheet-cells';
import { addressOf } from '../e2e/typed-cells';
import type { Place } from '../sample-core/sheets/model/places';
import { CellsDesk, columnsEach, mostStepsBack } from './cells-desk';
import { openContextMenu } from './thumbs';

/** A row or a column that comes (1) or goes (-1). Columns count from 0, and rows from 1. */
interface Shift {
  axis: 'column' | 'row';
  at: number;
  by: 1 | -1;
}

/** Where a column or a row is then; undefined when it is the one that has gone. */
function shiftIndex(index: number, { at, by }: Shift): number | undefined {
  if (index < at) return index;
  return by < 0 && index === at ? undefined : index + by;
}

/** Rows and columns come and go while others write. */
export abstract class ShiftingDesk extends CellsDesk {
  /** What is at each desk. */
  protected abstract readSaved(userCount: number): Promise<Record<string, string>[]>;

  override get canLead(): boolean {
    return true;
  }

  /** One puts in a row or a column or takes one out, while another writes. */
  override async meet(others: readonly ShiftingDesk[]): Promise<void> {
    const { user } = this;
    const desks = [this, ...others];
    const writer = user.pick(others);
    // A line of cells ends, before anybody goes elsewhere.
    for (const desk of desks) await desk.press('Enter');
    const { shift, isBesideAll } = this.pickShift(desks);
    const isUndone = user.chance(3) === 0;
    const writing = isBesideAll ? writer.writeBeside() : undefined;
    await this.carryOut(shift);
    if (isUndone) await this.undo();
    await writing;
    if (!isUndone) for (const desk of desks) desk.follow(shift);
    await writer.tidyUp(await this.readSaved(desks.length));
    await this.goTo(this.cells.address);
    for (const desk of others) await desk.isAt(desk.cells.address);
    // To take that back later would move what others write.
    for (let step = 0; step < mostStepsBack; step += 1) await this.endLine();
  }

  /** What one writes comes into the cells below the others, wherever they are by then, or is on offer. */
  async writeBeside(): Promise<void> {
    const { user } = this;
    if (user.chance(2) === 0) await this.writeThroughOutage();
    await this.writeInPeace();
  }

  /** `isBesideAll` means that what others write lies on one side of it. */
  private pickShift(desks: readonly ShiftingDesk[]): { shift: Shift; isBesideAll: boolean } {
    const { area, user } = this;
    const firstColumn = Math.min(...desks.map(({ area }) => area.column));
    // Whose row goes is in the next one, and stays there when the row comes back.
    const nextRow = Math.min(...desks.map(({ cells }) => cells.row));
    const row = area.row + 1 + user.chance(nextRow - area.row - 1);
    return user.pick([
      { shift: { axis: 'row', at: 1, by: area.row === 1 ? 1 : -1 }, isBesideAll: true },
      { shift: { axis: 'row', at: area.row + 1, by: 1 }, isBesideAll: true },
      { shift: { axis: 'row', at: row, by: -1 }, isBesideAll: false },
      { shift: { axis: 'row', at: row, by: 1 }, isBesideAll: false },
      { shift: { axis: 'column', at: 0, by: firstColumn === 0 ? 1 : -1 }, isBesideAll: true },
      {
        shift: { axis: 'column', at: area.column + 1, by: area.width === columnsEach ? 1 : -1 },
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

  follow(shift: Shift): void {
    const { area } = this;
    this.cells.rearrange((place) => {
      const index = shiftIndex(place[shift.axis], shift);
      return index === undefined ? undefined : { ...place, [shift.axis]: index };
    });
    this.written.clear();
    if (shift.axis === 'row') area.row = shiftIndex(area.row, shift)!;
    else {
      const end = shiftIndex(area.column + area.width - 1, shift)!;
      area.column = shiftIndex(area.column, shift)!;
      area.width = end - area.column + 1;
    }
  }
}
