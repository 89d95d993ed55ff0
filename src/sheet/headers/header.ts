import { addressOf } from '../../base/cell-address';
import { Point } from '../../base/geometry';
import { CanvasSection, type Pair, type PointerInput } from '../../canvas/canvas-section';
import type { SectionKind } from '../../canvas/sections-table';
import { VYNModifier } from '../../channel/key-codes';
import { isWritingBeside } from '../../map/control-focus';
import type { DocumentMap } from '../../map/map';
import type { SheetLayer } from '../sheet-layer';
import { axisViewOf } from './axis-view';
import { HeaderInfo, type HeaderEntry } from './header-info';
import { HeaderLook } from './header-look';
import { createHeaderMenu } from './header-menu';
import { HeaderPainter, type HeaderView } from './header-painter';
import { MeantEntries, type ToldEntries } from './meant-entries';
import { onRest } from './resting-finger';
import { isPointingOn, isWritingFormula, pointAtWhole, unlessPointing } from './whole-references';

/** How far before and behind an entry's end one can take hold of it, in CSS pixels, and how far before a grip's. */
const edgePixels = 3;
const gripPixels = 15;
const defaultZoom = 10;

/**
 * The letters above the columns, or the numbers beside the rows. One selects them, changes their size and opens their
 * menu here.
 */
export abstract class Header extends CanvasSection {
  override readonly isTool = true;
  override size: Pair = [0, 0];

  map!: DocumentMap;
  headerInfo!: HeaderInfo;
  /** Stays when the pointer goes to where no entry is, until it leaves the header. */
  mouseOverEntry: HeaderEntry | undefined;
  /** Whose end the pointer can take hold of. */
  private edgeEntry: HeaderEntry | undefined;
  /** Whose end it has taken hold of. */
  dragEntry: HeaderEntry | undefined;
  /** Up to which entry the pointer has selected, while it is dragged. */
  private lastDragged: number | undefined;
  /** Where the user was before they clicked the end of an entry that is not selected. */
  private cellBefore: Point | undefined;
  /** The first that one has given to a formula. */
  private pointedFrom = 0;
  /** Goes on with that when the sheet has scrolled under the pointer. */
  private selectOn: (() => void) | undefined;
  private pointer: Pair | undefined;
  private dragDistance: Pair | undefined;
  private isInfoStale = true;
  private readonly meant: MeantEntries;
  private look!: HeaderLook;
  private painter!: HeaderPainter;
  private readonly hooks = new AbortController();

  constructor(
    kind: SectionKind,
    override readonly docLayer: SheetLayer,
    readonly isColumn: boolean,
  ) {
    super(kind);
    this.meant = new MeantEntries(`vyn .vyn:Select${isColumn ? 'Column' : 'Row'} `, () => this.readTold());
  }

  protected readTold(): ToldEntries {
    const { cells, isWriting } = this.docLayer;
    const { x: column, y: row } = cells.cursor.cell;
    return { ranges: this.headerInfo.selectedRanges, current: this.isColumn ? column : row, isWriting };
  }

  protected abstract readonly className: string;
  protected abstract readonly menuItems: readonly string[];
  protected abstract labelOf(index: number): string;
  /** Has the core select a whole column or row. False when that can't be done now. */
  protected abstract select(index: number, modifier: number): boolean;
  /** An entry's end was dragged and gives it another size, in hundredths of a millimetre. */
  protected abstract resizeEntry(index: number, size: number): void;
  protected abstract setOptimalSize(index: number): boolean;

  override onInitialize(): void {
    const { docLayer } = this;
    this.map = docLayer.map;
    this.look = new HeaderLook(this.className);
    this.painter = new HeaderPainter(this.look, (index) => this.labelOf(index));
    this.backgroundColor = this.look.backgroundColor;
    this.headerInfo = new HeaderInfo(docLayer, this.isColumn);
    for (const type of [
      'move',
      'zoomchanged',
      'sheetgeometrychanged',
      'splitposchanged',
      'userplace',
    ] as const)
      this.map.on(type, () => this.update(), this.hooks.signal);
    this.map.on('move', () => this.selectOn?.(), this.hooks.signal);
  }

  override onRemove(): void {
    this.hooks.abort();
  }

  // ---- What is in view --------------------------------------------------------------------------------------

