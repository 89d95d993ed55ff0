import { columnLetters } from '../base/cell-address';
import { parseCoreJson } from '../base/core-json';
import { Bounds, Point } from '../base/geometry';
import type { PrintRange } from '../canvas/painted-document';
import { untilAnswered } from '../channel/answers';
import type { DecodedImage } from '../channel/incoming-message';
import type { ServerCommand } from '../channel/server-command';
import type { CommentRecord, CoreRecord } from '../comments/records';
import { CanvasTileLayer } from '../document/canvas-tile-layer';
import type { CaretMessage } from '../document/caret-message';
import { readAnswer } from '../document/command-values';
import type { DocumentLayerOptions } from '../document/document-layer';
import { readInvalidArea } from '../document/invalid-area';
import { togetherMs } from '../channel/aims';
import { readSetPart } from '../document/part-message';
import { isAnyDialogActive } from '../kit/dialog';
import type { DocumentMap } from '../map/map';
import { isLetter, isStep, messageToGoToCell } from '../typing/place/cell-steps';
import { findParts, renumber } from '../pages/find-part';
import { WayToPart } from '../pages/way-to-part';
import { watchRows } from './cells/rows-of-others';
import { SheetCells } from './cells/sheet-cells';
import { FrozenPanes } from './frozen-panes';
import type { SheetUnit } from './geometry/sheet-dimension';
import { geometryCommand, type SheetGeometry, type SheetGeometryReply } from './geometry/sheet-geometry';
import { hasJustResized } from './own-sizes';
import { readSelectionCounts } from './selection-counts';
import { type GeometryFlags, SheetGeometryUpdates } from './sheet-geometry-updates';
import { SheetSections } from './sheet-sections';
import { isOtherSheet, SheetSwitchViewRestore } from './sheet-switch';
import type { SheetPanes } from './split-panes';
import { Tabs } from './tabs/tabs';

/** A selection that leaves out no row counts as whole columns. */
const manyRows = 1_000_000;
/** All columns of a sheet, as cores count them that know no wider ones. */
const usualColumns = 1024;

/** Says something of the sheet where the core is, and of no other. */
const aboutCoreSheet =
  /^(cell(cursor|selectionarea|autofillarea)|textselection):|^commandvalues:.*"\.vyn:(CellCursor|SheetGeometryData)"|^statechanged:.*\.vyn:FreezePanes(Column|Row)/;

/** Where a shape is selected, or the sheet is protected, no cell cursor may ever come. */
const longestWaitForCursorMs = 3000;

/**
 * Shows the selected sheet of a spreadsheet. The core tells places in twips of the printed sheet; here they become those
 * of the tiles, by way of the sheet's geometry. Nothing is drawn before the first cell cursor, which decides what the
 * view is to show.
 */
export class SheetLayer extends CanvasTileLayer {
  override readonly sheets: this = this;
  declare sheetGeometry?: SheetGeometry;

  // ---- What the core tells of the sheets --------------------------------------------------------------------

  /** By sheet, hidden ones included. */
  sheetNames: string[] = [];
  hiddenSheets: number[] = [];
  /** Those that run from right to left. */
  rtlParts: number[] = [];
  readonly printRanges: (PrintRange[] | undefined)[] = [];
  /** From the first cell cursor on. */
  isDrawn = false;
  /** The user writes in a cell. */
  isWriting = false;
  /** The selected ranges of cells in core pixels, for the headers. */
  cellSelections: Bounds[] = [];
  /** What the cell with the cell cursor holds. */
  lastFormula: string | undefined;

  // ---- Parts ------------------------------------------------------------------------------------------------

