/*
 * Lets several users write one text document at once, each below a heading of their own, and reads
 * the saved file back as one string per user, in the order of their places. What a user should
 * find is the text that TextDesk holds. Keys that go through press change that text and the page
 * together. Those sent straight to the user change the page alone, so the chores that do this undo
 * their work, put the result in with findInLine, or sit down again. Several chores wait until the
 * saved file shows a change before they go on.
 */
import type { Locator } from '@playwright/test';
import type { Place } from '../e2e/fingers';
import { pictureLetter } from '../sample-core/shared/format';
import type { Office } from './desk';
import { letters } from './letters';
import { type Paragraph, textOf } from './saved-text';
import { frameIn, insertTable } from './shapes';
import { mostUndone, TextDesk } from './text-desk';
import { pressLong } from './thumbs';
import type { User } from './user';

/** Each user has the paragraphs below a heading. */
export const textOffice: Office<string> = {
  documentName: 'Report.text',

  // For two users this gives "part 1", an empty paragraph, "part 2" and another empty one, which
  // sectionsIn reads back as two empty strings.
  createFile: (userCount) =>
    JSON.stringify({
      paragraphs: Array.from({ length: userCount }, (_, place) => [
        // What others write above moves the letters that it is about.
        { style: 'Heading 1', text: [{ text: heading(place), comments: [question(place)] }] },
        { style: 'Text body', text: '' },
      ]).flat(),
    }),

  // Has to stay a function, as the class is declared further down and does not exist yet when this
  // object is made.
  createDesk: (user, place) => new Section(user, place),

  readFile: sectionsIn,
};

/**
 * A paragraph may open a table or a further cell. One without "begins" stands outside a table, or
 * goes on in a cell.
 */
interface Cell extends Paragraph {
  /**
   * Counts the cells of a row. Without it, one is assumed, and each cell gets a line of its own.
   */
  columns?: number;
  begins?: 'table' | 'cell';
}

/**
 * Splits the paragraphs at the headings, which count only in their order: after one section, just
 * "part 2" begins the next. So nobody may write the heading that is due as a line of text. The
 * file has to begin with the first heading, as there is no section for a line above it.
 */
function sectionsIn(file: string): string[] {
  const { paragraphs } = JSON.parse(file) as { paragraphs: Cell[] };
  const sections: string[][] = [];
  let column = 0;
  for (const { columns = 1, begins, ...paragraph } of paragraphs) {
    const line = textOf(paragraph);
    // In a table of two columns, the four cells get 0, 1, 0, 1. A cell with 0 begins a line, and
    // the others are added to it, which gives "a & b" and "c & d".
    column = begins === 'cell' ? (column + 1) % columns : 0;
    if (line === heading(sections.length)) sections.push([]);
    // As the caret goes, a row is a line.
    else if (column > 0) sections.at(-1)!.push(`${sections.at(-1)!.pop()}${cellBorder}${line}`);
    else sections.at(-1)!.push(line);
  }
  return sections.map((lines) => lines.join('\n'));
}

const cellBorder = ' & ';

const heading = (place: number): string => `part ${place + 1}`;

const question = (place: number): object => ({
  id: String(place + 1),
  author: 'Ann',
  dateTime: '2026-03-12T13:05:00',
  text: `Who writes ${heading(place)}?`,
});

/** What has no effect on the text itself. */
const formats = {
  menus: [
    ['Format', 'Spacing', 'Line Spacing: 1.5'],
    ['Format', 'Spacing', 'Increase Indent'],
    ['Format', 'Text', 'Italic Ctrl + I'],
  ],
  panel: [
    ['Format', 'Paragraph', 'Increase Indent'],
    ['Format', 'Font Size', '10'],
    ['Format', 'Underline'],
  ],
} as const;

/**
 * Paths through the menus or the panel, by the value of the chooser.
 */
const dialogs = {
  menus: [
    ['Format', 'Character...'],
    ['Format', 'Paragraph...'],
    ['Insert', 'Hyperlink...'],
    ['Tools', 'Word Count...'],
    ['Edit', 'Find & Replace...'],
  ],
  panel: [
    ['Insert', 'Hyperlink...'],
    ['Menu', 'Word Count...'],
  ],
} as const;

class Section extends TextDesk {
  /** Where the user finds what there is to choose from. */
  private readonly chooser = this.user.isAtPhone ? 'panel' : 'menus';

  constructor(user: User, place: number) {
    super(user, place);
    this.chores.push(
      () => this.openDialog(...user.pick<readonly string[]>(dialogs[this.chooser])),
      () => this.formatText(),
      () => this.comment(),
      () => this.usePicture(),
    );
    // The lines of the others move while one drags or rests a finger.
    if (place === 0) this.chores.push(() => (user.isAtMouse ? this.dragOverLine() : this.selectWithFinger()));
  }

