import { VYNKey, VYNModifier } from '../../map/key-codes';
import {
  deletionIn,
  firstLetterOf,
  follow,
  isTyping,
  isUnknownKey,
  keyOf,
  lastLetterOf,
  leadsToLineEdge,
  leadsToOtherLine,
  leavesAsIs,
  nothing,
  split,
  type TypedText,
} from './typed-text';

/** Stands for a letter that was deleted, or was not read. Nobody types it. */
export const unknown = '\uffff';

/** Stands for all the text beyond what was read. It is more than anybody deletes while an answer is due. */
export const unread = unknown.repeat(30);

/** How the text may have been, and how many times likelier than by chance that makes what stands there now. */
export interface Guess extends TypedText {
  weight: number;
  /** What was deleted right after that has gone for good, and so has this. */
  hasGone?: boolean;
}

/** All ways in which the text may have been before an action. None when the action can't have led to this text. */
export type StepBack = (text: Guess) => Guess[];

/** One among so many letters is a certain one, a blank, or the end of a paragraph. */
const rarity = { letter: 15, blank: 5, break: 20 };

/** That a line ends here: at a blank, or anywhere in a script that has none. What was deleted may have been its end. */
const chanceOfWrap = { atUnknown: 0.5, atBlank: 0.1, withoutBlanks: 0.02 };

export const longestLine = 100;

/** That a key has led to the end of a line from this place in the next one. */
const chanceOfLongerLine = 0.1;

/**
 * For one of these actions. Undefined for a leap: where the caret has come from, the text does not tell. While changes are
 * recorded, what is deleted stays to be seen, unless the user has written it meanwhile.
 */
export function stepBackOf(
  actions: readonly string[],
  index: number,
  isRecording = false,
): StepBack | undefined {
  const action = actions[index]!;
  // At the edge of a line, the same key leads nowhere.
  const isAtEdge = leadsToLineEdge(action) && action === actions[index - 1];
  if (leavesAsIs(action) || isUnknownKey(action) || isAtEdge) return (text) => [text];
  const move = moves.get(keyOf(action));
  if (move && isAtSameEdge(actions, index))
    return (text) => move(text).map((guess) => ({ ...guess, weight: text.weight }));
  if (!isTyping(action)) return move;
  const selected = countSelected(actions, index);
  const deleted = selected === 0 ? deletionIn(action) : undefined;
  const before = unknown.repeat(deleted?.before ?? Math.max(0, -selected));
  const behind = unknown.repeat(deleted?.behind ?? Math.max(0, selected));
  const isRemoving = deletionIn(action) !== undefined;
  const letters = isRemoving ? [] : [...typedBy(action)].reverse();
  const isTab = letters[0] === '\t';
  const stayed = isRecording ? countStayed(action, selected) : undefined;
  // At an edge of the document, there may have been nothing to delete.
  const isIdle = (text: Guess): boolean => text[deleted?.before ? 'before' : 'behind'] === '';
  return (text) => [
    ...(deleted && isIdle(text) ? [text] : []),
    ...(isTab ? backToLastCell(text) : []),
    ...unwrite(letters, text).flatMap((guess) => [
      ...(stayed === undefined || text.hasGone ? [] : steppedOver(guess, stayed)),
      {
        before: guess.before + before,
        behind: behind + guess.behind,
        weight: guess.weight,
        hasGone: isRemoving,
      },
    ]),
  ];
}

/**
 * So many letters to the right of where the caret is now, it was before this action, if what that has deleted is still there.
 * Less than nothing when it was to the left, and undefined when nothing was deleted.
 */
function countStayed(action: string, selected: number): number | undefined {
  const deleted = deletionIn(action);
  if (selected === 0) return deleted && deleted.before - deleted.behind;
  return deleted ? -selected : Math.min(0, -selected);
}

function steppedOver(text: Guess, count: number): Guess[] {
  const letters = count > 0 ? [...text.behind].slice(0, count) : [...text.before].slice(count || Infinity);
  if (letters.length < Math.abs(count)) return [];
  return [moved(text, Math.sign(count) * letters.join('').length, text.weight)];
}

/** The key has led there before. How likely a line ends there counts only once. */
function isAtSameEdge(actions: readonly string[], index: number): boolean {
  const action = actions[index]!;
  const isLeft = (other: string): boolean =>
    other === action || !(leadsToLineEdge(other) || (isTyping(other) && /^[^\n]+$/.test(typedBy(other))));
  return leadsToLineEdge(action) && actions.slice(0, index).findLast(isLeft) === action;
}

function typedBy(action: string): string {
  return follow(action, nothing)!.before;
}

/** At the beginning of a list item, these may have moved only that: out of its list, or into one inside of it. */
export function mayMoveItem(action: string, { before, behind }: TypedText): boolean {
  // What was deleted may have been a break.
  if (before !== '' && !/[\n\uffff]$/.test(before)) return false;
  const typed = follow(action, nothing)?.before;
  const isEmpty = behind === '' || behind.startsWith('\n');
  return typed === '\t' || (typed === '\n' && isEmpty) || deletionIn(action)?.before === 1;
}

/** The letters behind the caret that were selected one by one by then; less than nothing for those before it. */
function countSelected(actions: readonly string[], end: number): number {
  let count = 0;
  for (let step; (step = selectingSteps.get(keyOf(actions[end - 1] ?? ''))); end -= 1) count += step;
  return count;
}

const selectingSteps = new Map<number, number>([
  [VYNKey.LEFT | VYNModifier.SHIFT, 1],
  [VYNKey.RIGHT | VYNModifier.SHIFT, -1],
]);

