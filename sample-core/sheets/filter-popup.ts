/*
 * Builds the popup that offers the texts of one column and turns the ticks into a new filter, or
 * sorts the table. The texts are gathered once, on construction, into a map from text to tick. The
 * widgets are described from that map and the search phrase, while changes from the page are
 * written back to it and replace just the widgets they affect. The sheet stays untouched until OK
 * or a sort entry, which both go through the session's edit and end by applying the filter. Cancel
 * drops the ticks together with the popup.
 */
import { decodeOrKeep } from '../protocol/request';
import { Dialog, type WidgetEvent } from '../shared/dialogs/dialog';
import { translate } from '../shared/dialogs/translation';
import { button, checkBox, column, row, textField, type Widget } from '../shared/dialogs/widgets';
import { twipsPerPixel } from '../shared/rectangle';
import { applyFilter } from './filtering';
import type { Place } from './model/places';
import type { Filter, Sheet } from './model/sheet';
import type { SheetSession } from './sheet-session';
import type { SheetView } from './sheet-view';
import { compare, sortRows } from './sorting';

const emptyText = '(empty)';

/** What a column shows, to choose from. It hangs below the column's heading. */
export class FilterPopup extends Dialog<SheetSession, SheetView> {
  override readonly title = '';
  protected override readonly place = 'autofilter';
  private readonly sheet: Sheet;
  private readonly filter: Filter;
  /** All texts of the column in their order, each with whether it stays. */
  private readonly texts: Map<string, boolean>;

  /**
   * The sheet must already have a filter. The texts come last, since gathering them reads the
   * sheet and the filter set just before.
   */
  constructor(
    session: SheetSession,
    view: SheetView,
    private readonly heading: Place,
  ) {
    super(session, view);
    this.sheet = session.sheetOf(view);
    this.filter = this.sheet.properties.filter!;
    this.texts = this.collectTexts();
  }

  private collectTexts(): Map<string, boolean> {
    const { document } = this.session;
    const { start, end } = this.filter.range;
    const { column: index } = this.heading;
    const values = new Map<string, ReturnType<typeof document.valueAt>>();
    // The range begins with the heading, so its texts start one row below; the end row is
    // included.
    for (let at = start.row + 1; at <= end.row; at += 1) {
      const cell = { column: index, row: at };
      const text = document.textAt(this.sheet, cell);
      // Equal texts share one entry, which is sorted by the value of the topmost cell: Food in
      // rows 3 and 5 is offered once.
      if (!values.has(text)) values.set(text, document.valueAt(this.sheet, cell));
    }
    // A column without an entry gives an empty set, and so all its texts start ticked.
    const leftOut = new Set(this.filter.leftOut[index]);
    return new Map(
      [...values]
        .sort(([, one], [, other]) => compare(one, other))
        .map(([text]) => [text, !leftOut.has(text)]),
    );
  }

  override open(): void {
    // A view shows one such popup at a time, so those of other columns close first.
    for (const dialog of this.view.dialogs.values()) if (dialog instanceof FilterPopup) dialog.close();
    this.view.dialogs.set(this.id, this);
    const area = this.view.areaOf(this.sheet, { start: this.heading, end: this.heading });
    this.send({
      type: 'dockingwindow',
      // Phones would take it for one that closes.
      enabled: true,
      title: this.session.document.textAt(this.sheet, this.heading),
      posx: String(Math.round(area.x / twipsPerPixel)),
      posy: String(Math.round((area.y + area.height) / twipsPerPixel)),
      children: [{ type: 'container', children: [this.describe()] }],
    });
  }

  protected override describe(): Widget {
    return column(
      {
        type: 'treelistbox',
        id: 'menu',
        singleclickactivate: true,
        entries: [
          { text: 'Sort Ascending', row: 0 },
          { text: 'Sort Descending', row: 1 },
        ],
      },
      textField('search', '', 'Search'),
      this.describeAll(),
      this.describeList(),
      row(button('cancel', 'Cancel'), button('ok', 'OK')),
    );
  }

