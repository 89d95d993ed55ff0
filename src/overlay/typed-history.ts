import type { Actions } from '../channel/delivery';
import { countCharacters } from './text-difference';
import { follow, isMove, isStep, isTyping, nothing, split, type TypedText } from './typed-text';

/** So much text tells one place from all others. */
const tellingLength = 20;

/**
 * The connection died while these actions were under way: how many have got there? The text that now stands around the
 * caret tells. Undefined when it is not what we expect, so that the caret may be anywhere.
 */
export function countArrived(actions: Actions, before: string, behind = ''): number | undefined {
  return findLongest(historiesOf(actions), before, behind)?.count;
}

/**
 * The same when the caret was put back to a place that it had shortly before: it may belong some letters further on, or
 * back when that is less than nothing.
 */
export function countArrivedAround(
  actions: Actions,
  before: string,
  behind: string,
): { count: number; letters: number } | undefined {
  const histories = historiesOf(actions);
  let best: { count: number; length: number; letters: number } | undefined;
  const segmentsBefore = split(before);
  const segments = split(behind);
  const steps = [...segments.keys(), segments.length];
  // Only who goes back in the text can be further back than before.
  if (actions.uncertain.some(isMove)) steps.push(...segmentsBefore.map((_segment, index) => -1 - index));
  for (const letters of steps) {
    const place = segmentsBefore.length + letters;
    const all = [...segmentsBefore, ...segments];
    const found = findLongest(histories, all.slice(0, place).join(''), all.slice(place).join(''));
    // Most type at the end of a paragraph, and this break is the one that has always stood there.
    const isOldBreak =
      letters > 0 && segments[letters - 1] === '\n' && !/^(\n|$)/.test(segments[letters] ?? '');
    if (!found || (isOldBreak && !found.behind)) continue;
    if (found.length > (best?.length ?? 0)) best = { ...found, letters };
  }
  return best && { count: best.count, letters: best.letters };
}

/** How far to read on each side for `countArrived`. */
export function lengthsToRead(actions: Actions): { before: number; behind: number } {
  const states = historiesOf(actions).flatMap((history) => history.states);
  const longest = (side: keyof TypedText): number =>
    Math.min(Math.max(...states.map((text) => countCharacters(text[side]))), tellingLength);
  return { before: longest('before'), behind: longest('behind') };
}

/**
 * Of all that was typed at one time or another, the longest text that stands around the caret: of "a" and "aa", both fit
 * where "aa" stands, and letters that were to be deleted again may still be there.
 */
function findLongest(
  histories: History[],
  textBefore: string,
  textBehind: string,
): { count: number; length: number; behind: string } | undefined {
  for (const history of histories) {
    let longest: { count: number; length: number; behind: string } | undefined;
    for (const [count, { before, behind }] of history.states.entries()) {
      const length = before.length + behind.length;
      const isThere =
        textBefore.endsWith([...before.slice(-2 * tellingLength)].slice(-tellingLength).join('')) &&
        textBehind.startsWith([...behind.slice(0, 2 * tellingLength)].slice(0, tellingLength).join(''));
      if (length > 0 && isThere && length >= (longest?.length ?? 0)) longest = { count, length, behind };
    }
    // What was typed before a leap stands there still, and does not tell whether something was typed after it.
    if (longest && longest.count >= history.certainFrom) return longest;
  }
  return undefined;
}

interface History {
  /** The text after none, one, two and so on of the uncertain actions. */
  states: TypedText[];
  /** Text from before so many of them proves nothing. */
  certainFrom: number;
}

/** A step out of what was typed leads nowhere at the end of the document, and elsewhere into text that we do not know. */
function historiesOf({ arrived, uncertain }: Actions): History[] {
  return [true, false].map((isAtEnd) => {
    const states = [nothing];
    let certainFrom = 0;
    for (const [index, action] of [...arrived, ...uncertain].entries()) {
      const last = states.at(-1)!;
      const next = follow(action, last) ?? (isAtEnd && isStep(action) ? last : undefined);
      states.push(next ?? nothing);
      const position = index - arrived.length;
      if (!next && position >= 0 && uncertain.slice(position).some(isTyping)) certainFrom = position + 1;
    }
    return { states: states.slice(arrived.length), certainFrom };
  });
}
