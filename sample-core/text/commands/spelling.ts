/*
 * Finds words from a small table of common mistakes, offers corrections, and replaces or ignores
 * the word at the caret. suggestionsFor decides alone what a mistake is: a word is wrong exactly
 * when it gets suggestions. Marks, mistakeAt and the commands all build on it, so switching the
 * checker off or ignoring a word reaches them all at once.
 */
import type { OfficeCommand } from '../../protocol/office-command';
import { entryOf } from '../../shared/entry-of';
import type { Stretch } from '../../shared/search';
import { StyledText } from '../../shared/styled-text';
import { wordAt, wordPattern } from '../layout/words';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import type { CommandEntry } from './text-command';

/** Not a dictionary, only some words that many get wrong, with what they mean. */
const corrections: Record<string, string[]> = {
  accomodate: ['accommodate'],
  adress: ['address'],
  begining: ['beginning'],
  beleive: ['believe'],
  definately: ['definitely'],
  embarass: ['embarrass'],
  goverment: ['government'],
  gaurd: ['guard'],
  happend: ['happened', 'happen'],
  neccessary: ['necessary'],
  occured: ['occurred'],
  recieve: ['receive'],
  seperate: ['separate'],
  succesful: ['successful'],
  teh: ['the', 'ten'],
  tommorow: ['tomorrow'],
  tomatos: ['tomatoes', 'tomato'],
  untill: ['until'],
  wich: ['which', 'witch'],
  wierd: ['weird'],
};

/** Marks misspelled words, for all who look at the text. */
export class SpellChecker {
  isOn = true;
  /**
   * Kept in lower case, so ignoring "Teh" covers "teh" as well.
   */
  private readonly ignored = new Set<string>();

  /** Where a piece of text has a mistake. */
  mistakesIn({ text }: StyledText): Stretch[] {
    if (!this.isOn) return [];
    // Offsets count from the start of the piece, not of the whole text: "see teh" gives 4 to 7.
    return Array.from(text.matchAll(wordPattern), ({ 0: word, index }) => ({
      start: index,
      end: index + word.length,
    })).filter(({ start, end }) => this.suggestionsFor(text.slice(start, end)).length > 0);
  }

  suggestionsFor(word: string): string[] {
    const known = entryOf(corrections, word.toLowerCase()) ?? [];
    if (!this.isOn || this.ignored.has(word.toLowerCase())) return [];
    // Only the first letter is looked at: both "Teh" and "TEH" get "The" and "Ten".
    const isCapital = word[0] !== word[0]?.toLowerCase();
    return known.map((other) => (isCapital ? other[0]!.toUpperCase() + other.slice(1) : other));
  }

  ignore(word: string): void {
    this.ignored.add(word.toLowerCase());
  }
}

export const spellingCommands: CommandEntry[] = [
  ['.vyn:SpellOnline', { run: toggleSpelling, state: (_looks, session) => session.spelling.isOn }],
  ['.vyn:SpellCheckApplySuggestion', { run: correct }],
  ['.vyn:SpellCheckIgnore', { run: ignore }],
  ['.vyn:SpellCheckIgnoreAll', { run: ignore }],
];

/** The misspelled word at a place, and what it could mean. */
export function mistakeAt(
  { layout, text, spelling }: TextSession,
  offset: number,
): (Stretch & { suggestions: string[] }) | undefined {
  const word = wordAt(layout, offset);
  const suggestions = spelling.suggestionsFor(text.slice(word.start, word.end));
  return suggestions.length > 0 ? { ...word, suggestions } : undefined;
}

function toggleSpelling(session: TextSession): void {
  session.spelling.isOn = !session.spelling.isOn;
  // The text is the same as before, but its marks are not, so they have to be drawn again.
  session.repaint();
}

function correct(session: TextSession, view: TextView, command: OfficeCommand): void {
  const mistake = mistakeAt(session, view.caret.offset);
  const word = command.textOf('ApplyRule').replace('Spelling_', '');
  // The word must be one that is offered for the mistake at the caret now, with the same capital.
  // If the caret has left the mistake, or the word is unknown, nothing is replaced.
  if (!mistake?.suggestions.includes(word)) return;
  // The correction takes the format of the first letter for the whole word, even where the old
  // word had several.
  const format = session.document.content.formatAt(mistake.start);
  session.replace(view, mistake.start, mistake.end, StyledText.of(word, format));
}

function ignore(session: TextSession, view: TextView): void {
  const mistake = mistakeAt(session, view.caret.offset);
  if (!mistake) return;
  // Taken from the text as it stands at the caret. The command itself is not asked for a word.
  session.spelling.ignore(session.text.slice(mistake.start, mistake.end));
  session.repaint();
}
