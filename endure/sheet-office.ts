import { Cells, cellsIn } from '../e2e/typed-cells';
import { Desk, type Office } from './desk';
import type { User } from './user';

const columnsEach = 3;
const firstRow = 2;
const letters = [...'abcdefghijklmnop'];
const keys = [
  ...['Enter', 'Enter', 'Enter', 'Tab', 'Tab', 'ArrowUp', 'ArrowLeft', 'ArrowLeft', 'ArrowDown', 'Delete'],
];

/** Each user has some columns. */
export const sheetOffice: Office<Record<string, string>> = {
  documentName: 'Costs.sheet',
  isForPhones: false,
  createFile: () => JSON.stringify({ sheets: [{ name: 'One', cells: {} }] }),
  createDesk: (user, place) => new Columns(user, place),

  readFile(file, userCount) {
    const cells = Object.entries(cellsIn(file));
    return Array.from({ length: userCount }, (_, place) =>
      Object.fromEntries(cells.filter(([address]) => placeOf(address) === place)),
    );
  },
};

function placeOf(address: string): number {
  return Math.floor((address.charCodeAt(0) - 65) / columnsEach);
}

class Columns extends Desk<Record<string, string>> {
  private readonly cells = new Cells(this.place * columnsEach, firstRow);

  constructor(user: User, place: number) {
    super(user, place);
    this.chores.push(() => this.takeBack());
  }

  override get content(): Record<string, string> {
    return Object.fromEntries([...this.cells.texts].filter(([, text]) => text !== ''));
  }

  override async findLost(saved: readonly Record<string, string>[]): Promise<string> {
    const found = saved[this.place]!;
    return Object.keys({ ...found, ...this.content })
      .filter((address) => found[address] !== this.content[address])
      .map((address) => `${address}: "${this.content[address]}" has become "${found[address]}"`)
      .join(', ');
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

  protected override async pressNext(): Promise<void> {
    const { cells, user } = this;
    let key = user.pick(user.chance(2) > 0 ? letters : keys);
    // There, it would change the text.
    if (key === 'Delete' && cells.isWriting) key = 'Enter';
    const column = cells.column - this.place * columnsEach;
    const leaves =
      (column === 0 && key === 'ArrowLeft') ||
      (column === columnsEach - 1 && key === 'Tab') ||
      (cells.row === firstRow && key === 'ArrowUp');
    await this.press(leaves ? 'Enter' : key);
  }

  private async press(key: string): Promise<void> {
    this.cells.press(key);
    this.user.note(`${key} → ${this.cells.address}`);
    await this.user.press(key);
  }

  private async takeBack(): Promise<void> {
    const { user } = this;
    await this.pause();
    const count = 1 + user.chance(5);
    user.note(`undoes and redoes ${count} steps`);
    for (let step = 0; step < count; step += 1) await user.press('Control+z');
    for (let step = 0; step < count; step += 1) await user.press('Control+y');
    await this.goTo(this.cells.address);
  }

  private async goTo(address: string): Promise<void> {
    const { page } = this.user;
    const field = page.getByLabel('cell address');
    await field.click();
    await field.fill(address);
    await field.press('Enter');
    await page.waitForFunction(
      (address) => document.querySelector<HTMLInputElement>('#addressInput')!.value === address,
      address,
    );
  }
}
