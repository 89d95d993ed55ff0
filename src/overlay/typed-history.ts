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
export function countArrived({ arrived, uncertain }: Actions, textBeforeCaret: string): number | undefined {
  let text = typedBy(arrived);
  let longest = 0;
  let count: number | undefined;
  for (let index = 0; index <= uncertain.length; index += 1) {
    // Of "a" and "aa", both fit where "aa" stands.
    if (text && text.length >= longest && isEndOf(text, textBeforeCaret)) {
      longest = text.length;
      count = index;
    }
    text = typedBy(uncertain.slice(index, index + 1), text);
  }
  return count;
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
  let best: { count: number; letters: number } | undefined;
  let text = before;
  const segments = [...new Intl.Segmenter().segment(behind)].map(({ segment }) => segment);
  for (const [letters, segment] of ['', ...segments].entries()) {
    text += segment;
    // Most type at the end of a paragraph, and this break is the one that has always stood there.
    if (segment === '\n' && !/^(\n|$)/.test(segments[letters] ?? '')) continue;
    const count = countArrived(actions, text);
    if (count !== undefined && count > (best?.count ?? -1)) best = { count, letters };
  }
  return best;
}

/** How far back one must read for `countArrived`. */
export function lengthToRead({ arrived, uncertain }: Actions): number {
  return Math.min(countCharacters(typedBy([...arrived, ...uncertain])) + uncertain.length, tellingLength);
}

/** How far ahead for `countArrivedAround`. */
export function lengthBehind(actions: Actions): number {
  return lengthToRead(actions) + countCharacters(typedBy(actions.uncertain));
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
