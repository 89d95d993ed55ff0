/*
 * Keeps one open text together with its layout and the carets of its views. An edit goes from
 * `replace` to `replaceExactly`, which either records it as a tracked change or has the document
 * carry it out at once. The document answers with a change, and `take` brings the layout and the
 * carets up to date with it before `update` is called. `tellNews` then works from the difference
 * between the layout last shown and the present one. Code that alters the document has to hand its
 * changes to `take`, or layout and carets no longer fit the text.
 */
import type { Connection } from '../connection';
import type { Disturbances } from '../control-client';
import { writeHtml } from '../protocol/html';
import type { Request } from '../protocol/request';
import { RecordNews } from '../shared/comments';
import type { DocumentFile } from '../shared/document-file';
import { DocumentSession } from '../shared/document-session';
import { type Format, type PageMargins, tableFormatOf } from '../shared/format';
import type { PaperPage } from '../shared/pdf';
import { findPhrase, type FoundPlace, nextMatch, type Search, type Stretch } from '../shared/search';
import { StyledText } from '../shared/styled-text';
import type { Tile } from '../shared/tile';
import { absentCommands, absentItems } from './absent-commands';
import { type Caret, selectionOf, shiftCaret } from './caret';
import { describeHistory } from './commands/repair';
import { SpellChecker } from './commands/spelling';
import { commentsIn } from './comments';
import { TextFolibar } from './dialogs/folibar';
import { TextSidebar } from './dialogs/sidebar';
import { changedArea } from './layout/changed-area';
import { page } from './layout/page-size';
import { type SelectedCell, selectedCells } from './layout/selected-cells';
import { selectionArea } from './layout/selection-area';
import { removableIn } from './layout/tables';
import { TextLayout } from './layout/text-layout';
import { wordAt } from './layout/words';
import { insertPicture } from './pictures';
import { answerText } from './text-answers';
import { textChoices } from './text-choices';
import { paste } from './text-clipboard';
import { type Change, TextDocument } from './text-document';
import type { TextFileFormat } from './text-file';
import { writeBody } from './text-html';
import { statusOf, tellTextNews } from './text-news';
import { paintBetween, paintText } from './text-painter';
import { TextView } from './text-view';
import { recordsOfChanges, replaceTracked } from './tracked-changes';
import { insertText } from './typing';

/** An open text. */
export class TextSession extends DocumentSession<TextView> {
  override readonly beginsWithCaret = true;
  override readonly absentCommands = absentCommands;
  protected override readonly choices = textChoices;
  /**
   * `takeContent` puts another document here, so take it from the session each time instead of
   * holding on to it.
   */
  override document: TextDocument;
  readonly spelling = new SpellChecker();
  /** Always that of the present text. */
  layout: TextLayout;
  /** Whoever edits marks what is new and what is to go. */
  isTracking = false;
  readonly changeNews = new RecordNews();
  /**
   * The layout as of the last `tellNews`. Edits leave it alone, so that several of them can be
   * told as one difference.
   */
  private shownLayout: TextLayout;
  /** Those whose actions the pages have not been told of yet. */
  private readonly movers = new Set<TextView>();
  /**
   * Stays set when `movers` is emptied, for the views that did nothing themselves.
   */
  private lastMover: TextView | undefined;

  constructor(
    file: DocumentFile,
    content: string,
    disturbances: Disturbances,
    private readonly fileFormat: TextFileFormat,
  ) {
    // The content is read ahead of `super`, which wants a version made from it. Until `super` has
    // returned there is no `this`, hence the bare parameter `fileFormat`.
    const whole = fileFormat.read(content);
    super(file, versionOf(whole, fileFormat), disturbances);
    this.document = new TextDocument(whole);
    this.layout = TextLayout.of(whole);
    this.shownLayout = this.layout;
  }

  override get absentItems(): readonly string[] {
    // A plain text has no place for comments and pictures.
    return this.fileFormat.keepsFormats ? absentItems : [...absentItems, 'insertcomment', 'insertgraphic'];
  }

  /**
   * The offsets of carets and stretches count in this text, not in `document.whole`, which is what
   * gets laid out and written to the file.
   */
  get text(): string {
    return this.document.text;
  }

  protected override get content(): string {
    return this.fileFormat.write(this.document.whole);
  }

  protected override get version(): string {
    return versionOf(this.document.whole, this.fileFormat);
  }

