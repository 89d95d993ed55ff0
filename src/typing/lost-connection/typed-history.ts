import type { Actions } from '../../channel/delivery';
import {
  chanceOfLineBeyond,
  type Guess,
  isUnread,
  longestLine,
  mayMoveItem,
  placesIn,
  type StepBack,
  stepBackAtEdge,
  stepBackOf,
  stepBackToLongerLine,
  unknown,
} from './step-back';
import {
  follow,
  hasOwnPlace,
  isClick,
  isSelecting,
  isTyping,
  leadsToLineEdge,
  leadsToOtherLine,
  nothing,
  type TypedText,
} from './typed-text';

/** So many actions tell one place from all others. */
export const tellingCount = 20;

/** Those before them may tell what stands behind the caret. */
const longestHistory = 60;

/**
 * What may have happened must be so many times likelier than all else together, or the user is asked. About moves alone,
 * nobody is.
 */
export const leastOdds = { ofTyping: 200, ofMoves: 20 };

/** Each way to the edge of a line multiplies them. Better to ask than to let the page stand still. */
const mostGuesses = 1_000_000;

const chances = {
  /** Others have changed the user's words, or the core has corrected them. */
  ofOtherText: 0.001,
  /** A key has moved a list item, and left the text as it is. */
  ofMovedItem: 0.002,
  ofMovedItemInList: 0.5,
  /** A leap has begun at one certain place nearby. */
  ofPlace: 0.003,
  /** A leap leads back to where an earlier one began. */
  ofReturnByKey: 0.2,
  ofReturnByClick: 0.01,
};

/** So many times likelier is a text with what the user wrote before going elsewhere: most stay near. */
const weightOfOwnText = 20;

/** So many of the uncertain actions have arrived, and the caret is at this place in the text that was read. */
export interface Outcome {
  count: number;
  text: TypedText;
}

export interface Weighed {
  outcome: Outcome;
  weight: number;
}

/** What is known of the place besides its text. */
export interface Witness {
  /** How well it fits that the text was so before the uncertain actions, and is now as `outcome` says. */
  weigh(origin: TypedText, outcome: Outcome): number;
  /** The same for the user's place not being in this text at all. */
  elsewhere: number;
  /** Where the user was, we know, however few write there. */
  isPlaceKnown?: boolean;
}

/** What tells one way back from the others, besides the letters on it. */
interface Clues {
  /** By where it leads to before the uncertain actions. */
  weighOrigin(text: TypedText): number;
  /** By where it ends. */
  weighStart(text: TypedText): number;
}

/**
 * The connection died while some actions were under way: how many have got there? For each answer, the actions are taken
 * back one by one from the text as it is now. Each letter that stands where it would have to makes that answer likelier,
 * and one that does not all but rules it out.
 */
export class TypedHistory {
  private readonly uncertain: string[];
  /** The last actions that have arrived, and all uncertain ones. */
  private readonly all: string[];
  private readonly steps: (StepBack | undefined)[];
  private readonly firstUncertain: number;
  private readonly countBeforeLeap: number;
  /** That has arrived. */
  private readonly lastLeap: number;
  private readonly ownText: string;
  private readonly chanceOfMovedItem: number;
  private guessesLeft = mostGuesses;

  /** The user may have written in a list, or while changes were recorded. */
  constructor(
    private readonly actions: Actions,
    { isInList = false, isRecording = false } = {},
  ) {
    this.chanceOfMovedItem = isInList ? chances.ofMovedItemInList : chances.ofMovedItem;
    const arrived = actions.arrived.slice(-longestHistory);
    this.uncertain = actions.uncertain;
    this.firstUncertain = arrived.length;
    this.all = [...arrived, ...this.uncertain];
    this.steps = this.all.map((_action, index, all) => stepBackOf(all, index, isRecording));
    this.countBeforeLeap = countBeforeLeap(this.uncertain);
    this.lastLeap = this.steps.findLastIndex((step, index) => !step && index < this.firstUncertain);
    this.ownText = this.findOwnText();
  }

  /** How far from the caret the uncertain actions may have had an effect. */
  get reach(): number {
    const { arrived, uncertain } = this.actions;
    const letters = uncertain.map((action) => follow(action, nothing)?.before.length || 1);
    const isAllOverLine =
      [...arrived.slice(-tellingCount), ...uncertain].some(leadsToLineEdge) ||
      uncertain.some(leadsToOtherLine);
    return letters.reduce((sum, length) => sum + length, isAllOverLine ? longestLine : tellingCount);
  }

  /**
   * The likeliest outcome, and those that come to the same once the rest is done. The earliest is first: where a line ends,
   * the core knows better than we. None when anything else is too likely as well.
   */
  choose(outcomes: readonly Outcome[], witness: Witness): Outcome[] {
    return this.chooseFrom(this.weighAll(outcomes, witness), witness.elsewhere);
  }

