const sign = '[^\\p{L}\\p{M}\\p{N}\\s]';
const signsOrBlank = new RegExp(`${sign}+|[ \u00a0]`, 'gu');

/**
 * Where somebody's words end in a text, each time that they stand there. Cores write some in capitals, put other signs in place of
 * some, such as quotes, and narrow blanks beside them. So any sign may stand for another one.
 */
export function findEnds(words: string, text: string): number[] {
  const pattern = words.replace(signsOrBlank, (signs) =>
    /\s/.test(signs) ? '[ \u00a0]' : `\u00a0?${sign}{1,${signs.length}}\u00a0?`,
  );
  // Looking ahead finds those, too, that begin within another one.
  const places = text.matchAll(new RegExp(`(?=(${pattern}))`, 'giu'));
  return [...places].map(({ index, 1: found = '' }) => index + found.length);
}

/** Cores may correct the word before it then, such as "teh". */
export function endsWord(words: string): boolean {
  return /[^\p{L}\p{M}\p{N}]$/u.test(words);
}

/** What no core has corrected yet, with the sign or blank before it. */
export function lastWord(words: string): string {
  return /[^\p{L}\p{M}\p{N}]?[\p{L}\p{M}\p{N}]*$/u.exec(words)![0];
}
