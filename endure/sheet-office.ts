import { drag, findCell, findFillCorner } from '../e2e/sheet-cells';
import { addressOf, placeOf, storedCellsIn } from '../e2e/typed-cells';
import type { Place } from '../sample-core/sheets/model/places';
import { headingAddressOf, headingOf, ofOwnSheet, ownSheetOf, sharedSheet } from './cells-desk';
import { holdClipboard, useClipboard } from './clipboard';
import type { Office } from './desk';
import { ShiftingDesk } from './rows-and-columns';
import { moveSelected, removeSelected, resizeSelected } from './shapes';
import { pressLong, tap } from './thumbs';
import type { User } from './user';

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
      storedCellsIn(file, sheet)
        // Capitals that have lost their bold become small letters.
        .map(([address, { input, bold }]): [string, string] => [address, bold ? input : input.toLowerCase()])
        .filter(([, text]) => text !== '');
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

class Columns extends ShiftingDesk {
  constructor(user: User, place: number) {
    super(user, place);
    this.chores.push(
      () => this.writeInOwnSheet(),
      () => this.fill(),
      () => this.copyDown(),
      () => this.placePicture(),
      () => this.comment(),
      () => this.formatCell(),
      () => this.lookAtDialog(),
    );
    if (user.isAtMouse) this.chores.push(() => this.goOnInCell());
    else
      this.chores.push(
        () => this.tapIntoCell(),
        () => this.pressCell(),
      );
  }

  protected override async readSaved(userCount: number): Promise<Record<string, string>[]> {
    const { core } = this.user;
    await this.user.save();
    return sheetOffice.readFile(await core.readFile(sheetOffice.documentName), userCount);
  }

  private async writeInOwnSheet(): Promise<void> {
    const { ownCells, user } = this;
    // A line of cells ends where one leaves the sheet.
    await this.press('Enter');
    user.note('goes to another sheet');
    await this.openSheet(this.ownSheet);
    // Nobody writes before the sheet is there.
    await user.settle();
    await this.goTo(ownCells.address);
    await user.settle();
    await this.pressAll(['o', 'n', 'e', 'Enter', 't'], ownCells);
    await user.loseNetworkDuring(() => this.pressAll(['w', 'o', 'Enter', 'x', 'Enter'], ownCells));
    // One sees the question on the way back, too.
    await this.openSheet(sharedSheet);
    await user.settle();
    // A core that has forgotten the user is in the first cell, and one sees that.
    const { address } = this.cells;
    if ((await user.page.getByLabel('cell address').inputValue()) !== address) await this.goTo(address);
  }

