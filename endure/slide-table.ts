/*
 * Takes a table on a slide through its whole life: it is inserted, filled, given another row,
 * relieved of that row and removed. Between these stages, writeTable waits until the saved file
 * shows the table as it then has to be. The menus of phones differ from the others, and the
 * smaller functions keep that out of the main course of steps.
 */
import { removeSelected } from './shapes';
import type { User } from './user';

interface File {
  slides: { shapes: { text?: string | { text: string }[] }[] }[];
}

/** Puts a table on the slide, writes in all its cells and those of a new row, and removes it. */
export async function writeTable(user: User, documentName: string): Promise<void> {
  const { page } = user;
  user.note('writes a table');
  await insertTable(user);
  // The name tells this table from those of users with other names, also in the last wait, which
  // looks for this text alone.
  const words = ['one', 'two', 'three', `four by ${user.name}`];
  await page.locator('.blinking-cursor').waitFor();
  await writeCells(user, words);
  await changeTable(user, 'Insert', 'Insert Row Below');
  // No Tab goes before the first word, so the caret has to be in the first cell of the new row by
  // now.
  await writeCells(user, ['five', 'six']);
  const hasTable = (file: string, ...cells: string[]): boolean => {
    const texts = (JSON.parse(file) as File).slides.flatMap(({ shapes }) => shapes.map(({ text }) => text));
    // The whole table has to match: with the new row, its cells read "one,two,three,four by
    // ...,five,six", and a cell too many or too few makes it differ.
    return texts.some(
      (text) => typeof text === 'object' && text.map(({ text }) => text).join() === cells.join(),
    );
  };
  await user.saveUntil(documentName, (file) => hasTable(file, ...words, 'five', 'six'));
  await changeTable(user, 'Delete', 'Delete Row');
  await user.saveUntil(documentName, (file) => hasTable(file, ...words));
  await removeTable(user, documentName);
  await user.saveUntil(documentName, (file) => !file.includes(words.at(-1)!));
}

async function removeTable(user: User, documentName: string): Promise<void> {
  // In drawings, a phone's menu has no entry for that.
  if (user.isAtPhone && documentName.endsWith('.drawing')) {
    await user.press('Escape');
    await removeSelected(user);
  } else await changeTable(user, 'Delete', 'Delete Table');
}

/** The tabs of texts have another name for it. */
export async function insertTable(user: User, tool = 'Table'): Promise<void> {
  if (user.isAtPhone) return user.choose('Insert', 'Table', 'Insert Table');
  await (user.hasTabs ? user.choose('Insert', tool) : user.click('Insert table'));
  await user.use(user.page.getByRole('gridcell', { name: '2 x 2 table' }));
}

async function writeCells(user: User, words: readonly string[]): Promise<void> {
  await user.settle();
  for (const [index, word] of words.entries()) {
    if (index > 0) await user.press('Tab');
    await user.type(word);
  }
}

/** `menu` is within that for tables. */
async function changeTable(user: User, menu: string, entry: string): Promise<void> {
  await user.settle();
  if (user.isAtPhone) await user.choose('Menu', 'Table', entry);
  else await user.choose('Table', menu, entry);
  await user.closePanel();
  await user.settle();
}
