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
  return `${[String, writeLetters, writeRoman][level % 3]!(count)}.`;
}

/** a to z, then aa, ab and so on. */
function writeLetters(count: number): string {
  const before = Math.floor((count - 1) / 26);
  return (before > 0 ? writeLetters(before) : '') + String.fromCharCode(97 + ((count - 1) % 26));
}

const romanNumerals: [value: number, numeral: string][] = [
  [1000, 'm'],
  [900, 'cm'],
  [500, 'd'],
  [400, 'cd'],
  [100, 'c'],
  [90, 'xc'],
  [50, 'l'],
  [40, 'xl'],
  [10, 'x'],
  [9, 'ix'],
  [5, 'v'],
  [4, 'iv'],
  [1, 'i'],
];

function writeRoman(count: number): string {
  const [value, numeral] = romanNumerals.find(([value]) => value <= count) ?? [0, ''];
  return value > 0 ? numeral + writeRoman(count - value) : '';
}
