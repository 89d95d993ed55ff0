/** What people type, in a text and in cells. */
export const letters = {
  text: [...'aeinorstu bdghklm'],
  word: [...'aeinorstu'],
  cell: [...'abcdefghijklmnop'],
};

/** Whether the other text has each letter as often, wherever they stand there. */
export function hasLettersOf(text: string, other: string): boolean {
  const left = [...other];
  return [...text].every((letter) => {
    const index = left.indexOf(letter);
    if (index >= 0) left.splice(index, 1);
    return index >= 0;
  });
}
