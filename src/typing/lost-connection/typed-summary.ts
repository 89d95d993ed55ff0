import { kindOf, leadsElsewhere, typingIn } from '../../channel/message-kinds';
import type { OutgoingMessage } from '../../channel/transport';
import { type } from './typed-text';

/** All that was typed, for the user to read. What leads elsewhere begins a new line. */
export function listTyped(actions: readonly OutgoingMessage[]): string {
  const texts = [''];
  for (const action of actions) {
    const text = type(action, texts.at(-1)!);
    // Backspace deletes nothing of what stands elsewhere.
    if (text !== undefined) texts[texts.length - 1] = text;
    else if (leadsElsewhere(kindOf(action))) texts.push('');
  }
  return texts.filter(Boolean).join('\n');
}

/** The same with a sign for each letter that it deletes in the text around. */
export function showTyped(actions: readonly OutgoingMessage[]): string {
  let [signs, text] = ['', ''];
  for (const action of actions) {
    const { before = 0, behind = 0 } = typingIn(action) ?? {};
    signs += '⌫'.repeat(Math.max(0, before - [...text].length)) + '⌦'.repeat(behind);
    text = type(action, text) ?? text;
  }
  return signs + text;
}
