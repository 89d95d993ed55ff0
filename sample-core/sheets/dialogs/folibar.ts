/*
 * Adds a list of number formats to the shared bar. It shows the format at the cursor, and a choice
 * goes to the selected cells.
 */
import { Folibar } from '../../shared/dialogs/folibar';
import { listBox, type Widget } from '../../shared/dialogs/widgets';
import { formatAtCursor, formatSelected } from '../commands/change-formats';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { numberFormatNamed, numberFormats, numberNameOf } from './number-formats';

export class SheetFolibar extends Folibar<SheetSession, SheetView> {
  protected override describeLists(): Widget[] {
    const format = formatAtCursor(this.session, this.view);
    return [listBox('numbertype', Object.keys(numberFormats), numberNameOf(format))];
  }

  /**
   * The chosen name brings its usual decimals along: Currency comes with 2, Percent with none set.
   */
  protected override onChange(id: string): void {
    if (id === 'numbertype') formatSelected(this.session, this.view, numberFormatNamed(this.textOf(id)));
  }
}