  weighAll(outcomes: readonly Outcome[], witness: Witness): Weighed[] {
    return outcomes.map((outcome) => ({ outcome, weight: this.weigh(outcome, witness) }));
  }

  /** `elsewhere` is the weight of all that is none of these. */
  chooseFrom(outcomes: readonly Weighed[], elsewhere: number): Outcome[] {
    const weighed = outcomes.toSorted((one, other) => other.weight - one.weight);
    const odds = this.uncertain.some(isTyping) ? leastOdds.ofTyping : leastOdds.ofMoves;
    const [best] = weighed;
    if (!best) return [];
    const alike: Outcome[] = [];
    const weights = { alike: 0, rivals: elsewhere, open: sumOf(weighed) };
    const isSure = (): boolean => weights.alike > (weights.rivals + weights.open) * odds;
    const isHopeless = (): boolean => weights.alike + weights.open <= weights.rivals * odds;
    for (const { outcome, weight } of weighed) {
      const isLikely = weight > best.weight / odds;
      if (isHopeless() || (isSure() && !isLikely)) break;
      const isAlike = this.comeToSame(outcome, best.outcome);
      weights.open -= weight;
      weights[isAlike ? 'alike' : 'rivals'] += weight;
      if (isAlike && isLikely) alike.push(outcome);
    }
    return isSure() && this.guessesLeft > 0 ? alike.sort((one, other) => one.count - other.count) : [];
  }

  private weigh(outcome: Outcome, witness: Witness): number {
    const { count, text } = outcome;
    // Nothing is selected where one reads.
    if (count > 0 && isSelecting(this.uncertain[count - 1]!)) return 0;
    // The longer an action has been without an answer, the later the line has died.
    const weight = count === 0 ? 1 : 0.5 / count;
    return this.weighWay([{ ...text, weight }], count, {
      weighOrigin: (origin) => witness.weigh(origin, outcome),
      weighStart: (start) =>
        (witness.isPlaceKnown ? 1 : weightAfter(this.all[this.lastLeap], start)) *
        (this.hasOwnText(start) ? weightOfOwnText : 1),
    });
  }

  private hasOwnText({ before, behind }: TypedText): boolean {
    return this.ownText.length > 1 && (before + behind).includes(this.ownText);
  }

  /** What was written in one go before the last leap that has arrived. */
  private findOwnText(): string {
    return this.writtenBefore(this.lastLeap, (index) => !this.steps[index]);
  }

  /** Since the last action that ends what is written in one go. */
  private writtenBefore(leap: number, isEnding: (index: number) => boolean): string {
    const end = this.all.findLastIndex((action, index) => isTyping(action) && index < leap) + 1;
    const start = this.all.findLastIndex((_action, index) => index < end && isEnding(index)) + 1;
    const actions = this.all.slice(start, end);
    const { before, behind } = actions.reduce((text, action) => follow(action, text) ?? text, nothing);
    return before + behind;
  }

  /** Of all ways back from these texts, which are those after so many uncertain actions. */
  private weighWay(guesses: Guess[], count: number, clues: Clues): number {
    let weight = 0;
    // Beyond what was read, nothing can tell. But a leap before that may have begun where we have read again.
    const unseen: Guess[] = [];
    for (; guesses.length > 0 || (unseen.length > 0 && count > this.countBeforeLeap); count -= 1) {
      if (count === 0) for (const guess of guesses) guess.weight *= clues.weighOrigin(guess);
      const index = this.firstUncertain + count - 1;
      const step = this.steps[index];
      if (!step && count <= 0)
        return weight + sumOf(guesses.map((guess) => ({ weight: guess.weight * clues.weighStart(guess) })));
      if (!step) {
        if (leadsToOtherLine(this.all[index]!)) guesses = this.weighNextLine(guesses, index);
        // Wherever it has come from, it has led to a place like others.
        const led = guesses.map((guess) => ({ weight: guess.weight * weightAfter(this.all[index]!, guess) }));
        return weight + sumOf(led) + this.weighLeap([...guesses, ...unseen], count, clues);
      }
      const earlier: Guess[] = [];
      for (const guess of guesses) {
        const found = isUnread(guess) ? undefined : step(guess);
        if (!found) unseen.push(guess);
        else if (mayMoveItem(this.all[index]!, guess))
          earlier.push({ ...guess, weight: guess.weight * this.chanceOfMovedItem });
        if (found?.length) {
          earlier.push(...found);
          continue;
        }
        // Of a way that ends before it gets to the start, a witness can only tell that it is the wrong one.
        const doubt = count > 0 ? Math.min(1, clues.weighOrigin(guess)) : clues.weighStart(guess);
        weight += guess.weight * doubt * (found ? chances.ofOtherText : 1);
      }
      guesses = this.afford(earlier);
    }
    return weight;
  }

