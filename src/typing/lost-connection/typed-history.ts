import type { Actions } from '../../channel/delivery';
import { fits, type Guess, longestLine, type StepBack, stepBackOf, unknown } from './step-back';
import {
  follow,
  hasOwnPlace,
  isClick,
  isSelecting,
  isTyping,
  leadsToLineEdge,
  nothing,
  type TypedText,
} from './typed-text';

/** So many actions tell one place from all others. */
const tellingCount = 20;

/** What may have happened must be so many times likelier than all else together, or the user is asked. */
const leastOdds = 200;

const mostGuesses = 2000;

const chances = {
  /** Others have changed the user's words, or the core has corrected them. */
  ofOtherText: 0.002,
  /** A leap leads back to where an earlier one began. */
  ofReturnByKey: 0.2,
  ofReturnByClick: 0.01,
};

/** So many of the uncertain actions have arrived, and the caret is at this place in the text that was read. */
export interface Outcome {
  count: number;
  text: TypedText;
}

/** What is known of the place besides its text. */
export interface Witness {
  /** How well it fits that the text was so before the uncertain actions, and is now as `outcome` says. */
  weigh(origin: TypedText, outcome: Outcome): number;
  /** The same for the user's place not being in this text at all. */
  elsewhere: number;
}

/**
 * The connection died while some actions were under way: how many have got there? For each answer, the actions are taken
 * back one by one from the text as it is now. Each letter that stands where it would have to makes that answer likelier,
 * and one that does not all but rules it out.
 */
export class TypedHistory {
  private readonly uncertain: string[];
  /** For the last actions that have arrived, and all uncertain ones. */
  private readonly steps: (StepBack | undefined)[];
  private readonly firstUncertain: number;
  /** So many uncertain actions come before the first one that leads where the text does not tell. */
  readonly countBeforeLeap: number;

  constructor(private readonly actions: Actions) {
    const arrived = actions.arrived.slice(-tellingCount);
    this.uncertain = actions.uncertain;
    this.firstUncertain = arrived.length;
    this.steps = [...arrived, ...this.uncertain].map(stepBackOf);
    const leap = this.steps.indexOf(undefined, arrived.length);
    this.countBeforeLeap = leap < 0 ? this.uncertain.length : leap - arrived.length;
  }

  /** How far from the caret the uncertain actions may have had an effect. */
  get reach(): number {
    const { arrived, uncertain } = this.actions;
    const letters = uncertain.map((action) => follow(action, nothing)?.before.length || 1);
    const isAllOverLine = [...arrived.slice(-tellingCount), ...uncertain].some(leadsToLineEdge);
    return letters.reduce((sum, length) => sum + length, isAllOverLine ? longestLine : tellingCount);
  }

  /**
   * The likeliest outcome, and those that come to the same once the rest is done. The earliest is first: where a line ends,
   * the core knows better than we. None when anything else is too likely as well.
   */
  choose(outcomes: readonly Outcome[], witness: Witness): Outcome[] {
    const weighed = outcomes
      .map((outcome) => ({ outcome, weight: this.weigh(outcome, witness) }))
      .sort((one, other) => other.weight - one.weight);
    const [best] = weighed;
    if (!best) return [];
    const alike: Outcome[] = [];
    let margin = -witness.elsewhere * leastOdds;
    for (const { outcome, weight } of weighed) {
      const isAlike = weight > best.weight * 1e-9 && this.comeToSame(outcome, best.outcome);
      if (isAlike && weight > best.weight / leastOdds) alike.push(outcome);
      margin += isAlike ? weight : -weight * leastOdds;
    }
    return margin > 0 ? alike.sort((one, other) => one.count - other.count) : [];
  }

  private weigh(outcome: Outcome, witness: Witness): number {
    const { count, text } = outcome;
    const { firstUncertain, steps, uncertain } = this;
    // Nothing is selected where one reads.
    if (count > 0 && isSelecting(uncertain[count - 1]!)) return 0;
    // The longer an action has been without an answer, the later the line has died.
    let guesses: Guess[] = [{ ...text, weight: count === 0 ? 1 : 0.5 / count }];
    let weight = 0;
    for (let index = firstUncertain + count; guesses.length > 0; index -= 1) {
      if (index === firstUncertain)
        for (const guess of guesses) guess.weight *= witness.weigh(guess, outcome) * weightOfPlace(guess);
      const step = steps[index - 1];
      if (!step) {
        weight += sumOf(guesses);
        const firstLeap = firstUncertain + this.countBeforeLeap;
        if (index - 1 <= firstLeap) break;
        const isByClick = isClick(uncertain[index - 1 - firstUncertain]!);
        for (const guess of guesses)
          guess.weight *= isByClick ? chances.ofReturnByClick : chances.ofReturnByKey;
        index = firstLeap + 1;
        continue;
      }
      guesses = likeliestOf(
        guesses.flatMap((guess) => {
          const earlier = step(guess);
          if (earlier.length === 0) weight += guess.weight * chances.ofOtherText;
          return earlier;
        }),
      );
    }
    return weight;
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
      guesses = step ? likeliestOf(guesses.flatMap(step)) : [];
    }
    return guesses.some(
      ({ before, behind }) => fits(before, one.text.before) && fits(behind, one.text.behind),
    );
  }
}

/** Most write at the end of a paragraph, though few places are one. */
export function weightOfPlace(text: TypedText): number {
  if (text.behind.startsWith(unknown)) return 5;
  return isAtParagraphEnd(text) ? 100 : 1;
}

export function isAtParagraphEnd({ behind }: TypedText): boolean {
  return behind === '' || behind.startsWith('\n');
}

/** Each way to the edge of a line multiplies them. */
function likeliestOf(guesses: Guess[]): Guess[] {
  if (guesses.length <= mostGuesses) return guesses;
  const merged = new Map<string, Guess>();
  for (const guess of guesses) {
    const key = `${guess.before.length} ${guess.before}${guess.behind}`;
    merged.set(key, { ...guess, weight: guess.weight + (merged.get(key)?.weight ?? 0) });
  }
  return [...merged.values()].sort((one, other) => other.weight - one.weight).slice(0, mostGuesses);
}

function sumOf(guesses: readonly Guess[]): number {
  return guesses.reduce((sum, { weight }) => sum + weight, 0);
}