  /**
   * Goes down from the first heading, over all lines above and one heading for each place up to
   * its own. With "a" and "b" in the first section, the second user presses four times: a, b,
   * "part 2", and then the first line below it.
   */
  override async sitDown(contents: readonly string[]): Promise<void> {
    await this.openTools();
    const above = contents.slice(0, this.place).flatMap((content) => content.split('\n'));
    await this.user.press('Control+Home');
    for (let line = 0; line < above.length + this.place + 1; line += 1) await this.user.press('ArrowDown');
  }

  /**
   * Does not go through press, so the text held keeps its caret. Before writing goes on, sitDown
   * has to lead back.
   */
  override async stepBack(): Promise<void> {
    await this.user.press('Control+Home');
  }

  override async lookAround(_contents: readonly string[], see: () => Promise<boolean>): Promise<void> {
    await this.stepBack();
    while (await see()) await this.user.press('PageDown');
  }

  /**
   * Never at a phone, where the panel has no entry for the dialogs of characters and paragraphs.
   */
  protected override likesDialogNow(): boolean {
    return !this.user.isAtPhone && this.user.chance(3) === 0;
  }

  private async formatText(): Promise<void> {
    const { user } = this;
    const names = user.pick<readonly string[]>(formats[this.chooser]);
    user.note(`formats: ${names.at(-1)}`);
    await user.choose(...names);
    await user.closePanel();
    await this.write();
  }

  /** Rests a finger on the last word of a line, takes the selection to the beginning, and writes in its place. */
  private async selectWithFinger(): Promise<void> {
    const { user } = this;
    const { page } = user;
    user.note('selects a line with a finger and writes in its place');
    await this.beginLine();
    const [start] = await this.findCaret();
    for (const letter of 'some word') await this.press(letter);
    // Scrolling moves the line up or down, so its height on the page is measured only afterwards.
    // The start needs just its distance from the left, taken before.
    await user.scrollTo(this.caret);
    const [end, line] = await this.findCaret();
    await pressLong(user, [end - 10, line]);
    const { x, y, width, height } = (await page.locator('.text-selection-handle-start').boundingBox())!;
    const handle: Place = [x + width / 2, y + height / 2];
    // The handle stands before the last word, but goes as far as the whole line is wide, and so
    // past its beginning. With a line from 100 to 170 and the handle at 135, it ends at 65.
    await user.drag(handle, [handle[0] - (end - start), handle[1]]);
    await user.settle();
    await this.replaceLine();
  }

  override get canLead(): boolean {
    return true;
  }

  /** One changes some words, and another accepts or rejects that. */
  override async meet(others: readonly Section[]): Promise<void> {
    const { user } = this;
    const other = user.pick(others);
    const isAccepted = user.chance(2) === 0;
    const count = 1 + user.chance(4);
    user.note(`lets ${other.user.name} ${isAccepted ? 'accept' : 'reject'} ${count} changes`);
    await this.changeWords(count);
    // The buttons are not waited for. Where none is in sight, the other user decides on everything
    // from the menu.
    if (user.isAtMouse && user.chance(2) === 0 && (await this.findDecision(isAccepted).isVisible()))
      await this.decideOneByOne(isAccepted);
    else await other.chooseFromChanges(isAccepted ? 'Accept All' : 'Reject All');
    // Searches the whole file, so a change left in any section would keep this waiting.
    await this.saveUntilGone('"kind":');
    await this.findInLine(lineOf(isAccepted ? 'new' : 'old', count));
    // An undo would bring the old word back, and move what this user drags. So many words are never undone at a time. By the
    // same ones in two places, the page could take one for the other.
    for (let word = 0; word < mostUndone; word += 1)
      for (const choice of [letters.word, letters.word, [' ']]) await other.press(other.user.pick(choice));
  }

  /** Beside the text, where there is room for that. */
  private findDecision(isAccepted: boolean): Locator {
    const name = `${isAccepted ? 'Accept' : 'Reject'} change`;
    return this.user.page.getByRole('button', { name }).filter({ visible: true }).first();
  }

  private async decideOneByOne(isAccepted: boolean): Promise<void> {
    const { user } = this;
    const button = this.findDecision(isAccepted);
    user.note('decides that alone');
    // Each decision takes its button away, and the locator then finds that of the next change,
    // until none is left.
    while (await button.isVisible()) {
      await user.use(button);
      await user.isAtRest();
    }
  }

