/*
 * Keeps one open spreadsheet together with the views on it, and joins the parts that answer,
 * paint, edit and tell news. Each change, undo or redo gives a list of steps, which show uses to
 * move other views along, end edits that lost their cell and mark what has to be painted again. A
 * view knows its sheet only by its number, so whenever sheets come, go or move, the numbers are
 * worked out anew from the list that was shown before. Loading new content replaces the document
 * and resets what the views held of the old one.
 */
import type { Disturbances } from '../control-client';
import { writeHtml } from '../protocol/html';
import type { Request } from '../protocol/request';
import type { DocumentFile } from '../shared/document-file';
import { DocumentSession } from '../shared/document-session';
import { fontChoices } from '../shared/fonts';
import type { Author } from '../shared/history';
import type { PaperPage } from '../shared/pdf';
import type { Size } from '../shared/rectangle';
import { isForLostText } from '../shared/lost-text';
import type { FoundPlace, Search } from '../shared/search';
import { StyledText } from '../shared/styled-text';
import type { Tile } from '../shared/tile';
import { absentCommands, absentItems } from './absent-commands';
import { pasteContent, selectedCellsAsHtml, selectedCellsAsText } from './cell-clipboard';
import { endEdit, typeInCell, undoTyping } from './cell-editing';
import { commentPlacesFor, commentsFor, commentsIn } from './comments';
import { SheetFolibar } from './dialogs/folibar';
import { SheetSidebar } from './dialogs/sheet-sidebar';
import { findCell } from './finding';
import { followMoves } from './follow-moves';
import { type Place, type Range } from './model/places';
import type { Sheet } from './model/sheet';
import { type Editor, SheetDocument } from './model/sheet-document';
import type { Step } from './model/steps';
import { paperPagesOf } from './paper-pages';
import { insertPicture } from './pictures';
import { answerSheets, describeGeometry } from './sheet-answers';
import { cursorOf, statusOf, tellSheetNews } from './sheet-news';
import { paintSheet } from './sheet-painter';
import { SheetView } from './sheet-view';

/** An open spreadsheet. */
export class SheetSession extends DocumentSession<SheetView> {
  override readonly beginsWithCaret = false;
  override readonly absentItems = absentItems;
  override readonly absentCommands = absentCommands;
  protected override readonly choices = { '.vyn:CharFontName': fontChoices };
  override document: SheetDocument;
  /** The sheets as the views count them. */
  private shownSheets: Sheet[];

  /**
   * The document is read before the call of super, which already needs its version. Until then
   * there is no instance to keep it in.
   */
  constructor(file: DocumentFile, json: string, disturbances: Disturbances) {
    const document = new SheetDocument(json);
    super(file, String(document.version), disturbances);
    this.document = document;
    // A copy, so that the former order is still known when the document's own list changes.
    this.shownSheets = [...document.sheets];
  }

  // ---- The file ---------------------------------------------------------------------------------------------

  protected override get content(): string {
    return this.document.json;
  }

  protected override get version(): string {
    return String(this.document.version);
  }

  protected override takeContent(json: string): void {
    this.document = new SheetDocument(json);
    this.shownSheets = [...this.document.sheets];
    for (const view of this.views) {
      // An edit holds a sheet of the former document, so it cannot go on in the new one.
      view.edit = undefined;
      // Here the number is looked up in the new list itself: the view stays at its place unless
      // the sheet there is hidden or missing.
      view.part = this.nearestPart(view.part);
    }
    this.showAll();
  }

  protected override get paperPages(): Iterable<PaperPage> {
    return paperPagesOf(this.document);
  }

  /**
   * The paint function names the view before it is assigned. That works as long as it is called
   * only after the constructor has returned.
   */
  protected override createView(id: number, pageStartMs: number): SheetView {
    // What somebody writes in a cell is seen by nobody else until it is entered.
    const view: SheetView = new SheetView(
      id,
      pageStartMs,
      { paint: (tile) => this.paint(tile, view) },
      this.disturbances,
    );
    return view;
  }

  /**
   * Without a view, the tile shows only what has been entered.
   */
  override paint(tile: Tile, view?: SheetView): Promise<Buffer> {
    return paintSheet(this.document, tile, view?.edit);
  }

  typeText(view: SheetView, text: string): void {
    typeInCell(this, view, text);
  }

  override paste(view: SheetView, type: string, content: Buffer): void {
    pasteContent(this, view, type, content);
  }

  override createSidebar(view: SheetView): SheetSidebar {
    return new SheetSidebar(this, view);
  }

