import { drag, findCell, findFillCorner } from '../e2e/sheet-cells';
import { addressOf } from '../e2e/typed-cells';
import { holdClipboard, useClipboard } from './clipboard';
import { FormulaDesk } from './formula-desk';
import { fillDown } from './shifts';
import type { User } from './user';

/** What stands in cells comes to others, and formulas mean the cells beside them there. */
export abstract class CopyingDesk extends FormulaDesk {
  constructor(user: User, place: number) {
    super(user, place);
    this.chores.push(
      () => this.fill(),
      () => this.copyDown(),
    );
  }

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
    await user.drag([corner.x, corner.y], [last.x, last.y]);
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

  /** Copies or cuts the cells above this one, and pastes them from here on. */
  private async copyDown(): Promise<void> {
    const { area, cells, user } = this;
    await this.endLine();
    const { column, row } = cells;
    const count = Math.min(row - area.row - 1, 1 + user.chance(3));
    const isCut = user.chance(2) === 0;
    await user.press('ArrowUp');
    for (let more = 1; more < count; more += 1) await user.press('Shift+ArrowUp');
    // Menus offer to copy what the core has told to be selected.
    await user.isAtRest();
    const take = async (): Promise<void> => {
      await useClipboard(user, isCut ? 'Cut' : 'Copy');
      await user.press('ArrowDown');
    };
    await holdClipboard(async () => {
      // What was cut before a connection is lost may or may not be gone.
      if (isCut) await take();
      await user.doAnyway(async () => {
        if (!isCut) await take();
        await useClipboard(user, 'Paste');
      });
    });
    for (let from = row - count; from < row; from += 1) {
      const [above, here] = [from, from + count].map((row) => addressOf({ column, row }));
      const text = cells.texts.get(above!) ?? '';
      if (isCut) cells.texts.delete(above!);
      cells.texts.set(here!, isCut ? text : fillDown(text, count));
    }
    cells.row += count;
    await this.goTo(cells.address);
  }
}
