/*
 * Picks up the look of the text at the caret into view.brush and later lays it on another stretch.
 * Running the command while a brush is held drops it, and applying the brush uses it up.
 */
import { letterLooksOf, paragraphFormatOf, tableFormatOf } from '../../shared/format';
import { selectionOf } from '../caret';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import { lettersToType, replacing } from '../typing';
import { aboutFormats, type CommandEntry } from './text-command';

export const paintbrushCommands: CommandEntry[] = aboutFormats([
  ['.vyn:FormatPaintbrush', { run: dip, state: (_looks, _session, view) => view.brush !== undefined }],
]);

/** Takes up how the text at the caret looks, or puts it away again. */
function dip(session: TextSession, view: TextView): void {
  const { start, end } = selectionOf(view.caret);
  // With letters selected no paragraph format is taken, and applyBrush then leaves the paragraphs
  // alone.
  const isLettersOnly = start < end;
  view.brush = view.brush
    ? undefined
    : {
        letters: letterLooksOf(lettersToType(session, view)),
        paragraph: isLettersOnly ? undefined : paragraphFormatOf(session.document.paragraphFormatAt(start)),
      };
}

/** Puts it on what the user selects next, or on the word that he clicks. */
export function applyBrush(session: TextSession, view: TextView): void {
  const { brush } = view;
  if (!brush) return;
  view.brush = undefined;
  const selection = selectionOf(view.caret);
  // A bare caret has start equal to end, so the word around it is taken.
  const { start, end } = selection.start < selection.end ? selection : session.wordAt(selection.start);
  session.inOneGo(view, () => {
    session.formatLetters(view, { start, end }, (letters) =>
      replacing(letterLooksOf(letters), brush.letters),
    );
    const { paragraph } = brush;
    if (!paragraph) return;
    // The table fields of the target are spread last and win over the brush, so a cell keeps its
    // place in its own table.
    session.formatParagraphs(view, { start, end }, (format) => {
      return { ...replacing(paragraphFormatOf(format), paragraph), ...tableFormatOf(format) };
    });
  });
}
