/*
 * Makes a link or changes the one at the caret. Describing stores the text and address in values,
 * from where firstField and onOk read them, so it has to come first.
 */
import { Dialog } from '../../shared/dialogs/dialog';
import { column, label, textField, type Widget } from '../../shared/dialogs/widgets';
import { linkAt, setLink } from '../commands/links';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';

export class LinkDialog extends Dialog<TextSession, TextView> {
  override readonly title = 'Hyperlink';

  /** Who has selected a text only has to say where it leads. */
  protected override get firstField(): string {
    return this.textOf('text') ? 'address' : 'text';
  }

  protected override describe(): Widget {
    const { session, view } = this;
    const link = linkAt(session, view.caret.offset);
    // Inside a link all its text is offered, whatever part of it is selected.
    const text = link ? session.text.slice(link.start, link.end) : session.selectedText(view).text;
    this.values.set('text', text);
    this.values.set('address', link?.address ?? '');
    return column(
      label('Text'),
      { type: 'multilineedit', id: 'text', text },
      label('Address'),
      textField('address', link?.address, 'https://'),
    );
  }

  protected override onOk(): void {
    const address = this.textOf('address').trim();
    // An address of blanks alone is empty after trimming and changes nothing.
    if (address) setLink(this.session, this.view, { text: this.textOf('text'), address });
  }
}
