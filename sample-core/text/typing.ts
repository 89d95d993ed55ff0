import {
  type Format,
  type LetterFormat,
  letterFormatOf,
  paragraphFormatOf,
  tableFormatOf,
} from '../shared/format';
import { emptied } from '../shared/records';
import { StyledText } from '../shared/styled-text';
import { selectionOf } from './caret';
import { leaveList } from './commands/lists';
import { styleOf } from './layout/styles';
import type { TextSession } from './text-session';
import type { TextView } from './text-view';

/** How the next letter will look: like the one before it in its paragraph, or else the one behind. */
export function lettersToType({ document }: TextSession, { caret }: TextView): LetterFormat {
  if (caret.letters) return caret.letters;
  const { start, end } = selectionOf(caret);
  const { content } = document;
  const isLetterAt = (offset: number): boolean => /[^\n]/.test(content.text.charAt(offset));
  const before = isLetterAt(start - 1) ? content.formatAt(start - 1) : undefined;
  const behind = isLetterAt(start) ? content.formatAt(start) : undefined;
  const {
    link,
    choices,
    comments,
    change: _change,
    ...letters
  } = letterFormatOf((start < end && behind) || before || behind || document.paragraphFormatAt(start));
  // Only what is written inside of a link or a field belongs to it.
  const isInLink = link && before?.link === link && behind?.link === link;
  const isInField = choices && String(before?.choices) === String(behind?.choices);
  const isInComment = comments && before?.comments === comments && behind?.comments === comments;
  return {
    ...letters,
    ...(isInLink && { link }),
    ...(isInField && { choices }),
    ...(isInComment && { comments }),
  };
}

/** Puts a text at the caret, in place of what is selected. Its lines become paragraphs like the present one. */
export function insertText(session: TextSession, view: TextView, text: string): void {
  const { start, end } = selectionOf(view.caret);
  const letters = lettersToType(session, view);
  const paragraph = { ...followerOf(session.document.paragraphFormatAt(start)), ...letters };
  const runs = text.replace(/\r\n?/g, '\n').match(/\n|[^\n]+/g) ?? [];
  const inserted = runs.map((run) => StyledText.of(run, run === '\n' ? paragraph : letters));
  session.replace(view, start, end, StyledText.join(inserted));
}

/** The format of a paragraph that comes out of another one. */
export function followerOf(paragraph: Format): Format {
  const {
    begins: _begins,
    startsPage: _startsPage,
    pageMargins: _margins,
    ...format
  } = paragraphFormatOf(paragraph);
  return format;
}

/** Begins a new paragraph at the caret. */
export function breakParagraph(session: TextSession, view: TextView): void {
  const { start, end } = selectionOf(view.caret);
  const { start: paragraphStart, text } = session.layout.paragraphAt(start);
  const paragraph = session.document.paragraphFormatAt(start);
  // An empty item ends its list.
  if (text === '' && start === end && leaveList(session, view)) return;

  const { next } = styleOf(paragraph);
  const isBehindAll = start === end && text !== '' && start === paragraphStart + text.length;
  const format =
    isBehindAll && next
      ? { ...tableFormatOf(paragraph), begins: undefined, style: next }
      : { ...followerOf(paragraph), ...lettersToType(session, view) };
  session.replace(view, start, end, StyledText.of('\n', format));
}

/** Removes a piece of text, for whoever presses Backspace or Delete. */
export function removeText(session: TextSession, view: TextView, start: number, end: number): void {
  const { document } = session;
  const isWholeParagraph =
    document.openingOf(start) + 1 === start && document.text.slice(start, end).includes('\n');
  const rest = document.paragraphFormatAt(end);
  const isRestEmpty = end === document.text.length || document.text[end] === '\n';
  const restLength = document.text.length - (end - start);
  session.inOneGo(view, () => {
    session.replace(view, start, end, StyledText.of(''));
    // What is left of the last paragraph stays what it was. The cells of a table all stay, too.
    const isGone = document.text.length === restLength;
    if (isWholeParagraph && !isRestEmpty && isGone)
      session.formatParagraphs(view, { start, end: start }, (format) => replacing(format, rest));
  });
}

/** The fields that turn one format into another. */
export function replacing(format: Format, other: Format): Format {
  return { ...emptied(format), ...other };
}
