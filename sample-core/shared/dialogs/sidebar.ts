import type { View } from '../view';
import { Dialog } from './dialog';
import { column, row, type Widget } from './widgets';

/** The tools for what is selected, beside the document. Each acts at once. */
export abstract class Sidebar<
  Session extends { update(): void } = { update(): void },
  KindOfView extends View = View,
> extends Dialog<Session, KindOfView> {
  override readonly title = '';
  protected override readonly place = 'sidebar';
  private shownSelection = '';

  /** What shows a value of what is selected. Buttons follow the states of their commands by themselves. */
  protected abstract describeFields(): Record<string, Widget>;
  /** With all fields in them. */
  protected abstract describePanels(): Widget[];
  /** The kind of what is selected, as far as it has panels of its own. */
  protected get selection(): string {
    return '';
  }

  override open(): void {
    this.view.dialogs.set(this.id, this);
    this.tell();
    // Its button is pressed now.
    this.session.update();
  }

  override close(): void {
    this.view.dialogs.delete(this.id);
    this.send({ type: 'dockingwindow', action: 'close' });
    this.session.update();
  }

  override onNews(): void {
    if (this.selection !== this.shownSelection) {
      this.tell();
      return;
    }
    this.renew(Object.values(this.describeFields()));
  }

  /** Sends all of it. */
  tell(): void {
    this.shownSelection = this.selection;
    for (const field of Object.values(this.describeFields()))
      this.shown.set(field.id!, JSON.stringify(field));
    this.send({ type: 'dockingwindow', enabled: true, children: [this.describe()] });
  }

  protected override describe(): Widget {
    return { type: 'deck', id: 'PropertyDeck', children: this.describePanels() };
  }

  /** The page may show what was not possible. */
  protected refresh(id: string): void {
    this.shown.delete(id);
    this.session.update();
  }
}

export function findSidebar(view: View): Sidebar | undefined {
  return [...view.dialogs.values()].find((dialog) => dialog instanceof Sidebar);
}

/** Phones put styles and letters together, and find the icons of panels by these ids. */
const panelIds: Record<string, string> = {
  Alignment: 'AlignmentPropertyPanel',
  Background: 'AreaPropertyPanel',
  'Cell Background': 'AreaPropertyPanel',
  Character: 'TextPropertyPanel',
  Fill: 'AreaPropertyPanel',
  'Number Format': 'NumberFormatPropertyPanel',
  Paragraph: 'ParagraphPropertyPanel',
  Style: 'StylesPropertyPanel',
  Table: 'TablePropertyPanel',
};

/** The command is that of its dialog with more to choose from. */
export function panel(text: string, command: string, ...children: Widget[]): Widget {
  return { type: 'panel', id: panelIds[text] ?? '', text, command, children: [column(...children)] };
}

/** How the letters of a text look, which slides have in their shapes, too. */
export function textPanel(font: Widget, size: Widget): Widget {
  return panel(
    'Character',
    '.vyn:FontDialog',
    row(font, size),
    tools('lettertools', 'Bold', 'Italic', 'Underline', 'Strikeout', 'SuperScript', 'SubScript'),
  );
}

export function tool(command: string): Widget {
  return { type: 'toolitem', id: command, command: `.vyn:${command}`, text: names[command] ?? command };
}

export function tools(id: string, ...commands: string[]): Widget {
  return { type: 'toolbox', id, children: commands.map(tool) };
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
  AlignLeft: 'Align Left',
  AlignHorizontalCenter: 'Align Center',
  AlignRight: 'Align Right',
  AlignBlock: 'Justified',
  AlignTop: 'Align Top',
  AlignVCenter: 'Center Vertically',
  AlignBottom: 'Align Bottom',
  WrapText: 'Wrap Text',
  XLineStyle: 'Line Style',
  DefaultBullet: 'Bulleted List',
  DefaultNumbering: 'Numbered List',
  DecrementIndent: 'Decrease Indent',
  IncrementIndent: 'Increase Indent',
  NumberFormatCurrency: 'Format as Currency',
  NumberFormatPercent: 'Format as Percent',
  NumberFormatThousands: 'Thousands Separator',
  NumberFormatDecDecimals: 'Delete Decimal Place',
  NumberFormatIncDecimals: 'Add Decimal Place',
  InsertRowsBefore: 'Insert Row Above',
  InsertRowsAfter: 'Insert Row Below',
  InsertColumnsBefore: 'Insert Column Before',
  InsertColumnsAfter: 'Insert Column After',
  DeleteRows: 'Delete Row',
  DeleteColumns: 'Delete Column',
  DeleteTable: 'Delete Table',
};