  cells!: SheetCells;
  geometryUpdates!: SheetGeometryUpdates;
  sections!: SheetSections;
  frozenPanes!: FrozenPanes;
  sheetSwitch!: SheetSwitchViewRestore;
  way!: WayToPart;
  /** What the core has told of a sheet before it has told that it is there: the last message of each kind. */
  private readonly earlyNews = new Map<string, string>();
  /** When the page has asked for sizes that the user had changed. */
  private resizedMs = 0;
  /** When the core has listed other sheets last. */
  private listedMs = 0;
  private startWithoutCursor: ReturnType<typeof setTimeout> | undefined;

  constructor(options: DocumentLayerOptions) {
    super({ sheetGeometryDataEnabled: true, printTwipsMsgsEnabled: true, ...options });
  }

  override onAdd(map: DocumentMap): void {
    this.map = map;
    map.isCursorVisible = false;
    this.sections = new SheetSections(this);
    this.frozenPanes = new FrozenPanes(map, this);
    this.geometryUpdates = new SheetGeometryUpdates(map, this);
    this.cells = new SheetCells(map, this);
    this.sheetSwitch = new SheetSwitchViewRestore(map, this);
    const { signal } = this.ended;
    const look = () => ({ part: this.selectedPart, selected: [this.selectedPart] });
    this.way = new WayToPart(map, look, signal, () =>
      this.isCoreElsewhere ? this.handleStatusAgain() : this.takeEarlyNews(),
    );
    new Tabs(map, signal).onAdd();
    super.onAdd(map);
    this.cells.addAutoFill();

    map.on('commandstatechanged', ({ commandName, state }) => this.onState(commandName, state), signal);
    map.on('docloaded', ({ status }) => status || this.earlyNews.clear(), signal);
    map.on('resize', () => this.ownCaret.isVisible() && this.ownCaret.update(), signal);
    map.on('sizeincreased', () => this.tileRequests.update(), signal);
    map.on('statusindicator', ({ statusType }) => this.onProgress(statusType), signal);
    this.requestCellCursor();
  }

  // ---- What the core tells ----------------------------------------------------------------------------------

  override onMessage(message: string, image?: DecodedImage): void {
    this.takeEarlyNews();
    const [kind] = (this.isCoreElsewhere && aboutCoreSheet.exec(message)) || [];
    if (kind) {
      // What comes again after a zoom is about the sheet before.
      if (!this.replay.isUnderWay) this.earlyNews.set(kind, message);
      return;
    }
    if (message.startsWith('invalidatesheetgeometry:')) this.onInvalidateGeometry(message);
    else if (/^invalidateheader: (column|row|all)/.test(message)) this.requestCommentPositions();
    else if (message.startsWith('printranges:')) this.onPrintRanges(message);
    else super.onMessage(message, image);
    if (message.startsWith('cursorvisible:')) this.cells.handles.update();
  }

  /** The words after the colon say what has changed, such as "columns sizes". */
  private onInvalidateGeometry(message: string): void {
    const words = message.slice(message.indexOf(':') + 1).trim();
    const flags: GeometryFlags = Object.fromEntries(words.split(' ').map((word) => [word, true]));
    this.geometryUpdates.request(flags);
    if (hasJustResized()) this.resizedMs = Date.now();
    else if (!this.isListNew) this.map.fire('cellsmoved');
  }

  /** What the core tells until it answers still comes of new or other sheets, however long the page takes to get there. */
  private get isListNew(): boolean {
    const { hasAnswered, toldMs } = app.socket!.delivery;
    return (hasAnswered && toldMs < this.listedMs) || Date.now() - this.listedMs <= togetherMs;
  }

  private onPrintRanges(message: string): void {
    const answer = parseCoreJson(message.slice('printranges:'.length)) as { printranges?: unknown };
    if (!Array.isArray(answer.printranges)) return;
    for (const { sheet = NaN, ranges } of answer.printranges as { sheet?: number; ranges?: PrintRange[] }[])
      if (Number.isInteger(Number(sheet)) && Array.isArray(ranges))
        this.printRanges[sheet] = ranges.map((range) => range.map(Number) as unknown as PrintRange);
  }