  /** What the entries show has changed. However often that is said, they are drawn once. */
  update(): void {
    this.isInfoStale = true;
    this.meant.onNews();
    const { containerObject: container } = this;
    if (container.drawingAllowed()) this.docLayer.painter.update();
    else container.setDirty();
  }

  override onNewDocumentTopLeft(): void {
    this.update();
  }

  override onResize(): void {
    this.isInfoStale = true;
  }

  private get axis(): 0 | 1 {
    return this.isColumn ? 0 : 1;
  }

  private get isMirrored(): boolean {
    return this.isColumn && this.isSheetRTL();
  }

  private get info(): HeaderInfo {
    const view = axisViewOf(this, this.docLayer, this.isColumn);
    const isInZoom = view.scale !== 1;
    if (!this.isInfoStale && !isInZoom) return this.headerInfo;
    this.isInfoStale = isInZoom;
    this.headerInfo.update(view, this.size[this.axis]);
    // Another entry may have come under a pointer that rests.
    if (this.mouseOverEntry?.isOver && this.pointer)
      this.setOver(this.entryAtPoint(this.pointer, this.headerInfo)?.entry);
    return this.headerInfo;
  }

  /** What lies under a point of the section, and whose end one can take hold of there. */
  entryAtPoint(point: Pair, info = this.info): { entry: HeaderEntry; edgeOf?: HeaderEntry } | undefined {
    // From here on, all sheets run from left to right.
    const position = this.isMirrored ? this.size[0] - 1 - point[0] : point[this.axis];
    const edge = edgePixels * app.dpiScale;
    let previous: HeaderEntry | undefined;
    let found: { entry: HeaderEntry; edgeOf?: HeaderEntry } | undefined;
    info.forEachElement((entry) => {
      const start = entry.pos - entry.size;
      if (start <= position && position < entry.pos) {
        const isWide = hasGrip(entry) || mode.isMobile();
        const isAtEnd = position >= entry.pos - (isWide ? gripPixels * app.dpiScale : edge);
        found = { entry, edgeOf: isAtEnd ? entry : position < start + edge ? previous : undefined };
      }
      previous = entry;
      return found !== undefined;
    });
    return found;
  }

  // ---- Drawing ----------------------------------------------------------------------------------------------

  override onDraw(): void {
    const view = this.createView();
    this.painter.drawEntries(view, this.info.elements.values());
    this.painter.drawEdge(view, !this.isColumn && this.isSheetRTL());
    this.drawResizeLineIfNeeded();
  }

  private createView(): HeaderView {
    return {
      context: this.context,
      size: this.size,
      isColumn: this.isColumn,
      isMirrored: this.isMirrored,
      fontPixels: this.getFontSize(),
      gripPixels: gripPixels * app.dpiScale,
      hasGrip: (entry) => hasGrip(entry) && !this.inResize(),
    };
  }

  getFontSize(): number {
    const scale = this.map.getZoomScale(this.map.getZoom(), defaultZoom);
    return Math.round((scale < 0.68 ? 8 : scale < 0.8 ? 10 : 12) * app.dpiScale);
  }

  /** Draws one entry at once, and nothing else. */
  private redraw(entry: HeaderEntry): void {
    if (!this.containerObject.drawingAllowed()) return;
    this.containerObject.setPenPosition(this);
    this.painter.drawEntries(this.createView(), [entry]);
    this.context.resetTransform();
  }

  /** Shows through the whole sheet where the entry will end. */
  drawResizeLineIfNeeded(): void {
    if (!this.inResize()) return;
    const { context, size, myTopLeft, containerObject: container } = this;
    const line = app.roundedDpiScale;
    const end = this.isMirrored ? size[0] - this.dragEntry!.pos : this.dragEntry!.pos - line;
    const position = end + this.dragDistance![this.axis];
    context.fillStyle = 'darkblue';
    if (this.isColumn) context.fillRect(position, size[1], line, container.bottom);
    else if (this.isSheetRTL()) context.fillRect(-myTopLeft[0], position, myTopLeft[0], line);
    else context.fillRect(size[0], position, container.right, line);
  }

  // ---- Pointer ----------------------------------------------------------------------------------------------

  /** An entry is being given another size. */
  inResize(): boolean {
    return this.containerObject.draggingSomething && Boolean(this.dragEntry && this.dragDistance);
  }

  override onMouseEnter(): void {
    this.setCursor(this.look.cursor);
  }

