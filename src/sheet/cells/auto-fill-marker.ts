import { Point } from '../../base/geometry';
import { CanvasSection, type Pair, type PointerInput } from '../../canvas/canvas-section';
import { CSections } from '../../canvas/sections-table';
import { StyleData } from '../../canvas/style-data';
import type { SheetLayer } from '../sheet-layer';
import { FillDrag } from './fill-drag';

/** The small square at the corner of the selected cells. Dragging it fills further cells. */
export class AutoFillMarkerSection extends CanvasSection {
  override readonly isTool = true;
  override documentObject = true;
  override showSection = false;

  /** Its place at the selected range and at the cell cursor, without what a scrolled sheet changes. */
  private selectedAreaPoint: Pair | undefined;
  private cellCursorPoint: Pair | undefined;
  private drag: FillDrag | undefined;
  private readonly color: string;
  private readonly cursorBorderWidth: number;
  private readonly selectionBorderWidth: number;

  constructor(override readonly docLayer: SheetLayer) {
    super(CSections.AutoFillMarker);
    const cursorStyle = new StyleData(docLayer.elements.cellCursorStyle);
    const selectionStyle = new StyleData(docLayer.elements.selectionStyle);
    this.color = cursorStyle.getPropValue('border-top-color') || 'black';
    const widthOf = (style: StyleData): number =>
      Math.round(app.dpiScale * style.getIntPropValue('border-top-width'));
    this.cursorBorderWidth = widthOf(cursorStyle);
    this.selectionBorderWidth = widthOf(selectionStyle);
    document.addEventListener('touchcancel', () => this.endDrag(), { signal: docLayer.ended.signal });
  }

  override onInitialize(): void {
    const side = Math.round((mode.isDesktop() ? 8 : 16) * app.dpiScale);
    this.size = [side, side];
  }

  // ---- Where it is ------------------------------------------------------------------------------------------

  /** Takes the cells' bottom right corner in core pixels. */
  calculatePositionViaCellCursor(corner: Pair | null): void {
    this.cellCursorPoint = this.pointAt(corner);
    this.setMarkerPosition();
  }

  /** The selected range goes before the cell cursor. */
  calculatePositionViaCellSelection(corner: Pair | null): void {
    this.selectedAreaPoint = this.pointAt(corner);
    this.setMarkerPosition();
  }

  /** Inside the cell for a mouse, and on the corner for a finger. */
  private pointAt(corner: Pair | null): Pair | undefined {
    if (!corner) return undefined;
    const [width, height] = mode.isDesktop() ? this.size : this.size.map((side) => Math.floor(side / 2));
    return [corner[0] - width!, corner[1] - height!];
  }

  setMarkerPosition(): void {
    const place = this.selectedAreaPoint ?? this.cellCursorPoint;
    const position = place && this.inPane([place[0] - this.shiftForFinger, place[1]]);
    this.showSection = position !== undefined;
    if (position) this.setPosition(...position);
    if (this.corner) this.drag?.update();
    else this.endDrag();
  }

  /** Away from the handle that a finger drags to select. */
  private get shiftForFinger(): number {
    const cursor = this.docLayer.cells.cursor.corePixels;
    return mode.isDesktop() || !cursor ? 0 : cursor.getSize().x / 2;
  }

  /** Frozen cells stay where they are, and hide what scrolls under them. */
  private inPane(place: Pair): Pair | undefined {
    const split = this.docLayer.getSplitPanesContext()?.getSplitPos().multiplyBy(app.dpiScale);
    const splitAt = [split?.x ?? 0, split?.y ?? 0] as const;
    for (const axis of [0, 1] as const) {
      const scrolled = this.documentTopLeft[axis];
      if (splitAt[axis] === 0) continue;
      if (place[axis] <= splitAt[axis]) place[axis] += scrolled;
      else if (place[axis] - scrolled <= splitAt[axis]) return undefined;
    }
    return place;
  }

  override onNewDocumentTopLeft(): void {
    this.setMarkerPosition();
  }

