import type { Map } from '../../map/map';
import { isSamePlace, type Place } from './caret-place';
import type { LastSeen } from './caret-search';
import { mayWrapAnywhere } from './step-back';
import { isAtParagraphEnd, type Outcome, weightOfPlace, type Witness } from './typed-history';
import { isClick, leadsToOtherLine, type TypedText } from './typed-text';

/** From a place that we are sure of to one that only its text can prove. */
const elsewhere = { certain: 0.000001, sure: 0.001, likely: 0.1, unsure: 2 };

/** For a caret that is where it was before the uncertain actions, by what the core tells of its place. */
const unmoved = { refuted: 0.001, likely: 20, certain: 5000 };

/** In a title, a W. */
const widestLetterTwips = 1000;

/** For a way that has led to another letter than the first time, although the text before that is the same. */
const strayed = { byOneLetter: 0.1, byOneWord: 0.1, further: 0.0001, toSamePlace: 0.00001 };

/** That the caret is where it was, although the text before it has grown from one line's beginning to another. */
const chanceOfSameLine = 0.05;

/** The same when other letters stand before it, such as two narrow ones for a wide one. */
const chanceOfSameWidth = { ofAsMany: 0.1, ofOthers: 0.003 };

/** The core has its caret at `place`, and `text` stands around it. `isCaretKept` when that is sure to be the user's. */
export function witnessOfCaret(
  map: Map,
  last: LastSeen,
  text: TypedText,
  { place, isCaretKept }: { place: Place; isCaretKept: boolean },
): Witness {
  const start = last.isStartCertain ? last.start : undefined;
  // It would rarely have come back there from where the core had yet to tell of.
  const weightIfTold = isSamePlace(last.start, place) ? unmoved.likely : 1;
  const weight =
    start?.part === place.part ? weighUnmoved(isUnshared(map, last), start, place, text) : weightIfTold;
  const weightIfUnmoved = last.mayShift ? Math.max(1, weight) : weight;
  return {
    weigh(origin, { count }) {
      // A key that leaves the text as it is may have moved its line, such as out of a list.
      if (origin.before === text.before) return count === 0 ? weightIfUnmoved : Math.max(1, weightIfUnmoved);
      // From the beginning of a line, a word may have moved up or down.
      const isInLine = !last.mayShift && !mayBeginLine(origin);
      if (start && isInLine && isTooFar(start, place, countChanged(origin.before, text.before)))
        return unmoved.refuted;
      const isAsLong = origin.before.length === text.before.length;
      const isLonger = text.before.startsWith(origin.before);
      const chance = isAsLong
        ? chanceOfSameWidth.ofAsMany
        : weighSameLine(origin, text) || (isLonger ? 0 : chanceOfSameWidth.ofOthers);
      return Math.max(1, weightIfUnmoved * chance);
    },
    elsewhere: isCaretKept ? elsewhere.certain : weighOtherCaret(map, last, place),
    isPlaceKnown: start !== undefined,
  };
}

/** Where the core had its caret when it came back. */
export interface ReturnedCaret {
  text: TypedText;
  /** How likely that is not the user's. */
  elsewhere: number;
}

/** The search goes on elsewhere. But of outcomes that are the last ones, each leaves the caret where it was found. */
export function withReturn(
  witness: Witness,
  returned: ReturnedCaret | undefined,
  isLast: (outcome: Outcome) => boolean,
): Witness {
  if (!returned) return witness;
  const weighReturn = (outcome: Outcome): number =>
    isLast(outcome) && !isSameText(outcome.text, returned.text) ? Math.min(1, returned.elsewhere) : 1;
  return {
    ...witness,
    weigh: (origin, outcome) => witness.weigh(origin, outcome) * weighReturn(outcome),
  };
}

/** So many letters on each side tell one place from another. */
export const checkedLength = 5;

export function isSameText(one: TypedText, other: TypedText): boolean {
  return (
    one.before.endsWith(other.before.slice(-checkedLength)) &&
    one.behind.startsWith(other.behind.slice(0, checkedLength))
  );
}

/** In the same line, so few letters don't stand between them. */
function isTooFar(start: Place, place: Place, letterCount: number): boolean {
  const isSameLine = start.part === place.part && start.y === place.y;
  return isSameLine && Math.abs(place.x - start.x) > letterCount * widestLetterTwips;
}

/** From the first letter on that is another one. Those that have taken its place may be wider. */
function countChanged(one: string, other: string): number {
  let same = 0;
  while (same < one.length && one[same] === other[same]) same += 1;
  return Math.max(one.length, other.length) - same;
}

function weighOtherCaret(map: Map, last: LastSeen, place: Place): number {
  return isUserKnown(map, last) && place.y === last.place?.y ? elsewhere.sure : elsewhere.unsure;
}

/** The core has not taken the page for a new one, and knows what that has selected and can undo. */
export function isUserKnown(map: Map, { viewId }: Pick<LastSeen, 'viewId'>): boolean {
  return map.docLayer!.viewId === viewId;
}