  protected override takeContent(content: string): void {
    this.document = new TextDocument(this.fileFormat.read(content));
    this.layout = TextLayout.of(this.document.whole);
    // A caret at 9 goes to 5 when the new text has 5 letters. The anchor is dropped, so a
    // selection ends here. `shownLayout` stays the old one, for `tellNews` to compare with.
    for (const view of this.views) view.caret = { offset: Math.min(view.caret.offset, this.text.length) };
  }

  protected override createView(id: number, pageStartMs: number): TextView {
    return new TextView(id, pageStartMs, this, this.disturbances);
  }

  override join(connection: Connection, pageStartMs: number, part?: number): TextView {
    const view = super.join(connection, pageStartMs, part);
    // Someone who has just joined counts as having acted, so that `tellNews` pairs the new view
    // with itself and not with `lastMover`.
    this.movers.add(view);
    return view;
  }

  typeText(view: TextView, text: string): void {
    insertText(this, view, text);
  }

  override paste(view: TextView, type: string, content: Buffer): void {
    paste(this, view, type, content);
  }

  override createSidebar(view: TextView): TextSidebar {
    return new TextSidebar(this, view);
  }

  override createFolibar(view: TextView): TextFolibar {
    return new TextFolibar(this, view);
  }

  override get commentRecords(): Map<string, object> {
    return commentsIn(this);
  }

  override valuesFor(view: TextView, commandName: string): object {
    if (commandName === '.vyn:DocumentRepair') return describeHistory(this, view);
    // The list is handed out through `changeNews`, the same object that `tellTrackedChanges` later
    // asks what to tell this view.
    if (commandName === '.vyn:AcceptTrackedChanges')
      return { redlines: this.changeNews.begin(view, recordsOfChanges(this)) };
    return super.valuesFor(view, commandName);
  }

  override answer(view: TextView, request: Request, attachment: Buffer): void | Promise<void> {
    return answerText({ request, attachment, session: this, view });
  }

  override get partCount(): number {
    return this.layout.pages.length;
  }

  protected override statusOf(view: TextView): string {
    return statusOf(this, view);
  }

  override paint(tile: Tile): Promise<Buffer> {
    return paintText(this.layout, tile, this.spelling);
  }

  /** The text looks different, though it is the same. */
  repaint(): void {
    // The layout is the same as before, so comparing layouts would not show what to paint again.
    // The full height is named instead.
    const area = { x: 0, y: 0, width: page.width, height: this.layout.height };
    for (const view of this.presentViews) view.showChange(0, area);
  }

  protected override get paperPages(): PaperPage[] {
    // The layout is held here, so that all pages are painted from the same one even if an edit
    // replaces `this.layout` before `paint` runs.
    const { layout } = this;
    return layout.pages.map(({ y, width, height }) => ({
      width,
      height,
      paint: (context) => {
        // Moves the top of the page to 0: on a page that begins at 1000, what lies at 1100 in the
        // layout is painted at 100.
        context.translate(0, -y);
        paintBetween(context, layout, y, y + height);
      },
    }));
  }

  wordAt(offset: number): Stretch {
    return wordAt(this.layout, offset);
  }

  protected override tellNews(): void {
    // The comparison has to come before `shownLayout` moves on, or there would be no difference
    // left to find.
    const area = changedArea(this.shownLayout, this.layout);
    this.shownLayout = this.layout;
    // If A has typed and B has not, both are paired with A: A as one of the movers, B by way of
    // `lastMover`. The movers are cleared afterwards, as this function still asks for them.
    tellTextNews(this, area, (view) => (this.movers.has(view) ? view : (this.lastMover ?? view)));
    this.movers.clear();
  }

  /** Plain texts keep no formats, so there is nothing to choose. */
  override canFormat(view: TextView): boolean {
    return this.canEdit(view) && this.fileFormat.keepsFormats;
  }

  canHoldPictures(view: TextView): boolean {
    return this.canEdit(view) && this.fileFormat.keepsPictures === true;
  }

  override insertPicture(view: TextView, picture: string): boolean {
    return insertPicture(this, view, picture);
  }

  /** Whoever selects a paragraph with its end does not mean the next one. */
  selectedParagraphs({ caret }: TextView): Stretch {
    const { start, end } = selectionOf(caret);
    // In "one\ntwo", a selection from 0 to 4 ends with the line feed and becomes 0 to 3. A bare
    // caret at 4 stays at 4, since there `end` is not greater than `start`.
    return { start, end: end > start && this.text[end - 1] === '\n' ? end - 1 : end };
  }

