import { paintPicture } from '../e2e/paint-picture';
import { drag } from '../e2e/sheet-cells';
import { pictureLetter } from '../sample-core/shared/format';
import type { Desk, Office } from './desk';
import { TextDesk } from './text-desk';
import { pressLong } from './thumbs';
import type { User } from './user';

/** Each user has the paragraphs below a heading. */
export const textOffice: Office<string> = {
  documentName: 'Report.text',

  createFile: (userCount) =>
    JSON.stringify({
      paragraphs: Array.from({ length: userCount }, (_, place) => [
        { style: 'Heading 1', text: heading(place) },
        { style: 'Text body', text: '' },
      ]).flat(),
    }),

  createDesk: (user, place) => new Section(user, place),

  readFile: sectionsIn,
};

function sectionsIn(file: string): string[] {
  const { paragraphs } = JSON.parse(file) as { paragraphs: Paragraph[] };
  const sections: string[][] = [];
  for (const line of paragraphs.map(textOf)) {
    if (line === heading(sections.length)) sections.push([]);
    else sections.at(-1)!.push(line);
  }
  return sections.map((lines) => lines.join('\n'));
}

const heading = (place: number): string => `part ${place + 1}`;

interface Run {
  text: string;
  bold?: boolean;
}

export interface Paragraph {
  text?: string | (string | Run)[];
  /** For all letters of a text without runs. */
  bold?: boolean;
}

/** Capitals that have lost their bold become small letters. */
export function textOf({ text = '', bold = false }: Paragraph): string {
  const runs = typeof text === 'string' ? [{ text, bold }] : text;
  return runs
    .map((run) => (typeof run === 'string' ? { text: run } : run))
    .map(({ text, bold }: Run) => (bold ? text : text.toLowerCase()))
    .join('');
}

const picture = paintPicture();

/** Of paragraphs. The menus have them below "Format". */
const formats = [
  ['Align Text', 'Centered Ctrl + E'],
  ['Align Text', 'Left Ctrl + L'],
  ['Spacing', 'Line Spacing: 1.5'],
  ['Spacing', 'Increase Indent'],
] as const;

const dialogs = [
  ['Format', 'Character...'],
  ['Format', 'Paragraph...'],
  ['Tools', 'Word Count...'],
] as const;

class Section extends TextDesk {
  constructor(user: User, place: number) {
    super(user, place);
    if (!user.isAtMouse) {
      this.chores.push(() => this.tapFormat());
      if (place === 0) this.chores.push(() => this.pressWord());
      return;
    }
    this.chores.push(
      () => this.search(),
      () => this.openDialog(...user.pick(dialogs)),
      () => this.formatParagraph(),
      () => this.useTabs(),
      () => this.writeTable(),
      () => this.comment(),
      () => this.insertPicture(),
      () => this.clickWhileAway(),
    );
    // The lines of the others move while one drags.
    if (place === 0)
      this.chores.push(
        () => this.dragOverLine(),
        () => this.resizePicture(),
      );
  }

  override async sitDown(contents: readonly string[]): Promise<void> {
    const above = contents.slice(0, this.place).flatMap((content) => content.split('\n'));
    await this.user.press('Control+Home');
    for (let line = 0; line < above.length + this.place + 1; line += 1) await this.user.press('ArrowDown');
  }

  override async stepBack(): Promise<void> {
    await this.user.press('Control+Home');
  }

  override async lookAt(place: number, contents: readonly string[]): Promise<void> {
    if (place === 0) return this.stepBack();
    const lineCount = 1 + contents[place - 1]!.split('\n').length;
    for (let line = 0; line < lineCount; line += 1) await this.user.press('ArrowDown');
  }

  /** What was typed will have moved the place of the click. So the page asks where the rest belongs. */
  private async clickWhileAway(): Promise<void> {
    const { user } = this;
    const { page } = user;
    user.note('clicks elsewhere while the document is away');
    const write = async (): Promise<void> => {
      await page.waitForFunction(() => !app.socket!.connected());
      await this.press('x');
      await page.locator('#map').click();
      await this.write(10);
    };
    await user.loseNetworkDuring(write, 6000, false);
  }

  private async formatParagraph(): Promise<void> {
    const names = this.user.pick(formats);
    this.user.note(`formats a paragraph: ${names[1]}`);
    await this.user.choose('Format', ...names);
    await this.write();
  }

  private async useTabs(): Promise<void> {
    const { user } = this;
    const { page } = user;
    user.note('works with tabs');
    await this.user.choose('View', 'Use Tabbed view');
    for (const name of ['Insert', 'Layout', 'View']) {
      await page.getByRole('tab', { name, exact: true }).click();
      await this.press('t');
    }
    await user.click('Compact view');
    await page.getByRole('menuitem', { name: 'File', exact: true }).waitFor();
  }

  private async tapFormat(): Promise<void> {
    await this.writeInBold(() => this.user.page.getByRole('button', { name: 'Bold', exact: true }).tap());
  }

  /** Rests a finger on a word, which selects it, and writes in its place. */
  private async pressWord(): Promise<void> {
    const { user } = this;
    user.note('rests a finger on a word and writes in its place');
    for (const key of ['End', 'Enter', 'w', 'o', 'r', 'd']) await this.press(key);
    await user.settle();
    const { x, y, height } = (await user.page.locator('.blinking-cursor').boundingBox())!;
    await pressLong(user, [x - 10, y + height / 2]);
    await this.writeOverLine('new');
  }

