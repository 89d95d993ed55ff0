/*
 * Carries out the commands about the look of letters and tells buttons their state. Every change
 * passes through setLetters, which formats the selection or, without one, keeps the format at the
 * caret for the next letter. On the way, withoutUsual drops what the paragraph's look says anyway.
 * States are read from SelectedLooks, which toggles also ask before they decide on a direction.
 */
import type { OfficeCommand } from '../../protocol/office-command';
import { numberOfColour, readColour } from '../../shared/colour-argument';
import { nextSize, readSize } from '../../shared/font-sizes';
import { fontNames } from '../../shared/fonts';
import { type Format, type LetterFormat } from '../../shared/format';
import { selectionOf } from '../caret';
import { type Look, paragraphLookOf } from '../layout/looks';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import { lettersToType } from '../typing';
import { SelectedLooks } from './selected-looks';
import { aboutFormats, type CommandEntry, type TextCommand } from './text-command';

/** How letters look: their font, their colours, and what stands under, over and through them. */
export const letterCommands: CommandEntry[] = aboutFormats([
  ['.vyn:Bold', toggle('bold', true, false)],
  ['.vyn:Italic', toggle('italic', true, false)],
  ['.vyn:Underline', toggle('underline', 'single', 'none')],
  ['.vyn:UnderlineDouble', toggle('underline', 'double', 'none')],
  ['.vyn:Strikeout', toggle('strikeout', true, false)],
  ['.vyn:Overline', toggle('overline', true, false)],
  ['.vyn:SuperScript', toggle('script', 'super', 'none')],
  ['.vyn:SubScript', toggle('script', 'sub', 'none')],
  ['.vyn:CharFontName', { run: setFont, hasValue: true, state: (looks) => looks.ofLetters('font') ?? '' }],
  // 0 stands for letters of several sizes.
  ['.vyn:FontHeight', { run: setSize, hasValue: true, state: (looks) => looks.ofLetters('size') ?? 0 }],
  ['.vyn:Grow', { run: (session, view) => changeSize(session, view, 1) }],
  ['.vyn:Shrink', { run: (session, view) => changeSize(session, view, -1) }],
  ['.vyn:FontColor', colour('color')],
  ['.vyn:Color', colour('color')],
  ['.vyn:BackColor', colour('highlight')],
  ['.vyn:CharBackColor', colour('highlight')],
]);

/** Changes what is selected, or else what one types next. */
export function setLetters(
  session: TextSession,
  view: TextView,
  change: LetterFormat | ((letters: Format, paragraph: Format) => LetterFormat),
): void {
  const stretch = selectionOf(view.caret);
  // A change may be fixed or worked out from the present format. Both end up as one function, so
  // the two branches below treat them alike.
  const changeOf = (letters: Format, paragraph: Format): Format =>
    withoutUsual(typeof change === 'function' ? change(letters, paragraph) : change, paragraph);
  if (stretch.start < stretch.end) {
    session.formatLetters(view, stretch, changeOf);
  } else if (session.canFormat(view)) {
    const letters = lettersToType(session, view);
    const paragraph = session.document.paragraphFormatAt(stretch.start);
    // The document stays as it is; only the caret remembers the format. The change is spread last
    // to win over what would be typed otherwise.
    session.moveCaret(view, { ...view.caret, letters: { ...letters, ...changeOf(letters, paragraph) } });
  }
}

/** What the paragraph's style says already need not be said again, and so follows when the style changes. */
function withoutUsual(letters: LetterFormat, paragraph: Format): LetterFormat {
  const usual: Format = paragraphLookOf(paragraph);
  const fields = Object.entries(letters) as [keyof Look & keyof LetterFormat, unknown][];
  // The key stays, with undefined as its value, so that it overrides an earlier setting when
  // spread. Where a paragraph's look is bold, false is kept as an exception, and true becomes
  // undefined again.
  return Object.fromEntries(fields.map(([key, value]) => [key, value === usual[key] ? undefined : value]));
}

function toggle<Key extends keyof Look & keyof LetterFormat>(
  key: Key,
  on: LetterFormat[Key],
  off: LetterFormat[Key],
): TextCommand {
  // Compares with this command's own value: on doubly underlined text, Underline is off, so
  // running it gives a single line instead of none. Letters that differ do not count as on, so the
  // first run sets them all.
  const isOn = (looks: SelectedLooks): boolean => looks.ofLetters(key) === on;
  return {
    run: (session, view) =>
      setLetters(session, view, { [key]: isOn(new SelectedLooks(session, view)) ? off : on }),
    state: isOn,
  };
}

/**
 * A font that is not among fontNames is ignored.
 */
function setFont(session: TextSession, view: TextView, command: OfficeCommand): void {
  const font = command.textOf('CharFontName.FamilyName');
  if (fontNames.includes(font)) setLetters(session, view, { font });
}

function setSize(session: TextSession, view: TextView, command: OfficeCommand): void {
  // A size that can't be read changes nothing.
  const size = readSize(command.textOf('FontHeight.Height'));
  if (size) setLetters(session, view, { size });
}

/**
 * Passes a function, as the new size depends on the old one: the letters' own size, or else the
 * one from the paragraph's look.
 */
function changeSize(session: TextSession, view: TextView, step: -1 | 1): void {
  setLetters(session, view, (letters, paragraph) => ({
    size: nextSize(letters.size ?? paragraphLookOf(paragraph).size, step),
  }));
}

/**
 * One field can serve two command names, so FontColor and Color change and report the same thing.
 */
function colour(key: 'color' | 'highlight'): TextCommand {
  return {
    run: (session, view, command) => setLetters(session, view, { [key]: readColour(command) }),
    state: (looks) => numberOfColour(looks.ofLetters(key)),
  };
}
