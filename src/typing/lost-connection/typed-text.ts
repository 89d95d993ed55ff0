import { type Typing, typingIn } from '../../channel/message-kinds';
import type { OutgoingMessage } from '../../channel/transport';

/** The text before the caret after that; undefined for what is not typing. */
export function type(message: OutgoingMessage, before: string): string | undefined {
  const typing = typingIn(message);
  return typing && dropCharacters(before, typing.before) + typing.text;
}

/** Looks only at the end: after a long time without a connection, this is called for thousands of letters at each key. */
function dropCharacters(text: string, count: Typing['before']): string {
  if (count === 0) return text;
  const end = [...text.slice(-2 * count)];
  return text.slice(0, -2 * count) + end.slice(0, Math.max(0, end.length - count)).join('');
}

/** To make one takes much longer than to use it. */
let segmenter: Intl.Segmenter | undefined;

/** Into what the caret steps over at once. */
export function split(text: string): string[] {
  if (/^[ -\u02ff\n\uffff]*$/.test(text)) return [...text];
  segmenter ??= new Intl.Segmenter();
  return [...segmenter.segment(text)].map(({ segment }) => segment);
}
