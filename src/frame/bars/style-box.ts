/*
 * Fills one select element with styles or slide layouts and turns a choice into a command for the
 * document. The map supplies the list through `update` and the current style through `showStyle`;
 * these may come in either order, as the last shown style is remembered and set again after a new
 * list. `offerLayouts` swaps the content for layouts, and from then on the values are layout
 * numbers instead of style names.
 */
import { attachSelectBox, type SelectBox, type SelectEntry } from '../../kit/select-box';
import type { DocumentMap } from '../../map/map';
import { selectState } from './select-state';
import { nameStyle, slideLayouts } from './style-names';

interface StyleValues {
  Commands?: { id: string; text: string }[];
  ParagraphStyles?: string[];
  CellStyles?: string[];
}

/** So many paragraph styles come first, as they are used most. */
const topStyles = 7;

const separator: SelectEntry = { type: 'separator' };

/** The box with the styles of a text or a spreadsheet. In presentations it holds the layouts of slides. */
export class StyleBox {
  /** The style that the core told last, which need not be on its list. */
  private stylesSelectValue = '';
  private box: SelectBox;

  constructor(
    private readonly map: DocumentMap,
    private readonly select: HTMLSelectElement,
  ) {
    // Until the core's list comes.
    this.box = this.createBox(_('Style'), [toEntry('Standard')]);
  }

  /** The core's list has come. */
  update(): void {
    const values = this.map.getToolbarCommandValues('.vyn:StyleApply') as StyleValues | undefined;
    // Presentations stop here, so that a list of styles can't overwrite the layouts that
    // `offerLayouts` put in.
    if (!values || this.docType === 'presentation') return;
    this.box.setEntries(this.listStyles(values));
    if (this.stylesSelectValue) this.showStyle(this.stylesSelectValue);
  }

  showStyle(state: string): void {
    this.stylesSelectValue = selectState(this.map, this.box, state);
  }

  offerLayouts(): void {
    const entries = slideLayouts.map(([id, name]) => ({ value: String(id), text: _(name) }));
    this.box = this.createBox(_VYN('.vyn:LayoutStatus', 'presentation'), entries);
  }

  /**
   * Undefined until the map has a document layer. `listStyles` then yields just the commands, and
   * choosing a plain style name sends nothing.
   */
  private get docType(): string | undefined {
    return this.map.docLayer?.docType;
  }

  private createBox(placeholder: string, entries?: SelectEntry[]): SelectBox {
    return attachSelectBox(this.select, {
      placeholder,
      entries,
      onSelect: (value) => this.onStyleSelect(value),
    });
  }

  private listStyles({ Commands = [], ParagraphStyles = [], CellStyles = [] }: StyleValues): SelectEntry[] {
    const styles =
      this.docType === 'text' ? ParagraphStyles : this.docType === 'spreadsheet' ? CellStyles : [];
    const topCount = this.docType === 'text' ? topStyles : 0;
    // Empty groups are dropped before separators are placed, so none stands first or doubled. With
    // one command and nine paragraph styles a text gets 1 entry, a separator, 7 entries, a
    // separator and 2 entries; a spreadsheet has no top group and gets at most one separator.
    const groups = [
      Commands.map(({ id, text }) => ({ value: id, text: nameStyle(text) })),
      styles.slice(0, topCount).map(toEntry),
      styles.slice(topCount).map(toEntry),
    ];
    return groups
      .filter((group) => group.length > 0)
      .flatMap((group, index) => (index > 0 ? [separator, ...group] : group));
  }

  private onStyleSelect(value: string): void {
    const { map, docType } = this;
    // Entries from `Commands` carry a whole command as their value, so they are tested first and
    // work in any kind of document.
    if (value.startsWith('.vyn:')) map.sendVynCommand(value);
    else if (docType === 'text') map.applyStyle(value, 'ParagraphStyles');
    else if (docType === 'spreadsheet') map.applyStyle(value, 'CellStyles');
    else if (docType === 'presentation') map.applyLayout(value);
    map.focus();
  }
}

function toEntry(style: string): SelectEntry {
  return { value: style, text: nameStyle(style) };
}