  /** It is of no use above another sheet, or when somebody has changed the filter, or moved it with its columns. */
  override onNews(): void {
    // Both are compared by identity: a filter replaced by a new object counts as changed, even
    // where it says the same.
    const { session, view, sheet, filter } = this;
    if (session.sheetOf(view) !== sheet || sheet.properties.filter !== filter) this.close();
  }

  private describeAll(): Widget {
    // With a phrase that no text contains, `every` runs over nothing and the box is ticked.
    return checkBox(
      'all',
      'All',
      this.shownTexts.every((text) => this.texts.get(text)),
    );
  }

  private describeList(): Widget {
    // `row` is the index among all texts, not among those shown, so a tick finds its text while a
    // search narrows the list: of Food, Rent and Trains, "tr" shows Trains alone, still with row
    // 2.
    const entries = this.shownTexts.map((text) => ({
      text: text || translate(this.view.language, emptyText),
      row: this.allTexts.indexOf(text),
      state: String(this.texts.get(text)),
    }));
    return { type: 'treelistbox', id: 'list', entries };
  }

  private get allTexts(): string[] {
    // Setting a tick on a known key keeps its position in the map, so the indices sent to the page
    // stay valid as long as the popup lives.
    return [...this.texts.keys()];
  }

  private get shownTexts(): string[] {
    const phrase = this.textOf('search').toLowerCase();
    return this.allTexts.filter((text) => text.toLowerCase().includes(phrase));
  }

  protected override onChange(id: string): void {
    if (id === 'menu') this.sort(this.textOf('menu') === '1');
    else if (id === 'all') {
      // Texts that the search hides keep their ticks.
      for (const text of this.shownTexts) this.texts.set(text, this.isOn('all') ?? true);
      this.replace(this.describeList());
    } else if (id === 'search') {
      this.replace(this.describeList());
      this.replace(this.describeAll());
    } else if (id === 'list') {
      const { row: index, value } = JSON.parse(decodeOrKeep(this.textOf('list'))) as {
        row: number;
        value: boolean;
      };
      const text = this.allTexts[Number(index)];
      if (text !== undefined) this.texts.set(text, value);
      // A single tick can complete or break "All", so that box is worked out again.
      this.replace(this.describeAll());
    }
  }

  protected override onPress({ id }: WidgetEvent): void {
    if (id === 'ok') this.onOk();
    if (id === 'ok' || id === 'cancel') this.close();
  }

  /** Of what one has searched for, what is ticked stays, and nothing else. */
  protected override onOk(): void {
    const shown = new Set(this.shownTexts);
    const leftOut = this.allTexts.filter((text) => !shown.has(text) || !this.texts.get(text));
    // Taking out this column's entry keeps the choices of the others. It comes back only if
    // something is left out, so a column with all its ticks has no entry at all.
    const { [this.heading.column]: _before, ...others } = this.filter.leftOut;
    const changed = leftOut.length > 0 ? { ...others, [this.heading.column]: leftOut } : others;
    this.session.edit(this.view, (editor) =>
      applyFilter(this.session.document, editor, this.sheet, { ...this.filter, leftOut: changed }),
    );
  }

  private sort(isDescending: boolean): void {
    const { session, sheet, filter, heading } = this;
    const { document } = session;
    const { start, end } = filter.range;
    // The heading stays where it is: for A1:B5, rows 2 to 5 are sorted.
    const rows = { start: { ...start, row: start.row + 1 }, end };
    session.edit(this.view, (editor) => {
      sortRows(document, editor, sheet, rows, [{ column: heading.column, isDescending }]);
      // The texts now stand in other rows, so which rows to hide is worked out again from the same
      // filter.
      applyFilter(document, editor, sheet, filter);
    });
    this.close();
  }
}