  override onMouseLeave(): void {
    this.pointer = undefined;
    this.setOver(undefined);
    this.mouseOverEntry = undefined;
    this.edgeEntry = undefined;
    this.setCursor('default');
  }

  override onMouseMove(point: Pair, dragDistance?: Pair, event?: PointerInput): void {
    if (this.containerObject.draggingSomething) {
      this.dragDistance = dragDistance;
      if (!this.dragEntry) {
        if (event?.type === 'mousemove') this.dragSelection(point, event);
        return;
      }
      // The pointer may be over the cells by now.
      this.map.getContainer().style.cursor = this.look.resizeCursor;
      this.docLayer.painter.update();
      return;
    }
    this.dragDistance = undefined;
    this.pointer = point;
    const { entry, edgeOf } = this.entryAtPoint(point) ?? {};
    const previous = this.mouseOverEntry;
    if (previous !== entry || !entry?.isOver) {
      this.setOver(entry);
      if (previous && previous !== entry) this.redraw(previous);
      if (entry) this.redraw(entry);
    }
    if (Boolean(edgeOf) !== Boolean(this.edgeEntry))
      this.setCursor(edgeOf ? this.look.resizeCursor : this.look.cursor);
    this.edgeEntry = edgeOf;
  }

  private dragSelection(point: Pair, event: PointerInput): void {
    const { map, axis, isColumn } = this;
    this.selectOn = () => this.selectUpTo(point, event);
    this.selectOn();
    const pos = map.getSize().divideBy(2);
    pos[isColumn ? 'x' : 'y'] = point[axis] / app.dpiScale;
    map.fire('handleautoscroll', { pos, map });
  }

  /** From the pressed entry on. Whoever drags beyond the header means its end. */
  private selectUpTo(point: Pair, event: PointerInput): void {
    const place = Math.max(0, Math.min(point[this.axis], this.size[this.axis] - 1));
    const index = this.entryAtPoint([place, place])?.entry.index;
    const pressed = this.mouseOverEntry?.index;
    if (index === undefined || pressed === undefined || index === this.lastDragged) return;
    if (!this.map.isPermissionEdit()) return;
    if (this.lastDragged === undefined) {
      this.choose(pressed, modifierOf(event));
      this.lastDragged = pressed;
    }
    if (index !== this.lastDragged) this.choose(index, modifierOf(event) | VYNModifier.SHIFT);
    this.lastDragged = index;
  }

  private setOver(entry: HeaderEntry | undefined): void {
    if (this.mouseOverEntry) this.mouseOverEntry.isOver = false;
    if (!entry) return;
    // Nobody tells that a finger has left.
    entry.isOver = mode.isDesktop();
    this.mouseOverEntry = entry;
  }

  private setCursor(cursor: string): void {
    this.containerObject.canvas.style.cursor = cursor;
  }

  override onMouseDown(point: Pair, event: PointerInput): void {
    this.onMouseMove(point);
    this.lastDragged = undefined;
    if (event.type === 'mousedown') {
      // No text of the page is selected.
      event.preventDefault();
      if (!isWritingBeside(this.map)) this.map.focus();
    }
    this.dragEntry = this.edgeEntry && { ...this.edgeEntry };
    if ('touches' in event) onRest(event, () => this.onContextMenu());
  }

  override onMouseUp(): void {
    const { draggingSomething, dragDistance } = this.containerObject;
    if (this.selectOn) this.map.fire('scrollvelocity', { vx: 0, vy: 0 });
    this.selectOn = undefined;
    if (!draggingSomething || !this.dragEntry) return;
    if (dragDistance) this.onDragEnd(dragDistance);
    this.dragEntry = undefined;
    this.map.getContainer().style.cursor = 'default';
    this.update();
  }

  onDragEnd(dragDistance: Pair): void {
    const distance = dragDistance[this.axis];
    const { docLayer } = this;
    if (distance === 0 || !this.dragEntry) return;
    let { index, origsize: size } = this.dragEntry;
    const next = this.info.getNextIndex(index);
    // Hidden ones come back when one drags where they are.
    if (this.info.isZeroSize(next)) {
      index = next;
      size = 0;
    }
    size = Math.max(0, size + (this.isMirrored ? -distance : distance));
    const twips = docLayer.cssPixelsToTwips(new Point(size, size).divideBy(app.dpiScale));
    this.resizeEntry(index, docLayer.twipsToHMM(twips.x));
    this.mouseOverEntry = undefined;
  }

