import { countCharacters, missingLetters } from '../src/typing/text-difference';

/** What people type, in a text and in cells. */
export const letters = {
  text: [...'aeinorstu bdghklm'],
  word: [...'aeinorstu'],
  cell: [...'abcdefghijklmnop'],
};

/** Letters of a text that are neither in the document nor on offer. So many were deleted since it was as it is saved. */
export function findLostLetters(text: string, saved: string, offered: string, deletedCount: number): string {
  const there = saved + offered;
  const missing = missingLetters(text, there);
  const otherCount = countCharacters(there) - (countCharacters(text) - missing.length);
  const lost = missing.filter((letter) => letter !== '\n');
  // Where others stood before, Backspace took another letter, or the end of a line, than one thinks.
  return lost.length <= Math.min(otherCount, deletedCount) ? '' : lost.join('');
}