  override onStatusMessage(message: string): void {
    const status = app.socket!.parseServerCmd(message);
    const { width, height, viewid, selectedPart = 0, parts = 1 } = status;
    if (!width || !height) return;
    const names = message
      .split(/[\r\n]+/)
      .filter(Boolean)
      .slice(1)
      .slice(-parts);
    this.takeViewId(viewid);
    const part = this.way.onList(names, selectedPart);
    // Every status comes twice.
    if (message === this.lastStatusMessage) return;
    this.lastStatusMessage = message;
    const before = { names: this.sheetNames, part: this.selectedPart };
    this.takeList(status, names, part);
    // The size is that of the sheet that the user has left.
    if (this.isCoreElsewhere) {
      this.tellList();
      return;
    }
    const isElsewhere = isOtherSheet(before, { names, part });
    if (isElsewhere) this.sheetSwitch.leave(before.names[before.part]);
    this.setDocumentSize(width, height);
    this.updateMaxBounds(true);
    const isOfOther = isElsewhere || this.sheetGeometry?.getPart() !== selectedPart;
    if (this.sheetGeometry && isOfOther) this.geometryUpdates.request();
    this.frozenPanes.switchToSelectedSheet();
    if (isElsewhere) {
      this.sheetSwitch.arrive(selectedPart);
      this.followCellCursor();
    }
    this.tellList();
    this.takeEarlyNews();
    this.tilePrefetch.restart(true);
    this.tileRequests.update();
  }

  private takeList(status: ServerCommand, names: string[], selectedPart: number): void {
    this.partCount = status.parts ?? 1;
    this.selectedPart = selectedPart;
    this.hiddenSheets = status.hiddenparts ?? [];
    this.rtlParts = status.rtlParts ?? [];
    this.takeNames(names);
  }

  private takeNames(names: string[]): void {
    const partNow = findParts(this.sheetNames, names);
    this.sheetNames = names;
    if (!partNow) return;
    this.listedMs = Date.now();
    app.socket!.delivery.ask();
    this.tileRequests.renumberParts(partNow);
    this.frozenPanes.renumberParts(partNow);
    this.replay.renumberParts(partNow);
    const printRanges = renumber(this.printRanges.splice(0).entries(), partNow);
    for (const [part, ranges] of printRanges) this.printRanges[part] = ranges;
    this.map.fire('othersheets');
  }

  private tellList(): void {
    this.map.fire('updateparts', {
      selectedPart: this.selectedPart,
      parts: this.partCount,
      docType: this.docType,
      partNames: this.sheetNames,
      hiddenParts: this.hiddenSheets,
      source: 'status',
    });
  }

  /** The core tells of the sheet that the user has left, or has gone to another one by itself. */
  private get isCoreElsewhere(): boolean {
    return this.way.corePart !== this.selectedPart;
  }

  /**
   * The core may have been at other sheets on its way, so we ask again where we can. Of all else it only tells what changes: its last word
   * holds for the sheet where it is now.
   */
  private takeEarlyNews(): void {
    if (this.earlyNews.size === 0 || this.isCoreElsewhere) return;
    const news = [...this.earlyNews.values()];
    this.earlyNews.clear();
    this.geometryUpdates.request({ all: true });
    this.requestCellCursor();
    for (const message of news) if (!/^(cellcursor|commandvalues):/.test(message)) this.onMessage(message);
  }

  /** The core has not gone where the user wanted to be. */
  private handleStatusAgain(): void {
    const { lastStatusMessage } = this;
    this.lastStatusMessage = '';
    this.onStatusMessage(lastStatusMessage);
    this.requestCellCursor();
  }

  /** On a sheet that the user has not chosen, the view goes to the cursor, also if that is in the same cell as before. */
  private followCellCursor(): void {
    this.replay.forgetOwn('cellcursor');
    this.ownSteps.startAnew();
    this.cells.cursor.forget();
    this.requestCellCursor();
  }

