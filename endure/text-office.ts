import { setTimeout } from 'node:timers/promises';
import { write } from '../e2e/typed-text';
import type { Desk, Office } from './desk';
import type { User } from './user';

const heading = (place: number): string => `Part ${place + 1}`;

export const textOffice: Office = {
  documentName: 'Report.text',

  createFile: (userCount) =>
    JSON.stringify({
      paragraphs: Array.from({ length: userCount }, (_, place) => [
        { style: 'Heading 1', text: heading(place) },
        { style: 'Text body', text: '' },
      ]).flat(),
    }),

  createDesk: (user, place) => new TextDesk(user, place),

  readFile(file, userCount) {
    const { paragraphs } = JSON.parse(file) as { paragraphs: { text?: Piece | Piece[] }[] };
    const lines = paragraphs.map(({ text = '' }) => [text].flat().map(textOf).join(''));
    const starts = Array.from({ length: userCount }, (_, place) => lines.indexOf(heading(place)));
    return starts.map((start, place) => lines.slice(start + 1, starts[place + 1]).join('\n'));
  },
};

type Piece = string | { text: string };

function textOf(piece: Piece): string {
  return typeof piece === 'string' ? piece : piece.text;
}

const letters = [...'aeinorstu bdghklm'];
const keys = ['Enter', 'Backspace', 'Backspace', 'ArrowLeft', 'ArrowLeft', 'ArrowRight', 'Home', 'End'];

const fastTypistMs = 40;

/** Longer lines would wrap, and keys lead elsewhere then. */
const longestLine = 50;

class TextDesk implements Desk {
  /** With "|" for the caret. */
  private text = '|';

  constructor(
    private readonly user: User,
    private readonly place: number,
  ) {}

  get content(): string {
    return this.text.replace('|', '');
  }

  async sitDown(): Promise<void> {
    await this.user.press('Control+Home');
    for (let line = 0; line < 2 * this.place + 1; line += 1) await this.user.press('ArrowDown');
  }

  async work(): Promise<void> {
    const { user } = this;
    if (user.chance(4) > 0) return this.writeSome();
    await user.loseNetworkDuring(() => this.writeSome());
    await this.writeSome();
  }

  private async writeSome(): Promise<void> {
    const { user } = this;
    const count = 5 + user.chance(30);
    const pressing = Array.from({ length: count }, async (_, index) => {
      await setTimeout(index * fastTypistMs);
      return this.press(user.pick(user.chance(4) > 0 ? letters : keys));
    });
    await Promise.all(pressing);
  }

  private async press(key: string): Promise<void> {
    const [before = '', behind = ''] = this.text.split('|');
    // All around is what others write.
    if (before === '' && /ArrowLeft|Backspace/.test(key)) return;
    if (behind === '' && key === 'ArrowRight') return;
    const line = /.*$/.exec(before)![0] + /^.*/.exec(behind)![0];
    const pressed = key.length === 1 && line.length >= longestLine ? 'Enter' : key;
    this.text = write(this.text, pressed);
    this.user.note(pressed);
    await this.user.press(pressed);
  }
}
