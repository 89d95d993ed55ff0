/** Which way the last deletion went. Where both sides look alike, it alone tells what is gone. */
export type Deletion = 'backward' | 'forward' | undefined;

/** What has to happen in the document so that it has the new text, too. Counts are Unicode characters. */
export interface Difference {
  /** To delete before and behind the caret. */
  before: number;
  after: number;
  typed: string;
}

export function differenceBetween(sent: string, present: string, deletion: Deletion): Difference {
  const kept = commonLength(sent, present);
  const removed = countCharacters(sent.slice(kept));
  // When the text ends in a blank, that blank can pass for the guard that a forward deletion has taken. The text looks
  // shorter at its end then, but it was the character behind it that the user deleted.
  const isForward = deletion === 'forward' && countCharacters(sent) > countCharacters(present);
  return {
    before: isForward ? removed - 1 : removed,
    after: isForward ? 1 : 0,
    typed: present.slice(kept),
  };
}

export function countCharacters(text: string): number {
  let count = 0;
  for (const _character of text) count += 1;
  return count;
}

/** Never ends in the middle of a character. */
function commonLength(one: string, other: string): number {
  const longest = Math.min(one.length, other.length);
  let length = 0;
  while (length < longest && one.charCodeAt(length) === other.charCodeAt(length)) length += 1;
  const isHalf = length > 0 && isFirstHalf(one.charCodeAt(length - 1));
  return isHalf && length < Math.max(one.length, other.length) ? length - 1 : length;
}

function isFirstHalf(unit: number): boolean {
  return unit >= 0xd800 && unit < 0xdc00;
}
