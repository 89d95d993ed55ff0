import type { Actions } from '../channel/delivery';
import type { OutgoingMessage } from '../channel/transport';
import { VYNKey } from '../map/key-codes';
import { countCharacters } from './text-difference';

/** So much text tells one place from all others. */
const tellingLength = 20;

/** What was typed around the caret, as far as the user's own actions tell. */
interface TypedText {
  before: string;
  behind: string;
}

/** Stands between texts for different places. Nobody types it. */
const leap = '\ue000';

const nothing: TypedText = { before: '', behind: '' };

/** The cursor keys, and how the held text shows them. */
const moves = new Map<number, string>([
  [VYNKey.LEFT, '←'],
  [VYNKey.RIGHT, '→'],
  [VYNKey.UP, '↑'],
  [VYNKey.DOWN, '↓'],
  [VYNKey.HOME, '⇤'],
  [VYNKey.END, '⇥'],
  [VYNKey.PAGEUP, '⇞'],
  [VYNKey.PAGEDOWN, '⇟'],
]);
const modifiers = 0xf000;

/** Typing and deleting in the document, as opposed to all that may put the caret elsewhere. */
export function isTyping(message: OutgoingMessage): message is string {
  return type(message, nothing) !== undefined;
}

/** Puts the caret elsewhere, and does nothing to the text. */
export function isMove(message: OutgoingMessage): message is string {
  return isClick(message) || moves.has(keyOf(message) & ~modifiers);
}

export function deletesBehind(message: OutgoingMessage): boolean {
  return Number(deletion.exec(String(message))?.[2] ?? 0) > 0;
}

export function isClick(message: OutgoingMessage): message is string {
  return String(message).startsWith('mouse type=buttondown');
}

/** All that was typed, for the user to read. What leads out of it begins a new line. */
export function listTyped(actions: readonly OutgoingMessage[], before = ''): string {
  return describe(actions, before, () => leap)
    .replace(/^\ue000+|\ue000+$/g, '')
    .replace(/\ue000+/g, '\n');
}

/** The same with a sign for each key that has its effect on the text around. */
export function showTyped(actions: readonly OutgoingMessage[]): string {
  return describe(actions, '', signOf);
}

function describe(
  actions: readonly OutgoingMessage[],
  before: string,
  sign: (action: OutgoingMessage) => string,
): string {
  let done = '';
  let text: TypedText = { before, behind: '' };
  for (const action of actions) {
    const next = follow(action, text);
    if (!next) done += text.before + text.behind;
    if (!next || deletesMore(action, text)) done += sign(action);
    text = next ?? nothing;
  }
  return done + text.before + text.behind;
}

function signOf(action: OutgoingMessage): string {
  const [, before, after] = deletion.exec(String(action)) ?? [];
  if (before !== undefined) return '⌫'.repeat(Number(before)) + '⌦'.repeat(Number(after));
  if (/^vyn \.vyn:(Undo|Redo)/.test(String(action))) return String(action).includes('Undo') ? '↶' : '↷';
  const key = keyOf(action) & ~modifiers;
  return key === VYNKey.ESCAPE ? '' : (moves.get(key) ?? '…');
}

/** Whether it also deletes what was there before. */
function deletesMore(action: OutgoingMessage, { before, behind }: TypedText): boolean {
  const [, countBefore, countBehind] = deletion.exec(String(action)) ?? [];
  const left = before.slice(-2 * Number(countBefore));
  return Number(countBefore) > countCharacters(left) || Number(countBehind) > countCharacters(behind);
}

// ---- How much of it has arrived -----------------------------------------------------------------------------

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

// ---- What a single action does ------------------------------------------------------------------------------

const deletion = /^removetextcontext id=0 before=(\d+) after=(\d+)/;

/** Undefined when the caret leaves the text that we know. */
function follow(action: OutgoingMessage, text: TypedText): TypedText | undefined {
  return type(action, text) ?? move(keyOf(action), text);
}

/** Undefined for what is not typing. */
function type(message: OutgoingMessage, { before, behind }: TypedText): TypedText | undefined {
  if (typeof message !== 'string') return undefined;
  const [, typed] = /^textinput id=0 text=(.*)$/.exec(message) ?? [];
  if (typed !== undefined) return { before: before + decodeURIComponent(typed), behind };
  const [, countBefore, countBehind] = deletion.exec(message) ?? [];
  if (countBefore !== undefined)
    return {
      before: dropCharacters(before, Number(countBefore)),
      behind: [...behind].slice(Number(countBehind)).join(''),
    };
  if (keyOf(message) === VYNKey.TAB) return { before: `${before}\t`, behind };
  const [, character] = /^key type=input char=(\d+)/.exec(message) ?? [];
  if (!Number(character)) return undefined;
  return {
    before: before + (Number(character) === 13 ? '\n' : String.fromCodePoint(Number(character))),
    behind,
  };
}

function move(key: number, { before, behind }: TypedText): TypedText | undefined {
  const text = before + behind;
  const goTo = (index: number): TypedText => ({ before: text.slice(0, index), behind: text.slice(index) });
  // An emoji may be as long as a word, but none is longer.
  if (key === VYNKey.LEFT && before) return goTo(before.length - split(before.slice(-100)).at(-1)!.length);
  if (key === VYNKey.RIGHT && behind) return goTo(before.length + split(behind.slice(0, 100))[0]!.length);
  // Most lines were typed from their beginning to their end. Who reads the text notices where that is wrong.
  if (key === VYNKey.HOME && before) return goTo(before.lastIndexOf('\n') + 1);
  if (key === VYNKey.END && text) return goTo(before.length + /^[^\n]*/.exec(behind)![0].length);
  return undefined;
}

function isStep(action: OutgoingMessage): boolean {
  return keyOf(action) === VYNKey.LEFT || keyOf(action) === VYNKey.RIGHT;
}

/** The code of a key that types nothing, with its modifiers; 0 for all else. */
function keyOf(message: OutgoingMessage): number {
  return Number(/^key type=input char=0 key=(\d+)/.exec(String(message))?.[1] ?? 0);
}

function split(text: string): string[] {
  return [...new Intl.Segmenter().segment(text)].map(({ segment }) => segment);
}

/** Looks only at the end: on a long journey without a connection, this is called for thousands of letters at each key. */
function dropCharacters(text: string, count: number): string {
  const end = [...text.slice(-2 * count)];
  return count > 0
    ? text.slice(0, -2 * count) + end.slice(0, Math.max(0, end.length - count)).join('')
    : text;
}
