/*
 * Shows words and characters of the selection beside those of the whole document. Each piece of
 * news describes the table again: the selection is counted anew, while the document's count is
 * taken ready from the layout.
 */
import { Dialog } from '../../shared/dialogs/dialog';
import { writeNumber } from '../../shared/dialogs/translation';
import { grid, label, type Widget } from '../../shared/dialogs/widgets';
import { type Count, countText } from '../layout/word-count';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';

/** Counts along while one writes beside it. */
export class WordCountDialog extends Dialog<TextSession, TextView> {
  override readonly title = 'Word Count';
  protected override readonly answers = { ok: 'Close' };

  override onNews(): void {
    this.renew([this.describe()]);
  }

  protected override describe(): Widget {
    const { language } = this.view;
    const selection = countText(this.session.selectedText(this.view).text);
    const all = this.session.layout.count;
    // One key reads both counts, so the two columns of a row cannot differ in kind.
    const line = (text: string, key: keyof Count): Widget[] => [
      label(text),
      label(writeNumber(language, selection[key])),
      label(writeNumber(language, all[key])),
    ];
    const table = grid(
      [label(''), label('Selection'), label('Document')],
      line('Words', 'words'),
      line('Characters including spaces', 'characters'),
      line('Characters excluding spaces', 'charactersWithoutBlanks'),
    );
    // The id stays the same each time, so the new table can stand in for the old.
    return { ...table, id: 'counts' };
  }
}