  /** The pieces of a stretch that something is done to: where cells are selected, these and not what is between them. */
  partsOf({ caret }: TextView, stretch: Stretch): Stretch[] {
    const { start, end } = selectionOf(caret);
    // A line feed at its end may not count.
    const isSelection = stretch.start === start && (stretch.end === end || stretch.end === end - 1);
    const cells = isSelection ? selectedCells(this.layout, caret) : [];
    return cells.length > 0 ? cells : [stretch];
  }

  moveCaret(view: TextView, caret: Caret): void {
    view.caret = caret;
    this.noteMove(view);
  }

  /** Puts a text in place of another one, and the view's caret behind it. Tables lose only the text in their cells. */
  replace(view: TextView, start: number, end: number, inserted: StyledText): void {
    // The pieces are worked out before anything is replaced, because they depend on the caret,
    // which the replacing moves.
    const parts = this.partsOf(view, { start, end });
    const removable = parts.length > 1 ? parts : start < end ? removableIn(this.layout, start, end) : [];
    const [first = { start, end }, ...others] = removable;
    // With one piece or none, the stretch is replaced just as it was given. This also covers mere
    // insertion, where `start` equals `end`.
    if (others.length === 0) {
      this.replaceExactly(view, start, end, inserted);
      return;
    }
    this.inOneGo(view, () => {
      // From the end on, since each removal moves what is behind it.
      for (const other of others.reverse())
        this.replaceExactly(view, other.start, other.end, StyledText.of(''));
      // The first piece comes last and takes the new text, so the caret ends up there. Of the
      // pieces 2 to 4, 6 to 9 and 12 to 13, the third is emptied first, then the second, and the
      // offsets 2 to 4 still hold.
      this.replaceExactly(view, first.start, first.end, inserted);
    });
  }

  /** The same for those who know what they do to a table. */
  replaceExactly(view: TextView, start: number, end: number, inserted: StyledText): void {
    // Putting nothing in place of nothing stops here, so it makes nobody the last editor.
    // `replaceNow` does not ask whether the view may edit; that is settled here.
    if (!this.canEdit(view) || (start === end && inserted.length === 0)) return;
    if (this.isTracking) replaceTracked(this, view, start, end, inserted);
    else this.replaceNow(view, start, end, inserted);
  }

  /** Also while changes are tracked. */
  replaceNow(view: TextView, start: number, end: number, inserted: StyledText): void {
    this.take(view, [this.document.replace(view, start, end, inserted)]);
    // Has to follow `take`, which shifts the carets of all views, this one included. Three letters
    // put in at 4 leave the caret at 7. The new caret has no anchor, so nothing stays selected.
    // The lower bound matters for a start of -1 with nothing inserted.
    view.caret = { offset: Math.max(0, start + inserted.length) };
  }

  /** Leaves the caret where it is. */
  removeNow(view: TextView, { start, end }: Stretch): void {
    this.take(view, [this.document.replace(view, start, end, StyledText.of(''))]);
  }

  /** Changes how the letters of a stretch look. `change` gives the fields that become different. */
  formatLetters(
    view: TextView,
    stretch: Stretch,
    change: (letters: Format, paragraph: Format) => Format,
  ): void {
    if (!this.canFormat(view)) return;
    this.inOneGo(view, () => {
      // The pieces are found once, before the first change. Since new looks leave the number of
      // letters as it is, they can be taken from the front, unlike in `replace`.
      for (const { start, end } of this.partsOf(view, stretch))
        this.take(view, [this.document.formatLetters(view, start, end, change)]);
    });
  }

  /** Changes what letters carry with them, such as comments. */
  markLetters(view: TextView, { start, end }: Stretch, change: (letters: Format) => Format): void {
    // The stretch is taken as one piece, even where cells are selected.
    this.take(view, [this.document.formatLetters(view, start, end, change)]);
  }

  /** Changes the paragraphs that a stretch touches. `change` gives the fields that become different. */
  formatParagraphs(view: TextView, stretch: Stretch, change: (paragraph: Format) => Format): void {
    if (!this.canFormat(view)) return;
    this.inOneGo(view, () => {
      for (const { start, end } of this.partsOf(view, stretch))
        this.take(view, [this.document.formatParagraphs(view, start, end, change)]);
    });
  }

  setMargins(view: TextView, margins: PageMargins): void {
    if (this.canFormat(view)) this.take(view, [this.document.setMargins(view, margins)]);
  }

  /** What happens in `work` is undone in one go. */
  inOneGo(view: TextView, work: () => void): void {
    // Calls may lie within each other: `replace` opens one for several cells, and `replaceTracked`
    // opens another inside it.
    this.document.inOneGo(view, work);
  }

