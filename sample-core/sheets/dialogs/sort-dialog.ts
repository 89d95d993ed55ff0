/*
 * Offers the columns of the table around the cursor or in the selection as sort keys, and sorts
 * its rows on OK. The range is fixed when the dialog opens, and both describing and sorting use
 * it. Columns are chosen by their shown names, which onOk turns back into indexes.
 */
import { Dialog } from '../../shared/dialogs/dialog';
import {
  checkBox,
  column,
  group,
  listBox,
  radioButtons,
  row,
  type Widget,
} from '../../shared/dialogs/widgets';
import { dataToSort, hasHeading } from '../data-region';
import { columnName } from '../model/places';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { sortRows } from '../sorting';

const directions = { ascending: 'Ascending', descending: 'Descending' };
/**
 * The keys become widget ids, such as "second" and "seconddirection", and their order is the order
 * of the sort keys.
 */
const titles = { first: 'Sort by', second: 'Then by' };

/** Sorts by one or two columns. */
export class SortDialog extends Dialog<SheetSession, SheetView> {
  override readonly title = 'Sort';
  private readonly sheet = this.session.sheetOf(this.view);
  private readonly range = dataToSort(this.session, this.view);

  protected override describe(): Widget {
    const { start, end } = this.range;
    const names = Array.from({ length: end.column - start.column + 1 }, (_, index) =>
      nameOf(start.column + index),
    );
    // Must come before the lists are described, because they read their choice from these values.
    // The second list starts out empty.
    this.values.set('first', nameOf(this.view.selectionOn(this.sheet).cursor.column));
    return column(
      ...Object.entries(titles).map(([key, title]) =>
        group(
          title,
          row(
            listBox(key, ['', ...names], this.textOf(key)),
            ...radioButtons(`${key}direction`, directions, 'ascending'),
          ),
        ),
      ),
      checkBox('heading', 'The first row names the ~columns', this.hasHeading),
    );
  }

  protected override onOk(): void {
    const { session, sheet } = this;
    const { start, end } = this.range;
    // An empty name matches no column and adds no key, so "Then by" may stay blank.
    const keys = Object.keys(titles).flatMap((key) => {
      const isDescending = this.textOf(`${key}direction`) === 'descending';
      for (let index = start.column; index <= end.column; index += 1)
        if (nameOf(index) === this.textOf(key)) return [{ column: index, isDescending }];
      return [];
    });
    // With a heading, A1:B4 is sorted from A2 on, as true counts as 1.
    const range = { start: { ...start, row: start.row + Number(this.hasHeading) }, end };
    session.edit(this.view, (editor) => sortRows(session.document, editor, sheet, range, keys));
  }

  private get hasHeading(): boolean {
    // A box ticked or unticked by the user wins; until then, the cells themselves decide.
    return this.isOn('heading') ?? hasHeading(this.session.document, this.sheet, this.range);
  }
}

/**
 * Used for the lists and for finding the column again, so both have to agree on it.
 */
function nameOf(index: number): string {
  return `Column ${columnName(index)}`;
}
