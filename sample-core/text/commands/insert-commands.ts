/*
 * Puts things at the caret that are not typed as such: special characters, the date or time, and
 * page breaks. The first two go through insertText as plain strings, while a page break is a
 * paragraph format and may need a new paragraph to carry it.
 */
import { StyledText } from '../../shared/styled-text';
import { selectionOf } from '../caret';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import { followerOf, insertText } from '../typing';
import { aboutFormats, type CommandEntry } from './text-command';

/** Characters that have no key of their own. */
const characters = [
  ['InsertNonBreakingSpace', '\u00a0'],
  ['InsertHardHyphen', '\u2011'],
  ['InsertSoftHyphen', '\u00ad'],
  ['InsertZWSP', '\u200b'],
  ['InsertZWNBSP', '\u2060'],
  ['InsertLRM', '\u200e'],
  ['InsertRLM', '\u200f'],
] as const;

export const insertCommands: CommandEntry[] = [
  ...characters.map(([name, character]): CommandEntry => [
    `.vyn:${name}`,
    { run: (session, view) => insertText(session, view, character) },
  ]),
  [
    '.vyn:InsertDateField',
    { run: (session, view) => insertText(session, view, writeNow({ dateStyle: 'long' })) },
  ],
  [
    '.vyn:InsertTimeField',
    { run: (session, view) => insertText(session, view, writeNow({ timeStyle: 'short' })) },
  ],
  ...aboutFormats([['.vyn:InsertPagebreak', { run: breakPage }]]),
];

/**
 * Uses the clock and time zone of the process that runs this code. The result is a string, so what
 * was inserted does not change later.
 */
function writeNow(format: Intl.DateTimeFormatOptions): string {
  return new Intl.DateTimeFormat('en-US', format).format(new Date());
}

/** What follows the caret begins a page. */
export function breakPage(session: TextSession, view: TextView): void {
  const { start, end } = selectionOf(view.caret);
  const paragraph = session.layout.paragraphAt(start);
  const format = session.document.paragraphFormatAt(start);
  // A table's row can't be torn apart.
  if (format.columns) return;
  // At the beginning of a paragraph the format alone is enough; a newline would leave an empty
  // paragraph behind. At offset 0 nothing precedes the caret, so the newline below is inserted
  // there.
  if (start === end && start === paragraph.start && start > 0) {
    session.formatParagraphs(view, { start, end: start }, () => ({ startsPage: true }));
    return;
  }
  session.replace(view, start, end, StyledText.of('\n', { ...followerOf(format), startsPage: true }));
}
