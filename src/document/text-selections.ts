import type { Bounds, LatLng } from '../base/geometry';
import { stripHTML } from '../map/clipboard/plain-text';
import { LatLngBounds } from '../base/lat-lng-bounds';
import { announceAtRest } from '../kit/announce';
import type { DocumentMap } from '../map/map';
import { SelectionPaths, type SelectionKind } from '../overlay/on-canvas/selections';
import type { CanvasTileLayer } from './canvas-tile-layer';
import { outlineOf } from './selection-outline';
import { StyleData } from '../canvas/style-data';
import { PointSet } from '../overlay/on-canvas/point-set';

const contentPauseMs = 100;
/** Nobody wants to hear a whole chapter, and reading its markup takes time. */
const longestSpokenHtml = 10_000;

/** What this user has selected. Make it when the layer has its canvas overlay and its style elements. */
export class TextSelections {
  /** What they look like on the canvas: text, ranges of cells, and what is dark around an edited object. */
  readonly text: SelectionPaths;
  readonly cells: SelectionPaths;
  readonly ole: SelectionPaths;
  /** The carets at both ends. */
  start: LatLngBounds | undefined;
  end: LatLngBounds | undefined;
  /** As HTML, for the phone apps, which have no clipboard bridge. */
  content = '';

  private contentTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {
    const styleData = new StyleData(layer.elements.selectionStyle);
    const create = (kind: SelectionKind): SelectionPaths =>
      new SelectionPaths(layer.canvasOverlay, { kind, styleData });
    this.text = create('text');
    this.cells = create('cell');
    this.ole = create('ole');
    map.on('userplace', () => this.followPlace(), layer.ended.signal);
  }

  // ---- Messages ---------------------------------------------------------------------------------------------

  onMessage(message: string): void {
    const { textInput } = this.map;
    const rectangles = this.layer.getTextSelectionRectangles(message);
    this.note(rectangles);
    if (textInput.isPlaceless) return;
    this.paint();
    textInput.updateHandle();
    if (!this.layer.replay.isUnderWay) this.updateClipboard(rectangles.length > 0);
    this.update();
  }

  onStartMessage(message: string): void {
    this.start = this.readEnd(message, this.start);
  }

  /** The end comes after the start, so both handles have their places now. */
  onEndMessage(message: string): void {
    this.end = this.readEnd(message, this.end);
    if (this.end) this.layer.selectionHandles.update();
  }

  private note(rectangles: Bounds[]): void {
    const { layer, text, cells } = this;
    // In a sheet, only who writes or searches selects text.
    const isSearching = document.activeElement?.id === 'search-input';
    const isText = !layer.isSpreadsheet() || layer.ownCaret.isVisible() || isSearching;
    const [shown, other] = isText ? [text, cells] : [cells, text];
    if (!other.empty()) other.note(new PointSet());
    shown.note(this.outline(rectangles));
  }

  /** Without a place, the user has nothing selected, whatever the core has. */
  paint(isSeen = !this.map.textInput.isPlaceless): void {
    for (const selection of [this.text, this.cells]) selection.paint(isSeen);
  }

  private outline(rectangles: Bounds[]): PointSet {
    return rectangles.length === 0 ? new PointSet() : outlineOf(this.inWholeDocument(rectangles), this.layer);
  }

  /** Once that is found, what is selected there is what the user has selected. */
  private followPlace(): void {
    const { layer, text } = this;
    this.paint();
    if (this.map.textInput.isPlaceless) {
      layer.selectionHandles.remove();
      return;
    }
    // Of a shape, and of all in a sheet, the clipboard has heard at once.
    if (!layer.graphicSelection.isWhole && !layer.isSpreadsheet()) this.updateClipboard(!text.empty());
    this.update();
  }

  /** Where all parts lie below each other, the core still counts from the top of the part with the match. */
  private inWholeDocument(rectangles: Bounds[]): Bounds[] {
    const { layer } = this;
    const match = layer.searchResults.last;
    if (!app.file.fileBasedView || !match) return rectangles;
    if (!layer.replay.isUnderWay) {
      layer.searchResults.showInWholeDocument(match);
      layer.fileBasedView.update();
    }
    const start = layer.fileBasedView.startOfPart(match.part);
    return rectangles.map((rectangle) => rectangle.add(start));
  }

