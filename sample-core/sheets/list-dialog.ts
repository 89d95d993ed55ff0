/*
 * Shows a cell's possible values as a list in a dialog and enters the one that is chosen. Sheet,
 * place and text of the cell are remembered on opening; the choice goes to that cell, and the
 * dialog closes as soon as the cursor or the text is no longer the same.
 */
import { Dialog } from '../shared/dialogs/dialog';
import type { Widget } from '../shared/dialogs/widgets';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';

/** The values that a cell takes, for phones: these show no windows that we paint. */
export class ListDialog extends Dialog<SheetSession, SheetView> {
  protected override readonly answers = { cancel: 'Cancel' };
  /**
   * Set once, after the base class has been given session and view, which `findCell` needs.
   */
  private readonly cell = this.findCell();

  constructor(
    session: SheetSession,
    view: SheetView,
    override readonly title: string,
    private readonly items: readonly string[],
  ) {
    super(session, view);
  }

  protected override describe(): Widget {
    const entries = this.items.map((text, row) => ({ text, row, selected: text === this.cell.text }));
    return { type: 'treelistbox', id: 'values', singleclickactivate: true, entries };
  }

  protected override onChange(): void {
    const { session, view, cell } = this;
    // The list answers with the number of a row, which leads back to the value. A number outside
    // the list gives undefined: the dialog closes and nothing is entered.
    const value = this.items[Number(this.textOf('values'))];
    // Closed before the edit, since the edit changes the very text that `onNews` compares.
    this.close();
    if (value !== undefined) session.edit(view, (editor) => editor.enter(cell.sheet, cell.place, value));
  }

  /** It belongs to the cell where it opened. */
  override onNews(): void {
    const { sheet, place, text } = this.findCell();
    const { cell } = this;
    const isThere =
      sheet === cell.sheet && place.row === cell.place.row && place.column === cell.place.column;
    // A text changed by somebody else closes it too, as the marked entry would no longer be true.
    if (!isThere || text !== cell.text) this.close();
  }

  private findCell() {
    const sheet = this.session.sheetOf(this.view);
    const place = this.view.selectionOn(sheet).cursor;
    return { sheet, place, text: this.session.document.textAt(sheet, place) };
  }
}
