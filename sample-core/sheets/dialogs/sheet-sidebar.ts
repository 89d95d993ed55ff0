/*
 * Shows the format at the cursor in a sidebar and applies changes to the selected cells. The
 * fields are described in one place, laid out into panels in another, and their changes come back
 * through onChange by widget id. Fonts and sizes go through the letter commands, fill and number
 * format through formatSelected.
 */
import { colourChoice, paleColours } from '../../shared/dialogs/colours';
import { panel, Sidebar, tools } from '../../shared/dialogs/sidebar';
import { writeNumber } from '../../shared/dialogs/translation';
import { label, listBox, row, type Widget } from '../../shared/dialogs/widgets';
import { fontSizes } from '../../shared/font-sizes';
import { fontNames } from '../../shared/fonts';
import { usualFont, usualSize } from '../cell-looks';
import { formatAtCursor, formatSelected } from '../commands/change-formats';
import { setFont, setSize } from '../commands/letter-commands';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { numberFormatNamed, numberFormats, numberNameOf } from './number-formats';

/**
 * The command that each panel gets along with its title.
 */
const more = '.vyn:FormatCellDialog';

export class SheetSidebar extends Sidebar<SheetSession, SheetView> {
  /**
   * The keys here only serve describePanels. What comes back to onChange are the ids inside the
   * widgets, such as "fontsizecombobox" for size, so a renamed id has to change in both places.
   */
  protected override describeFields() {
    const { session, view } = this;
    const enabled = view.permission === 'edit';
    const format = formatAtCursor(session, view);
    // Cells without a size of their own show the usual one, written for the view's language.
    const size = writeNumber(view.language, format.size ?? usualSize);
    return {
      font: { ...listBox('fontnamecombobox', fontNames, format.font ?? usualFont), enabled },
      size: { ...listBox('fontsizecombobox', fontSizes, size), enabled },
      fill: colourChoice('fill', format.fill, paleColours),
      number: { ...listBox('numberformat', Object.keys(numberFormats), numberNameOf(format)), enabled },
    };
  }

  protected override describePanels(): Widget[] {
    const { font, size, fill, number } = this.describeFields();
    return [
      panel(
        'Character',
        more,
        row(font, size),
        tools('lettertools', 'Bold', 'Italic', 'Underline', 'Strikeout'),
      ),
      panel(
        'Alignment',
        more,
        tools('acrosstools', 'AlignLeft', 'AlignHorizontalCenter', 'AlignRight', 'AlignBlock'),
        tools('downtools', 'AlignTop', 'AlignVCenter', 'AlignBottom', 'WrapText'),
        tools('indenttools', 'DecrementIndent', 'IncrementIndent'),
      ),
      panel(
        'Number Format',
        more,
        row(label('Category'), number),
        tools(
          'numbertools',
          'NumberFormatCurrency',
          'NumberFormatPercent',
          'NumberFormatDecDecimals',
          'NumberFormatIncDecimals',
        ),
      ),
      panel('Cell Background', more, fill),
    ];
  }

  /**
   * Answers for the four fields only; tools such as Bold have no branch here. The size is passed
   * on as the text in the field, so reading it as a number is left to setSize. A number format
   * goes through numberFormatNamed, which adds its usual decimals.
   */
  protected override onChange(id: string): void {
    const { session, view } = this;
    const value = this.textOf(id);
    if (id === 'fontnamecombobox') setFont(session, view, value);
    else if (id === 'fontsizecombobox') setSize(session, view, value);
    else if (id === 'fill') formatSelected(session, view, { fill: value });
    else if (id === 'numberformat') formatSelected(session, view, numberFormatNamed(value));
    // Comes last, when the new format has already been applied.
    this.refresh(id);
  }
}
