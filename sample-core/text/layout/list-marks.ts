import type { Paragraph } from './paragraph';

/** What stands before the items of lists, by the indexes of their paragraphs. */
export function markLists(paragraphs: readonly Paragraph[]): Map<number, string> {
  const marks = new Map<number, string>();
  /** How many items there are so far, by their levels. */
  let counts: number[] = [];
  /** Of the last item at each level. A list of the other kind begins anew. */
  const kinds: string[] = [];
  for (let index = 0; index < paragraphs.length; index += 1) {
    const { look } = paragraphs[index]!;
    if (look.list === 'none') {
      if (counts.length > 0) counts = [];
      continue;
    }
    counts.length = look.level + 1;
    // It goes on with the item above.
    if (look.bullet === '') continue;
    const isSameList = kinds[look.level] === look.list;
    const count = (isSameList ? (counts[look.level] ?? 0) : 0) + 1;
    kinds[look.level] = look.list;
    counts[look.level] = count;
    marks.set(index, look.list === 'number' ? writeNumber(count, look.level) : look.bullet);
  }
  return marks;
}

function writeNumber(count: number, level: number): string {
  return `${level % 2 === 0 ? count : writeLetters(count)}.`;
}

/** a to z, then aa, ab and so on. */
function writeLetters(count: number): string {
  const before = Math.floor((count - 1) / 26);
  return (before > 0 ? writeLetters(before) : '') + String.fromCharCode(97 + ((count - 1) % 26));
}
