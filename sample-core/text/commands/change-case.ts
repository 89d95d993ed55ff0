/*
 * Changes the case of text in place. Each command pairs a name with a pure function from string to
 * string, and changeCase does the rest for all of them: it picks the stretch, applies the
 * function, puts the styled result back and selects it.
 */
import { StyledText } from '../../shared/styled-text';
import { selectionOf } from '../caret';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import type { CommandEntry } from './text-command';

type ChangeCase = (text: string) => string;

const toUpper: ChangeCase = (text) => text.toUpperCase();
const toLower: ChangeCase = (text) => text.toLowerCase();
/**
 * Lowers everything first, so "WELL-KNOWN (text)" becomes "Well-Known (Text)". An apostrophe
 * begins no word: "it's" gives "It's".
 */
const toTitle: ChangeCase = (text) =>
  toLower(text).replace(/(^|[\s(“"-])(\p{L})/gu, (_match, before, letter) => before + toUpper(letter));
const toSentence: ChangeCase = (text) =>
  toLower(text).replace(/(^|[.!?\n]\s*)(\p{L})/gu, (_match, before, letter) => before + toUpper(letter));
const toOther: ChangeCase = (text) =>
  text.replace(/\p{L}/gu, (letter) => (letter === toUpper(letter) ? toLower(letter) : toUpper(letter)));

/** From small letters to capitals, then to words that begin with one, and back. */
const toNext: ChangeCase = (text) => {
  // Repeated runs take "two words" to "TWO WORDS", then "Two Words", then back. Mixed text such as
  // "tWo" goes to small letters first.
  if (text === toLower(text)) return toUpper(text);
  return text === toUpper(text) ? toTitle(text) : toLower(text);
};

export const caseCommands: CommandEntry[] = (
  [
    ['ChangeCaseToUpper', toUpper],
    ['ChangeCaseToLower', toLower],
    ['ChangeCaseToTitleCase', toTitle],
    ['ChangeCaseToSentenceCase', toSentence],
    ['ChangeCaseToToggleCase', toOther],
    ['ChangeCaseRotateCase', toNext],
  ] as const
).map(([name, change]) => [`.vyn:${name}`, { run: (session, view) => changeCase(session, view, change) }]);

/** Of what is selected, or else of the word at the caret. */
function changeCase(session: TextSession, view: TextView, change: ChangeCase): void {
  const selection = selectionOf(view.caret);
  const { start, end } = selection.start < selection.end ? selection : session.wordAt(view.caret.offset);
  const content = session.document.content.slice(start, end);
  const changed = change(content.text);
  // Text without letters, or an empty stretch, ends here with document and caret untouched.
  if (changed === content.text) return;
  // Where a letter becomes two, as in "ß", only whole runs can be told apart.
  const styled =
    changed.length === content.length
      ? content.withText(changed)
      : StyledText.join(content.runs.map(({ text, format }) => StyledText.of(change(text), format)));
  session.replaceExactly(view, start, end, styled);
  // Uses the new length, as "Straße" grows from 6 to 7 letters. The selection lets the next
  // command meet the same text.
  session.moveCaret(view, { anchor: start, offset: start + styled.length });
}