  /** The core has gone to another sheet. */
  override onSetPartMessage(message: string): void {
    const part = readSetPart(message);
    if (part === undefined || this.isHidden(part)) return;
    this.way.onCoreAt(part);
    this.takeEarlyNews();
    const views = Object.keys(this.viewCursors.all).map(Number);
    this.replay.ofViews('cellviewcursor', views);
    this.replay.ofViews('textviewselection', views);
    this.map.fire('setpart', { selectedPart: part });
  }

  override onInvalidateTilesMessage(message: string): void {
    const { part, area } = readInvalidArea(message, this.selectedPart);
    this.tileRequests.invalidate(part, area, message);
    const { min, max } = area;
    // There, the columns are counted from the right.
    const sides = !this.rtlParts.includes(part) && { left: min.x, right: max.x };
    if (part !== this.selectedPart) return;
    this.map.fire('repainted', { top: min.y, bottom: max.y, ...sides });
    watchRows(this, area);
  }

  override onCommandValuesMessage(message: string): void {
    const answer = readAnswer(message) as SheetGeometryReply & { commentsPos?: CoreRecord[] };
    if (answer?.commandName === geometryCommand) this.geometryUpdates.onReply(message, answer);
    else if (answer?.commentsPos) this.map.fire('commentplaces', answer.commentsPos);
    else super.onCommandValuesMessage(message);
  }

  override newAnnotation(comment: CommentRecord): void {
    const { rectangle } = app.file.tabulo.cellCursor;
    comment.cellPos = [...rectangle.twips];
    comment.anchorPos = [...rectangle.twips];
    comment.tab = this.selectedPart;
  }

  private onState(commandName: string, state: string): void {
    if (commandName === '.vyn:InsertMode') this.onWriting(state.trim() !== '' && state !== 'disabled');
    else if (commandName === '.vyn:RowColSelCount') this.onSelectionCounts(state);
    else this.frozenPanes.onStateChanged(commandName, state);
  }

  /** What one writes is to be seen, also where one has clicked a cell that is partly out of sight. */
  private onWriting(isWriting: boolean): void {
    const hasBegun = isWriting && !this.isWriting;
    this.isWriting = isWriting;
    this.cells.handles.update();
    this.painter.sections.requestReDraw();
    this.map.fire('cellwriting', { isWriting });
    if (hasBegun && this.ownSteps.last && !this.map.formulaBarHasFocus()) this.cells.view.showCursor();
  }

  /** Enters what is being written in a cell, before its user leaves it with something else than a key or a click there. */
  finishWriting(): void {
    const { x, y } = this.cells.cursor.cell;
    if ((this.isWriting || hasJustWritten()) && x >= 0 && !this.map.isAway)
      app.socket?.sendMessage(messageToGoToCell(`${columnLetters(x + 1)}${y + 1}`));
  }

  private onSelectionCounts(state: string): void {
    const counts = readSelectionCounts(state);
    if (!counts) return;
    const allColumns = (this.sheetGeometry?.columns.getMaxIndex() ?? usualColumns - 1) + 1;
    this.map.wholeColumnSelected = counts.rows > manyRows;
    this.map.wholeRowSelected = counts.columns === usualColumns || counts.columns === allColumns;
  }

  // ---- Cells ------------------------------------------------------------------------------------------------

  /** Where the first cell of a row or column is that a message selects, in twips. */
  placeNamedIn(message: string): Point | undefined {
    const [, what, number] = /^vyn \.vyn:Select(Row|Column)\b.*?"value":(\d+)/.exec(message) ?? [];
    if (!what || !this.sheetGeometry) return undefined;
    const [column, row] = what === 'Row' ? [0, Number(number)] : [Number(number), 0];
    return this.corePixelsToTwips(this.sheetGeometry.getCellRect(column!, row!).getCenter());
  }