  private readEnd(message: string, before: LatLngBounds | undefined): LatLngBounds | undefined {
    const { map, layer } = this;
    const [twips] = layer.getTextSelectionRectangles(message);
    if (!twips || !map.isPermissionEdit()) return undefined;
    const end = new LatLngBounds(layer.twipsToLatLng(twips.min), layer.twipsToLatLng(twips.max));
    layer.sheets?.cells.range.followCorner(before, end);
    return end;
  }

  // ---- The content ------------------------------------------------------------------------------------------

  /** The browser takes what is copied at that moment only, so it must be here before the user copies. */
  private updateClipboard(isAnythingSelected: boolean): void {
    const { clipboard: clip } = this.map;
    // What it holds is not selected any more; but of a single cell, which has no selection, it holds the formula.
    if (isAnythingSelected || !this.layer.isSpreadsheet() || clip?.selectionType === 'complex')
      clip?.clearSelection();
    if (!isAnythingSelected) return;
    this.cancelContentRequest();
    const ask = (): void => app.socket?.sendMessage('gettextselection mimetype=text/html');
    this.contentTimer = setTimeout(ask, contentPauseMs);
  }

  setContent(html: string): void {
    this.map.fire('selectioncontent', { content: html });
    // While we look for the user's place, selections are not for the clipboard. But bars must know when nothing is selected,
    // or they would align a shape in place of the text in it.
    if (html && this.map.textInput.isPlaceless) return;
    // A sheet tells by itself which cells are selected.
    const isText = !this.layer.isSpreadsheet() || this.layer.ownCaret.isVisible();
    if (html && html.length < longestSpokenHtml && isText)
      announceAtRest(() => _('%text% selected').replace('%text%', () => stripHTML(html).trim()));
    if (this.map.clipboard) this.map.clipboard.setTextSelectionHTML(html);
    else this.content = html;
  }

  onComplexSelection(): void {
    this.map.fire('complexselection');
    this.map.clipboard?.onComplexSelection();
  }

  /** For a selected shape, which has no text. */
  cancelContentRequest(): void {
    clearTimeout(this.contentTimer);
  }

  // ---- Keeping the picture and the handles up to date -------------------------------------------------------

  update(): void {
    const { map, layer, text } = this;
    layer.sheets?.cells.handles.update();
    const handles = layer.selectionHandles;
    if (map.editorHasFocus() && (!text.empty() || handles.isAnyDragged)) handles.update();
    else this.forgetText();
  }

  forgetText(): void {
    this.start = undefined;
    this.end = undefined;
    this.content = '';
    this.layer.selectionHandles.remove();
    if (!this.text.empty()) this.text.clear();
  }

  /** Forgets all that is selected, shapes too; the core goes on as before. */
  clear(): void {
    const { map, layer } = this;
    layer.painter.sections.pauseDrawing();
    layer.ownCaret.update();
    for (const selection of [this.text, this.cells, this.ole]) selection.clear();
    this.update();
    layer.graphicSelection.clear();
    layer.sheets?.cells.cursor.forget();
    layer.inputForwarding.letPagesTurn();
    map.clipboard?.clearSelection();
    this.content = '';
    // Nor does anything come back with the next zoom.
    for (const message of ['textselection: EMPTY', 'graphicselection: EMPTY']) layer.replay.save(message);
    layer.painter.sections.resumeDrawing();
  }

  contains(position: LatLng): boolean {
    const selection = this.text.empty() ? this.cells : this.text;
    return selection.contains(this.layer.latLngToCorePixels(position));
  }

  /** The core moves one end of the selection to this place. */
  moveEnd(type: 'start' | 'end', xTwips: number, yTwips: number): void {
    app.socket?.sendMessage(`selecttext type=${type} x=${xTwips} y=${yTwips}`);
  }

  /** For when the layer goes. */
  remove(): void {
    this.cancelContentRequest();
    for (const selection of [this.cells, this.text, this.ole]) if (!selection.empty()) selection.clear();
  }
}
