import { readFileSync } from 'node:fs';
import type { Dice } from '../../e2e/random';
import { backspace, slips, type } from './keys';

const book = readFileSync('sample-core/documents/The lighthouse.txt', 'utf8').replace(/\s+/g, ' ');

/** One in so many words is written wrong where people often do. */
const wordsPerSlip = 3;
const draft = Object.entries(slips).reduce(
  (text, [slip, word]) =>
    text.replace(new RegExp(`\\b${word}\\b`, 'g'), (_, index: number) =>
      index % wordsPerSlip === 0 ? slip : word,
    ),
  book,
);

/** Writes a book, with some slips. */
export class Author {
  private readonly start: number;
  private place: number;

  constructor(private readonly dice: Dice) {
    this.start = 100 + dice.chance(book.length - 5000);
    this.place = this.start;
  }

  /** Some have just begun, others have been writing for a while. */
  begin(): string[] {
    return [...this.write(this.dice.pick([0, 5, 20, 60]))].map(type);
  }

  /** The next letter, and now and then something else. */
  goOn(others: string[][]): string[] {
    const { dice } = this;
    if (dice.chance(30) === 0) return [type(dice.pick([...'aeinorst'])), backspace];
    if (dice.chance(100) === 0) return dice.pick(others);
    return [type(this.write(1))];
  }

  private write(length: number): string {
    this.place += length;
    return draft.slice(this.place - length, this.place);
  }

  /** What somebody else has written. Some of it is much like what the user is about to write. */
  quote(): string {
    const { dice, start } = this;
    const from = dice.chance(4) === 0 ? start - dice.chance(30) : dice.chance(book.length - 400);
    return book.slice(from, from + 30 + dice.chance(250)).trim();
  }
}
