import { Dialog } from '../../shared/dialogs/dialog';
import { readLength, writeLength } from '../../shared/dialogs/lengths';
import { grid, label, type Widget } from '../../shared/dialogs/widgets';
import { changeSelected, fitSelected, resize } from '../commands/element-commands';
import { selectedSpans } from '../commands/selected-elements';
import type { AxisName } from '../model/steps';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';

/** Asks for one length, in centimetres. */
abstract class LengthDialog extends Dialog<SheetSession, SheetView> {
  protected abstract readonly axis: AxisName;
  protected abstract readonly name: string;
  protected abstract readonly usualTwips: number | undefined;
  protected abstract apply(twips: number): void;

  protected override describe(): Widget {
    const value = writeLength(this.usualTwips);
    this.values.set('length', value);
    return grid([
      label(this.name),
      { type: 'metricfield', id: 'length', value, unit: 'cm', min: 0, max: 15, step: 0.1 },
    ]);
  }

  protected override onOk(): void {
    if (this.numberOf('length') !== undefined) this.apply(readLength(this.textOf('length')));
  }
}

abstract class SizeDialog extends LengthDialog {
  /** None when the selected ones differ. */
  protected override get usualTwips(): number | undefined {
    const { axis, session, view } = this;
    const { sizes } = session.sheetOf(view).properties[axis];
    const all = selectedSpans(session, view, axis).flatMap(({ first, last }) => sizes.between(first, last));
    return all.every(({ value }) => value === all[0]!.value) ? all[0]!.value : undefined;
  }

  protected override apply(twips: number): void {
    const { axis, session, view } = this;
    changeSelected(session, view, axis, (editor, sheet, span) => resize(editor, sheet, axis, span, twips));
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

/** As large as the texts need, and so much more. */
abstract class OptimalSizeDialog extends LengthDialog {
  protected override readonly name = 'Add';
  protected override readonly usualTwips = 0;

  protected override apply(twips: number): void {
    fitSelected(this.session, this.view, this.axis, twips);
  }
}

export class OptimalWidthDialog extends OptimalSizeDialog {
  override readonly title = 'Optimal Column Width';
  protected override readonly axis = 'columns';
}

export class OptimalHeightDialog extends OptimalSizeDialog {
  override readonly title = 'Optimal Row Height';
  protected override readonly axis = 'rows';
}