/** Nobody else was there, then or now, who could have written since. Who has gone by now may have done so before. */
export function isUnshared(map: Map, { isAlone }: Pick<LastSeen, 'isAlone'>): boolean {
  return isAlone && map.isAlone;
}

function weighUnmoved(isAlone: boolean, start: Place, place: Place, text: TypedText): number {
  if (place.x !== start.x || (isAlone && place.y !== start.y)) return unmoved.refuted;
  // Others move lines up and down, and all lines begin at the same place.
  if (!isAlone && mayBeginLine(text)) return place.y === start.y ? unmoved.likely : 1;
  return unmoved.certain;
}

/**
 * We have clicked where we saw the caret last, or where it was at the start of the uncertain actions. `isHit` when it is
 * exactly there again.
 */
export function witnessOfClick(
  map: Map,
  last: LastSeen,
  text: TypedText,
  { isHit, isStart }: { isHit: boolean; isStart: boolean },
): Witness {
  const { mayShift } = last;
  const isAlone = isUnshared(map, last);
  // In another line, a click rarely finds a place that is as far from the margin.
  const isTelling = isAlone || (isHit && !isNearLineStart(text));
  if (!isStart || !isTelling)
    return { weigh: (origin) => weighNearby(origin, text) / 3, elsewhere: weighStrayClick(text) };
  return {
    weigh(origin) {
      if (mayShift || !isSameUpTo(origin, text)) return weighNearby(origin, text);
      // A word that has grown may be in the next line now.
      if (!isHit) return weighNearby(origin, text) ** 2;
      if (origin.before === text.before) return 1;
      return mayBeginSameLine(origin, text) ? chanceOfSameLine : strayed.toSamePlace;
    },
    elsewhere: isAlone ? elsewhere.sure : elsewhere.likely,
  };
}

/** We have done once more what took the user here. */
export function witnessOfLeap(map: Map, last: LastSeen, text: TypedText, leap: string): Witness {
  const { mayShift } = last;
  return {
    weigh(origin, { count }) {
      if (mayShift && isClick(leap)) return weighNearby(origin, text);
      if (origin.before === text.before) return 1;
      if (!isSameUpTo(origin, text)) return weighNearby(origin, text);
      if (count === 0) return 0;
      // Who has aimed beyond the end of a line now gets behind what was written there.
      if (isAtParagraphEnd(origin) && isAtParagraphEnd(text)) return 0.3;
      // The first new letter is not as wide as the one that the user has aimed at.
      const distance = text.before.length - origin.before.length;
      if (distance === 1) return strayed.byOneLetter;
      // Who has clicked at the end of a line, and made its last word too long, gets in front of that now.
      if (isClick(leap) && /^ \S+$/.test(origin.before.slice(text.before.length))) return strayed.byOneWord;
      // What was written in that line may have moved a word into it, or out of it, such as half of one that was parted.
      const isParted = /^\S\s/.test(text.before.slice(origin.before.length - 1));
      return (leadsToOtherLine(leap) || isParted ? strayed.byOneWord : strayed.further) / distance ** 2;
    },
    elsewhere: isUnshared(map, last) || !isClick(leap) ? elsewhere.sure : elsewhere.unsure,
    isPlaceKnown: true,
  };
}

/** Whether the text in front of that place is still what it was. Otherwise, the same way leads to another letter. */
function isSameUpTo(origin: TypedText, { before, behind }: TypedText): boolean {
  return (before + behind).startsWith(origin.before);
}

function weighNearby(origin: TypedText, text: TypedText): number {
  return 0.3 / (1 + Math.abs(origin.before.length - text.before.length));
}

/** Beside a shorter line, it leads to the end of a paragraph, too. */
function weighStrayClick(text: TypedText): number {
  return elsewhere.unsure * weightOfPlace(text);
}

/** That both places begin the same line, although the text before them differs. */
function weighSameLine(origin: TypedText, text: TypedText): number {
  const [one, other] = [origin, text].map(({ before }) => before.split('\n'));
  if (one!.length === other!.length && !one!.at(-1) && !other!.at(-1)) return 1;
  return mayBeginSameLine(origin, text) ? chanceOfSameLine : 0;
}

/** What was typed at the beginning of a wrapped line has moved up, and the caret is at the beginning of the rest. */
function mayBeginSameLine({ before }: TypedText, text: TypedText): boolean {
  return (before.endsWith(' ') || mayWrapAnywhere(before)) && mayBeginLine(text);
}

function mayBeginLine({ before }: TypedText): boolean {
  return /^\s?$/.test(before.slice(-1)) || mayWrapAnywhere(before);
}

/** So near that the few letters there tell the same as their distance from the margin. */
function isNearLineStart({ before }: TypedText): boolean {
  return before.length < 3 || /\s/.test(before.slice(-3)) || mayWrapAnywhere(before);
}