  /** What was written right before such a key is in the line above or below, where we have read. */
  private weighNextLine(guesses: Guess[], leap: number): Guess[] {
    const typed = this.writtenBefore(leap, (index) => !isTyping(this.all[index]!));
    const isMissing = (text: TypedText): boolean =>
      typed.length > 1 && !isUnread(text) && !(text.before + text.behind).includes(typed);
    return guesses.map((guess) => {
      const chance = isMissing(guess) ? 0 : chanceOfLineBeyond(this.all[leap]!, guess);
      return { ...guess, weight: guess.weight * Math.max(chance, chances.ofOtherText) };
    });
  }

  /** Most come from far away. But this one may have begun nearby, or have led back to where the first one began. */
  private weighLeap(guesses: Guess[], count: number, clues: Clues): number {
    const leap = this.uncertain[count - 1]!;
    const texts = merged(
      guesses.map(({ before, behind, weight }) => ({
        before: '',
        behind: before + behind,
        weight: weight * (leadsToOtherLine(leap) ? 1 : weightOfPlace({ before, behind })),
      })),
    );
    const nearby = texts.flatMap((text) =>
      placesIn(text).map((place) => ({ ...place, weight: text.weight * chances.ofPlace })),
    );
    // Up and down, it stays as far from the margin, and only the letters there are others.
    if (leadsToOtherLine(leap))
      nearby.push(
        ...guesses.map((guess) => ({ ...guess, before: hideLastLetters(guess.before) })),
        ...guesses.flatMap(stepBackAtEdge(leap)),
        ...guesses.flatMap(stepBackToLongerLine(leap)),
      );
    const weight = this.weighWay(this.afford(nearby), count - 1, clues);
    if (count - 1 === this.countBeforeLeap) return weight;
    const chance = isClick(leap) ? chances.ofReturnByClick : chances.ofReturnByKey;
    const returned = guesses.map((guess) => ({ ...guess, weight: guess.weight * chance }));
    return weight + this.weighWay(returned, this.countBeforeLeap, clues);
  }

  private afford(guesses: Guess[]): Guess[] {
    this.guessesLeft -= guesses.length;
    if (this.guessesLeft <= 0) return [];
    return guesses.length > 2 * longestLine ? merged(guesses) : guesses;
  }

  /** The actions between the two lead from one to the other, or all who do the rest get to the same place anyway. */
  private comeToSame(one: Outcome, other: Outcome): boolean {
    if (one.count > other.count) return this.comeToSame(other, one);
    const rest = this.uncertain.slice(one.count);
    const moves = rest.slice(0, rest.some(isTyping) ? rest.findIndex(isTyping) : undefined);
    if (moves.some(hasOwnPlace) && other.count - one.count <= moves.findLastIndex(hasOwnPlace)) return true;
    let guesses: Guess[] = [{ ...other.text, weight: 1 }];
    for (let count = other.count; count > one.count && guesses.length > 0; count -= 1) {
      const step = this.steps[this.firstUncertain + count - 1];
      guesses = this.afford(guesses.flatMap(step ?? stepBackAtEdge(this.uncertain[count - 1]!)));
    }
    return guesses.some(
      ({ before, behind }) => fits(before, one.text.before) && fits(behind, one.text.behind),
    );
  }
}

/** So many come before the first one that leads where the text does not tell. */
export function countBeforeLeap(actions: readonly string[]): number {
  const leap = actions.findIndex((_action, index) => !stepBackOf(actions, index));
  return leap < 0 ? actions.length : leap;
}

/** Most write at the end of a paragraph, though few places are one. */
export function weightOfPlace(text: TypedText): number {
  if (text.behind.startsWith(unknown)) return 5;
  return isAtParagraphEnd(text) ? 100 : 1;
}

/** A click, and a key to another line, lead to the end of a paragraph less often than other ways. */
function weightAfter(leap: string | undefined, text: TypedText): number {
  return leap && (isClick(leap) || leadsToOtherLine(leap))
    ? Math.sqrt(weightOfPlace(text))
    : weightOfPlace(text);
}

export function isAtParagraphEnd({ behind }: TypedText): boolean {
  return behind === '' || behind.startsWith('\n');
}

function hideLastLetters(text: string): string {
  return text.slice(0, -tellingCount) + text.slice(-tellingCount).replace(/[^\n]/g, unknown);
}

function merged(guesses: readonly Guess[]): Guess[] {
  const byText = new Map<string, Guess>();
  for (const guess of guesses) {
    const key = `${guess.before.length} ${guess.before}${guess.behind}`;
    byText.set(key, { ...guess, weight: guess.weight + (byText.get(key)?.weight ?? 0) });
  }
  return [...byText.values()];
}

export function sumOf(weighed: readonly { weight: number }[]): number {
  return weighed.reduce((sum, { weight }) => sum + weight, 0);
}

/** The same text, as far as its letters are known. */
function fits(guessed: string, read: string): boolean {
  if (guessed.length !== read.length) return false;
  for (let index = 0; index < read.length; index += 1)
    if (guessed[index] !== read[index] && guessed[index] !== unknown) return false;
  return true;
}
