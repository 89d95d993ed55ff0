import type { Locator } from '@playwright/test';
import { findCell } from '../e2e/sheet-cells';
import { addressOf, placeOf, storedCellsIn } from '../e2e/typed-cells';
import type { Place } from '../sample-core/sheets/model/places';
import { headingAddressOf, headingOf, ofOwnSheet, ownSheetOf, sharedSheet } from './cells-desk';
import { CopyingDesk } from './copying-desk';
import type { Office } from './desk';
import { expect, longestWaitMs } from './patience';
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
        .map(([address, { input, bold }]): [string, string] => [address, bold ? input : withoutBold(input)])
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

/** Capitals that have lost their bold become small letters. Formulas have some without it. */
function withoutBold(text: string): string {
  return text.startsWith('=') ? text : text.toLowerCase();
}

class Columns extends CopyingDesk {
  constructor(user: User, place: number) {
    super(user, place);
    this.chores.push(
      () => this.placePicture(),
      () => this.comment(),
      () => this.formatCell(),
      () => this.lookAtDialog(),
    );
    if (!user.isAtPhone)
      this.chores.push(
        () => this.formatInDialog(),
        () => this.sort(),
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

  private async comment(): Promise<void> {
    const { user, cells } = this;
    const { page } = user;
    await this.pause();
    const { address } = cells;
    const text = `Why, ${user.name}?`;
    user.note(`comments on ${address}`);
    await user.beginComment();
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
    }).toPass({ timeout: longestWaitMs });
    await user.use(remove);
    await user.saveUntil(sheetOffice.documentName, (file) => !file.includes(text));
    if (user.isAtPhone) await user.closePanel();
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
    await user.doWhileKnown(() => user.insertPicture('picture.png'));
    await resizeSelected(user, [-150, -100]);
    await moveSelected(user, [50, 70]);
    await removeSelected(user);
    await user.saveUntil(sheetOffice.documentName, (file) => !hasPicture(file, this.ownSheet));
    await this.goTo(ownCells.address);
    await this.openSheet(sharedSheet);
    await user.settle();
    await this.goTo(cells.address);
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
    const view = (await page.locator('#map').boundingBox())!;
    // Beyond the edge of the view, there are other sheets to go to.
    const otherY = y < view.y + view.height / 2 ? y + 100 : y - 100;
    if (user.isAtMouse) {
      await page.mouse.move(x, otherY);
      await page.mouse.move(x, y, { steps: 3 });
    } else {
      await tap(user, [x, otherY]);
      await tap(user, [x, y]);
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
    await this.writeInBold();
    await this.write();
  }

  /** In capitals, by which we know in the file what has to be bold. */
  private async writeInBold(): Promise<void> {
    const { cells, user } = this;
    const { address } = cells;
    await user.doAnyway(async () => {
      await this.makeBold();
      await this.pressAll([...'BOLD', 'Enter']);
    });
    if (!(await user.isToldOfLoss()) || !(await this.canGoOn())) return;
    user.note('looks whether it is bold');
    await this.goTo(address);
    await user.isAtRest();
    await this.makeBold();
    await this.goTo(cells.address);
  }

  /** Whoever chooses it once more takes it back. */
  private async makeBold(): Promise<void> {
    const { user } = this;
    if (!(await user.writesInBold())) await user.useTool('Bold');
  }

  private async formatInDialog(): Promise<void> {
    const { cells, user } = this;
    await this.pause();
    const { address } = cells;
    await this.goTo(address);
    await this.chooseInDialog(['Format', 'Cells...'], 'Font', 'Italic');
    await user.saveUntil(sheetOffice.documentName, (file) =>
      storedCellsIn(file).some(([each, { italic }]) => each === address && italic),
    );
    await this.write();
  }

  private async sort(): Promise<void> {
    const { cells, user } = this;
    const words = ['pear', 'apple', 'fig'];
    await this.endLine();
    for (const word of words) await this.pressAll([...word, 'Enter']);
    for (const key of ['ArrowUp', 'Shift+ArrowUp', 'Shift+ArrowUp']) await user.press(key);
    user.note('sorts these');
    await user.settle();
    await user.choose('Data', 'Sort...');
    const dialog = user.page.getByRole('dialog').first();
    // The first cell may have been bold, as a heading is.
    await dialog.getByRole('checkbox').setChecked(false);
    await user.confirm(dialog);
    const { column, row } = cells;
    for (const [index, word] of words.toSorted().entries())
      cells.texts.set(addressOf({ column, row: row - words.length + index }), word);
    await this.goTo(cells.address);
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
    await user.saveUntil(sheetOffice.documentName, (file) => {
      const { sheets } = JSON.parse(file) as { sheets: Record<string, { sizes?: Record<string, number> }>[] };
      const sizes = Object.entries(sheets[0]![`${axis}s`]?.sizes ?? {});
      return sizes.some(([span, twips]) => {
        const [first, last = first] = span.split('-').map(Number);
        return first! <= number && number <= last! && twips === Math.round(centimetres * 567);
      });
    });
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
    await user.doAnyway(async () => {
      if (user.chance(2) === 0) await user.press('F2');
      else {
        await page.mouse.dblclick(x, y);
        await user.press('End');
      }
      cells.open();
      await this.pressAll([...'on', 'Enter']);
    });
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
    await tap(user, [x, y]);
    await this.isAt(address);
    await tap(user, [x, y]);
    await user.page.waitForFunction(() => mivo.Map.THIS!.isCursorVisible);
    cells.open();
    await user.doAnyway(() => this.writeWords());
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