  /** Writes a line of old words and then new ones in their places, so that others can decide. */
  private async changeWords(count: number): Promise<void> {
    await this.beginLine();
    for (const letter of lineOf('old', count)) await this.press(letter);
    await this.chooseFromChanges('Record Changes');
    for (let word = 0; word < count; word += 1) {
      // Goes from the last word to the first. In "old new", four steps to the left lead from the
      // end to just behind "old", where the three deletions begin.
      if (word > 0) for (const _ of ' new') await this.press('ArrowLeft');
      for (const key of ['Backspace', 'Backspace', 'Backspace', ...'new']) await this.press(key);
    }
    // The same entry switches recording on and off, so it is chosen again only when a deletion has
    // reached the file.
    await this.user.saveUntil(textOffice.documentName, (file) => file.includes('"kind":"delete"'));
    await this.chooseFromChanges('Record Changes');
  }

  override async leaveThings(): Promise<void> {
    const { user } = this;
    user.note('leaves a change, a picture and a table');
    await this.changeWords(1);
    // The old word is still there.
    await this.findInLine('newold');
    await this.putPicture();
    await this.findInLine(`newold${pictureLetter}`);
    await this.press('Enter');
    await insertTable(user, 'Insert Table');
    await user.settle();
    const text = `left by ${user.name}`;
    await user.type(text);
    // The text was typed past press, so the whole table is put in here as sectionsIn reads it: a
    // row with the text and an empty cell, a row of two empty cells, and the empty line behind.
    await this.findInLine(`${text}${cellBorder}\n${cellBorder}\n`);
  }

  private async chooseFromChanges(name: string): Promise<void> {
    const { user } = this;
    await user.choose(user.isAtPhone ? 'Menu' : 'Edit', 'Track Changes', name);
    await user.settle();
  }

  private async comment(): Promise<void> {
    const { user } = this;
    const text = `Why, ${user.name}?`;
    user.note('comments');
    // Gives the second undo something to take. The first removes the comment, the second this
    // letter, and the redo brings back the letter alone, so the text held is still right.
    await this.press('x');
    await user.beginComment();
    await user.writeComment(textOffice.documentName, text);
    // Where the last letter was written, one is again once that is done once more.
    for (const key of ['Control+z', 'Control+z', 'Control+y']) await user.press(key);
    await this.saveUntilGone(text);
  }

  private async usePicture(): Promise<void> {
    const { user } = this;
    await this.putPicture();
    // The lines of the others would move it.
    if (this.place === 0) {
      user.note('makes it smaller');
      await user.press('Shift+ArrowLeft');
      const frame = frameIn(user);
      await frame.waitFor();
      await user.scrollTo(frame);
      const { x, y, width, height } = (await frame.boundingBox())!;
      // Takes the lower right corner to the middle, which halves both sides: a frame of 100 by 80
      // at 20, 30 is dragged from 120, 110 to 70, 70.
      await user.drag([x + width, y + height], [x + width / 2, y + height / 2]);
      await user.settle();
      await user.press('ArrowRight');
    }
    // Sent past press, which would delete a letter from the text held. The picture was never added
    // there.
    await user.press('Backspace');
    await user.saveUntil(textOffice.documentName, (file) => !this.hasPicture(file));
  }

  private async putPicture(): Promise<void> {
    const { user } = this;
    user.note('inserts a picture');
    await user.insertPicture(`picture of ${user.name}.png`);
    await user.saveUntil(textOffice.documentName, (file) => this.hasPicture(file));
  }

  /**
   * Looks only at the user's own section, since others may have pictures at the same time.
   */
  private hasPicture(file: string): boolean {
    return sectionsIn(file)[this.place]!.includes(pictureLetter);
  }

  private async dragOverLine(): Promise<void> {
    const { user } = this;
    user.note('drags over a line and writes in its place');
    await user.scrollTo(this.caret);
    const ends: Place[] = [];
    for (const key of ['Home', 'End']) {
      await this.press(key);
      ends.push(await this.findCaret());
    }
    // In an empty line both ends are the same point, and replaceLine then just writes.
    await user.drag(ends[0]!, ends[1]!);
    await this.replaceLine();
  }

  private get caret(): Locator {
    return this.user.page.locator('.blinking-cursor');
  }

  /**
   * Gives the left edge of the caret at half its height, as a point on the screen that holds only
   * until something scrolls. The caret has to be visible, or there is no box to read.
   */
  private async findCaret(): Promise<Place> {
    await this.user.settle();
    await this.user.takesALook();
    const { x, y, height } = (await this.caret.boundingBox())!;
    return [x, y + height / 2];
  }

  private async saveUntilGone(text: string): Promise<void> {
    await this.user.saveUntil(textOffice.documentName, (file) => !file.includes(text));
  }
}

const lineOf = (word: string, count: number): string => Array.from({ length: count }, () => word).join(' ');
