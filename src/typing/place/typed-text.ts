import { leadsElsewhere, type Typing, typingIn } from '../../channel/message-kinds';
import type { OutgoingMessage } from '../../channel/transport';

export function messageToType(text: string): string {
  return `textinput id=0 text=${encodeURIComponent(text)}`;
}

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

/** All that was typed, for the user to read. What leads elsewhere begins a new line. */
export function listTyped(actions: readonly OutgoingMessage[]): string {
  const texts = [''];
  for (const action of actions) {
    const text = type(action, texts.at(-1)!);
    // Backspace deletes nothing of what stands elsewhere.
    if (text !== undefined) texts[texts.length - 1] = text;
    else if (leadsElsewhere(action)) texts.push('');
  }
  return texts.reduce(addLine);
}

/** Who has ended one with Enter is on the next one already. */
export function addLine(text: string, line: string): string {
  return text && line && !text.endsWith('\n') ? `${text}\n${line}` : text + line;
}

/** The same with a sign for each letter that it deletes in the text around. */
export function showTyped(actions: readonly OutgoingMessage[]): string {
  let [lines, signs, text] = ['', '', ''];
  for (const action of actions) {
    const { before = 0, behind = 0 } = typingIn(action) ?? {};
    if (before > 0) signs += '⌫'.repeat(Math.max(0, before - [...text].length));
    signs += '⌦'.repeat(behind);
    text = type(action, text) ?? text;
    if (leadsElsewhere(action)) [lines, signs, text] = [addLine(lines, signs + text), '', ''];
  }
  return addLine(lines, signs + text);
}
