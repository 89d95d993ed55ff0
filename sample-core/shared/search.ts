import type { OfficeCommand } from '../protocol/office-command';
import type { Rectangle } from './rectangle';

export interface Search extends SearchOptions {
  phrase: string;
  isBackward: boolean;
  /** Not only the next place, but all of them. */
  findsAll: boolean;
  /** Where to begin unless something is selected. */
  x: number;
  y: number;
}

export interface SearchOptions {
  /** Capitals make a difference. */
  isExact?: boolean;
  findsWholeWords?: boolean;
}

export interface FoundPlace {
  part: number;
  rectangles: Rectangle[];
}

export interface Stretch {
  start: number;
  end: number;
}

export function readSearch(command: OfficeCommand): Search {
  return {
    phrase: command.textOf('SearchItem.SearchString'),
    isBackward: command.textOf('SearchItem.Backward') === 'true',
    findsAll: command.numberOf('SearchItem.Command') === 1,
    x: command.numberOf('SearchItem.SearchStartPointX'),
    y: command.numberOf('SearchItem.SearchStartPointY'),
  };
}

/** Where a phrase stands in a text, in capitals or not. */
export function findPhrase(
  text: string,
  phrase: string,
  { isExact = false, findsWholeWords = false }: SearchOptions = {},
): Stretch[] {
  if (!phrase) return [];
  const escaped = phrase.replace(/[\\^$.*+?()[\]{}|/]/g, String.raw`\$&`);
  const pattern = findsWholeWords ? String.raw`(?<![\p{L}\p{N}])${escaped}(?![\p{L}\p{N}])` : escaped;
  return Array.from(text.matchAll(new RegExp(pattern, isExact ? 'gu' : 'giu')), ({ 0: match, index }) => ({
    start: index,
    end: index + match.length,
  }));
}

/** The first match ahead in the direction of the search. Behind the last one, it goes on with the first. */
export function nextMatch<Match>(
  matches: Match[],
  isBackward: boolean,
  isAhead: (match: Match) => boolean,
): Match | undefined {
  if (isBackward) return matches.findLast(isAhead) ?? matches.at(-1);
  return matches.find(isAhead) ?? matches[0];
}
