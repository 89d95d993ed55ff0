import type { Actions } from '../channel/delivery';
import { countCharacters } from './text-difference';
import {
  deletionIn,
  follow,
  isMove,
  isTyping,
  mayLeadNowhere,
  nothing,
  split,
  type TypedText,
} from './typed-text';

/** So much text tells one place from all others. */
const tellingLength = 20;

/** Less than this also stands somewhere else, and proves nothing by itself. */
const provingLength = 5;

/**
 * How we know the place whose text was read:
 *
 * - `moved`: the core's caret is there, and it was elsewhere before the uncertain actions.
 * - `typed on`: the same, and it is still in the line where it was.
 * - `unmoved`: the core's caret is there, as it was before.
 * - `remembered`: only we think that it was there last.
 */
export type Origin = 'moved' | 'typed on' | 'unmoved' | 'remembered';

/**
 * The connection died while these actions were under way: how many have got there? The text that now stands around the
 * caret tells. Undefined when that can't be told for sure.
 */
export function countArrived(
  actions: Actions,
  before: string,
  behind = '',
  origin: Origin = 'moved',
): number | undefined {
  const found = findLongest(historiesOf(actions), before, behind, origin);
  const least = origin === 'typed on' ? 1 : provingLength;
  return found && found.length >= least ? found.count : undefined;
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
    const found = findLongest(
      histories,
      all.slice(0, place).join(''),
      all.slice(place).join(''),
      'remembered',
    );
    // Most type at the end of a paragraph, and this break is the one that has always stood there.
    const isOldBreak =
      letters > 0 && segments[letters - 1] === '\n' && !/^(\n|$)/.test(segments[letters] ?? '');
    if (!found || (isOldBreak && !found.behind)) continue;
    if (found.length > (best?.length ?? 0)) best = { ...found, letters };
  }
  // When nothing was under way, the place itself says as much as the text.
  const isPlaceKnown = actions.uncertain.length === 0 && best?.letters === 0;
  if (!best || (best.length < provingLength && !isPlaceKnown)) return undefined;
  return { count: best.count, letters: best.letters };
}

/**
 * The same right after the caret was put to where these actions began, the first of which had arrived. Without a letter of
 * theirs, none has.
 */
export function countArrivedFrom(
  actions: string[],
  arrivedCount: number,
  before: string,
  behind: string,
): { count: number; letters: number } | undefined {
  const [{ states, firstLeap }] = historiesOf({ arrived: [], uncertain: actions }) as [History];
  let longest = { count: 0, letters: 0, length: 0 };
  let isEnd = false;
  for (const [count, typed] of states.entries()) {
    const text = typed.before + typed.behind;
    // A click may lead behind the first of them, since they are not as wide as what stood there.
    const start = [0, 1].find(
      (length) => before.endsWith(text.slice(0, length)) && behind.startsWith(text.slice(length)),
    );
    if (count < arrivedCount || start === undefined || text.length <= longest.length) continue;
    longest = { count, letters: split(typed.before).length - start, length: text.length };
    isEnd = /^(\n|$)/.test(behind.slice(text.length - start));
  }
  // Most type at the end of a paragraph, where nothing else can stand behind the caret.
  const isSure =
    longest.length === 0
      ? arrivedCount === 0 && !actions.some(deletionIn)
      : longest.length >= provingLength || (isEnd && longest.length > 1);
  return isSure && firstLeap === Infinity ? longest : undefined;
}

/** How far to read on each side for `countArrived`. */
export function lengthsToRead(actions: Actions, most = tellingLength): { before: number; behind: number } {
  const states = historiesOf(actions).flatMap((history) => history.states);
  const longest = (side: keyof TypedText): number =>
    Math.min(Math.max(...states.map((text) => countCharacters(text[side]))), most);
  return { before: longest('before'), behind: longest('behind') };
}

interface Found {
  count: number;
  length: number;
  behind: string;
}

/**
 * Of all that was typed at one time or another, the longest text that stands around the caret: of "a" and "aa", both fit
 * where "aa" stands, and letters that were to be deleted again may still be there.
 */
function findLongest(
  histories: History[],
  textBefore: string,
  textBehind: string,
  origin: Origin,
): Found | undefined {
  for (const { states, firstLeap, certainFrom, isAtEdge } of histories) {
    let longest: Found | undefined;
    for (const [count, { before, behind }] of states.entries()) {
      // A caret that has not moved is where it was before any leap.
      if (origin === 'unmoved' && count >= firstLeap) break;
      const length = before.length + behind.length;
      const isThere =
        textBefore.endsWith([...before.slice(-2 * tellingLength)].slice(-tellingLength).join('')) &&
        textBehind.startsWith([...behind.slice(0, 2 * tellingLength)].slice(0, tellingLength).join(''));
      // Of several that fit as well, the first: what led from one to the next can be done again.
      if (isThere && length > (longest?.length ?? 0)) longest = { count, length, behind };
    }
    if (!longest) continue;
    if (origin === 'unmoved') return longest;
    if (origin === 'remembered') {
      // Where we left, nothing tells what was typed after a leap, nor whether a step led into other text.
      const isEdge = textBehind === longest.behind;
      if (certainFrom === 0 && (isEdge || !isAtEdge)) return longest;
    } else if (longest.count >= certainFrom) {
      // What was typed before a leap stands there still, and does not tell whether something was typed after it.
      return longest;
    }
  }
  return undefined;
}

interface History {
  /** The text after none, one, two and so on of the uncertain actions. */
  states: TypedText[];
  /** So many of them lead to where the text is not known. */
  firstLeap: number;
  /** Text from before so many of them proves nothing. */
  certainFrom: number;
  /** It counts on an edge of the document for a step that would lead out of what was typed. */
  isAtEdge: boolean;
}

/** A step out of what was typed leads nowhere at an edge of the document, and elsewhere into text that we do not know. */
function historiesOf({ arrived, uncertain }: Actions): History[] {
  return [true, false].map((isAtEdge) => {
    const states = [nothing];
    let firstLeap = Infinity;
    let certainFrom = 0;
    let hasMetEdge = false;
    for (const [index, action] of [...arrived, ...uncertain].entries()) {
      const last = states.at(-1)!;
      let next = follow(action, last);
      const position = index - arrived.length;
      if (!next && isAtEdge && mayLeadNowhere(action)) {
        next = last;
        hasMetEdge ||= position >= 0;
      }
      states.push(next ?? nothing);
      if (next || position < 0) continue;
      firstLeap = Math.min(firstLeap, position + 1);
      if (uncertain.slice(position).some(isTyping)) certainFrom = position + 1;
    }
    return { states: states.slice(arrived.length), firstLeap, certainFrom, isAtEdge: hasMetEdge };
  });
}
