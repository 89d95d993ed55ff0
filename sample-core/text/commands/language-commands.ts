/*
 * Marks text with a language and reports the language of what is selected. The command's value is
 * split into a scope and a name, the name becomes a code, and the scope decides which stretch is
 * formatted.
 */
import type { OfficeCommand } from '../../protocol/office-command';
import { entryOf } from '../../shared/entry-of';
import { selectionOf } from '../caret';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import { languages } from './languages';
import { setLetters } from './letter-commands';
import { aboutFormats, type CommandEntry } from './text-command';

export const languageCommands: CommandEntry[] = aboutFormats([
  [
    '.vyn:LanguageStatus',
    {
      run: setLanguage,
      hasValue: true,
      // Letters of different languages give undefined. Otherwise name and code are joined, as in
      // "Italian;it-IT"; a code that is not in the list stands in for its own name.
      state: (looks) => {
        const code = looks.ofLetters('language');
        if (code === undefined) return 'Multiple Languages';
        return code === 'none' ? '[None]' : `${entryOf(languages, code) ?? code};${code}`;
      },
    },
  ],
]);

/** The value begins with what gets the language: the selection, its paragraphs, or all text. */
function setLanguage(session: TextSession, view: TextView, command: OfficeCommand): void {
  // "Paragraph_Italian" gives the scope Paragraph and the name Italian, which is found as it-IT.
  const [, scope, name] = /^(Current|Paragraph|Default)_(.*)$/.exec(command.textOf('Language')) ?? [];
  const code = Object.keys(languages).find((key) => languages[key] === name);
  const choices = new Map([
    ['LANGUAGE_NONE', 'none'],
    ['RESET_LANGUAGES', undefined],
  ]);
  // Asks has and not get, because RESET_LANGUAGES is a valid choice whose value is undefined: it
  // takes the letters' own language away.
  if (!name || (!code && !choices.has(name))) return;
  const language = code ?? choices.get(name);

  const { start, end } = selectionOf(view.caret);
  const { document, layout } = session;
  if (scope === 'Default') {
    session.formatLetters(view, { start: -1, end: document.text.length }, () => ({ language }));
  } else if (scope === 'Paragraph') {
    const last = layout.paragraphAt(end);
    const paragraphs = { start: layout.paragraphAt(start).start, end: last.start + last.text.length };
    session.formatLetters(view, paragraphs, () => ({ language }));
  } else setLetters(session, view, { language });
}
