/** From one letter up to, but not including, another. */
interface Stretch {
  start: number;
  end: number;
}

const sign = '[^\\p{L}\\p{M}\\p{N}\\s]';
const signsOrBlank = new RegExp(`${sign}+|[ \u00a0]`, 'gu');

/**
 * Where somebody's words stand in a text. Cores write some in capitals, put other signs in place of some, such as quotes, and
 * narrow blanks beside them. So any sign may stand for another one.
 */
export function findWords(words: string, text: string): Stretch[] {
  const pattern = words.replace(signsOrBlank, (signs) =>
    /\s/.test(signs) ? '[ \u00a0]' : `\u00a0?${sign}{1,${signs.length}}\u00a0?`,
  );
  // Looking ahead finds those, too, that begin within another one.
  return [...text.matchAll(new RegExp(`(?=(${pattern}))`, 'giu'))].map(({ index, 1: found = '' }) => ({
    start: index,
    end: index + found.length,
  }));
}

export function findAtEnd(words: string, text: string): Stretch | undefined {
  return findWords(words, text).find(({ end }) => end === text.length);
}

/** Cores may correct the word before it then, such as "teh". */
export function endsWord(words: string): boolean {
  return /[^\p{L}\p{M}\p{N}]$/u.test(words);
}

/** What no core has corrected yet, with the sign or blank before it. */
export function lastWord(words: string): string {
  return /[^\p{L}\p{M}\p{N}]?[\p{L}\p{M}\p{N}]*$/u.exec(words)![0];
}
