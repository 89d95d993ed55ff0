import { type Look, lookOf, paragraphLookOf } from '../layout/looks';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import { lettersToType } from '../typing';

/** The different looks of what is selected, or else of what one types next. */
export class SelectedLooks {
  readonly letters: Look[];
  readonly paragraphs: Look[];

  constructor(session: TextSession, view: TextView) {
    const selection = session.selectedParagraphs(view);
    const { document } = session;
    const first = document.paragraphFormatAt(selection.start);
    const letters = new Set<Look>();
    const paragraphs = new Set([first]);
    for (const { start, end } of session.partsOf(view, selection)) {
      let paragraph = document.paragraphFormatAt(start);
      paragraphs.add(paragraph);
      for (const { text, format } of document.content.slice(start, end).runs) {
        // All line feeds of one run begin paragraphs of the same format, since that is theirs.
        const lineFeed = text.indexOf('\n');
        if (lineFeed !== 0) letters.add(lookOf(format, paragraph));
        if (lineFeed < 0) continue;
        paragraph = format;
        paragraphs.add(paragraph);
        if (/\n./.test(text)) letters.add(lookOf(format, paragraph));
      }
    }
    if (letters.size === 0) letters.add(lookOf(lettersToType(session, view), first));
    this.letters = [...letters];
    this.paragraphs = [...paragraphs].map(paragraphLookOf);
  }

  /** What all letters have in common; undefined when they differ. */
  ofLetters<Key extends keyof Look>(key: Key): Look[Key] | undefined {
    return common(this.letters, key);
  }

  ofParagraphs<Key extends keyof Look>(key: Key): Look[Key] | undefined {
    return common(this.paragraphs, key);
  }
}

function common<Key extends keyof Look>(looks: Look[], key: Key): Look[Key] | undefined {
  const value = looks[0]?.[key];
  return looks.every((look) => look[key] === value) ? value : undefined;
}
