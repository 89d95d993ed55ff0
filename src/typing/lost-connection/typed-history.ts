import type { Actions } from '../../channel/delivery';
import { countCharacters } from '../text-difference';
import {
  deletesBehind,
  deletionIn,
  follow,
  isMove,
  lineEdgeBeyond,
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
  const histories = historiesOf(actions);
  const found = findLongest(histories, before, behind, origin);
  if (!found || found.isOpen) return undefined;
  // Without anything of theirs at a caret that has not moved, none has arrived. But what was deleted behind it leaves no trace.
  if (origin === 'unmoved' && found.count === 0)
    return found.length > 0 || !actions.uncertain.some(deletesBehind) ? 0 : undefined;
  // The core's own caret is a second witness, as long as nobody left the place.
  const hasLeft = histories.every(({ firstLeap }) => firstLeap < Infinity);
  const least = origin === 'typed on' ? 1 : origin === 'moved' && hasLeft ? provingLength : 3;
  return found.length >= least ? found.count : undefined;
}

/** Their text stands around the core's own caret, so at least so many have arrived, whatever was done after them. */
export function leastArrived(actions: Actions, before: string, behind: string): number {
  const found = findLongest(historiesOf(actions), before, behind, 'moved');
  return found && found.length >= provingLength ? found.count : 0;
}

/**
 * How many have arrived when the caret was put back to a place that it had shortly before: it may belong some letters
 * further on, or back when that is less than nothing.
 */
export function countArrivedAround(
  actions: Actions,
  before: string,
  behind: string,
): { count: number; letters: number } | undefined {
  const histories = historiesOf(actions);
  let best: (Found & { letters: number }) | undefined;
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
    // Most type at the end of a paragraph, and this break is the one that has always stood there. Where more may have been
    // typed behind it, that would come a second time if it is a new one.
    const isOldBreak =
      letters > 0 && segments[letters - 1] === '\n' && !/^(\n|$)/.test(segments[letters] ?? '');
    if (!found || (isOldBreak && !found.behind && !found.isOpen)) continue;
    if (found.length > (best?.length ?? 0)) best = { ...found, letters };
  }
  // When nothing was under way, the place itself says as much as the text.
  const isPlaceKnown = actions.uncertain.length === 0 && best?.letters === 0;
  if (!best || best.isOpen || (best.length < provingLength && !isPlaceKnown)) return undefined;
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
  const { states, firstLeap } = historyOf({ arrived: [], uncertain: actions });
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

/** Whether the text after so many of the uncertain actions is that after all of them. */
export function isComplete(actions: Actions, count: number): boolean {
  const { states } = historyOf(actions);
  return textOf(states[count]!) === textOf(states.at(-1)!);
}

/** What was typed right before the caret. */
export function lastTyped(actions: string[]): string {
  return historyOf({ arrived: actions, uncertain: [] }).states[0]!.before;
}

/** How far to read on each side for `countArrived`. */
export function lengthsToRead(actions: Actions, readsAll = false): { before: number; behind: number } {
  const histories = historiesOf(actions);
  const longest = (side: keyof TypedText): number =>
    Math.max(
      ...histories.map(({ states, telling }) =>
        Math.min(
          Math.max(...states.map((text) => countCharacters(text[side]))),
          readsAll ? Infinity : telling[side],
        ),
      ),
    );
  return { before: longest('before'), behind: longest('behind') };
}

interface Found {
  count: number;
  length: number;
  behind: string;
  /** Nobody can tell from it what came after a leap. */
  isOpen: boolean;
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
  let longest: Found | undefined;
  for (const history of histories) {
    const found = findIn(history, textBefore, textBehind, origin);
    if (found && found.length > (longest?.length ?? -1)) longest = found;
  }
  return longest;
}

