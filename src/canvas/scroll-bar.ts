import type { DocumentMap } from '../map/map';
import type { Pair } from './canvas-section';
import {
  placeScrollBar,
  railCssPixels,
  scrollRange,
  thicknessCssPixels,
  type AxisView,
  type ScrollBarPlace,
} from './scroll-bar-geometry';
import type { CanvasSectionContainer } from './section-container';
import { CSections } from './sections-table';

const color = '#7E8182';
const restingOpacity = 0.5;
const heldOpacity = 0.8;
/** Between a bar that lies over the document and the edge. */
const edgeGapCssPixels = 10;
/** There, the horizontal bar keeps out of the corner, which belongs to the vertical one. */
const cornerCssPixels = 40;
/** Phones have a round knob in place of the vertical bar. */
const knobRadiusCssPixels = 24;
const arrowSideCssPixels = 10;
const arrowDistanceCssPixels = 5;

export interface ScrollBarOwner {
  readonly map: DocumentMap;
  readonly containerObject: CanvasSectionContainer;
  /** Only as far as there is something to see. */
  scrollWithin(xCorePixels: number, yCorePixels: number): void;
}

/**
 * One of the two bars. It keeps no position, but shows where the view is. In a sheet that runs from right to left
 * both bars are mirrored; "along" is the way from where the sheet starts.
 */
export class ScrollBar {
  isUnderPointer = false;
  isFading = false;
  isHeld = false;
  /** From the start of the bar to where it was grabbed. */
  private gripOffset = 0;
  private lastAlong = 0;
  /** The bar has come to its end, and the pointer has gone on without it. */
  private isLeftBehind = false;

  constructor(
    private readonly owner: ScrollBarOwner,
    /** 0 for the horizontal bar, 1 for the vertical one: the index of what counts in a pair. */
    private readonly axis: 0 | 1,
  ) {}

  // ---- Where things are -------------------------------------------------------------------------------------

  /** How far the view can go, in core pixels of the document. */
  get range(): [min: number, max: number] {
    return scrollRange(this.measure());
  }

  get canScroll(): boolean {
    const [min, max] = this.range;
    return min < max;
  }

  /** Whether a press at that place of the canvas holds the bar, or calls it. */
  isAt(point: Readonly<Pair>): boolean {
    const place = this.findPlace();
    // What is smaller than the view stands in its middle and can't be scrolled.
    if (!place || this.documentStart < 0) return false;
    const along = this.alongOf(point);
    if (along < place.railStart || along > place.railEnd) return false;
    return this.toEdge(point) <= this.scale(this.edgeGap + thicknessCssPixels) || this.isOnKnob(point, place);
  }

  /**
   * Whether a press there takes hold of the bar. On phones and tablets the bar is hidden most of the time, and people
   * scroll with their thumb at the edge: only what they see is theirs to grip.
   */
  canBeGrabbedAt(point: Readonly<Pair>): boolean {
    if (mode.isDesktop()) return this.isAt(point);
    const place = this.findPlace();
    if (!place || !this.isShown || !this.isAt(point)) return false;
    if (this.hasKnob) return this.isOnKnob(point, place);
    const alongBar = this.alongOf(point) - place.start;
    return alongBar >= 0 && alongBar <= place.length;
  }

  private get documentStart(): number {
    return this.owner.containerObject.getDocumentTopLeft()[this.axis];
  }

  private measure(): AxisView {
    const { axis } = this;
    const { containerObject: container, map } = this.owner;
    const room = container.getDocumentAnchorSection();
    const split = map.getSplitPanesContext()?.getSplitPos();
    // During a zoom, the map and the document's size are still those of the old level.
    const { painter } = map;
    const zoomFrame = painter?.isZooming ? painter.paneFrames().at(-1) : undefined;
    const scale = zoomFrame?.scale ?? 1;
    return {
      documentLength: app.view.size.pixels[axis] * scale,
      documentStart: zoomFrame ? zoomFrame.origin[axis === 0 ? 'x' : 'y'] * scale : this.documentStart,
      start: room?.myTopLeft[axis] ?? 0,
      length: room?.size[axis] ?? 0,
      frozenLength: Math.round((split ? [split.x, split.y][axis]! : 0) * app.dpiScale * scale),
      isSheet: this.isOfSheet,
    };
  }

  private findPlace(): ScrollBarPlace | undefined {
    const cutOff = this.axis === 0 && !this.hasRail ? this.scale(cornerCssPixels) : 0;
    return placeScrollBar(this.measure(), app.roundedDpiScale, cutOff);
  }

  private get isOfSheet(): boolean {
    return this.owner.map.docLayer?.isSpreadsheet() ?? false;
  }

  private get isMirrored(): boolean {
    return this.owner.map.docLayer?.isSheetRTL() ?? false;
  }

  private mirror(along: number): number {
    const { start, length } = this.measure();
    return 2 * start + length - along;
  }

  /** Sheets have one on desktops. Elsewhere, a bar lies over the document. */
  private get hasRail(): boolean {
    return this.owner.containerObject.doesSectionExist(CSections.VerticalRail.name);
  }

  private get edgeGap(): number {
    return this.hasRail ? (railCssPixels - thicknessCssPixels) / 2 : edgeGapCssPixels;
  }

  private alongOf(point: Readonly<Pair>): number {
    const along = point[this.axis];
    return this.axis === 0 && this.isMirrored ? this.mirror(along) : along;
  }

  /** From the edge of the canvas at which the bar is. */
  private toEdge([x, y]: Readonly<Pair>): number {
    const { right, bottom } = this.owner.containerObject;
    if (this.axis === 0) return bottom - y;
    return this.isMirrored ? x : right - x;
  }