  private async search(): Promise<void> {
    const { user } = this;
    user.note('searches');
    await user.press('Control+h');
    await user.page.getByRole('dialog').first().waitFor();
    await user.type('nothing');
    await user.press('Escape');
    await user.page.getByRole('dialog').first().waitFor({ state: 'hidden' });
  }

  /** One changes a word, and the other agrees. */
  override async meet([other]: readonly [Desk<string>]): Promise<void> {
    const { user } = this;
    user.note(`lets ${other.user.name} agree to a change`);
    for (const key of ['End', 'Enter', 'o', 'l', 'd']) await this.press(key);
    await this.user.choose('Edit', 'Track Changes', 'Record Changes');
    await user.settle();
    for (const key of ['Backspace', 'Backspace', 'Backspace', 'n', 'e', 'w']) await this.press(key);
    await this.saveUntilThere('"kind":"delete"');
    await this.user.choose('Edit', 'Track Changes', 'Record Changes');
    if (other.user.isAtMouse) await other.user.choose('Edit', 'Track Changes', 'Accept All');
    else await other.user.page.evaluate(() => mivo.Map.THIS!.sendVynCommand('.vyn:AcceptAllTrackedChanges'));
    await this.saveUntilGone('"kind":');
    // An undo would bring the old word back, and move what this user drags. So many words are never undone at a time.
    for (const letter of 'so it is now ok ') await other.press(letter);
  }

  private async writeTable(): Promise<void> {
    const { user } = this;
    user.note('writes a table');
    await this.press('End');
    await this.press('Enter');
    await user.click('Insert table');
    await user.page.getByRole('gridcell', { name: '2 x 2 table' }).click();
    await user.settle();
    for (const text of ['one', 'two', 'three']) {
      await user.type(text);
      await user.press('Tab');
    }
    await user.type(`four by ${user.name}`);
    await this.saveUntilThere(`four by ${user.name}`);
    await this.user.choose('Table', 'Delete', 'Delete Table');
    await this.saveUntilGone(`four by ${user.name}`);
    // The caret is left behind the line above the table.
    await user.press('ArrowRight');
  }

  private async comment(): Promise<void> {
    const { user } = this;
    const { page } = user;
    const text = `Why, ${user.name}?`;
    user.note('comments');
    await this.press('x');
    await user.press('Control+Alt+C');
    await user.writeComment(textOffice.documentName, text);
    if (user.isForgotten) {
      // Its box may be out of sight, or too small for a menu.
      await page.waitForFunction((text) => {
        const { list, commands } = mivo.Map.THIS!.comments!;
        const comment = list.all.find(({ data }) => data.text?.includes(text));
        if (comment) commands.remove(comment.data.id);
        return comment !== undefined;
      }, text);
    } else {
      // Where the last letter was written, one is again once that is done once more.
      for (const key of ['Control+z', 'Control+z', 'Control+y']) await user.press(key);
    }
    await this.saveUntilGone(text);
  }

  private async insertPicture(): Promise<void> {
    await this.inPicture(() => Promise.resolve());
  }

  /** Drags its corner, as that of any shape. */
  private async resizePicture(): Promise<void> {
    const { user } = this;
    await this.inPicture(async () => {
      user.note('makes it smaller');
      await user.press('Shift+ArrowLeft');
      const frame = user.page.locator('.shape-frame');
      await frame.waitFor();
      const { x, y, width, height } = (await frame.boundingBox())!;
      await drag(user.page, { x: x + width, y: y + height }, { x: x + width / 2, y: y + height / 2 });
      await user.settle();
      await user.press('ArrowRight');
    });
  }

  private async inPicture(work: () => Promise<void>): Promise<void> {
    const { user, place } = this;
    user.note('inserts a picture');
    const name = `picture of ${user.name}.png`;
    await user.page.locator('#insertgraphic').setInputFiles({ name, mimeType: 'image/png', buffer: picture });
    const hasPicture = (file: string): boolean => sectionsIn(file)[place]!.includes(pictureLetter);
    await user.saveUntil(textOffice.documentName, hasPicture);
    await work();
    await user.press('Backspace');
    await user.saveUntil(textOffice.documentName, (file) => !hasPicture(file));
  }

  private async dragOverLine(): Promise<void> {
    const { user } = this;
    const { page } = user;
    user.note('drags over a line and writes in its place');
    // At the edge of the view, it would scroll.
    await page.evaluate(() => {
      const map = mivo.Map.THIS!;
      map.setView(map.docLayer!.ownCaret.bounds!.getCenter());
    });
    const caret = page.locator('.blinking-cursor');
    const ends: { x: number; y: number }[] = [];
    for (const key of ['Home', 'End']) {
      await this.press(key);
      await user.settle();
      const { x, y, height } = (await caret.boundingBox())!;
      ends.push({ x, y: y + height / 2 });
    }
    await drag(page, ends[0]!, ends[1]!);
    await this.writeOverLine('new');
  }

  private async saveUntilThere(text: string): Promise<void> {
    await this.user.saveUntil(textOffice.documentName, (file) => file.includes(text));
  }

  private async saveUntilGone(text: string): Promise<void> {
    await this.user.saveUntil(textOffice.documentName, (file) => !file.includes(text));
  }
}
