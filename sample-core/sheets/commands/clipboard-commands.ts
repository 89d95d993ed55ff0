/*
 * Ties the clipboard commands to the functions that copy, cut and paste, and enables copying and
 * cutting only when there is something to take.
 */
import { copiedRange, copyCells, cutCells, pasteAsText, pasteFromClipboard } from '../cell-clipboard';
import { selectedPicture } from '../pictures';
import type { CommandEntry, SheetCommand } from './sheet-command';

/**
 * An open edit, a selected picture or a range to copy is each enough.
 */
const hasSelection: SheetCommand['state'] = (session, view) =>
  view.edit || selectedPicture(session, view) || copiedRange(session, view) ? 'enabled' : 'disabled';

export const clipboardCommands: CommandEntry[] = [
  [
    '.vyn:Copy',
    { run: (session, view) => copyCells(session, view), state: hasSelection, isForReaders: true },
  ],
  ['.vyn:Cut', { run: cutCells, state: hasSelection }],
  ['.vyn:Paste', { run: pasteFromClipboard }],
  ['.vyn:PasteSpecial', { run: pasteAsText }],
];
