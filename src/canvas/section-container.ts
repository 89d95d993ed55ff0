import type { Rectangle } from '../base/geometry';
import type { CanvasSection, Pair, PointerInput } from './canvas-section';
import { DrawingGate } from './drawing-gate';
import type { KnownSections } from './known-sections';
import { logMistake } from './log-mistake';
import { watchPixelRatio } from './pixel-ratio';
import { SectionAnimation } from './section-animation';
import { SectionDrawing } from './section-drawing';
import { SectionInput } from './section-input';
import { byDrawingOrder, byProcessingOrder, placeSections, renewBoundLists } from './section-layout';
import { mirrorSections } from './test-mirror';
import { ViewedDocument } from './viewed-document';

const reservedNames = ['top', 'left', 'bottom', 'right'];

/** Holds the sections of the document canvas: lays them out, draws them and brings them their input. */
export class CanvasSectionContainer {
  /** The canvas's width and height. */
  right = 0;
  bottom = 0;
  /** Mirrors the sections in page elements, for tests that drive the page. */
  testing = false;
  /** Called when the page has another pixel ratio and the canvas has its new size. */
  onPixelRatioChange: (() => void) | undefined;

  /** In drawing order. */
  sections: readonly CanvasSection[] = [];
  private readonly byName = new Map<string, CanvasSection>();
  private readonly viewedDocument = new ViewedDocument();
  private readonly drawing: SectionDrawing;
  private readonly gate: DrawingGate;
  private readonly animation: SectionAnimation;
  private readonly input: SectionInput;
  private readonly hooks = new AbortController();
  private isBatchDone = false;
  private displayFrame: number | undefined;

  /** A spreadsheet begins with drawing disabled, until it has a cell cursor. */
  constructor(
    readonly canvas: HTMLCanvasElement,
    disableDrawing = false,
  ) {
    this.drawing = new SectionDrawing(canvas);
    this.gate = new DrawingGate(!disableDrawing, () => this.catchUp());
    this.animation = new SectionAnimation(this);
    this.input = new SectionInput(this);
    const { signal } = this.hooks;
    watchPixelRatio(() => this.onResize(), signal);
    // The graphics card may forget the picture, as when the computer sleeps.
    canvas.addEventListener('contextrestored', () => this.requestReDraw(), { signal });
  }

  /** Ends all that listens to the page or runs on display frames, and removes the sections. */
  dispose(): void {
    this.hooks.abort();
    this.input.dispose();
    this.animation.dispose();
    this.forgetDisplayFrame();
    this.disableDrawing();
    for (const { name } of this.sections) this.removeSection(name);
  }

  // ---- Sections ---------------------------------------------------------------------------------------------
  getSectionWithName<Name extends keyof KnownSections>(name: Name): KnownSections[Name] | undefined;
  getSectionWithName(name: string | undefined): CanvasSection | undefined;
  getSectionWithName(name: string | undefined): CanvasSection | undefined {
    return name === undefined ? undefined : this.byName.get(name);
  }

  doesSectionExist(name: string): boolean {
    return this.getSectionWithName(name) !== undefined;
  }

  addSection(section: CanvasSection): boolean {
    return this.addSections([section]).length > 0;
  }

  /** Returns those that could be added. */
  addSections<Section extends CanvasSection>(sections: readonly Section[]): Section[] {
    const added = sections.filter((section) => {
      const mistake = this.findMistake(section);
      if (mistake) logMistake(mistake);
      else this.byName.set(section.name, section);
      return !mistake;
    });
    if (added.length === 0) return [];
    this.sections = [...this.sections, ...added];
    for (const section of added) this.initialize(section);
    this.renewSectionsWhenAllowed();
    return added;
  }

  removeSection(name: string): boolean {
    const section = this.getSectionWithName(name);
    if (!section) return false;
    section.getTestDiv()?.remove();
    section.onRemove();
    this.sections = this.sections.filter((other) => other !== section);
    this.byName.delete(name);
    this.renewSectionsWhenAllowed();
    return true;
  }

  private findMistake(section: CanvasSection): string | undefined {
    const { name } = section;
    if (typeof name !== 'string' || !name.trim()) return 'Sections should have a "name" property.';
    if (this.doesSectionExist(name)) {
      return 'There is a section with the same name. Use doesSectionExist for existancy checks.';
    }
    if (reservedNames.includes(name.trim())) {
      return '"top", "left", "bottom" and "right" words are reserved. Choose another name for the section.';
    }
    return undefined;
  }

