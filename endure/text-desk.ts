import { write } from '../e2e/typed-text';
import { holdClipboard, useClipboard } from './clipboard';
import { Desk } from './desk';
import { letters } from './letters';
import { longestWord, writeWord } from './screen-keyboard';
import type { User } from './user';

const moves = ['ArrowLeft', 'ArrowLeft', 'ArrowRight', 'Home', 'End'];

/** Steps at a time. */
export const mostUndone = 5;

/** Longer lines would wrap, and keys lead elsewhere then. */
const longestLine = 50;
/** Ends all that one types while the document may be away. */
const lastLetter = 'x';

/** Deletes so many letters before the caret, and then writes others there. */
interface Step {
  deletedCount: number;
  letters: string;
  /** What the desk held until then. */
  before: string;
}

/** Some paragraphs, wherever they are. */
export abstract class TextDesk extends Desk<string> {
  /** With "|" for the caret. */
  private text = '|';
  /** All that was typed since the file was right. */
  private readonly steps: Step[] = [];

  constructor(user: User, place: number) {
    super(user, place);
    this.chores.push(
      () => this.takeBack(),
      () => this.writeInBold(),
      () => this.writeInTheMiddle(),
      () => this.moveWord(),
    );
    if (!user.isAtPhone) this.chores.push(() => this.insertSymbols());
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

  /** With an offer, the document has stopped after some step, and all that was typed since then is on offer. */
  protected override compare(saved: string, offered: string | undefined): string {
    const { content, steps } = this;
    if (offered === undefined) {
      if (saved !== content) return differenceOf(content, saved);
      steps.length = 0;
      return '';
    }
    const last = [...steps.map(({ before }) => before), content].lastIndexOf(saved);
    // Letters that were under way may be in the document as well.
    const offers = Array.from({ length: last + 1 }, (_, index) =>
      [false, true].map((isLedAway) => join(steps.slice(index), isLedAway)),
    ).flat();
    return offers.includes(offered) ? '' : `${differenceOf(content, saved)}, with ${JSON.stringify(offered)}`;
  }

  protected override async insertBelow(text: string, insert: () => Promise<void>): Promise<void> {
    await this.beginLine();
    await insert();
    for (const letter of text) this.text = write(this.text, letter === '\n' ? 'Enter' : letter);
    // What comes next would make the line longer.
    await this.press('Enter');
  }

  override async goOnWith(saved: readonly string[]): Promise<void> {
    await this.sitDown(saved);
    this.text = `|${saved[this.place]!.slice(0, -this.below.length || undefined)}`;
  }

  // ---- Keys -------------------------------------------------------------------------------------------------

  protected override async pressNext(): Promise<void> {
    const { user } = this;
    await (user.chance(6) > 0 ? this.typeNext() : this.press(user.pick(moves)));
  }

  protected override async typeNext(): Promise<void> {
    const { user } = this;
    await this.press(user.chance(8) > 0 ? user.pick(letters.text) : user.pick(['Enter', 'Backspace']));
  }

  override async typeOn(count?: number): Promise<void> {
    await super.typeOn(count);
    // Without a letter to find or to offer, nobody would see that the caret has lost its place.
    await this.press(lastLetter);
  }

  protected override async tryInVain(): Promise<void> {
    await super.tryInVain();
    this.change(0, '');
  }

  override async press(key: string): Promise<void> {
    const [before = '', behind = ''] = this.text.split('|');
    // All around is what others write.
    if (before === '' && /ArrowLeft|Backspace/.test(key)) return;
    if (behind === '' && key === 'ArrowRight') return;
    // It would join two lines, and make one too long, or take one out of the middle.
    const isInTheMiddle = /(^|\n)\|.*-/.test(this.text);
    const length = lineLengthIn(write(this.text, key));
    if (key === 'Backspace' && (length > longestLine || isInTheMiddle)) return;
    // There is room for one more.
    const isFull = lineLengthIn(this.text) >= longestLine && key !== lastLetter;
    const pressed = key.length === 1 && isFull ? 'Enter' : key;
    if (pressed === 'Backspace') this.change(1, '');
    else if (pressed === 'Enter') this.change(0, '\n');
    else if (pressed.length === 1) this.change(0, pressed);
    else this.text = write(this.text, pressed);
    this.user.note(pressed);
    await this.user.press(pressed);
  }

  private change(deletedCount: number, letters: string): void {
    this.steps.push({ deletedCount, letters, before: this.content });
    const [before = '', behind = ''] = this.text.split('|');
    this.text = `${before.slice(0, before.length - deletedCount)}${letters}|${behind}`;
  }

  /** Takes the place of what stands before the caret. Only where the two differ, something happens. */
  protected replaceLast(old: string, text: string): void {
    let kept = 0;
    while (kept < old.length && old[kept] === text[kept]) kept += 1;
    if (kept < old.length) this.change(old.length - kept, '');
    if (kept < text.length) this.change(0, text.slice(kept));
  }

  override async beginLine(): Promise<void> {
    for (const key of ['End', 'Enter']) await this.press(key);
  }

  /** On a phone or tablet, some of the time with the keyboard on its screen. */
  protected override async write(count?: number, pressNext?: () => Promise<void>): Promise<void> {
    const { user } = this;
    if (user.isAtMouse || user.chance(2) === 0) return super.write(count, pressNext);
    for (let words = 1 + user.chance(4); words > 0; words -= 1) {
      if (lineLengthIn(this.text) + longestWord >= longestLine) await this.press('Enter');
      await writeWord(user, (old, text) => this.replaceLast(old, text));
    }
  }

  /** Somebody else has made this of the line, and the caret may be anywhere in it. */
  protected async findInLine(text: string): Promise<void> {
    this.text = this.text.replace(/.*\|.*/, `|${text}`);
    await this.press('End');
  }

  // ---- Chores -----------------------------------------------------------------------------------------------

  /** Writes over all that is selected in the line of the caret, or cuts it and pastes it there again. */
  protected async replaceLine(): Promise<void> {
    const { user } = this;
    const line = /.*\|.*/.exec(this.text)![0].replace('|', '');
    if (line && user.chance(2) === 0) {
      await user.isAtRest();
      await holdClipboard(async () => {
        for (const what of ['Cut', 'Paste'] as const) await useClipboard(user, what);
        await user.settle();
      });
      this.text = this.text.replace(/.*\|.*/, `${line}|`);
      return;
    }
    this.text = this.text.replace(/.*\|.*/, '|');
    for (const letter of 'new') await this.press(letter);
  }

  protected async takeBack(): Promise<void> {
    // Where the last change was, one is again after all has been done once more.
    await this.press('x');
    await this.undoAndRedo(1 + this.user.chance(mostUndone));
  }

  /** The dialog stays open for more. */
  private async insertSymbols(): Promise<void> {
    const { user } = this;
    user.note('inserts symbols');
    await this.beginLine();
    await user.settle();
    await user.choose('Insert', 'Special Character...');
    const dialog = user.page.getByRole('dialog').first();
    for (let count = 1 + user.chance(3); count > 0; count -= 1) {
      await user.use(dialog.getByRole('button', { name: 'Insert', exact: true }));
      this.replaceLast('', '–');
    }
    await user.leave(dialog);
    await user.settle();
  }

  /** Cuts or copies a word, and pastes it on the next line. */
  private async moveWord(): Promise<void> {
    const { user } = this;
    const word = 'word';
    const what = user.pick(['Cut', 'Copy'] as const);
    await this.beginLine();
    for (const letter of `some ${word}`) await this.press(letter);
    for (const _ of word) await user.press('Shift+ArrowLeft');
    // Nothing can be copied until the core has told that something is selected.
    await user.isAtRest();
    await holdClipboard(async () => {
      await useClipboard(user, what);
      if (what === 'Cut') this.replaceLast(word, '');
      await this.beginLine();
      await useClipboard(user, 'Paste');
      this.replaceLast('', word);
      await this.write(3);
      await user.settle();
    });
  }

  /** For formats, in place of the tools. */
  protected likesDialogNow(): boolean {
    return false;
  }

  /** In capitals, by which we know in the file what has to be bold. */
  private async writeInBold(): Promise<void> {
    const { user } = this;
    user.note('writes in bold');
    await this.beginLine();
    await user.settle();
    // Whoever writes behind bold letters goes on like that.
    if (!(await user.writesInBold())) {
      if (this.likesDialogNow()) await this.chooseInDialog(['Format', 'Character...'], 'Font', 'Bold');
      else await user.useTool('Bold');
    }
    for (const letter of 'BOLD') await this.press(letter);
    await user.useTool('Bold');
    await this.write();
  }

  /** With dashes, by which we know in the file what has to be there. */
  private async writeInTheMiddle(): Promise<void> {
    this.user.note('writes in the middle');
    await this.beginLine();
    const usesDialog = this.likesDialogNow();
    await this.align('Center', usesDialog);
    for (const key of [...'- a -', 'Enter']) await this.press(key);
    await this.align('Left', usesDialog);
    await this.write();
  }

  private async align(side: 'Center' | 'Left', usesDialog: boolean): Promise<void> {
    const { user } = this;
    if (usesDialog) return this.chooseInDialog(['Format', 'Paragraph...'], 'Alignment', side);
    const name = `Align ${side}`;
    user.note(name);
    if (user.isAtMouse && user.chance(2) === 0)
      await user.press(side === 'Center' ? 'Control+e' : 'Control+l');
    else if (user.isAtPhone) await user.choose('Format', 'Paragraph', name);
    else if (user.hasTabs) await user.choose(name);
    // The sidebar may have another one.
    else await user.use(user.page.locator(`[id$="_item_${side.toLowerCase()}para"]`));
    await user.closePanel();
  }
}

/** As the page offers it. What one tried in vain may have led elsewhere, and what follows begins a new line then. */
function join(steps: readonly Step[], isLedAway: boolean): string {
  const pieces = [''];
  for (const { deletedCount, letters } of steps) {
    if (isLedAway && deletedCount === 0 && letters === '') pieces.push('');
    const last = pieces.at(-1)!;
    // Backspace deletes nothing of what stands in the document.
    pieces[pieces.length - 1] = last.slice(0, Math.max(0, last.length - deletedCount)) + letters;
  }
  return pieces.filter(Boolean).join('\n');
}

function lineLengthIn(text: string): number {
  return /.*\|.*/.exec(text)![0].length - 1;
}

function differenceOf(expected: string, found: string): string {
  return `${JSON.stringify(expected)} has become ${JSON.stringify(found)}`;
}
