import { Dialog } from '../../shared/dialogs/dialog';
import { checkBox, column, grid, label, type Widget } from '../../shared/dialogs/widgets';
import { insertTable, mostColumns, mostRows } from '../commands/table-commands';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';

export class TableDialog extends Dialog<TextSession, TextView> {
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
    insertTable(this.session, this.view, {
      columns: this.numberOf('columns') ?? 3,
      rows: this.numberOf('rows') ?? 4,
      hasHeading: this.isOn('heading') ?? true,
    });
  }
}
