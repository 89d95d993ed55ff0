/*
 * Shows the common size of the selected columns or rows in centimetres and, on OK, sets the
 * entered one for each selected span. The base class does the work for both axes; the subclasses
 * name the axis and the label.
 */
import { Dialog } from '../../shared/dialogs/dialog';
import { readLength, writeLength } from '../../shared/dialogs/lengths';
import { grid, label, type Widget } from '../../shared/dialogs/widgets';
import { changeSelected, resize } from '../commands/element-commands';
import { selectedSpans } from '../commands/selected-elements';
import type { AxisName } from '../model/moved-index';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';

/** Asks how large the selected columns or rows are to be, in centimetres. */
abstract class SizeDialog extends Dialog<SheetSession, SheetView> {
  /**
   * Picks the sizes to read in commonSize as well as the elements to resize in onOk.
   */
  protected abstract readonly axis: AxisName;
  protected abstract readonly name: string;

  protected override describe(): Widget {
    const value = writeLength(this.commonSize);
    // Stored as if typed, so that OK without any change finds the size shown.
    this.values.set('length', value);
    return grid([
      label(this.name),
      { type: 'metricfield', id: 'length', value, unit: 'cm', min: 0, max: 15, step: 0.1 },
    ]);
  }

  protected override onOk(): void {
    const { axis, session, view } = this;
    // Without a number in the field, all sizes stay as they are.
    if (this.numberOf('length') === undefined) return;
    // The document measures in twips: 5 cm become 2835.
    const twips = readLength(this.textOf('length'));
    changeSelected(session, view, axis, (editor, sheet, span) => resize(editor, sheet, axis, span, twips));
  }

  /** None when they differ. */
  private get commonSize(): number | undefined {
    const { axis, session, view } = this;
    const { sizes } = session.sheetOf(view).properties[axis];
    // The stretches of all selected spans go into one list, and each is compared with the first.
    // This needs at least one stretch.
    const all = selectedSpans(session, view, axis).flatMap(({ first, last }) => sizes.between(first, last));
    return all.every(({ value }) => value === all[0]!.value) ? all[0]!.value : undefined;
  }
}

export class ColumnWidthDialog extends SizeDialog {
  override readonly title = 'Column Width';
  protected override readonly axis = 'columns';
  protected override readonly name = 'Width';
}

export class RowHeightDialog extends SizeDialog {
  override readonly title = 'Row Height';
  protected override readonly axis = 'rows';
  protected override readonly name = 'Height';
}
