import { createMouseEvent } from '../../base/mouse-event';
import { Point } from '../../base/geometry';
import { CanvasSection, type Pair, type PointerInput } from '../../canvas/canvas-section';
import { CSections } from '../../canvas/sections-table';
import { StyleData } from '../../canvas/style-data';
import type { MouseMessageType } from '../../document/input-forwarding';
import type { SheetLayer } from '../sheet-layer';

/** The small square at the corner of the selected cells. Dragging it fills further cells. */
export class AutoFillMarkerSection extends CanvasSection {
  override readonly isTool = true;
  override documentObject = true;
  override showSection = false;

  /** Its place at the selected range and at the cell cursor, without what a scrolled sheet changes. */
  private selectedAreaPoint: Pair | undefined;
  private cellCursorPoint: Pair | undefined;
  /** A press is being handed on to the document. */
  private inMouseDown = false;
  /** Its press was ours, so the release is, too. */
  private isPressed = false;
  /** Where a finger drags it from, in core pixels of the document. */
  private dragStart: Pair | undefined;
  private dragEnd: Pair = [0, 0];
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

  /** It would cover the text of a cell that one writes in. */
  private get isInTheWay(): boolean {
    return this.docLayer.map.isCursorVisible;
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

  /** The core fills while the mouse drags, so it has to hear of a press in the right place, however near it was. */
  override onMouseDown(_point: Pair, event: PointerInput): void {
    if (this.inMouseDown || this.isInTheWay) return;
    if (mode.isDesktop()) {
      this.inMouseDown = true;
      const { left, top } = this.docLayer.elements.canvas.getBoundingClientRect();
      const [clientX, clientY] = ([0, 1] as const).map(
        (axis) => (this.myTopLeft[axis] + this.size[axis] / 2) / app.dpiScale + 1 + [left, top][axis]!,
      ) as Pair;
      const press = createMouseEvent('mousedown', { clientX, clientY });
      this.docLayer.map.mapPane.dispatchEvent(press);
      this.inMouseDown = false;
    }
    this.isPressed = true;
    this.keep(event);
    globalThis.IgnorePanning = true;
  }

  override onMouseMove(_point: Pair, dragDistance: Pair | undefined, event: PointerInput): void {
    const area = this.docLayer.cells.range.autoFillCorePixels;
    if (mode.isDesktop() || this.isInTheWay || !dragDistance || !area) return;
    if (!this.dragStart) {
      const { x, y } = area.getCenter();
      this.dragStart = [x, y];
      this.post('buttondown', this.dragStart);
    }
    this.dragEnd = [this.dragStart[0] + dragDistance[0], this.dragStart[1] + dragDistance[1]];
    this.post('move', this.dragEnd);
    this.docLayer.map.scrollingIsHandled = true;
    this.keep(event);
  }

  override onMouseUp(_point: Pair, event: PointerInput): void {
    if (!this.isPressed) return;
    this.isPressed = false;
    if (this.dragStart) this.post('buttonup', this.dragEnd);
    this.dragStart = undefined;
    this.docLayer.map.scrollingIsHandled = false;
    this.keep(event);
    globalThis.IgnorePanning = false;
  }

  private post(type: MouseMessageType, [x, y]: Pair): void {
    const twips = this.docLayer.corePixelsToTwips(new Point(x, y));
    this.docLayer.inputForwarding.postMouse(type, twips);
  }

  private keep(event: PointerInput): void {
    this.stopPropagating();
    event.stopPropagation();
  }
}