  override onClick(_point: Pair, event: PointerInput): void {
    // For readers the core selects nothing, so nothing may look selected.
    if (!this.mouseOverEntry || !this.map.isPermissionEdit()) return;
    if (event.detail < 2) this.cellBefore = this.findCellToKeep();
    this.choose(this.mouseOverEntry.index, modifierOf(event));
  }

  /** Or gives it to the formula that waits for cells. */
  private choose(index: number, modifier: number): void {
    const { docLayer, isColumn } = this;
    const select = (): void => this.selectEntry(index, modifier);
    if (!isWritingFormula(docLayer)) {
      select();
      return;
    }
    const isDragged = this.lastDragged !== undefined;
    const isLonger = (modifier & VYNModifier.SHIFT) > 0 && (isDragged || isPointingOn());
    if (!isLonger) this.pointedFrom = index;
    pointAtWhole(docLayer, { isColumn, from: this.pointedFrom, to: index }, { isLonger, select });
  }

  private findCellToKeep(): Point | undefined {
    const { edgeEntry, docLayer } = this;
    const isKept = edgeEntry && !this.meant.has(edgeEntry.index) && app.socket!.delivery.isCellKnown;
    return isKept ? docLayer.cells.cursor.cell : undefined;
  }

  private selectEntry(index: number, modifier: number): void {
    this.meant.select(index, modifier, () => this.select(index, modifier));
  }

  override onDoubleClick(): void {
    const entry = this.edgeEntry ?? this.mouseOverEntry;
    if (!entry) return;
    const cellBefore = this.edgeEntry && this.cellBefore;
    unlessPointing(this.docLayer, () => {
      this.meant.select(entry.index, 0, () => this.setOptimalSize(entry.index));
      if (cellBefore) this.goBackTo(cellBefore);
    });
  }

  /** The core fits only what is selected. But what one types next is for the same cell as after dragging that end, and the view stays. */
  private goBackTo(cell: Point): void {
    const { map, docLayer } = this;
    if (cell.x < 0) return;
    map.sendVynCommand('.vyn:GoToCell', { ToPoint: { type: 'string', value: addressOf(cell) } });
    docLayer.ownSteps.stay();
  }

  // ---- Menu -------------------------------------------------------------------------------------------------

  override onContextMenu(): void {
    if (this.mouseOverEntry && this.pointer) this.openMenu(this.mouseOverEntry.index, this.pointer);
  }

  override onLongPress(): void {
    this.onContextMenu();
  }

  /** Opens the menu of the column or row with the cell cursor, for those who use the keyboard. */
  openMenuOfCurrent(): void {
    const index = this.meant.current;
    const [width, height] = this.size;
    // The current column or row may have scrolled out of sight.
    const { pos = 0, size = 0 } = this.info.getElementData(index) ?? {};
    const start = this.isMirrored ? width - pos : pos - size;
    this.openMenu(index, this.isColumn ? [start, height] : [width, start]);
  }

  private openMenu(index: number, [x, y]: Pair): void {
    if (!this.map.isPermissionEdit()) return;
    // The core does what one chooses to what is selected.
    if (!this.meant.has(index)) this.selectEntry(index, 0);
    const menu = createHeaderMenu(this.menuItems, (command) => this.map.sendVynCommand(command));
    const { left, top } = this.containerObject.canvas.getBoundingClientRect();
    const [sectionLeft, sectionTop] = this.myTopLeft;
    const at = { x: left + (sectionLeft + x) / app.dpiScale, y: top + (sectionTop + y) / app.dpiScale };
    // The press took the keyboard from the document, and the menu gives it back to whatever has it now.
    if (document.activeElement === document.body) this.map.focus(this.map.canAcceptKeyboardInput());
    this.map.fire('openmenu', { menu, at });
  }
}

/** In a low row it would leave no place to take hold of the row itself. */
function hasGrip({ isCurrent, size }: HeaderEntry): boolean {
  return isCurrent && size > 2 * gripPixels * app.dpiScale;
}

/** On a Mac, the command key adds to what is selected, and Ctrl opens the menu. */
function modifierOf({ shiftKey, ctrlKey, metaKey }: PointerInput): number {
  return (shiftKey ? VYNModifier.SHIFT : 0) + (ctrlKey || metaKey ? VYNModifier.CTRL : 0);
}
