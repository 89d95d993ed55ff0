import type { Office } from './desk';
import { TextDesk } from './text-desk';
import type { User } from './user';

/** Each user has the paragraphs below a heading. */
export const textOffice: Office<string> = {
  documentName: 'Report.text',
  isForPhones: true,

  createFile: (userCount) =>
    JSON.stringify({
      paragraphs: Array.from({ length: userCount }, (_, place) => [
        { style: 'Heading 1', text: heading(place) },
        { style: 'Text body', text: '' },
      ]).flat(),
    }),

  createDesk: (user, place) => new Section(user, place),

  readFile(file, userCount) {
    const { paragraphs } = JSON.parse(file) as { paragraphs: Paragraph[] };
    const lines = paragraphs.map(textOf);
    const starts = Array.from({ length: userCount }, (_, place) => lines.indexOf(heading(place)));
    return starts.map((start, place) => lines.slice(start + 1, starts[place + 1]).join('\n'));
  },
};

const heading = (place: number): string => `Part ${place + 1}`;

export interface Paragraph {
  text?: string | (string | { text: string })[];
}

export function textOf({ text = '' }: Paragraph): string {
  return [text]
    .flat()
    .map((piece) => (typeof piece === 'string' ? piece : piece.text))
    .join('');
}

class Section extends TextDesk {
  constructor(user: User, place: number) {
    super(user, place);
    if (!user.equipment.isPhone) this.chores.push(() => this.openDialog());
  }

  override async sitDown(contents: readonly string[]): Promise<void> {
    const above = contents.slice(0, this.place).flatMap((content) => content.split('\n'));
    await this.user.press('Control+Home');
    for (let line = 0; line < above.length + this.place + 1; line += 1) await this.user.press('ArrowDown');
  }

  override async stepBack(): Promise<void> {
    await this.user.press('Control+Home');
  }

  private async openDialog(): Promise<void> {
    const { user } = this;
    user.note('opens a dialog');
    await user.press('Control+h');
    await user.page.getByRole('dialog').first().waitFor();
    await user.type('nothing');
    await user.press('Escape');
    await user.page.getByRole('dialog').first().waitFor({ state: 'hidden' });
  }
}
