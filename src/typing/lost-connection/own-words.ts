import type { Actions } from '../../channel/delivery';
import { kindOf, typingIn } from '../../channel/message-kinds';
import { type } from './typed-text';

/** Before the first letter of the user. Nobody types it. */
const start = '\0';

/**
 * What the user has written in one go before the caret: when none of the uncertain actions has arrived, when the first one has,
 * and so on. It ends before one that leads elsewhere, changes something else or deletes letters that we don't know.
 */
export function ownWords({ arrived, uncertain }: Actions): string[] {
  let text = start;
  for (const action of arrived) text = follow(action, text) ?? start;
  const words = [text];
  for (const action of uncertain) {
    const next = follow(action, text);
    if (next === undefined) break;
    text = next;
    words.push(text);
  }
  return words.map((text) => text.slice(1));
}

function follow(action: string, text: string): string | undefined {
  if (['format', 'view', 'save'].includes(kindOf(action))) return text;
  const next = typingIn(action)?.behind === 0 ? type(action, text) : undefined;
  return next?.startsWith(start) ? next : undefined;
}
