/*
 * Finds and replaces a phrase, with the dialog staying beside the text. Each press reads the terms
 * and options afresh through readReplacement; from there it either replaces all places and tells
 * how many, or goes on to find, after replacing the selection if asked. Both ways end in
 * tellResult, which swaps the label with the id result.
 */
import { Dialog, type WidgetEvent } from '../../shared/dialogs/dialog';
import { button, checkBox, column, grid, label, row, type Widget } from '../../shared/dialogs/widgets';
import type { Search } from '../../shared/search';
import { selectionOf } from '../caret';
import { replaceAll, replaceSelected, type Replacement } from '../commands/replace-text';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';

/** Stays open while one goes from place to place. */
export class SearchDialog extends Dialog<TextSession, TextView> {
  override readonly title = 'Find and Replace';
  protected override readonly answers = { ok: 'Close' };
  // Enter goes from place to place.
  protected override readonly defaultButton = 'search';

  protected override describe(): Widget {
    const { text } = this.session.selectedText(this.view);
    // Most select a word first, and then want to find the others.
    const phrase = text.includes('\n') ? '' : text;
    // The widget shows the phrase, but onPress reads the values, so it is stored there too:
    // otherwise Find Next would see no phrase until one is typed.
    this.values.set('searchterm', phrase);
    return column(
      grid(
        [label('Find'), { type: 'combobox', id: 'searchterm', text: phrase }],
        [label('Replace with'), { type: 'combobox', id: 'replaceterm', text: '' }],
      ),
      row(checkBox('matchcase', 'Ma~tch case', false), checkBox('wholewords', 'W~hole words only', false)),
      { type: 'separator', orientation: 'horizontal' },
      row(
        button('backsearch', 'Find ~Previous'),
        button(this.defaultButton, 'Find ~Next', { has_default: true }),
        button('replace', '~Replace'),
        button('replaceall', 'Replace ~All'),
      ),
      label(' ', 'result'),
    );
  }

  protected override onPress({ id }: WidgetEvent): void {
    const replacement = this.readReplacement();
    // An empty phrase does nothing, and the last result stays on show.
    if (!replacement.phrase) return;
    if (id === 'replaceall') {
      const count = replaceAll(this.session, this.view, replacement);
      this.tellResult(`Replaced ${count} ${count === 1 ? 'place' : 'places'}.`);
      return;
    }
    // Replace goes on to a search forwards, so the next place is looked for at once.
    if (id === 'replace') replaceSelected(this.session, this.view, replacement);
    this.find(replacement, id === 'backsearch');
  }

  private find(replacement: Replacement, isBackward: boolean): void {
    // Both directions start from the end of the selection.
    const { x, y } = this.session.layout.caretAt(selectionOf(this.view.caret).end);
    const search: Search = { ...replacement, isBackward, findsAll: false, x, y };
    const [place] = this.session.find(this.view, search);
    // A blank, as in describe, clears an earlier message.
    this.tellResult(place ? ' ' : `“${replacement.phrase}” was not found.`);
  }

  private tellResult(text: string): void {
    this.replace(label(text, 'result'));
  }

  private readReplacement(): Replacement {
    return {
      phrase: this.textOf('searchterm'),
      text: this.textOf('replaceterm'),
      isExact: this.isOn('matchcase'),
      findsWholeWords: this.isOn('wholewords'),
    };
  }
}