  /** It would cover the text of a cell that one writes in, or be where the user is not. */
  private get isInTheWay(): boolean {
    const { isWriting, map } = this.docLayer;
    return map.isCursorVisible || isWriting || map.textInput.isPlaceless;
  }

  /** Where the core looks for a press on it, in core pixels of the document. */
  private get corner(): Point | undefined {
    const place = this.selectedAreaPoint ?? this.cellCursorPoint;
    if (!mode.isDesktop()) return this.docLayer.cells.range.autoFillCorePixels?.getCenter();
    const [width, height] = this.size.map((side) => side / 2 + app.dpiScale) as Pair;
    return place && new Point(place[0] + width, place[1] + height);
  }

  // ---- How it looks -----------------------------------------------------------------------------------------

  override onDraw(): void {
    // The frames of a zoom move the cells, but not us.
    if (this.isInTheWay || this.docLayer.painter.isZooming) return;
    const { context } = this;
    const [width, height] = this.shownSize;
    context.save();
    context.translate(this.isSheetRTL() ? 0 : this.size[0] - width, this.size[1] - height);
    context.fillStyle = this.color;
    context.fillRect(0, 0, width, height);
    this.drawWhiteOuterBorders();
    context.restore();
  }

  /** A mouse can press more than one sees, or the marker would cover the end of a number. */
  private get shownSize(): Pair {
    const side = Math.round(5 * app.dpiScale);
    return mode.isDesktop() ? [side, side] : this.size;
  }

  /** White borders set the marker off from the frame of the cells. */
  private drawWhiteOuterBorders(): void {
    const { context } = this;
    const [width, height] = this.shownSize;
    const isDesktop = mode.isDesktop();
    const border = this.selectedAreaPoint ? this.selectionBorderWidth : this.cursorBorderWidth;
    const bottom = (isDesktop ? height : Math.floor(height / 2)) - 0.5 - border;
    const right = width - 0.5;
    const line = (x1: number, y1: number, x2: number, y2: number): void => {
      const mirrored = (x: number): number => (this.isSheetRTL() ? width - x : x);
      context.moveTo(mirrored(x1), y1);
      context.lineTo(mirrored(x2), y2);
    };
    context.strokeStyle = 'white';
    context.lineWidth = 1;
    context.lineCap = 'square';
    context.beginPath();
    line(-0.5, -0.5, isDesktop ? right - border : right, -0.5);
    line(-0.5, -0.5, -0.5, bottom);
    if (!isDesktop) line(right, -0.5, right, bottom);
    context.stroke();
  }

  // ---- What the pointer does with it ------------------------------------------------------------------------

  override onMouseEnter(): void {
    if (!this.isInTheWay) this.docLayer.map.getContainer().style.cursor = 'crosshair';
  }

  override onMouseLeave(): void {
    this.docLayer.map.getContainer().style.cursor = 'default';
  }

  override onMouseDown(_point: Pair, event: PointerInput): void {
    if (this.isInTheWay || !this.corner) return;
    this.drag = new FillDrag(this.docLayer, event, () => this.corner!);
    this.keep(event);
    globalThis.IgnorePanning = true;
  }

  override onMouseMove(_point: Pair, dragDistance: Pair | undefined, event: PointerInput): void {
    if (!this.drag || !dragDistance) return;
    this.drag.follow(event);
    this.docLayer.map.scrollingIsHandled = true;
    this.keep(event);
  }

  override onMouseUp(_point: Pair, event: PointerInput): void {
    if (!this.drag) return;
    this.endDrag(event);
    this.keep(event);
  }

  /** The other finger means something else. */
  override onMultiTouchStart(): void {
    this.endDrag();
  }

  /** Without a release, nothing comes of it. */
  private endDrag(release?: PointerInput): void {
    if (!this.drag) return;
    if (release) void this.drag.finish(release);
    else this.drag.cancel();
    this.drag = undefined;
    this.docLayer.map.scrollingIsHandled = false;
    globalThis.IgnorePanning = false;
  }

  private keep(event: PointerInput): void {
    this.stopPropagating();
    event.stopPropagation();
  }
}