function findIn(history: History, textBefore: string, textBehind: string, origin: Origin): Found | undefined {
  const { states, firstLeap, certainFrom, isOneWay, telling } = history;
  const isRemembered = origin === 'remembered';
  const isUnmoved = origin === 'unmoved';
  // A caret that has not moved is where it was before any leap, and where we left, nothing tells what came after one.
  const isLeapOpen = isUnmoved || (isRemembered && certainFrom > 0);
  // What a later step takes for an edge has been one all the time.
  const { beginsLine, endsLine, endsDocument } = states.slice(0, firstLeap).at(-1)!;
  let longest: Found | undefined;
  for (const [count, state] of states.slice(0, isLeapOpen ? firstLeap : undefined).entries()) {
    const { before, behind } = state;
    const length = before.length + behind.length;
    const isThere =
      (!isUnmoved || before.length === states[0]!.before.length) &&
      textBefore.endsWith([...before].slice(-telling.before).join('')) &&
      textBehind.startsWith([...behind].slice(0, telling.behind).join('')) &&
      (!isRemembered ||
        isAtItsEdges(
          count < firstLeap ? { ...state, beginsLine, endsLine, endsDocument } : state,
          textBefore,
          textBehind,
        ));
    // Of several that fit as well, the first: what led from one to the next can be done again.
    if (isThere && length > (longest?.length ?? (isUnmoved ? -1 : 0)))
      longest = { count, length, behind, isOpen: false };
  }
  if (!longest) return undefined;
  const { count } = longest;
  if (count >= certainFrom) return longest;
  // What was typed before a leap stands there still, whatever was done after it.
  if (!isOneWay || count >= firstLeap) return { ...longest, isOpen: true };
  const isIncomplete = textOf(states[count]!) !== textOf(states[firstLeap - 1]!);
  return { ...longest, isOpen: isRemembered && !isIncomplete };
}

function isAtItsEdges(
  { before, behind, beginsLine, endsLine, endsDocument }: State,
  textBefore: string,
  textBehind: string,
): boolean {
  const rest = textBehind.slice(behind.length);
  return (
    (!beginsLine || /(^|\n)$/.test(textBefore.slice(0, textBefore.length - before.length))) &&
    (!endsLine || /^(\n|$)/.test(rest)) &&
    (!endsDocument || rest === '')
  );
}

function textOf({ before, behind }: TypedText): string {
  return before + behind;
}

interface State extends TypedText {
  /** Where all of it would have to stand, after a step that leads out of it elsewhere. */
  beginsLine?: boolean | undefined;
  endsLine?: boolean | undefined;
  endsDocument?: boolean | undefined;
}

interface History {
  /** The text after none, one, two and so on of the uncertain actions. */
  states: State[];
  /** So much text on each side of the caret tells these from each other, and from other places. */
  telling: { before: number; behind: number };
  /** So many of them lead to where the text is not known. */
  firstLeap: number;
  /** Text from before so many of them proves nothing. */
  certainFrom: number;
  /** Nobody wrote after the first leap and then went on to yet another place, perhaps back. */
  isOneWay: boolean;
}

/**
 * A step out of what was typed leads nowhere at an edge of the document, and elsewhere into text that we do not know. The
 * line may hold only what was typed, or more.
 */
function historiesOf(actions: Actions): History[] {
  return [true, false].flatMap((isAtEdge) =>
    [true, false].map((isWholeLine) => historyOf(actions, { isAtEdge, isWholeLine })),
  );
}

function historyOf({ arrived, uncertain }: Actions, { isAtEdge = false, isWholeLine = false } = {}): History {
  const states: State[] = [nothing];
  let firstLeap = Infinity;
  let certainFrom = 0;
  for (const [index, action] of [...arrived, ...uncertain].entries()) {
    const last = states.at(-1)!;
    const edge = lineEdgeBeyond(action, last);
    const isStuck = isAtEdge && mayLeadNowhere(action);
    const text = edge && !isWholeLine ? undefined : (follow(action, last) ?? (isStuck ? last : undefined));
    const isAtEnd = isStuck && text === last && !last.behind;
    states.push(
      text
        ? { ...last, ...text, ...(edge && { [edge]: true }), ...(isAtEnd && { endsDocument: true }) }
        : nothing,
    );
    const position = index - arrived.length;
    if (text || position < 0) continue;
    firstLeap = Math.min(firstLeap, position + 1);
    if (uncertain.slice(position).some(isTyping)) certainFrom = position + 1;
  }
  const afterLeap = uncertain.slice(firstLeap);
  const isOneWay = !afterLeap.slice(Math.max(0, afterLeap.findIndex(isTyping))).some(isMove);
  const known = states.slice(arrived.length);
  return {
    states: known,
    telling: tellingLengths(known.slice(0, firstLeap)),
    firstLeap,
    certainFrom,
    isOneWay,
  };
}

/** Who goes back and forth may change a line far from where the caret ends up. */
function tellingLengths(states: State[]): History['telling'] {
  const texts = states.map(textOf);
  const isSame = (index: number): boolean => texts.every((text) => text.at(index) === texts[0]!.at(index));
  const shortest = Math.min(...texts.map(({ length }) => length));
  let start = 0;
  while (start < shortest && isSame(start)) start += 1;
  let end = 0;
  while (end < shortest && isSame(-1 - end)) end += 1;
  return {
    before: Math.max(tellingLength, ...states.map(({ before }) => before.length - start)),
    behind: Math.max(tellingLength, ...states.map(({ behind }) => behind.length - end)),
  };
}
