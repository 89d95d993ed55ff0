import { fontNames } from '../../shared/fonts';
import { readSize, setLetters } from '../letter-commands';
import { toggleList } from '../lists';
import { setParagraphs } from '../paragraph-commands';
import { SelectedLooks } from '../selected-looks';
import { styles } from '../styles';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';
import { Dialog, type WidgetEvent } from './dialog';
import { readLength, writeLength } from './lengths';
import { Popup, togglePopup } from './popup';
import { writeNumber } from './translation';
import { button, column, fontSizes, grid, label, listBox, row, type Widget } from './widgets';

const spaces = { above: 'Above', below: 'Below', indent: 'Indent' } as const;
type Space = keyof typeof spaces;

/** The tools for what is selected, beside the document. Each acts at once. */
export class Sidebar extends Dialog {
  override readonly title = '';
  protected override readonly place = 'sidebar';
  /** The fields as the page has them. Buttons follow the states of their commands by themselves. */
  private shown = new Map<string, string>();
  private showsTable = false;

  override open(): void {
    this.view.dialogs.set(this.id, this);
    this.tell();
  }

  override close(): void {
    this.view.dialogs.delete(this.id);
    this.send({ type: 'dockingwindow', action: 'close' });
    this.session.update();
  }

  override onNews(): void {
    if (this.isInTable !== this.showsTable) {
      this.tell();
      return;
    }
    for (const field of Object.values(this.describeFields())) {
      const text = JSON.stringify(field);
      if (this.shown.get(field.id!) === text) continue;
      this.shown.set(field.id!, text);
      this.replace(field);
    }
  }

  /** Sends all of it. */
  tell(): void {
    this.showsTable = this.isInTable;
    this.shown = new Map(
      Object.values(this.describeFields()).map((field) => [field.id!, JSON.stringify(field)]),
    );
    this.send({ type: 'dockingwindow', enabled: true, children: [this.describe()] });
  }

  protected override describe(): Widget {
    const { style, font, size, above, below, indent } = this.describeFields();
    const panels = [
      panel('Style', '', style),
      panel(
        'Character',
        '.vyn:FontDialog',
        row(font, size),
        tools('lettertools', 'Bold', 'Italic', 'Underline', 'Strikeout', 'SuperScript', 'SubScript'),
      ),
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
      ...(this.showsTable ? [describeTableTools()] : []),
    ];
    return { type: 'deck', id: 'PropertyDeck', children: panels };
  }

  protected override onChange(id: string): void {
    const value = this.textOf(id);
    const { session, view } = this;
    if (id === 'applystyle') setParagraphs(session, view, { style: value });
    else if (id === 'fontnamecombobox') setLetters(session, view, { font: value });
    else if (id === 'fontsizecombobox') setLetters(session, view, { size: readSize(value) });
    else if (id in spaces) setParagraphs(session, view, { [id]: readLength(value) });
    // The page may show what was not possible.
    this.shown.delete(id);
    session.update();
  }

  protected override onPress({ id }: WidgetEvent): void {
    if (id === 'listtools') togglePopup(new Bullets(this.session, this.view));
  }

  private get isInTable(): boolean {
    return this.session.layout.isInTable(this.view.caret.offset);
  }

  private describeFields() {
    const enabled = this.session.canFormat(this.view);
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

function panel(text: string, command: string, ...children: Widget[]): Widget {
  return { type: 'panel', id: `${text}Panel`, text, command, children: [column(...children)] };
}

function tool(command: string): Widget {
  return { type: 'toolitem', id: command, command: `.vyn:${command}`, text: names[command] ?? command };
}

function tools(id: string, ...commands: string[]): Widget {
  return { type: 'toolbox', id, children: commands.map(tool) };
}

function describeTableTools(): Widget {
  return panel(
    'Table',
    '',
    tools('inserttools', 'InsertRowsBefore', 'InsertRowsAfter', 'InsertColumnsBefore', 'InsertColumnsAfter'),
    tools('deletetools', 'DeleteRows', 'DeleteColumns', 'DeleteTable'),
  );
}

/** Where the command's own name is none that one would show. */
const names: Record<string, string> = {
  Strikeout: 'Strikethrough',
  SuperScript: 'Superscript',
  SubScript: 'Subscript',
  LeftPara: 'Align Left',
  CenterPara: 'Align Center',
  RightPara: 'Align Right',
  JustifyPara: 'Justified',
  DefaultBullet: 'Bulleted List',
  DefaultNumbering: 'Numbered List',
  DecrementIndent: 'Decrease Indent',
  IncrementIndent: 'Increase Indent',
  InsertRowsBefore: 'Insert Row Above',
  InsertRowsAfter: 'Insert Row Below',
  InsertColumnsBefore: 'Insert Column Before',
  InsertColumnsAfter: 'Insert Column After',
  DeleteRows: 'Delete Row',
  DeleteColumns: 'Delete Column',
  DeleteTable: 'Delete Table',
};

const bullets = ['•', '–', '▪', '✓', '→', '★'];

/** What may stand before the items of a list. */
class Bullets extends Popup {
  protected override readonly opener = { popupParent: 'listtools', clickToClose: '.vyn:DefaultBullet' };

  protected override describe(): Widget {
    return row(...bullets.map((bullet, index) => button(`bullet${index}`, bullet)));
  }

  protected override onPress({ id }: WidgetEvent): void {
    toggleList(this.session, this.view, 'bullet', bullets[Number(id.replace('bullet', ''))]);
    this.close();
  }
}

export function findSidebar(view: TextView): Sidebar | undefined {
  return [...view.dialogs.values()].find((dialog) => dialog instanceof Sidebar);
}

export function showSidebar(session: TextSession, view: TextView): void {
  (findSidebar(view) ?? new Sidebar(session, view)).open();
}
