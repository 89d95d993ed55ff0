/*
 * Shows the style, letter and paragraph looks of the selection in panels and applies what the user
 * changes there at once. describeFields makes the widgets that carry values, and describePanels
 * sets them among the tools, with the table tools added while the caret is in a table. A changed
 * field comes back to onChange under its widget id, which picks the command to run. A press on
 * listtools opens a popup of bullets, whose choice goes to toggleList.
 */
import type { WidgetEvent } from '../../shared/dialogs/dialog';
import { readLength, writeLength } from '../../shared/dialogs/lengths';
import { Popup, togglePopup } from '../../shared/dialogs/popup';
import { panel, Sidebar, textPanel, tool, tools } from '../../shared/dialogs/sidebar';
import { writeNumber } from '../../shared/dialogs/translation';
import { button, grid, label, listBox, row, type Widget } from '../../shared/dialogs/widgets';
import { fontSizes, readSize } from '../../shared/font-sizes';
import { fontNames } from '../../shared/fonts';
import { setLetters } from '../commands/letter-commands';
import { toggleList } from '../commands/lists';
import { setParagraphs } from '../commands/paragraph-commands';
import { SelectedLooks } from '../commands/selected-looks';
import { styles } from '../layout/styles';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';

/**
 * The keys are both widget ids and fields of the paragraph format, which lets onChange write [id]
 * straight into it.
 */
const spaces = { above: 'Above', below: 'Below', indent: 'Indent' } as const;
type Space = keyof typeof spaces;

export class TextSidebar extends Sidebar<TextSession, TextView> {
  protected override get selection(): string {
    // An empty text is falsy, so describePanels leaves the table tools out.
    return this.session.layout.isInTable(this.view.caret.offset) ? 'table' : '';
  }

  protected override describePanels(): Widget[] {
    const { style, font, size, above, below, indent } = this.describeFields();
    return [
      panel('Style', '', style),
      textPanel(font, size),
      panel(
        'Paragraph',
        '.vyn:ParagraphDialog',
        tools('aligntools', 'LeftPara', 'CenterPara', 'RightPara', 'JustifyPara'),
        {
          type: 'toolbox',
          id: 'listtools',
          children: [
            { ...tool('DefaultBullet'), dropdown: true },
            tool('DefaultNumbering'),
            tool('DecrementIndent'),
            tool('IncrementIndent'),
          ],
        },
        grid([label(spaces.above), above], [label(spaces.below), below], [label(spaces.indent), indent]),
      ),
      ...(this.selection ? [describeTableTools()] : []),
    ];
  }

  protected override onChange(id: string): void {
    const value = this.textOf(id);
    const { session, view } = this;
    if (id === 'applystyle') setParagraphs(session, view, { style: value });
    else if (id === 'fontnamecombobox') setLetters(session, view, { font: value });
    else if (id === 'fontsizecombobox') setLetters(session, view, { size: readSize(value) });
    else if (id in spaces) setParagraphs(session, view, { [id]: readLength(value) });
    // Comes after the command, since the looks shown here depend on it.
    this.refresh(id);
  }

  protected override onPress({ id }: WidgetEvent): void {
    if (id === 'listtools') togglePopup(new Bullets(this.session, this.view));
  }

  protected override describeFields() {
    const enabled = this.session.canFormat(this.view);
    // Made anew at each call, unlike in the dialogs that keep one, because the selection moves on
    // while the sidebar stays open.
    const looks = new SelectedLooks(this.session, this.view);
    const length = (key: Space): Widget => ({
      type: 'metricfield',
      id: key,
      enabled,
      value: writeLength(looks.ofParagraphs(key)),
      unit: 'cm',
      min: 0,
      max: 10,
      step: 0.1,
    });
    // All six fields share one answer of canFormat, so they are enabled or disabled together.
    return {
      style: { ...listBox('applystyle', [...styles.keys()], looks.ofParagraphs('style')), enabled },
      font: { ...listBox('fontnamecombobox', fontNames, looks.ofLetters('font')), enabled },
      size: {
        ...listBox('fontsizecombobox', fontSizes, writeNumber(this.view.language, looks.ofLetters('size'))),
        enabled,
      },
      above: length('above'),
      below: length('below'),
      indent: length('indent'),
    };
  }
}

function describeTableTools(): Widget {
  return panel(
    'Table',
    '',
    tools('inserttools', 'InsertRowsBefore', 'InsertRowsAfter', 'InsertColumnsBefore', 'InsertColumnsAfter'),
    tools('deletetools', 'DeleteRows', 'DeleteColumns', 'DeleteTable'),
  );
}

/**
 * The place in this list is the number in a button's id, so bullet2 stands for ▪.
 */
const bullets = ['•', '–', '▪', '✓', '→', '★'];

/** What may stand before the items of a list. */
class Bullets extends Popup<TextSession, TextView> {
  /**
   * popupParent has to match the id of the toolbox in describePanels.
   */
  protected override readonly opener = { popupParent: 'listtools', clickToClose: '.vyn:DefaultBullet' };

  protected override describe(): Widget {
    return row(...bullets.map((bullet, index) => button(`bullet${index}`, bullet)));
  }

  protected override onPress({ id }: WidgetEvent): void {
    toggleList(this.session, this.view, 'bullet', bullets[Number(id.replace('bullet', ''))]);
    this.close();
  }
}
