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
import { hasHeading, selectedData } from '../data-region';
import { columnName } from '../model/places';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { sortRows } from '../sorting';

const directions = { ascending: 'Ascending', descending: 'Descending' };
const keys = ['first', 'second', 'third'];
const titles = ['Sort by', 'Then by', 'And then by'];

/** Sorts by up to three columns. */
export class SortDialog extends Dialog<SheetSession, SheetView> {
  override readonly title = 'Sort';
  private readonly sheet = this.session.sheetOf(this.view);
  private readonly range = selectedData(this.session, this.view);
  private get hasHeading(): boolean {
    return this.isOn('heading') ?? hasHeading(this.session.document, this.sheet, this.range);
  }

  protected override describe(): Widget {
    return column(
      ...keys.map((key, index) => this.describeKey(key, titles[index]!)),
      checkBox('heading', 'The first row names the ~columns', this.hasHeading),
    );
  }

  private describeKey(key: string, title: string): Widget {
    const { cursor } = this.view.selectionOn(this.sheet);
    const chosen = this.values.get(key) ?? (key === 'first' ? this.nameOf(cursor.column) : '');
    if (chosen) this.values.set(key, chosen);
    return {
      ...group(
        title,
        row(
          listBox(key, ['', ...this.columns.map((index) => this.nameOf(index))], chosen),
          ...radioButtons(`${key}direction`, directions, this.textOf(`${key}direction`) || 'ascending'),
        ),
      ),
      id: `${key}group`,
    };
  }

  /** What the columns are called changes with the heading. */
  protected override onChange(id: string): void {
    if (id !== 'heading') return;
    for (const [index, key] of keys.entries()) {
      this.values.delete(key);
      this.replace(this.describeKey(key, titles[index]!));
    }
  }

  protected override onOk(): void {
    const { session, view, sheet, columns } = this;
    const { start, end } = this.range;
    const chosen = keys.flatMap((key) => {
      const index = columns.find((each) => this.nameOf(each) === this.textOf(key));
      const isDescending = this.textOf(`${key}direction`) === 'descending';
      return index === undefined ? [] : [{ column: index, isDescending }];
    });
    const range = { start: { ...start, row: start.row + Number(this.hasHeading) }, end };
    if (chosen.length > 0)
      session.edit(view, (editor) => sortRows(session.document, editor, sheet, range, chosen));
  }

  private get columns(): number[] {
    const { start, end } = this.range;
    return Array.from({ length: end.column - start.column + 1 }, (_, index) => start.column + index);
  }

  private nameOf(index: number): string {
    const { row: first } = this.range.start;
    const heading =
      this.hasHeading && this.session.document.textAt(this.sheet, { column: index, row: first });
    return heading || `Column ${columnName(index)}`;
  }
}
