import { write } from '../e2e/typed-text';
import { holdClipboard, useClipboard } from './clipboard';
import { Desk } from './desk';
import { findLostLetters, letters } from './letters';
import { formattedLetters, withoutAlignment } from './saved-text';
import { longestWord, writeWord } from './screen-keyboard';
import type { User } from './user';

const keys = ['Enter', 'Backspace', 'Backspace', 'ArrowLeft', 'ArrowLeft', 'ArrowRight', 'Home', 'End'];

/** Steps at a time. */
export const mostUndone = 5;

/** Longer lines would wrap, and keys lead elsewhere then. */
const longestLine = 50;

/** Some paragraphs, wherever they are. */
export abstract class TextDesk extends Desk<string> {
  /** With "|" for the caret. */
  private text = '|';
  private deletedCount = 0;
  /** When the page asks, the document has stopped at one of these. Each has the count of letters deleted before it. */
  private readonly earlierContents = new Map<string, number>();
  /** What was put in last, if the page has said that it may be missing. */
  private doubtful = '';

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

  protected override compare(saved: string, offered: string | undefined): string {
    if (offered === undefined) return saved === this.content ? '' : differenceOf(this.content, saved);
    const { content, deletedCount } = this;
    // The page has said that something may be missing.
    const found = this.isInDoubt ? withoutAlignment(saved) : saved;
    const deletedBefore = found === content ? deletedCount : this.earlierContents.get(found);
    if (deletedBefore === undefined) return differenceOf(content, found);
    return findLostLetters(content, found, offered + this.doubtful, deletedCount - deletedBefore);
  }

  protected override hasPlaceFor(text: string): boolean {
    return text.split('\n').every((line) => line.length <= longestLine && !formattedLetters.test(line));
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
    this.earlierContents.clear();
    this.doubtful = '';
  }

  protected override async pressNext(): Promise<void> {
    await this.press(this.user.pick(this.user.chance(4) > 0 ? letters.text : keys));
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
    const pressed = key.length === 1 && lineLengthIn(this.text) >= longestLine ? 'Enter' : key;
    this.rememberContent();
    this.text = write(this.text, pressed);
    if (pressed === 'Backspace') this.deletedCount += 1;
    this.rememberContent();
    this.user.note(pressed);
    await this.user.press(pressed);
  }

  override async beginLine(): Promise<void> {
    for (const key of ['End', 'Enter']) await this.press(key);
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

  /** Cuts or copies a word, and pastes it on the next line. The network may fail at any step. */
  private async moveWord(): Promise<void> {
    const { user } = this;
    const word = 'word';
    const what = user.pick(['Cut', 'Copy'] as const);
    const steps = [
      async () => {
        await useClipboard(user, what);
        if (what === 'Cut') this.replaceLast(word, '');
      },
      () => this.beginLine(),
      async () => {
        await useClipboard(user, 'Paste');
        this.replaceLast('', word);
      },
      () => this.write(3),
    ];
    const take = async (count: number): Promise<void> => {
      for (const step of steps.splice(0, count)) await step();
    };
    await this.beginLine();
    for (const letter of `some ${word}`) await this.press(letter);
    for (const _ of word) await user.press('Shift+ArrowLeft');
    // Nothing can be copied until the core has told that something is selected.
    await user.isAtRest();
    await holdClipboard(async () => {
      await take(user.chance(steps.length));
      // After an outage, a core that forgets knows of nothing selected, and menus have no "Cut" then.
      const canFail = user.isAtMouse || !user.equipment.isAlwaysForgotten;
      await user.doAnyway(() => take(steps.length), canFail);
    });
    await this.heedLoss(word);
  }

  /** Of something that may not have come into the document. */
  protected async heedLoss(word: string): Promise<void> {
    this.isInDoubt = await this.user.isToldOfLoss();
    this.doubtful = this.isInDoubt ? word : '';
  }

  /** Takes the place of what stands before the caret. Only where the two differ, something happens. */
  protected replaceLast(old: string, text: string): void {
    let kept = 0;
    while (kept < old.length && old[kept] === text[kept]) kept += 1;
    this.rememberContent();
    const [before = '', behind = ''] = this.text.split('|');
    const start = before.slice(0, before.length - old.length + kept);
    this.text = `${start}|${behind}`;
    this.deletedCount += old.length - kept;
    this.rememberContent();
    this.text = `${start}${text.slice(kept)}|${behind}`;
    this.rememberContent();
  }

  /** On a phone or tablet, some of the time with the keyboard on its screen. */
  protected override async write(count?: number): Promise<void> {
    const { user } = this;
    if (user.isAtMouse || user.chance(2) === 0) return super.write(count);
    for (let words = 1 + user.chance(4); words > 0; words -= 1) {
      if (lineLengthIn(this.text) + longestWord >= longestLine) await this.press('Enter');
      await writeWord(user, (old, text) => this.replaceLast(old, text));
    }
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
    const isBold = await user.writesInBold();
    const usesDialog = !isBold && this.likesDialogNow();
    if (usesDialog) await this.chooseInDialog(['Format', 'Character...'], 'Font', 'Bold');
    // What one has chosen in a dialog, the page could not choose again.
    const canFail = !usesDialog;
    await user.doAnyway(async () => {
      if (!isBold && !usesDialog) await user.useTool('Bold');
      for (const letter of 'BOLD') await this.press(letter);
      await user.useTool('Bold');
      await this.write();
    }, canFail);
  }

  /** With dashes, by which we know in the file what has to be there. */
  private async writeInTheMiddle(): Promise<void> {
    const { user } = this;
    user.note('writes in the middle');
    await this.beginLine();
    // Dialogs need the document, and so does the panel of a phone.
    const usesDialog = this.likesDialogNow();
    const canFail = !user.isAtPhone && !usesDialog;
    await user.doAnyway(async () => {
      await this.align('Center', usesDialog);
      for (const key of [...'- a -', 'Enter']) await this.press(key);
      await this.align('Left', usesDialog);
      await this.write();
    }, canFail);
    this.isInDoubt = await user.isToldOfLoss();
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

function lineLengthIn(text: string): number {
  return /.*\|.*/.exec(text)![0].length - 1;
}

function differenceOf(expected: string, found: string): string {
  return `${JSON.stringify(expected)} has become ${JSON.stringify(found)}`;
}
