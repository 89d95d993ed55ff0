import type { Actions } from '../../channel/delivery';
import { kindOf, typingIn } from '../../channel/message-kinds';
import { type } from './typed-text';
import { endsWord } from './words-in-text';

/** Stands before the first letter of the user. Nobody types it. */
const edge = '\0';

/**
 * What the user has written in one go before the caret, for each number of uncertain actions that may have arrived. It begins after
 * the last action that led elsewhere, changed something else or deleted letters that we don't know. None when that one is uncertain.
 */
export function ownWords({ arrived, uncertain }: Actions): string[] {
  const versions = [arrived.reduce((text, action) => follow(action, text) ?? edge, edge)];
  for (const action of uncertain) {
    const next = follow(action, versions.at(-1)!);
    if (next === undefined) return [];
    versions.push(next);
  }
  return versions.map((text) => text.slice(1));
}

function follow(action: string, text: string): string | undefined {
  if (['format', 'view', 'save'].includes(kindOf(action))) return text;
  const next = typingIn(action)?.behind === 0 ? type(action, text) : undefined;
  if (!next?.startsWith(edge)) return undefined;
  const [removed = ''] = text.slice(next.length);
  // The word before that is under way again, and a core may have corrected it meanwhile.
  return endsWord(removed) && !endsWord(next) ? undefined : next;
}
