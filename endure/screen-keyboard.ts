import { setTimeout } from 'node:timers/promises';
import { InputMethod } from '../e2e/input-method';
import { letters } from './letters';
import type { User } from './user';

export const longestWord = 7;
const letterMs = 60;

/**
 * Writes a word and a blank as the keyboard of a phone does: it composes letter by letter, and may then put another word
 * there, at once or as a correction. `replace` hears first what takes the place of what before the caret.
 */
export async function writeWord(user: User, replace: (old: string, text: string) => void): Promise<void> {
  const keyboard = await InputMethod.of(user.page);
  // A page may empty the field, and the keyboard hears of that.
  const isThere = async (text: string): Promise<boolean> => (await keyboard.textBefore()).endsWith(text);
  let composed = '';
  for (const letter of inventWord(user)) {
    composed = (await isThere(composed)) ? composed + letter : letter;
    user.note(`composes "${composed}"`);
    replace('', letter);
    await keyboard.compose(composed);
    await setTimeout(letterMs);
  }
  const put = async (old: string, text: string): Promise<void> => {
    user.note(`puts "${text}" in place of "${old}"`);
    replace(old, text);
    await keyboard.choose(text);
    await setTimeout(letterMs);
  };
  if (!(await isThere(composed))) await put('', ' ');
  else if (user.chance(3) === 0) await put(composed, `${improve(user, composed)} `);
  else {
    const word = `${composed} `;
    await put(composed, word);
    const better = `${improve(user, composed)} `;
    if (user.chance(2) === 0 && (await isThere(word))) {
      await keyboard.compose(better, word);
      await put(word, better);
    }
  }
  await keyboard.putAway();
}

function inventWord(user: User): string {
  const length = 2 + user.chance(longestWord - 2);
  return Array.from({ length }, () => user.pick(letters.word)).join('');
}

/** Most keep their first letters. */
function improve(user: User, word: string): string {
  const start = word.slice(0, user.chance(word.length));
  return start + inventWord(user).slice(start.length);
}
