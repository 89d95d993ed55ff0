import { pictureLetter } from '../../shared/format';
import type { Paragraph } from './paragraph';

const words = new RegExp(`[^\\s${pictureLetter}]+`, 'g');
const noCharacters = new RegExp(`[\\n${pictureLetter}]`, 'g');

export interface Count {
  words: number;
  characters: number;
  charactersWithoutBlanks: number;
}

export function countParagraphs(paragraphs: readonly Paragraph[]): Count {
  return countText(paragraphs.map(({ content }) => content.text).join('\n'));
}

/** Of a text in which a piece has taken the place of another. */
export function addCounts(all: Count, removed: Count, added: Count): Count {
  return {
    words: all.words - removed.words + added.words,
    characters: all.characters - removed.characters + added.characters,
    charactersWithoutBlanks:
      all.charactersWithoutBlanks - removed.charactersWithoutBlanks + added.charactersWithoutBlanks,
  };
}

/** Line feeds and pictures are no characters, and one outside the basic plane counts once. */
export function countText(text: string): Count {
  const found = text.match(words) ?? [];
  const pairs = text.match(/[\ud800-\udbff]/g)?.length ?? 0;
  return {
    words: found.length,
    characters: text.length - (text.match(noCharacters)?.length ?? 0) - pairs,
    charactersWithoutBlanks: found.reduce((sum, word) => sum + word.length, 0) - pairs,
  };
}
