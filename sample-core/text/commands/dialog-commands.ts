/*
 * Offers the dialogs of a text as commands. Each run builds a new dialog for the session and view
 * it was called with, and opens it.
 */
import type { Dialog } from '../../shared/dialogs/dialog';
import { SymbolDialog } from '../../shared/dialogs/symbol-dialog';
import { FontDialog } from '../dialogs/font-dialog';
import { ParagraphDialog } from '../dialogs/paragraph-dialog';
import { SearchDialog } from '../dialogs/search-dialog';
import { WordCountDialog } from '../dialogs/word-count-dialog';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import { aboutFormats, type CommandEntry, type TextCommand } from './text-command';

/**
 * The word count alone gets isForReaders, added to a copy of the command that opens returns. The
 * two dialogs about looks go through aboutFormats.
 */
export const dialogCommands: CommandEntry[] = [
  ...aboutFormats([
    ['.vyn:FontDialog', opens(FontDialog)],
    ['.vyn:ParagraphDialog', opens(ParagraphDialog)],
  ]),
  ['.vyn:InsertSymbol', opens(SymbolDialog)],
  ['.vyn:SearchDialog', opens(SearchDialog)],
  ['.vyn:WordCountDialog', { ...opens(WordCountDialog), isForReaders: true }],
];

function opens(KindOfDialog: new (session: TextSession, view: TextView) => Dialog): TextCommand {
  return { run: (session, view) => new KindOfDialog(session, view).open() };
}