  override undo(view: TextView): void {
    // The step is passed as a function, so that `retrace` can ask whether the view may edit before
    // anything is undone.
    this.retrace(view, () => this.document.undo(view));
  }

  override redo(view: TextView): void {
    this.retrace(view, () => this.document.redo(view));
  }

  override find(view: TextView, search: Search): FoundPlace[] {
    const { phrase, isBackward, findsAll, x, y } = search;
    const matches = findPhrase(this.text, phrase, search);
    const selection = selectionOf(view.caret);
    const isAnythingSelected = selection.start < selection.end;
    // Without a selection, the search starts from the point that came with it, not from the caret.
    const from = isAnythingSelected ? selection : pointAt(this.layout.offsetAt(x, y));
    // With 4 to 7 selected, going forwards wants a match that starts at 7 or later, and going
    // backwards one that ends by 4. The match found last is selected, so it does not count as the
    // next one.
    const next = nextMatch(matches, isBackward, ({ start, end }) =>
      isBackward ? end <= from.start : start >= from.end,
    );
    if (!next) return [];
    this.moveCaret(view, { anchor: next.start, offset: next.end });
    // Even when all matches are asked for, just the next one gets selected; the others are only
    // given back as places.
    return (findsAll ? matches : [next]).map(({ start, end }) => ({
      part: 0,
      rectangles: selectionArea(this.layout, start, end),
    }));
  }

  override selectedText(view: TextView): StyledText {
    // Drops the line feed that `excerptOf` puts in front.
    return this.excerptOf(view).slice(1);
  }

  /** What is selected, with the line feed of its first paragraph in front. Cells become a table of their own. */
  excerptOf(view: TextView): StyledText {
    const cells = selectedCells(this.layout, view.caret);
    if (cells.length > 0) return this.tableOf(cells);
    const { start, end } = selectionOf(view.caret);
    return this.document.excerpt(start, end);
  }

  private tableOf(cells: SelectedCell[]): StyledText {
    // Cells at the same height as the first one make up a row: of two rows with three selected
    // cells each, three are counted.
    const columns = cells.filter(({ area }) => area.y === cells[0]?.area.y).length;
    return StyledText.join(
      cells.flatMap(({ start, end }, cell) =>
        this.document.excerpt(start, end).paragraphs.flatMap((paragraph, index) => {
          // Only the first paragraph of a cell begins something: the table in the first cell, a
          // cell in the others. Further paragraphs of a cell begin nothing and so stay in it.
          const begins = index > 0 ? undefined : cell > 0 ? 'cell' : 'table';
          const place = { ...tableFormatOf({}), columns, begins } as const;
          // The line feed in front of a paragraph carries its format. `place` is spread last, so
          // that the place in the new table wins over the one in the old.
          return [StyledText.of('\n', { ...paragraph.formatAt(0), ...place }), paragraph.slice(1)];
        }),
      ),
    );
  }

  override selectionAsHtml(view: TextView): string {
    return writeHtml(writeBody(this.excerptOf(view)), view.clipboardAddress);
  }

  /** Undoes or redoes, and puts the caret where something changed. */
  private retrace(view: TextView, step: () => Change[]): void {
    if (!this.canEdit(view)) return;
    const changes = step();
    // With nothing to undo or redo, neither the carets nor the last editor change.
    if (changes.length === 0) return;
    this.take(view, changes);
    // Changes that put back the same letters are passed over, since they are about looks. If "abc"
    // comes back at 4, the caret goes to 7.
    const last = changes.findLast(({ removed, inserted }) => removed !== inserted.text);
    // Who only sees letters look different goes on where he was.
    if (last) view.caret = { offset: last.start + last.inserted.length };
  }

  private take(view: TextView, changes: Change[]): void {
    for (const change of changes) {
      // Each change is applied to the layout and the carets that the one before it has left, so
      // the order of the list matters.
      this.layout = this.layout.after(change);
      for (const other of this.views) other.caret = shiftCaret(other.caret, change);
    }
    this.lastEditor = view;
    this.noteMove(view);
  }

  private noteMove(view: TextView): void {
    this.movers.add(view);
    this.lastMover = view;
    this.update();
  }
}

function versionOf(whole: StyledText, { keepsFormats }: TextFileFormat): string {
  // A file that keeps no formats has the same version whether a word in it is bold or not, as its
  // marks are left out.
  return keepsFormats ? whole.text + whole.marks : whole.text;
}

function pointAt(offset: number): Stretch {
  return { start: offset, end: offset };
}