  /** For a click there, in twips: tells later whether the user's own changes of sizes have brought another cell under it. */
  watchCellAt(click: { x: number; y: number } | undefined): () => Promise<boolean> {
    const { sheetGeometry: geometry, selectedPart } = this;
    if (!click || !geometry) return () => Promise.resolve(false);
    // Unlike those of tiles, these twips don't depend on the zoom.
    const place = geometry.getPrintTwipsPointFromTile(new Point(click.x, click.y));
    const findCell = (): Point => geometry.getCellFromPos(place, 'printtwips');
    const seen = findCell();
    return async () => {
      if (app.socket!.delivery.toldMs <= this.resizedMs) await untilAnswered();
      return geometry.part === selectedPart && !findCell().equals(seen);
    };
  }

  onCellCursor(message: string): void {
    this.cells.cursor.onMessage(message);
    this.refreshRowColumnHeaders();
    if (this.isDrawn) return;
    if (!message.includes('EMPTY')) this.startDrawing();
    else this.startWithoutCursor ??= setTimeout(() => this.startDrawing(), longestWaitForCursorMs);
  }

  private startDrawing(): void {
    clearTimeout(this.startWithoutCursor);
    if (this.isDrawn || this.ended.signal.aborted) return;
    this.isDrawn = true;
    this.tileRequests.update();
    this.painter.sections.enableDrawing();
  }

  onCellFormula(formula: string): void {
    this.map.fire('corecell', { formula });
    this.lastFormula = formula;
    // Others may change the cell that one is in, and so does undoing. A copy must not bring back what it held before.
    const { clipboard: clip } = this.map;
    if (clip?.cellInput !== undefined) clip.setTextSelectionText(formula);
    this.map.fire('cellformula', { formula });
  }

  onCellAddress(address: string): void {
    this.map.fire('corecell', { address });
    const { clipboard: clip, wopi } = this.map;
    if (!wopi.DisableCopy && this.lastFormula !== undefined) clip?.setTextSelectionText(this.lastFormula);
    this.map.fire('celladdress', { address });
  }

  /** The headers show what is selected. While somebody writes in a cell, that is text. */
  override onTextSelectionMessage(message: string): void {
    super.onTextSelectionMessage(message);
    if (this.isWriting) return;
    const ranges = Bounds.parseArray(message) ?? [];
    this.cellSelections = ranges.map((range) =>
      this.twipsToCorePixelsBounds(this.convertToTileTwipsSheetArea(range)),
    );
    this.refreshRowColumnHeaders();
  }

  refreshRowColumnHeaders(): void {
    for (const name of ['row header', 'column header'] as const)
      app.sectionContainer?.getSectionWithName(name)?.update();
  }

  /** A caret in a cell is told by its distance from a point there. In a shape, it is told as in other documents. */
  override getCaretRectangle(message: CaretMessage): Bounds | undefined {
    const { relrect, refpoint } = message ?? {};
    if (!this.sheetGeometry || !relrect || !refpoint) return super.getCaretRectangle(message);
    const point = Point.parse(refpoint);
    return point && Bounds.parse(relrect)?._add(this.sheetGeometry.getTileTwipsPointFromPrint(point));
  }

  /** Ranges of cells, or text in a cell, which is told like the caret: "rectangles::point". */
  override getTextSelectionRectangles(text: string): Bounds[] {
    const { sheetGeometry: geometry } = this;
    if (!geometry || typeof text !== 'string') return super.getTextSelectionRectangles(text);
    const [rectangles = '', refpoint] = text.split('::');
    const bounds = Bounds.parseArray(rectangles) ?? [];
    if (refpoint === undefined) return bounds.map((range) => geometry.getTileTwipsSheetAreaFromPrint(range));
    const point = Point.parse(refpoint);
    return point ? bounds.map((line) => line._add(geometry.getTileTwipsPointFromPrint(point))) : [];
  }

  // ---- Which sheet is shown ---------------------------------------------------------------------------------