  private scale(cssPixels: number): number {
    return cssPixels * app.roundedDpiScale;
  }

  // ---- Dragging ---------------------------------------------------------------------------------------------

  /** With a mouse, the middle of the bar comes to the pointer. */
  grab(point: Readonly<Pair>): void {
    const place = this.findPlace();
    if (!place) return;
    const along = this.alongOf(point);
    this.isHeld = true;
    this.isLeftBehind = false;
    this.lastAlong = along;
    if (mode.isDesktop()) this.scroll(Math.round((along - place.start - place.length / 2) * place.ratio));
    this.gripOffset = along - (this.findPlace() ?? place).start;
  }

  drag(point: Readonly<Pair>): void {
    const place = this.findPlace();
    if (!place) return;
    const along = this.alongOf(point);
    let distance = along - this.lastAlong;
    this.lastAlong = along;
    const [min, max] = this.range;
    if (this.isLeftBehind) {
      distance = along - place.start - this.gripOffset;
      this.isLeftBehind = this.documentStart <= min ? distance <= 0 : distance >= 0;
    } else if (mode.isDesktop()) {
      const isAtEnd = distance < 0 ? this.documentStart <= min : this.documentStart >= max;
      const isOverBar = along > place.start && along < place.start + place.length;
      this.isLeftBehind = isAtEnd && !isOverBar && !this.isOverDocument(point);
    }
    if (!this.isLeftBehind) this.scroll(distance * place.ratio);
  }

  private isOverDocument([x, y]: Readonly<Pair>): boolean {
    const room = this.owner.containerObject.getDocumentAnchorSection();
    if (!room) return false;
    const [left, top] = room.myTopLeft;
    const [width, height] = room.size;
    return left <= x && x <= left + width && top <= y && y <= top + height;
  }

  private scroll(distance: number): void {
    if (this.axis === 0) this.owner.scrollWithin(distance, 0);
    else this.owner.scrollWithin(0, distance);
  }

  // ---- Drawing ----------------------------------------------------------------------------------------------

  /** Whether it shows without being asked for: phones and tablets leave the room to the document. */
  get isAlwaysShown(): boolean {
    if (!mode.isDesktop()) return false;
    const { documentLength, length, isSheet } = this.measure();
    return isSheet || Math.round(documentLength - length) >= 0;
  }

  private get isShown(): boolean {
    return this.isFading || this.isUnderPointer || this.isHeld || this.isAlwaysShown;
  }

  private get hasKnob(): boolean {
    return this.axis === 1 && mode.isMobile();
  }

  draw(context: CanvasRenderingContext2D, fadingOpacity: number): void {
    if (!this.isShown) return;
    const place = this.findPlace();
    if (!place) return;
    context.globalAlpha = this.isFading ? fadingOpacity : this.isHeld ? heldOpacity : restingOpacity;
    if (this.hasKnob) this.drawKnob(context, place);
    else this.drawBar(context, place);
    context.globalAlpha = 1;
    if (this.owner.containerObject.testing && !this.hasKnob) this.tellTests(place);
  }

  private drawBar(context: CanvasRenderingContext2D, { start, length }: ScrollBarPlace): void {
    const { right, bottom } = this.owner.containerObject;
    const thickness = this.scale(thicknessCssPixels);
    const gap = this.scale(this.edgeGap);
    context.fillStyle = color;
    if (this.axis === 0) {
      const left = this.isMirrored ? this.mirror(start) - length : start;
      context.fillRect(left, bottom - thickness - gap, length, thickness);
    } else context.fillRect(this.isMirrored ? gap : right - thickness - gap, start, thickness, length);
  }

  private drawKnob(context: CanvasRenderingContext2D, place: ScrollBarPlace): void {
    const [x, y] = this.findKnob(place);
    context.beginPath();
    context.arc(x, y, this.scale(knobRadiusCssPixels), 0, 2 * Math.PI);
    context.fillStyle = 'white';
    context.fill();
    context.strokeStyle = color;
    context.stroke();

    const side = this.scale(arrowSideCssPixels);
    const height = side * Math.sin(Math.PI / 3);
    context.beginPath();
    for (const direction of [-1, 1]) {
      const base = y + direction * this.scale(arrowDistanceCssPixels);
      context.moveTo(x - side / 2, base);
      context.lineTo(x + side / 2, base);
      context.lineTo(x, base + direction * height);
    }
    context.fillStyle = color;
    context.fill();
  }

  /** The middle of the knob, a part of which lies beyond the edge. */
  private findKnob({ start }: ScrollBarPlace): Pair {
    const radius = this.scale(knobRadiusCssPixels);
    return [this.owner.containerObject.right - radius / 2, start + radius];
  }

  private isOnKnob([x, y]: Readonly<Pair>, place: ScrollBarPlace): boolean {
    if (!this.hasKnob || !this.isShown) return false;
    const [knobX, knobY] = this.findKnob(place);
    return Math.hypot(x - knobX, y - knobY) <= this.scale(knobRadiusCssPixels);
  }

  /** Tests that drive the page can't look into the canvas. */
  private tellTests({ start }: ScrollBarPlace): void {
    const id = `test-div-${this.axis === 0 ? 'horizontal' : 'vertical'}-scrollbar`;
    let element = document.getElementById(id);
    if (!element) {
      element = document.createElement('div');
      element.id = id;
      element.style.cssText = 'position: fixed; z-index: -1; visibility: hidden';
      document.body.append(element);
    }
    element.textContent = String(start);
  }
}