  /** Drags the corner of a cell over the next ones, and sometimes empties them again. */
  private async fill(): Promise<void> {
    const { cells, user } = this;
    const { page } = user;
    await this.endLine();
    const text = 'do';
    await this.pressAll([...text, 'ArrowDown', 'ArrowUp']);
    const { column, row, address } = cells;
    // At the edge of the view, it would scroll.
    await this.goTo(addressOf({ column, row: row + 12 }));
    await this.goTo(address);
    await user.settle();
    user.note('fills the next two cells');
    const corner = await findFillCorner(page, column, row - 1);
    const first = await findCell(page, column, row - 1);
    const last = await findCell(page, column, row + 1);
    await user.drag([corner.x, corner.y], [last.x, last.y]);
    const filled = [row, row + 1, row + 2].map((row) => addressOf({ column, row }));
    for (const address of filled) cells.texts.set(address, text);
    if (user.chance(2) === 0) {
      user.note('and empties them');
      if (user.isAtMouse) await drag(page, first, last);
      await user.press('Delete');
      for (const address of filled) cells.texts.delete(address);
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
    await holdClipboard(async () => {
      await useClipboard(user, isCut ? 'Cut' : 'Copy');
      await user.press('ArrowDown');
      await useClipboard(user, 'Paste');
      await user.settle();
    });
    for (let from = row - count; from < row; from += 1) {
      const [above = '', here = ''] = [from, from + count].map((row) => addressOf({ column, row }));
      cells.texts.set(here, cells.texts.get(above) ?? '');
      if (isCut) cells.texts.delete(above);
    }
    cells.row += count;
    await this.goTo(cells.address);
  }

  private async comment(): Promise<void> {
    const { user, cells } = this;
    await this.pause();
    const { address } = cells;
    const text = `Why, ${user.name}?`;
    user.note(`comments on ${address}`);
    await user.beginComment();
    await user.writeComment(sheetOffice.documentName, text, {
      canFail: true,
      point: () => this.goTo(address),
    });
    await user.useTool('Undo');
    await user.saveUntil(sheetOffice.documentName, (file) => !file.includes(text));
    await this.goTo(address);
  }

  /** On the own sheet. On the common one, it would lie over what others write. */
  private async placePicture(): Promise<void> {
    const { cells, ownCells, user } = this;
    // A line of cells ends where one leaves the sheet.
    await this.press('Enter');
    await this.openSheet(this.ownSheet);
    await user.settle();
    // There is room for it beside the first cell.
    await this.goTo('A1');
    user.note('inserts a picture, places it, and removes it');
    await user.insertPicture('picture.png');
    await resizeSelected(user, [-150, -100]);
    await moveSelected(user, [50, 70]);
    await removeSelected(user);
    await user.saveUntil(sheetOffice.documentName, (file) => !hasPicture(file, this.ownSheet));
    await this.goTo(ownCells.address);
    await this.openSheet(sharedSheet);
    await user.settle();
    await this.goTo(cells.address);
  }

  private async formatCell(): Promise<void> {
    const { user } = this;
    await this.pause();
    const names = user.pick(user.isAtPhone ? formats.panel : formats.menu);
    user.note(`formats a cell: ${names[1]}, and bold`);
    await user.choose('Format', ...names);
    if (user.isAtPhone) await user.closePanel();
    await user.isAtRest();
    // Whoever chooses it once more takes it back.
    if (!(await user.writesInBold())) await user.useTool('Bold');
    // By the capitals, we know in the file what has to be bold.
    await this.pressAll([...'BOLD', 'Enter']);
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
    await (user.chance(2) === 0 ? this.leaveDialog(entry) : this.changeSize(axis, cells));
    await this.goTo(address);
  }

  /** In the dialog that is open. */
  private async changeSize(axis: 'column' | 'row', { column, row }: Place): Promise<void> {
    const { user } = this;
    const number = axis === 'row' ? row : column + 1;
    const centimetres = user.pick(axis === 'row' ? [0.5, 0.6, 0.7] : [2, 2.5, 3]);
    user.note(`makes ${axis} ${number} ${centimetres} cm large`);
    const dialog = user.page.getByRole('dialog').filter({ has: user.page.getByRole('spinbutton') });
    await dialog.getByRole('spinbutton').fill(String(centimetres));
    await user.confirm(dialog);
    await user.settle();
  }

  /** With F2 or a double click. */
  private async goOnInCell(): Promise<void> {
    const { cells, user } = this;
    const { page } = user;
    await this.endLine();
    await this.press('ArrowUp');
    const { column, row, address } = cells;
    user.note(`goes on in ${address}`);
    // The view may be about to follow.
    await user.isAtRest();
    const { x, y } = await findCell(page, column, row - 1);
    if (user.chance(2) === 0) await user.press('F2');
    else {
      await page.mouse.dblclick(x, y);
      await user.press('End');
    }
    cells.open();
    await this.pressAll([...'on', 'Enter']);
  }

  /** The first tap goes to the next cell, and the second one goes on with what is there. */
  private async tapIntoCell(): Promise<void> {
    const { cells, user } = this;
    await this.seeNextCells();
    cells.row += 1;
    const { column, row, address } = cells;
    user.note(`taps into ${address}`);
    const { x, y } = await findCell(user.page, column, row - 1);
    await tap(user, [x, y]);
    await this.isAt(address);
    await tap(user, [x, y]);
    await user.page.waitForFunction(() => mivo.Map.THIS!.isCursorVisible);
    cells.open();
    await this.writeWords();
  }

  private async pressCell(): Promise<void> {
    const { cells, user } = this;
    await this.seeNextCells();
    user.note(`rests a finger on ${cells.address}`);
    const { x, y } = await findCell(user.page, cells.column, cells.row - 1);
    await pressLong(user, [x, y]);
  }

  /** Ends the line of cells, and has what comes next in sight. */
  private async seeNextCells(): Promise<void> {
    const { cells, user } = this;
    await this.endLine();
    await this.goTo(addressOf({ column: cells.column, row: cells.row + 5 }));
    await this.goTo(cells.address);
    await user.settle();
  }
}

function hasPicture(file: string, sheetName: string): boolean {
  const { sheets } = JSON.parse(file) as { sheets: { name: string; pictures?: unknown[] }[] };
  return sheets.some(({ name, pictures }) => name === sheetName && pictures !== undefined);
}
