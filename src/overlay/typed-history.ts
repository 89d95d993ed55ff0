import type { Actions } from '../channel/delivery';
import type { OutgoingMessage } from '../channel/transport';
import { countCharacters } from './text-difference';

/** So much text tells one place from all others. */
const tellingLength = 20;

/** Typing and deleting in the document, as opposed to all that may put the caret elsewhere. */
export function isTyping(message: OutgoingMessage): message is string {
  return apply(message, '') !== undefined;
}

/** What the messages have typed before the caret, as far as they alone tell. */
export function typedBy(messages: readonly OutgoingMessage[], before = ''): string {
  return messages.reduce<string>((text, message) => apply(message, text) ?? '', before);
}

/** Whether the message deletes more than this text before the caret. */
export function deletesMore(message: string, text: string): boolean {
  const [, before, after] = /^removetextcontext id=0 before=(\d+) after=(\d+)/.exec(message) ?? [];
  return Number(before) > countCharacters(text) || Number(after) > 0;
}

/**
 * The connection died while these actions were under way: how many have got there? The text that now stands before the
 * caret tells. Undefined when it is not what we expect, so that the caret may be anywhere.
 */
export function countArrived(actions: Actions, textBeforeCaret: string): number | undefined {
  return findLongest(actions, textBeforeCaret)?.count;
}

/**
 * The same when the caret was put back to a place that it had shortly before: the last letters may stand behind it.
 * `letters` is how many of them.
 */
export function countArrivedAround(
  actions: Actions,
  before: string,
  behind: string,
): { count: number; letters: number } | undefined {
  let best: { count: number; length: number; letters: number } | undefined;
  let text = before;
  const segments = [...new Intl.Segmenter().segment(behind)].map(({ segment }) => segment);
  for (const [letters, segment] of ['', ...segments].entries()) {
    text += segment;
    // Most type at the end of a paragraph, and this break is the one that has always stood there.
    if (segment === '\n' && !/^(\n|$)/.test(segments[letters] ?? '')) continue;
    const found = findLongest(actions, text);
    if (found && found.length > (best?.length ?? 0)) best = { ...found, letters };
  }
  return best && { count: best.count, letters: best.letters };
}

/** How far back one must read for `countArrived`. */
export function lengthToRead({ arrived, uncertain }: Actions): number {
  return Math.min(countCharacters(typedBy([...arrived, ...uncertain])) + uncertain.length, tellingLength);
}

/** How far ahead for `countArrivedAround`. */
export function lengthBehind(actions: Actions): number {
  return lengthToRead(actions) + countCharacters(typedBy(actions.uncertain));
}

/**
 * Of all that was typed at one time or another, the longest text that stands before the caret: of "a" and "aa", both fit
 * where "aa" stands, and letters that were to be deleted again may still be there.
 */
function findLongest(
  { arrived, uncertain }: Actions,
  textBeforeCaret: string,
): { count: number; length: number } | undefined {
  let text = typedBy(arrived);
  let longest: { count: number; length: number } | undefined;
  for (let count = 0; count <= uncertain.length; count += 1) {
    if (text && text.length >= (longest?.length ?? 0) && isEndOf(text, textBeforeCaret))
      longest = { count, length: text.length };
    text = typedBy(uncertain.slice(count, count + 1), text);
  }
  return longest;
}

function isEndOf(typed: string, textBeforeCaret: string): boolean {
  return textBeforeCaret.endsWith([...typed].slice(-tellingLength).join(''));
}

/** Undefined for what is not typing. */
function apply(message: OutgoingMessage, text: string): string | undefined {
  if (typeof message !== 'string') return undefined;
  const [, typed] = /^textinput id=0 text=(.*)$/.exec(message) ?? [];
  if (typed !== undefined) return text + decodeURIComponent(typed);
  const [, before] = /^removetextcontext id=0 before=(\d+)/.exec(message) ?? [];
  if (before !== undefined) return dropCharacters(text, Number(before));
  const [, character] = /^key type=input char=(\d+)/.exec(message) ?? [];
  if (Number(character) === 13) return `${text}\n`;
  return Number(character) ? text + String.fromCodePoint(Number(character)) : undefined;
}

/** Looks only at the end: on a long journey without a connection, this is called for thousands of letters at each key. */
function dropCharacters(text: string, count: number): string {
  const end = [...text.slice(-2 * count)];
  return text.slice(0, -2 * count) + end.slice(0, Math.max(0, end.length - count)).join('');
}