  override createFolibar(view: SheetView): SheetFolibar {
    return new SheetFolibar(this, view);
  }

  override get commentRecords(): Map<string, object> {
    return commentsIn(this.document);
  }

  override valuesFor(view: SheetView, command: string): object {
    const { document } = this;
    // What follows the question mark are arguments. They do not count for the choice, but the
    // geometry gets the whole command to read them.
    switch (command.split('?')[0]) {
      case '.vyn:SheetGeometryData':
        return describeGeometry(this.sheetOf(view), command);
      case '.vyn:CellCursor':
        return { commandName: '.vyn:CellCursor', commandValues: cursorOf(this, view) };
      case '.vyn:ViewAnnotations':
        // Starts the comment news of this view from the comments as they are now, just before the
        // same comments go out as the answer.
        this.commentNews.begin(view, this.commentRecords);
        return { comments: commentsFor(view, document) };
      case '.vyn:ViewAnnotationsPosition':
        return { commentsPos: commentPlacesFor(view, document) };
      default:
        return super.valuesFor(view, command);
    }
  }

  /**
   * Enters what is being written. The mark for lost text is taken away first, so that it does not
   * outlast the writing it was set for.
   */
  override finishWriting(view: SheetView): void {
    view.hasLostText = false;
    endEdit(this, view);
  }

  override answer(view: SheetView, request: Request, attachment: Buffer): void | Promise<void> {
    // Once show has ended an edit because its cell is gone, requests that still belong to that
    // text stop here.
    if (isForLostText(view, request)) return undefined;
    return answerSheets({ request, attachment, session: this, view });
  }

  override get partCount(): number {
    return this.document.sheets.length;
  }

  protected override statusOf(view: SheetView): string {
    return statusOf(this, view);
  }

  protected override statusEssence(view: SheetView): string {
    return this.statusOf(view);
  }

  protected override tellNews(): void {
    tellSheetNews(this);
  }

  // ---- Where a user is --------------------------------------------------------------------------------------

  sheetOf(view: SheetView): Sheet {
    // Relies on the view's number being valid, which goTo, keepSheets and takeContent see to.
    return this.document.sheets[view.part]!;
  }

  /** Selects a range, or adds one. The cursor goes to its first cell unless told. */
  select(view: SheetView, range: Range, cursor: Place = range.start, isAdded = false): void {
    // Each sheet has a selection of its own per view, and this changes only the one on the current
    // sheet.
    const selection = view.selectionOn(this.sheetOf(view));
    view.selectedPicture = undefined;
    selection.cursor = cursor;
    // An added range goes to the end, because the news takes the last one as the current range for
    // the address and the counts.
    selection.ranges = isAdded ? [...selection.ranges, range] : [range];
    this.update();
  }

  goTo(view: SheetView, part: number): void {
    const sheet = this.document.sheets[part];
    // A number without a sheet is ignored. A hidden sheet is not refused here; nearestPart is what
    // avoids those.
    if (!sheet || part === view.part) return;
    view.part = part;
    // These depend on the sheet. Even if their text is the same on the new one, the page has to
    // hear it again.
    view.forget('cursor', 'address', 'formula', 'selection', 'freeze');
    view.send(`setpart: part=${part}`);
    this.update();
  }

  // ---- Changes ----------------------------------------------------------------------------------------------

  /** Carries out what a user does, and shows everybody what is different. Its author can undo it. */
  edit(view: SheetView, change: (editor: Editor) => void, author: Author = view, drag?: object): void {
    // Without the permission to edit, the change is not even called, and nothing is reported.
    if (view.permission === 'edit') this.show(view, this.document.edit(author, change, drag));
  }

  override insertPicture(view: SheetView, picture: string, size?: Size): boolean {
    return insertPicture(this, view, picture, size);
  }

  override canUndo(view: SheetView): boolean {
    // While one writes in a cell there is always something to undo, since undo then goes to the
    // typing and not to the document.
    return view.edit !== undefined || super.canUndo(view);
  }

  override canRedo(view: SheetView): boolean {
    // Redo waits until the writing has ended, as it would change the document under an open edit.
    return !view.edit && super.canRedo(view);
  }

  override undo(view: SheetView): void {
    if (view.edit) undoTyping(this, view, view.edit);
    else if (view.permission === 'edit') this.show(view, this.document.undo(view));
  }

  override redo(view: SheetView): void {
    if (this.canRedo(view) && view.permission === 'edit') this.show(view, this.document.redo(view));
  }

