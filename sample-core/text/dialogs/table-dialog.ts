/*
 * Asks for the size of a new table and hands it to insertTable, the one thing it needs from its
 * session.
 */
import { Dialog } from '../../shared/dialogs/dialog';
import { checkBox, column, grid, label, type Widget } from '../../shared/dialogs/widgets';
import { mostColumns, mostRows, type TableSize } from '../commands/table-commands';

export class TableDialog extends Dialog<{ insertTable(size: TableSize): void }> {
  override readonly title = 'Insert Table';

  protected override describe(): Widget {
    const field = (id: string, text: string, max: number): Widget => ({
      type: 'spinfield',
      id,
      text,
      min: 1,
      max,
      step: 1,
    });
    return column(
      grid(
        [label('Columns'), field('columns', '3', mostColumns)],
        [label('Rows'), field('rows', '4', mostRows)],
      ),
      {
        type: 'expander',
        id: 'options',
        expanded: true,
        children: [label('Options'), checkBox('heading', '~Heading', true)],
      },
    );
  }

  protected override onOk(): void {
    // The fallbacks repeat the values that describe shows, so an untouched dialog gives 3 columns,
    // 4 rows and a heading. ?? steps in only for undefined or null, so an unticked heading stays
    // false.
    this.session.insertTable({
      columns: this.numberOf('columns') ?? 3,
      rows: this.numberOf('rows') ?? 4,
      hasHeading: this.isOn('heading') ?? true,
    });
  }
}
