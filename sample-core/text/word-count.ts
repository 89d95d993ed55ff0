import type { Paragraph } from './paragraph';

export interface Count {
  words: number;
  characters: number;
  charactersWithoutBlanks: number;
}

const counted = new WeakMap<Paragraph, Count>();

/** Counts each paragraph only once, since an edit leaves most of them alone. */
export function countParagraphs(paragraphs: readonly Paragraph[]): Count {
  const sum = { words: 0, characters: 0, charactersWithoutBlanks: 0 };
  for (const paragraph of paragraphs) {
    let count = counted.get(paragraph);
    if (!count) counted.set(paragraph, (count = countText(paragraph.content.text)));
    sum.words += count.words;
    sum.characters += count.characters;
    sum.charactersWithoutBlanks += count.charactersWithoutBlanks;
  }
  return sum;
}

/** Line feeds are no characters, and one outside the basic plane counts once. */
export function countText(text: string): Count {
  const words = text.match(/\S+/g) ?? [];
  const pairs = text.match(/[\ud800-\udbff]/g)?.length ?? 0;
  return {
    words: words.length,
    characters: text.length - (text.match(/\n/g)?.length ?? 0) - pairs,
    charactersWithoutBlanks: words.reduce((sum, word) => sum + word.length, 0) - pairs,
  };
}