  /** The user goes to another sheet. The core is told by whoever calls this. */
  selectSheet(part: number, isCoreThere = false): void {
    this.sheetSwitch.leave(this.sheetNames[this.selectedPart]);
    // What the core told last was about the previous sheet.
    this.replay.forgetOwn('cellcursor');
    super.onMessage('cellselectionarea: EMPTY');
    this.selectedPart = part;
    if (!isCoreThere) {
      // The core may yet tell of the caret on the sheet before. Here, only cells lead the view.
      this.ownSteps.last = { leadsOn: false, isCaretKey: false };
      this.way.follow();
    }
    this.map.fire('updateparts', { selectedPart: part, parts: this.partCount, docType: this.docType });
    this.geometryUpdates.request({ all: true });
    this.frozenPanes.switchToSelectedSheet();
    this.sheetSwitch.begin(part);
    this.textSelections.clear();
    this.tileRequests.showPart();
  }

  private isHidden(part: number): boolean {
    return this.hiddenSheets.includes(part);
  }

  // ---- Where things are -------------------------------------------------------------------------------------

  override getSplitPanesContext(): SheetPanes | undefined {
    return this.frozenPanes?.current;
  }

  override getSnapDocPosX(position: number, unit: SheetUnit = 'corepixels'): number {
    return this.sheetGeometry?.getSnapDocPosX(position, unit) ?? position;
  }

  override getSnapDocPosY(position: number, unit: SheetUnit = 'corepixels'): number {
    return this.sheetGeometry?.getSnapDocPosY(position, unit) ?? position;
  }

  /** Hundredths of a millimetre, not rounded. */
  twipsToHMM(twips: number): number {
    return (twips * 127 + 36) / 72;
  }

  /** The core may say that a sheet is larger than all its rows and columns. */
  restrictDocumentSize(): void {
    const size = this.sheetGeometry?.getSize('tiletwips');
    if (!size) return;
    this.takeSize(new Point(Math.min(size.x, this.docWidthTwips), Math.min(size.y, this.docHeightTwips)));
  }

  takeSize(twips: Point): void {
    if (this.setDocumentSize(twips.x, twips.y)) this.updateMaxBounds(true);
  }

  // ---- What we ask of the core ------------------------------------------------------------------------------

  requestCellCursor(): void {
    const { tileSize: pixels, tileWidthTwips: width, tileHeightTwips: height } = this;
    app.socket?.sendMessage(
      `commandvalues command=.vyn:CellCursor?outputHeight=${pixels}&outputWidth=${pixels}` +
        `&tileHeight=${height}&tileWidth=${width}`,
    );
  }

  /** It counts in the places of comments. */
  override onZoomTold(): void {
    this.requestCommentPositions();
  }

  private requestCommentPositions(): void {
    app.socket?.sendMessage('commandvalues command=.vyn:ViewAnnotationsPosition');
  }

  /** Changes the cells that the formula which is being edited refers to. */
  sendReferenceRangeCommand(startColumn: number, startRow: number, endColumn: number, endRow: number): void {
    this.map.sendVynCommand(
      `.vyn:CurrentFormulaRange?StartCol=${startColumn}&StartRow=${startRow}` +
        `&EndCol=${endColumn}&EndRow=${endRow}&Table=${this.selectedPart}`,
    );
  }

  /** The core does not send the cursor of the cell that is selected from the start. */
  private onProgress(statusType: string): void {
    if (statusType === 'alltilesloaded' && !isAnyDialogActive()) this.requestCellCursor();
  }
}

/** The core may not have told yet that somebody writes in a cell. Whatever has led to another one since has entered that. */
function hasJustWritten(): boolean {
  const { turns, delivery } = app.socket!;
  const last = turns.waiting.findLast(isStep) ?? delivery.findLast(isStep);
  return last !== undefined && isLetter(last) && !delivery.hasToldAll;
}