  /**
   * Brings all views in line with steps that the document has already taken. Places and sheet
   * numbers are put right first, because the painting below relies on them.
   */
  private show(view: SheetView, steps: Step[]): void {
    // Also keeps Math.min below from getting an empty list, which would give Infinity.
    if (steps.length === 0) return;
    this.lastEditor = view;
    // Only the others follow: the selection of the one who made the change is not moved here.
    for (const other of this.views) if (other !== view) followMoves(other, steps);
    this.keepSheets();
    for (const other of this.views) {
      // Includes the author of the change. Only those who are present get the mark for lost text,
      // since only they can still be typing.
      if (!other.edit?.isCellGone) continue;
      endEdit(this, other, false);
      other.hasLostText = other.isPresent;
    }
    const changedRows = this.document.changedRows(steps);
    // A change of columns leaves those before it alone, so a lone step at column 5 repaints from 5
    // on. Any other step counts as 0 and brings back the whole width.
    const columns = steps.map((step) => ('at' in step && step.axis === 'columns' ? step.at : 0));
    // Without a list of rows, everything is painted again.
    if (changedRows)
      for (const [sheet, rows] of changedRows) this.showRows(sheet, rows, Math.min(...columns));
    else this.showAll();
    for (const present of this.presentViews) {
      // Contents and pictures leave the sizes and places of cells alone. After any other step,
      // pages must ask for the geometry again and hear anew what is given in positions.
      if (steps.some(({ kind }) => kind !== 'cells' && kind !== 'picture')) {
        present.send('invalidatesheetgeometry: all');
        present.send('invalidateheader: all');
        present.doubt('cursor', 'selection', 'freeze', 'picture');
      }
    }
    this.update();
  }

  /** Everybody goes on looking at the same sheet, or at the nearest one if it is gone. */
  private keepSheets(): void {
    const { sheets } = this.document;
    const before = this.shownSheets;
    // Renewed before the views move, while the old list goes on serving to look up their numbers.
    this.shownSheets = [...sheets];
    for (const view of this.views) {
      // An edit whose cell is gone is left for show, which ends it and marks its text as lost.
      // This drops only those whose whole sheet was removed.
      if (view.edit && !view.edit.isCellGone && !sheets.includes(view.edit.sheet)) view.edit = undefined;
      // With sheets A, B and C, a view on C has number 2. When A is removed, C is found in the old
      // list and the view goes to 1.
      this.goTo(view, this.nearestPart(view.part, before));
    }
  }

  /** Where the sheet is now that was at this place, or when it is hidden or gone, the nearest one. */
  protected override nearestPart(part: number, before = this.document.sheets): number {
    const { sheets } = this.document;
    const isVisible = (sheet: Sheet): boolean => sheets.includes(sheet) && !sheet.properties.isHidden;
    // Looks at the sheet itself, then at those after it, and only then backwards from it. If B of
    // A, B and C is removed and C is hidden, the view goes to A.
    const shown = before.slice(part).find(isVisible) ?? before.slice(0, part).findLast(isVisible);
    return shown ? sheets.indexOf(shown) : 0;
  }

  /** Of all sheets: pages keep pictures of those that one has seen. */
  showAll(): void {
    for (const sheet of this.document.sheets) this.showRows(sheet, [0, sheet.properties.rows.count - 1]);
    this.update();
  }

  /** From the first to the last of them. */
  private showRows(sheet: Sheet, rows: readonly number[], firstColumn = 0): void {
    // The rows can come in any order: 7, 3 and 9 give 3 to 9, and the rows between are painted
    // too.
    const [first, last] = rows.reduce(
      ([least, most], row) => [Math.min(least, row), Math.max(most, row)],
      [Infinity, 0],
    );
    // Up to the last column, since texts run over their neighbours and moved columns shift all
    // that follow.
    const range = {
      start: { column: firstColumn, row: first },
      end: { column: sheet.properties.columns.count - 1, row: last },
    };
    const part = this.document.sheets.indexOf(sheet);
    // Each view works out the area itself, and those who are not present are passed over.
    for (const view of this.presentViews) view.showChange(part, view.areaOf(sheet, range));
  }

  // ---- Copying and searching --------------------------------------------------------------------------------

  override selectedText(view: SheetView): StyledText {
    return StyledText.of(selectedCellsAsText(this, view));
  }

  override selectionAsHtml(view: SheetView): string {
    const table = selectedCellsAsHtml(this, view);
    // Without a table of cells, the shared session decides what is copied.
    return table ? writeHtml(table, view.clipboardAddress) : super.selectionAsHtml(view);
  }

  override find(view: SheetView, search: Search): FoundPlace[] {
    return findCell(this, view, search);
  }
}
