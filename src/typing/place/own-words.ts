import type { Actions } from '../../channel/delivery';
import { kindOf, typingIn } from '../../channel/message-kinds';
import { type } from './typed-text';
import { endsWord } from './words-in-text';

/** Stands before the first letter of the user. Nobody types it. */
const edge = '\0';

/**
 * What the user has written in one go before the caret: after each action since the last one that led elsewhere, changed
 * something else or deleted letters that we don't know. None when nobody knows whether that one has arrived.
 */
export function ownWords({ arrived, uncertain }: Actions): string[] {
  let words = [edge];
  for (const action of arrived) {
    const next = follow(action, words.at(-1)!);
    if (next === undefined) words = [edge];
    else words.push(next);
  }
  for (const action of uncertain) {
    const next = follow(action, words.at(-1)!);
    if (next === undefined) return [];
    words.push(next);
  }
  return words.map((text) => text.slice(1));
}

function follow(action: string, text: string): string | undefined {
  if (['format', 'view', 'save'].includes(kindOf(action))) return text;
  const next = typingIn(action)?.behind === 0 ? type(action, text) : undefined;
  if (!next?.startsWith(edge)) return undefined;
  const [removed = ''] = text.slice(next.length);
  // The word before that is under way again, and a core may have corrected it meanwhile.
  return endsWord(removed) && !endsWord(next) ? undefined : next;
}
