import { write } from '../e2e/typed-text';
import { Desk } from './desk';
import { findLostLetters, letters } from './letters';
import type { User } from './user';

const keys = ['Enter', 'Backspace', 'Backspace', 'ArrowLeft', 'ArrowLeft', 'ArrowRight', 'Home', 'End'];

const boldLetters = /[A-Z]/;

/** Longer lines would wrap, and keys lead elsewhere then. */
const longestLine = 50;

/** Some paragraphs, wherever they are. */
export abstract class TextDesk extends Desk<string> {
  /** With "|" for the caret. */
  private text = '|';
  private deletedCount = 0;
  /** When the page asks, the document has stopped at one of these. Each has the count of letters deleted before it. */
  private readonly earlierContents = new Map<string, number>();

  constructor(user: User, place: number) {
    super(user, place);
    this.chores.push(
      () => this.takeBack(),
      () => this.writeInBold(),
    );
  }

  override get content(): string {
    return this.text.replace('|', '') + this.below;
  }

  /** What else lies there, as the file is read. */
  protected get below(): string {
    return '';
  }

  /** From wherever a chore has led, to the beginning of the text. */
  protected async comeBack(): Promise<void> {
    this.text = `|${this.text.replace('|', '')}`;
  }

  protected override compare(saved: string, offered: string | undefined): string {
    if (offered === undefined) return saved === this.content ? '' : differenceOf(this.content, saved);
    const { content, deletedCount } = this;
    const deletedBefore = saved === content ? deletedCount : this.earlierContents.get(saved);
    if (deletedBefore === undefined) return differenceOf(content, saved);
    return findLostLetters(content, saved, offered, deletedCount - deletedBefore);
  }

  protected override hasPlaceFor(text: string): boolean {
    return text.split('\n').every((line) => line.length <= longestLine && !boldLetters.test(line));
  }

  protected override async insertBelow(text: string, insert: () => Promise<void>): Promise<void> {
    for (const key of ['End', 'Enter']) await this.press(key);
    await insert();
    for (const letter of text) this.text = write(this.text, letter === '\n' ? 'Enter' : letter);
    // What comes next would make the line longer.
    await this.press('Enter');
  }

  protected override async goOnWith(saved: readonly string[]): Promise<void> {
    await this.sitDown(saved);
    this.text = `|${saved[this.place]!.slice(0, -this.below.length || undefined)}`;
    this.earlierContents.clear();
  }

  protected override async pressNext(): Promise<void> {
    await this.press(this.user.pick(this.user.chance(4) > 0 ? letters.text : keys));
  }

  override async press(key: string): Promise<void> {
    const [before = '', behind = ''] = this.text.split('|');
    // All around is what others write.
    if (before === '' && /ArrowLeft|Backspace/.test(key)) return;
    if (behind === '' && key === 'ArrowRight') return;
    // It would join two lines.
    if (key === 'Backspace' && lineLengthIn(write(this.text, key)) > longestLine) return;
    const pressed = key.length === 1 && lineLengthIn(this.text) >= longestLine ? 'Enter' : key;
    this.rememberContent();
    this.text = write(this.text, pressed);
    if (pressed === 'Backspace') this.deletedCount += 1;
    this.rememberContent();
    this.user.note(pressed);
    await this.user.press(pressed);
  }

  /** The document may stop here when the network fails. */
  protected rememberContent(): void {
    const { content, deletedCount } = this;
    if (!this.earlierContents.has(content)) this.earlierContents.set(content, deletedCount);
  }

  /** Somebody else has made this of the line, and the caret may be anywhere in it. */
  protected async findInLine(text: string): Promise<void> {
    this.text = this.text.replace(/.*\|.*/, `|${text}`);
    await this.press('End');
  }

  /** Writes over all that is selected in the line of the caret. */
  protected async writeOverLine(text: string): Promise<void> {
    this.text = this.text.replace(/.*\|.*/, '|');
    for (const letter of text) await this.press(letter);
  }

  protected async takeBack(): Promise<void> {
    // Where the last change was, one is again after all has been done once more.
    await this.press('x');
    await this.undoAndRedo(1 + this.user.chance(5));
  }

  /** In capitals, by which we know in the file what has to be bold. */
  private async writeInBold(): Promise<void> {
    const { user } = this;
    user.note('writes in bold');
    for (const key of ['End', 'Enter']) await this.press(key);
    await user.settle();
    // Whoever writes behind bold letters goes on like that.
    const isBold = await user.page.evaluate(
      () => mivo.Map.THIS!.stateChangeHandler.getItemValue('.vyn:Bold') === 'true',
    );
    await user.doAnyway(async () => {
      if (!isBold) await user.useTool('Bold');
      for (const letter of 'BOLD') await this.press(letter);
      await user.useTool('Bold');
      await this.write();
    });
  }
}

function lineLengthIn(text: string): number {
  return /.*\|.*/.exec(text)![0].length - 1;
}

function differenceOf(expected: string, found: string): string {
  return `${JSON.stringify(expected)} has become ${JSON.stringify(found)}`;
}