/** Each cell of a table reads as a paragraph. Tab leads to the end of the next one, where letters take the place of its text. */
function backToLastCell(text: Guess): Guess[] {
  const isInNextCell = text.before.endsWith('\n') && /^(\n|\uffff|$)/.test(text.behind);
  return isInNextCell ? [stepped(text, -1)] : [];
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

// At an edge of the document, they lead nowhere.
const leftwards: StepBack = (text) => [
  ...(text.behind ? [stepped(text, 1)] : []),
  ...(text.before ? [] : [text]),
];
const rightwards: StepBack = (text) => [
  ...(text.before ? [stepped(text, -1)] : []),
  ...(text.behind ? [] : [text]),
];

const moves = new Map<number, StepBack>([
  [VYNKey.LEFT, leftwards],
  [VYNKey.LEFT | VYNModifier.SHIFT, leftwards],
  [VYNKey.RIGHT, rightwards],
  [VYNKey.RIGHT | VYNModifier.SHIFT, rightwards],
  [
    VYNKey.HOME,
    (text) => {
      const { length } = text.behind.slice(0, longestLine).split('\n')[0]!;
      return anywhereWithin(text, length, chanceOfEdge(text, text.before.at(-1)));
    },
  ],
  [
    VYNKey.END,
    (text) => {
      const { length } = text.before.slice(-longestLine).split('\n').at(-1)!;
      return anywhereWithin(text, -length, chanceOfEdge(text, text.behind[0]));
    },
  ],
]);

/** No key leads up to the last line, or down to the first one. In the paragraph there, a line may have ended, though. */
export function chanceOfLineBeyond(action: string, { before, behind }: TypedText): number {
  const [near, far] = isUpwards(action) ? [before, behind] : [behind, before];
  if (near === '' || /[\n\uffff]/.test(far)) return 1;
  return Math.min(1, far.length / longestLine);
}

function isUpwards(action: string): boolean {
  return [VYNKey.UP, VYNKey.PAGEUP].includes(keyOf(action));
}

/** Up from the first line, a key leads to its beginning, and down from the last one to its end. */
export function stepBackAtEdge(action: string): StepBack {
  const [edge, side] = isUpwards(action) ? [VYNKey.HOME, 'before' as const] : [VYNKey.END, 'behind' as const];
  const move = moves.get(edge)!;
  return (text) => (leadsToOtherLine(action) && text[side] === '' ? move(text) : []);
}

/** Up or down from a longer line, a key leads to the end of a shorter one. */
export function stepBackToLongerLine(action: string): StepBack {
  return (text) => {
    const { before, behind } = text;
    if (!leadsToOtherLine(action) || !/^(\n|$)/.test(behind)) return [];
    const start = before.lastIndexOf('\n') + 1;
    const column = before.length - start;
    const above = before
      .slice(0, Math.max(0, start - 1))
      .split('\n')
      .at(-1)!;
    const line = isUpwards(action) ? (behind.split('\n')[1] ?? '') : above;
    const lineStart = isUpwards(action) ? 1 : -column - 1 - line.length;
    return Array.from({ length: Math.max(0, Math.min(line.length, longestLine) - column + 1) }, (_, step) =>
      moved(text, lineStart + column + step, text.weight * chanceOfLongerLine),
    );
  };
}

function stepped(text: Guess, step: 1 | -1): Guess {
  const letter = step > 0 ? firstLetterOf(text.behind) : lastLetterOf(text.before);
  return moved(text, step * letter.length, text.weight);
}

/** That a line begins or ends here, with this letter beyond. */
function chanceOfEdge({ before }: TypedText, beyond = '\n'): number {
  if (beyond === '\n') return 1;
  if (beyond === unknown) return chanceOfWrap.atUnknown;
  if (beyond === ' ') return chanceOfWrap.atBlank;
  return mayWrapAnywhere(before) ? chanceOfWrap.withoutBlanks : 0;
}

/** A script without blanks, or a very long word, goes on in the next line behind any letter. */
export function mayWrapAnywhere(before: string): boolean {
  return before.length >= 20 && !/\s/.test(before.slice(-20));
}

function anywhereWithin(text: Guess, reach: number, chance: number): Guess[] {
  return Array.from({ length: chance > 0 ? Math.abs(reach) + 1 : 0 }, (_, step) =>
    moved(text, Math.sign(reach) * step, text.weight * chance),
  );
}

function moved({ before, behind }: TypedText, by: number, weight = 1): Guess {
  return by >= 0
    ? { before: before + behind.slice(0, by), behind: behind.slice(by), weight }
    : { before: before.slice(0, by), behind: before.slice(by) + behind, weight };
}

/** The caret is where nothing that we have read can tell of what was done there. */
export function isUnread({ before, behind }: TypedText): boolean {
  const { length } = unread;
  return before.endsWith(unknown) && (before.slice(-length) + behind.slice(0, length)).includes(unread);
}

/** With the caret in front of each letter that was read or deleted, and behind the last. */
export function placesIn({ before, behind }: TypedText): TypedText[] {
  const all = before + behind;
  const start = all.startsWith(unread) ? Math.max(0, all.search(/[^\uffff]/)) : 0;
  const known = all.endsWith(unread) ? all.slice(start).replace(/\uffff+$/, '') : all.slice(start);
  let offset = start;
  return ['', ...split(known)].map(({ length }) => moved({ before: '', behind: all }, (offset += length)));
}
