/** What people type, in a text and in cells. */
export const letters = {
  text: [...'aeinorstu bdghklm'],
  word: [...'aeinorstu'],
  cell: [...'abcdefghijklmnop'],
};

/** Letters of a text that are neither in the document nor on offer. So many were deleted since it was as it is saved. */
export function findLostLetters(text: string, saved: string, offered: string, deletedCount: number): string {
  const there = [...saved, ...offered];
  const missing = [...text].filter((letter) => !takeOut(there, letter));
  const lost = missing.filter((letter) => letter !== '\n');
  // Where others stood before, Backspace took another letter, or the end of a line, than one thinks.
  return lost.length <= Math.min(there.length, deletedCount) ? '' : lost.join('');
}

function takeOut(letters: string[], letter: string): boolean {
  const index = letters.indexOf(letter);
  if (index >= 0) letters.splice(index, 1);
  return index >= 0;
}
