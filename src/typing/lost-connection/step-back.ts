import { VYNKey } from '../../map/key-codes';
import { deletionIn, follow, isTyping, keyOf, nothing, split, type TypedText } from './typed-text';

/** Stands for a letter that was deleted, or was not read. Nobody types it. */
export const unknown = '\uffff';

/** How the text may have been, and how many times likelier than by chance that makes what stands there now. */
export interface Guess extends TypedText {
  weight: number;
}

/** All ways in which the text may have been before an action. None when the action can't have led to this text. */
export type StepBack = (text: Guess) => Guess[];

/** One among so many letters is a certain one, a blank, or the end of a paragraph. */
const rarity = { letter: 15, blank: 5, break: 20 };

/** That a line ends here within its paragraph: at a blank, and in some scripts anywhere. */
const chanceOfWrap = { atBlank: 0.1, elsewhere: 0.001 };

export const longestLine = 100;

/** Undefined for a leap: where the caret has come from, the text does not tell. */
export function stepBackOf(action: string): StepBack | undefined {
  const deleted = deletionIn(action);
  if (deleted) {
    const [before, behind] = [unknown.repeat(deleted.before), unknown.repeat(deleted.behind)];
    return (text) => [{ ...text, before: text.before + before, behind: behind + text.behind }];
  }
  if (isTyping(action)) {
    const letters = [...follow(action, nothing)!.before].reverse();
    return (text) => unwrite(letters, text);
  }
  return moves.get(keyOf(action)) ?? (follow(action, nothing) && ((text) => [text]));
}

function unwrite(lastFirst: string[], { before, behind, weight }: Guess): Guess[] {
  for (const letter of lastFirst) {
    const isThere = before.endsWith(letter);
    if (!isThere && !before.endsWith(unknown)) return [];
    before = before.slice(0, isThere ? -letter.length : -1);
    if (isThere) weight *= letter === ' ' ? rarity.blank : letter === '\n' ? rarity.break : rarity.letter;
  }
  return [{ before, behind, weight }];
}

const moves = new Map<number, StepBack>([
  // At an edge of the document, they lead nowhere.
  [VYNKey.LEFT, (text) => [...(text.behind ? [stepped(text, 1)] : []), ...(text.before ? [] : [text])]],
  [VYNKey.RIGHT, (text) => [...(text.before ? [stepped(text, -1)] : []), ...(text.behind ? [] : [text])]],
  [
    VYNKey.HOME,
    (text) => {
      const { length } = text.behind.slice(0, longestLine).split('\n')[0]!;
      return anywhereWithin(text, length, chanceOfEdge(text.before.at(-1)));
    },
  ],
  [
    VYNKey.END,
    (text) => {
      const { length } = text.before.slice(-longestLine).split('\n').at(-1)!;
      const chance = Math.max(
        chanceOfEdge(text.behind[0]),
        text.before.endsWith(' ') ? chanceOfWrap.atBlank : 0,
      );
      return anywhereWithin(text, -length, chance);
    },
  ],
]);

/** Over one letter with its accents, or one emoji. */
function stepped(text: Guess, step: 1 | -1): Guess {
  const [letter] = step > 0 ? firstLetter.exec(text.behind)! : lastLetter.exec(text.before.slice(-32))!;
  return moved(text, step * letter.length, text.weight);
}

const letterPattern = String.raw`[^](?:[\p{M}\p{Emoji_Modifier}]|\u200d[^])*`;
const firstLetter = new RegExp(`^${letterPattern}`, 'u');
const lastLetter = new RegExp(`${letterPattern}$`, 'u');

/** That a line begins or ends here, with this letter beyond. */
function chanceOfEdge(beyond = '\n'): number {
  if (beyond === '\n') return 1;
  return beyond === ' ' || beyond === unknown ? chanceOfWrap.atBlank : chanceOfWrap.elsewhere;
}

function anywhereWithin(text: Guess, reach: number, chance: number): Guess[] {
  return Array.from({ length: Math.abs(reach) + 1 }, (_, step) =>
    moved(text, Math.sign(reach) * step, text.weight * chance),
  );
}

function moved({ before, behind }: TypedText, by: number, weight = 1): Guess {
  return by >= 0
    ? { before: before + behind.slice(0, by), behind: behind.slice(by), weight }
    : { before: before.slice(0, by), behind: before.slice(by) + behind, weight };
}

/** The same text, as far as its letters are known. */
export function fits(guessed: string, read: string): boolean {
  if (guessed.length !== read.length) return false;
  for (let index = 0; index < read.length; index += 1)
    if (guessed[index] !== read[index] && guessed[index] !== unknown) return false;
  return true;
}

/** With the caret in front of each letter that is known, and behind the last. */
export function placesIn({ before, behind }: TypedText): TypedText[] {
  const all = before + behind;
  const places: TypedText[] = [{ before: '', behind: all }];
  for (const letter of split(all)) places.push(moved(places.at(-1)!, letter.length));
  return places.filter(
    (place) => /[^\uffff]/.test(place.before.slice(-1) + place.behind.slice(0, 1)) || all === '',
  );
}
