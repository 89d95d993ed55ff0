/*
 * Asks which way cells move when some are inserted or deleted, and does it on OK. The base class
 * has all the logic, and the two dialogs supply only their texts and the way. Entire rows and
 * columns go to the ordinary commands, single cells to shiftCells.
 */
import { OfficeCommand } from '../../protocol/office-command';
import { Dialog } from '../../shared/dialogs/dialog';
import { column, radioButtons, type Widget } from '../../shared/dialogs/widgets';
import { shiftCells } from '../commands/shift-cells';
import { runCommand } from '../sheet-commands';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';

/** Where the other cells go when some come or leave. */
abstract class ShiftDialog extends Dialog<SheetSession, SheetView> {
  protected abstract readonly way: 'insert' | 'remove';
  /**
   * The keys decide what happens: "down" stands for moving along the rows in both dialogs, even
   * where its label says up.
   */
  protected abstract readonly choices: Record<string, string>;

  protected override describe(): Widget {
    // Makes OK work untouched. Without a stored choice, the axis below would come out as columns,
    // although the button shown as chosen is "down".
    this.values.set('shift', 'down');
    return column(...radioButtons('shift', this.choices, 'down'));
  }

  protected override onOk(): void {
    const { session, view, way } = this;
    const choice = this.textOf('shift');
    const axis = choice === 'down' || choice === 'rows' ? 'rows' : 'columns';
    if (choice === 'rows' || choice === 'columns') {
      // For example, "remove" with "columns" gives DeleteColumns.
      const name = `${way === 'insert' ? 'Insert' : 'Delete'}${axis === 'rows' ? 'Rows' : 'Columns'}`;
      runCommand(session, view, new OfficeCommand(`.vyn:${name}`));
      return;
    }
    const sheet = session.sheetOf(view);
    // Of several selected ranges, only the last is shifted.
    const range = view.selectionOn(sheet).ranges.at(-1)!;
    session.edit(view, (editor) => shiftCells(editor, sheet, range, axis, way));
  }
}

export class InsertCellsDialog extends ShiftDialog {
  override readonly title = 'Insert Cells';
  protected override readonly way = 'insert';
  protected override readonly choices = {
    down: 'Shift cells ~down',
    right: 'Shift cells ~right',
    rows: 'Entire ro~w',
    columns: 'Entire ~column',
  };
}

export class DeleteCellsDialog extends ShiftDialog {
  override readonly title = 'Delete Cells';
  protected override readonly way = 'remove';
  protected override readonly choices = {
    down: 'Shift cells ~up',
    left: 'Shift cells ~left',
    rows: 'Delete entire ~row(s)',
    columns: 'Delete entire ~column(s)',
  };
}
