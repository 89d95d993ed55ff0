/*
 * Shows the format at the cursor on four pages and, on OK, applies what was chosen to the selected
 * cells. The widgets' ids are the keys under which choices are read back from the dialog's values.
 * Cell formats and borders are gathered separately and go out through formatSelected and
 * setBorders.
 */
import { colourChoice, paleColours, strongColours } from '../../shared/dialogs/colours';
import { Dialog } from '../../shared/dialogs/dialog';
import {
  checkBox,
  column,
  grid,
  group,
  label,
  listBox,
  radioButtons,
  row,
  tabs,
  type Widget,
} from '../../shared/dialogs/widgets';
import { type Borders, setBorders } from '../commands/border-commands';
import { formatAtCursor, formatSelected } from '../commands/change-formats';
import type { CellFormat } from '../model/cell';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { numberFormatNamed, numberFormats, numberNameOf } from './number-formats';

const acrossNames = {
  standard: 'Standard',
  left: '~Left',
  center: '~Center',
  right: '~Right',
  justify: '~Justified',
};
const downNames = { top: '~Top', middle: 'M~iddle', bottom: '~Bottom' };
/**
 * These keys must match those in readBorders, which looks up the lines by the chosen one.
 */
const borderNames = { none: '~None', outer: '~Around', all: 'Around ~each cell', rows: 'Between ~rows' };
/** How cells look, but for their letters. It changes only what the user has chosen. */
export class FormatCellsDialog extends Dialog<SheetSession, SheetView> {
  override readonly title: string = 'Format Cells';
  protected readonly firstPage: string = 'Numbers';
  /**
   * Read once, when the dialog is made. Fields of a subclass are set only after the base
   * constructor has returned, so describe must not be called from there.
   */
  private readonly format = formatAtCursor(this.session, this.view);

  protected override describe(): Widget {
    const { format } = this;
    // The keys name the pages, and firstPage has to be one of them. The border buttons start with
    // none chosen, which is how onOk can tell that borders are to stay as they are.
    const pages = {
      Numbers: this.describeNumbers(),
      Alignment: column(
        row(
          group('Horizontal', ...radioButtons('align', acrossNames, format.align ?? 'standard')),
          group('Vertical', ...radioButtons('verticalAlign', downNames, format.verticalAlign ?? 'bottom')),
        ),
        checkBox('wrap', '~Wrap text automatically', format.wrap === true),
      ),
      Borders: row(
        group('Lines', ...radioButtons('borders', borderNames)),
        group('Color', colourChoice('borderColor', strongColours.Ink)),
      ),
      Background: group('Color', colourChoice('fill', format.fill, paleColours)),
    };
    return tabs(pages, this.firstPage);
  }

  protected override onChange(id: string): void {
    // The colour widget is described anew with the chosen colour, using the same palette as in
    // describe.
    if (id === 'fill') this.replace(colourChoice(id, this.textOf(id), paleColours));
    if (id === 'borderColor') this.replace(colourChoice(id, this.textOf(id)));
  }

  protected override onOk(): void {
    const format = this.readFormat();
    // Someone who has chosen only borders leaves this object empty, and the cells' other formats
    // are not touched.
    if (Object.keys(format).length > 0) formatSelected(this.session, this.view, format);
    if (this.textOf('borders')) setBorders(this.session, this.view, this.readBorders());
  }

  private describeNumbers(): Widget {
    // Decimals come from the cell, or else from what is usual for its category: a currency cell
    // without its own shows 2, a General one shows an empty field. Likewise, currency counts as
    // having thousands separators unless the cell says otherwise.
    const { format } = this;
    return column(
      grid(
        [label('Category'), listBox('number', Object.keys(numberFormats), numberNameOf(format))],
        [
          label('Decimal places'),
          {
            type: 'spinfield',
            id: 'decimals',
            value: String(format.decimals ?? numberFormatNamed(numberNameOf(format)).decimals ?? ''),
            min: 0,
            max: 20,
            step: 1,
          },
        ],
      ),
      checkBox('thousands', '~Thousands separator', format.thousands ?? format.number === 'currency'),
    );
  }

  private readFormat(): CellFormat {
    const { values } = this;
    const align = values.get('align');
    const decimals = this.numberOf('decimals');
    // Undefined stands for what nobody has touched and is filtered out below. False must pass, or
    // a box could not be unticked. Decimals are rounded and kept from 0 to 20: 2.6 becomes 3, and
    // 25 becomes 20.
    const chosen: [keyof CellFormat, unknown][] = [
      ['fill', values.get('fill')],
      ['verticalAlign', values.get('verticalAlign')],
      ['wrap', this.isOn('wrap')],
      ['thousands', this.isOn('thousands')],
      ['decimals', decimals === undefined ? undefined : Math.max(0, Math.min(Math.round(decimals), 20))],
    ];
    // Later entries win: Currency alone gives 2 decimals, but 3 chosen in the field replaces them.
    // "Standard" keeps the key align with the value undefined, so the object is not empty and onOk
    // still passes it on.
    return {
      ...(values.has('number') && numberFormatNamed(this.textOf('number'))),
      ...(align && { align: align === 'standard' ? undefined : align }),
      ...Object.fromEntries(chosen.filter(([, value]) => value !== undefined)),
    } as CellFormat;
  }

  private readBorders(): Borders {
    // Without a chosen colour, lines get the one that the page shows at first.
    const color = this.textOf('borderColor') || strongColours.Ink;
    const around = { left: color, right: color, top: color, bottom: color };
    return {
      none: {},
      outer: around,
      all: { ...around, horizontal: color, vertical: color },
      rows: { ...around, horizontal: color },
    }[this.textOf('borders') as keyof typeof borderNames];
  }
}

/** The same dialog, opened at its page for borders. */
export class BordersDialog extends FormatCellsDialog {
  protected override readonly firstPage = 'Borders';
}
