import { findPhrase, type SearchOptions, type Stretch } from '../../shared/search';
import { StyledText } from '../../shared/styled-text';
import { selectionOf } from '../caret';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';

export interface Replacement extends SearchOptions {
  phrase: string;
  text: string;
}

/** Replaces what is selected if that is the phrase, as after a search. */
export function replaceSelected(session: TextSession, view: TextView, replacement: Replacement): boolean {
  const { start, end } = selectionOf(view.caret);
  const isFound = findPhrase(session.text, replacement.phrase, replacement).some(
    (match) => match.start === start && match.end === end,
  );
  if (isFound) replaceStretch(session, view, { start, end }, replacement.text);
  return isFound;
}

/** Gives how many places there were. All are undone in one go. */
export function replaceAll(session: TextSession, view: TextView, replacement: Replacement): number {
  const matches = findPhrase(session.text, replacement.phrase, replacement);
  if (!session.canEdit(view)) return 0;
  session.inOneGo(view, () => {
    // From the end on, since each replacement moves what is behind it.
    for (const match of matches.reverse()) replaceStretch(session, view, match, replacement.text);
  });
  return matches.length;
}

/** The new text looks like the beginning of the old. */
function replaceStretch(session: TextSession, view: TextView, { start, end }: Stretch, text: string): void {
  session.replace(view, start, end, StyledText.of(text, session.document.content.formatAt(start)));
}