  private initialize(section: CanvasSection): void {
    section.context = this.drawing.context;
    section.documentTopLeft = this.viewedDocument.topLeft;
    section.containerObject = this;
    section.onInitialize();
  }

  // ---- Layout -----------------------------------------------------------------------------------------------
  /** Without a size, the canvas fills its parent. */
  onResize(widthCssPixels?: number, heightCssPixels?: number): void {
    const { canvas } = this;
    const parent = canvas.parentElement;
    const ratio = window.devicePixelRatio;
    const isNewRatio = ratio !== app.dpiScale;
    const room = widthCssPixels && heightCssPixels ? undefined : parent?.getBoundingClientRect();
    const width = Math.floor((widthCssPixels || room?.width || 0) * ratio);
    const height = Math.floor((heightCssPixels || room?.height || 0) * ratio);
    app.dpiScale = ratio;
    app.roundedDpiScale = Math.round(ratio);
    // On phones, panel and keyboard come and go. What they cover is kept: another size takes a phone several frames.
    const isCovered = mode.isMobile() && width === canvas.width && height < canvas.height && !isNewRatio;
    if (!isCovered && (width !== canvas.width || height !== canvas.height)) {
      this.drawing.resize(width, height);
      // What is drawn first on a new canvas takes a browser long, and nobody sees it before the next display frame.
      requestAnimationFrame(() => this.drawing.clearIfEmpty());
    }
    // Whole pixels of the display, also where the ratio is a fraction.
    canvas.style.width = `${(width / ratio).toFixed(4)}px`;
    canvas.style.height = `${(canvas.height / ratio).toFixed(4)}px`;
    this.input.reset();
    this.right = width;
    this.bottom = height;
    this.reNewAllSections();
    if (isNewRatio) this.onPixelRatioChange?.();
  }

  getViewSize(): Pair {
    return [this.right, this.bottom];
  }

  /** Lays all sections out anew. */
  reNewAllSections(redraw = true): void {
    // In a hidden frame, sections would get sizes below zero, and be in each other's way later.
    if (this.right === 0) return;
    this.sections = [...this.sections].sort(byProcessingOrder);
    placeSections(this.sections, [this.right, this.bottom], this.viewedDocument);
    for (const section of this.sections) section.onResize();
    this.applyDrawingOrders();
    if (this.testing) mirrorSections(this.sections, this.canvas);
    if (!redraw) return;
    if (this.drawingAllowed()) this.drawSections();
    else this.setDirty();
  }

  applyDrawingOrders(): void {
    this.sections = [...this.sections].sort(byDrawingOrder);
  }

  updateBoundSectionLists(): void {
    renewBoundLists(this.sections);
  }

  /** For when sections have other neighbours or another order. */
  renewBoundSections(): void {
    this.updateBoundSectionLists();
    this.reNewAllSections();
  }

  private renewSectionsWhenAllowed(): void {
    if (this.drawingAllowed()) {
      this.renewBoundSections();
    } else {
      this.gate.areSectionsDirty = true;
      this.setDirty();
    }
  }

  // ---- The document in view ---------------------------------------------------------------------------------
  /** The visible part of the document begins at the top left of this section. */
  setDocumentAnchorSection(name: string): void {
    this.viewedDocument.anchorSectionName = this.doesSectionExist(name) ? name : undefined;
    if (!this.viewedDocument.anchorSectionName) this.viewedDocument.anchor = undefined;
  }

  getDocumentAnchorSection(): CanvasSection | undefined {
    return this.getSectionWithName(this.viewedDocument.anchorSectionName);
  }

  setDocumentBounds(bounds: readonly [x1: number, y1: number, x2: number, y2: number]): void {
    this.viewedDocument.setBounds(bounds);
    const topLeft = this.getDocumentTopLeft();
    app.file.viewedRectangle = [...topLeft, ...this.getDocumentSize()] satisfies Rectangle;
    for (const section of this.sections) {
      if (section.documentObject) this.viewedDocument.locate(section);
      section.onNewDocumentTopLeft(topLeft);
    }
  }

  getDocumentTopLeft(): Pair {
    return [...this.viewedDocument.topLeft];
  }

  getDocumentSize(): Pair {
    return this.viewedDocument.size;
  }

