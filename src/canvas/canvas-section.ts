import type { DocumentMap } from '../map/map';
import type { CanvasSectionContainer } from './section-container';
import type { SectionKind } from './sections-table';

/** A place or a size in core pixels, unless its name says otherwise. */
export type Pair = [x: number, y: number];

/**
 * Where an edge of a section comes from: an edge of the canvas ("top"), or pairs of a section's name and one of
 * its edges, then an edge of the canvas: `['column header', 'bottom', 'top']`. The first section that exists wins.
 */
export type AnchorEntry = string | readonly string[];
export type Anchor = readonly [vertical: AnchorEntry, horizontal: AnchorEntry];

export type PointerInput = MouseEvent | TouchEvent;

interface DocLayer {
  readonly map: DocumentMap;
  isSheetRTL(): boolean;
}

/**
 * A rectangle of the document canvas that draws itself and gets the input over it. A section writes only the
 * callbacks that it needs. Points are relative to its top left corner.
 */
export abstract class CanvasSection {
  name: string;
  zIndex: number;
  processingOrder: number;
  drawingOrder: number;

  anchor: Anchor = ['top', 'left'];
  /** The distance from the canvas edges of `anchor`; for a document object its place in the document. */
  position: Pair = [0, 0];
  size: Pair = [0, 0];
  /** The directions in which the section fills the room that others leave: "left", "right", "top", "bottom". */
  expand: readonly string[] = [];
  /** Without it, the section gets no input. */
  interactable = true;
  showSection = true;
  /** The user changes the document with it, so it rests while the document is away. */
  readonly isTool: boolean = false;
  /** Covers the whole canvas and gets all input first. */
  windowSection = false;
  /** Paints all of the canvas itself, so that it needn't be cleared before. */
  fillsCanvas = false;
  /** Lives in the document, at `position`, and moves with it. */
  documentObject = false;
  /** The section whose rectangle this one takes and whose input it shares. */
  boundToSection: string | undefined;
  backgroundColor: string | undefined;
  backgroundOpacity = 1;
  borderColor: string | undefined;
  /** For kinds that can collapse. */
  isCollapsed = false;
  /** The document that the section belongs to, where that matters to it. Kinds narrow the type. */
  readonly docLayer: DocLayer | undefined;

  // ---- Kept by the container --------------------------------------------------------------------------------
  containerObject!: CanvasSectionContainer;
  context!: CanvasRenderingContext2D;
  /** The top left of the visible part of the document. Always current, since all share the one pair. */
  documentTopLeft!: Readonly<Pair>;
  /** Where the section is on the canvas, if `isLocated`. */
  myTopLeft: Pair = [0, 0];
  isLocated = false;
  /** The size that the section had before its first layout. */
  origSizeHint: Pair | undefined;
  /** Whether a document object is in sight. */
  isVisible = false;
  /** Who shares this section's input, from the lowest up to the section itself. */
  boundsList: readonly CanvasSection[] = [];
  isAnimating = false;

  constructor(kind: SectionKind) {
    this.name = kind.name;
    this.zIndex = kind.zIndex;
    this.processingOrder = kind.processingOrder;
    this.drawingOrder = kind.drawingOrder;
  }

  /**
   * Before each layout, for a section that is as large to the eye on every display. Its user may zoom the page, which gives
   * that other pixels.
   */
  measure(): Pair | undefined {
    return undefined;
  }

  // ---- Callbacks --------------------------------------------------------------------------------------------
  /** The section was added, but has no place yet. */
  onInitialize(): void {}
  /** `dragDistance` is how far a drag has come from where it began. */
  onMouseMove(_point: Pair, _dragDistance: Pair | undefined, _event: PointerInput): void {}
  onMouseDown(_point: Pair, _event: PointerInput): void {}
  onMouseUp(_point: Pair, _event: PointerInput): void {}
  /** A window section gets no point: the pointer entered the canvas. */
  onMouseEnter(_point: Pair | undefined, _event: PointerInput): void {}
  /** There is no point if the pointer left the canvas. */
  onMouseLeave(_point: Pair | undefined, _event: PointerInput): void {}
  onClick(_point: Pair, _event: PointerInput): void {}
  onDoubleClick(_point: Pair, _event: PointerInput): void {}
  onContextMenu(): void {}
  onMouseWheel(_point: Pair, _deltaCssPixels: Pair, _event: WheelEvent): void {}
  onLongPress(_point: Pair, _event: PointerInput): void {}
  onMultiTouchStart(_event: TouchEvent): void {}
  /** The point is the middle between the fingers when they began to move. */
  onMultiTouchMove(_point: Pair, _distanceCssPixels: number, _event: TouchEvent): void {}
  onMultiTouchEnd(_event: TouchEvent): void {}
  /** All sections were laid out anew. */
  onResize(): void {}
  /** Draws the section from (0, 0). While an animation runs, `elapsedMs` says for how long. */
  onDraw(_elapsedMs?: number): void {}
  /** Another part of the document came into view. */
  onNewDocumentTopLeft(_documentTopLeft: Pair): void {}
  onRemove(): void {}
  /** The animation that this section started has ended. */
  onAnimationEnded(): void {}

  // ---- For the section's own use, once it is added ----------------------------------------------------------
  setDrawingOrder(drawingOrder: number): void {
    this.drawingOrder = drawingOrder;
    this.containerObject.renewBoundSections();
  }

  /** Keeps the rest of the gesture from the sections below. */
  stopPropagating(): void {
    this.containerObject.stopPropagating(this.name);
  }

  /** Draws everything on each display frame. Tells whether it could: there is one animation at a time. */
  startAnimating(durationMs: number): boolean {
    return this.containerObject.startAnimating(this.name, durationMs);
  }

  resetAnimation(): void {
    this.containerObject.resetAnimation(this.name);
  }

  getTestDiv(): HTMLElement | undefined {
    return document.getElementById(`test-div-${this.name}`) ?? undefined;
  }

  isSheetRTL(): boolean {
    return this.docLayer?.isSheetRTL() ?? false;
  }

  /** Moves a document object to a place in the document. Ask for a redraw afterwards. */
  setPosition(x: number, y: number): void {
    this.position = [Math.round(x), Math.round(y)];
    this.containerObject.locateDocumentObject(this);
  }

  /** The width of the view that a document object's place is mirrored in, if it is. */
  get mirrorWidth(): number | undefined {
    return this.isSheetRTL() ? this.docLayer?.map.getPixelBoundsCore().getSize().x : undefined;
  }
}
