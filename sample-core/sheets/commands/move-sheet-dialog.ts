import { Dialog } from '../../shared/dialogs/dialog';
import { checkBox, column, label, listBox, textField, type Widget } from '../../shared/dialogs/widgets';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { copySheet, moveSheet } from './place-sheet';

const atEnd = '- move to end position -';

/** Asks where the sheet is to go that one looks at, and whether a copy goes there in its place. */
export class MoveSheetDialog extends Dialog<SheetSession, SheetView> {
  override readonly title = 'Move/Copy Sheet';
  private readonly sheet = this.session.sheetOf(this.view);

  protected override describe(): Widget {
    const { sheets } = this.session.document;
    // Where there is nowhere to go, one wants a copy.
    const isOnlyOne = sheets.length === 1;
    this.values.set('copy', String(isOnlyOne));
    return column(
      checkBox('copy', 'Make a copy', isOnlyOne),
      label('Insert before'),
      listBox('before', [...sheets.map(({ name }) => name), atEnd], atEnd),
      label('Name of the copy'),
      textField('name'),
    );
  }

  protected override onOk(): void {
    const { session, view, sheet } = this;
    const { sheets } = session.document;
    // Others may have removed either of them.
    if (!sheets.includes(sheet)) return;
    const before = sheets.findIndex(({ name }) => name === this.textOf('before'));
    const to = before < 0 ? sheets.length : before;
    if (this.isOn('copy')) copySheet(session, view, sheet, to, this.textOf('name').trim());
    else moveSheet(session, view, sheet, to);
  }
}