  isDocumentObjectVisible(section: CanvasSection): boolean {
    return this.viewedDocument.isInView(section);
  }

  locateDocumentObject(section: CanvasSection): void {
    this.viewedDocument.locate(section);
    if (this.testing) mirrorSections([section], this.canvas);
  }

  // ---- Drawing ----------------------------------------------------------------------------------------------
  getContext(): CanvasRenderingContext2D {
    return this.drawing.context;
  }

  /** Draws now, whatever is paused. Most callers want `requestReDraw`. */
  drawSections(elapsedMs?: number): void {
    this.forgetDisplayFrame();
    this.drawing.draw(this.sections, elapsedMs);
  }

  /** Draws at once, or when drawing goes on. An animation draws everything anyway. */
  requestReDraw(): void {
    if (!this.drawingAllowed()) this.setDirty();
    else if (this.animation.sectionName === undefined) this.drawSections();
  }

  /** Asks for a redraw at the end of the pause. */
  setDirty(): void {
    this.gate.isDirty = true;
  }

  /** Lets a section draw from its (0, 0) although it isn't its turn. */
  setPenPosition(section: CanvasSection): void {
    this.drawing.movePenTo(section);
  }

  setClearColor(color: string): void {
    this.drawing.clearColor = color;
  }

  getClearColor(): string {
    return this.drawing.clearColor;
  }

  /** While the tiles of a new zoom level are awaited, redraws leave the old picture under them. */
  setZoomChanged(isChanged: boolean): void {
    this.drawing.isZoomChanged = isChanged;
  }

  isZoomChanged(): boolean {
    return this.drawing.isZoomChanged;
  }

  drawingAllowed(): boolean {
    return this.gate.isOpen;
  }

  pauseDrawing(): void {
    this.gate.pause();
  }

  /** With `topLevel`, ends all pauses: a batch of messages is done. */
  resumeDrawing(topLevel = false): void {
    this.isBatchDone = topLevel;
    this.gate.resume(topLevel);
    this.isBatchDone = false;
  }

  disableDrawing(): void {
    this.gate.disable();
  }

  enableDrawing(): void {
    this.gate.enable();
  }

  /** Does what waited while drawing was not allowed. */
  private catchUp(): void {
    const { gate } = this;
    if (gate.areSectionsDirty) {
      gate.areSectionsDirty = false;
      this.updateBoundSectionLists();
      this.reNewAllSections(false);
    }
    // Scrolling may pause drawing itself, which forgets the mark.
    const { isDirty } = gate;
    this.getSectionWithName('scroll')?.completePendingScroll();
    const isDrawingDue = isDirty || gate.isDirty;
    if (isDrawingDue && this.isBatchDone) this.drawWithDisplayFrame();
    else if (isDrawingDue) this.requestReDraw();
    gate.isDirty = false;
  }

  /** For what may change several times until then: nobody would see what is drawn in between. */
  drawWithDisplayFrame(): void {
    this.displayFrame ??= requestAnimationFrame(() => {
      this.displayFrame = undefined;
      this.requestReDraw();
    });
  }

  private forgetDisplayFrame(): void {
    if (this.displayFrame !== undefined) cancelAnimationFrame(this.displayFrame);
    this.displayFrame = undefined;
  }

  // ---- Animation --------------------------------------------------------------------------------------------
  startAnimating(sectionName: string, durationMs: number): boolean {
    return this.animation.start(sectionName, durationMs);
  }

  stopAnimating(): void {
    this.animation.stop();
  }

  resetAnimation(sectionName: string): void {
    this.animation.reset(sectionName);
  }

  // ---- Input ------------------------------------------------------------------------------------------------
  get draggingSomething(): boolean {
    return this.input.draggingSomething;
  }

  /** How far the drag has come from the press. */
  get dragDistance(): Pair | undefined {
    return this.input.dragDistance;
  }

  /**
   * Takes the input of an element that lies over the canvas, before the element's own listeners. Moves and releases
   * are always taken from the whole page.
   */
  mirrorInputOf(element: HTMLElement): void {
    this.input.listenTo(element, { capture: true });
  }

  /** Whether the pointer is at something that one changes the document with. */
  isToolAt(event: PointerInput): boolean {
    return this.input.isToolAt(event);
  }

  stopPropagating(sectionName: string): void {
    this.input.stopPropagating(sectionName);
  }
}
