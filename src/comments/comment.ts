import { Bounds, Point, type Rectangle } from '../base/geometry';
import { CanvasSection, type Pair, type PointerInput } from '../canvas/canvas-section';
import { CSections } from '../canvas/sections-table';
import type { PaneFrame } from '../canvas/zoom-frame';
import { isCommentSelected } from '../map/control-focus';
import { wayIntoView } from '../map/way-into-view';
import { CommentBox } from './box';
import type { Comments } from './comments';
import { unsavedId, type CommentRecord } from './records';
import { SlideMarker } from './slide-marker';

const highlightedTextColor = '#777777';
/** An empty place in the text can be seen, too. */
const leastWidthCorePixels = 3;
/** As in the style sheet, or a click beside the marker would be one on it. */
const markerSizeCssPixels = 26;
/** The pointer gets from a cell onto its box. */
const overlapCssPixels = 3;
/** A pointer that only crosses a cell gets on to the next one in that time, which the box would lie over. */
const restMs = 300;
/** The pointer gets from the cell to its box in that time, even across the corner of another cell. */
const timeToReachBoxMs = 400;

export const goneNotice = (): string => _('This comment has been deleted. Your text becomes a new one.');
export const overtakenNotice = (): string =>
  _('Others have changed this comment. If you save, your text replaces theirs:');

/**
 * A comment or a tracked change in the document: it marks what it is about, and hears of clicks there. What one reads and
 * writes is its box, which is made when somebody first sees it.
 */
export class Comment extends CanvasSection {
  override documentObject = true;
  override readonly docLayer: Comments['docLayer'];
  private isLost = false;
  private isAdrift = false;
  private isHighlighted = false;
  private shownBox: CommentBox | undefined;
  /** In a panel or a pop-up. */
  private copies: CommentBox[] = [];
  private marker: SlideMarker | undefined;
  /** In a sheet, until the box shows or goes. */
  private hovering: ReturnType<typeof setTimeout> | undefined;

  constructor(
    public data: CommentRecord,
    readonly comments: Comments,
  ) {
    super({ ...CSections.Comment, name: data.id === unsavedId ? 'new comment' : `comment ${data.id}` });
    this.docLayer = comments.docLayer;
  }

  override onInitialize(): void {
    this.updatePosition();
  }

  override onRemove(): void {
    clearTimeout(this.hovering);
    for (const box of this.boxes) box.remove();
    this.marker?.hide();
  }

  // ---- The box ----------------------------------------------------------------------------------------------

  /** Undefined until somebody has seen it. */
  get existingBox(): CommentBox | undefined {
    return this.shownBox;
  }

  get box(): CommentBox {
    this.shownBox ??= new CommentBox(this.comments, this.data);
    return this.shownBox;
  }

  get boxes(): CommentBox[] {
    return this.shownBox ? [this.shownBox, ...this.copies] : this.copies;
  }

  /** For a panel or a pop-up. What is being written goes on there. */
  createCopy(options: { isRoot?: boolean; hasMenu?: boolean } = {}): CommentBox {
    const copy = new CommentBox(this.comments, this.data, { ...options, isCopy: true });
    if (this.shownBox?.isEdit) copy.goOnFrom(this.shownBox);
    this.copies = [...this.copies.filter(({ container }) => container.isConnected), copy];
    return copy;
  }

  /** The copies are about to go, and what is being written there goes on here. */
  takeBackWriting(): void {
    for (const copy of this.copies) copy.closeMenu();
    const copy = this.copies.find(({ isEdit }) => isEdit);
    if (copy) this.box.goOnFrom(copy);
  }

  /** Somebody writes in it. */
  get isEdit(): boolean {
    return this.data.id === unsavedId || this.boxes.some(({ isEdit }) => isEdit);
  }

  /** Its user has the keyboard there, perhaps in another window for a while. */
  get isInUse(): boolean {
    return app.view.commentHasFocus || this.boxes.some((box) => box.hasFocus());
  }

  /** The core does not have it any more, but its user still writes in it, and reads so there. */
  get isGone(): boolean {
    return this.isLost;
  }

  set isGone(isGone: boolean) {
    this.isLost = isGone;
    for (const box of this.boxes) box.setData(box.data);
    if (isGone) this.comments.place.lose();
  }

  /** What is written in it becomes a new comment where the core has its selection. Slides have names. */
  get needsSelection(): boolean {
    return (this.isLost || this.data.id === unsavedId) && this.partIndex < 0;
  }

  /** The core has something else selected now, and only its user knows what it is about. */
  get isStray(): boolean {
    return this.isAdrift;
  }

  set isStray(isStray: boolean) {
    this.isAdrift = isStray;
    for (const box of this.boxes) box.setData(box.data);
  }

  /** For whoever writes in it: why leaving it is not enough to save that. */
  get notice(): string {
    const choose = _('Select what your comment is about, and then save it.');
    const isOvertaken = this.boxes.some((box) => box.isOvertaken);
    return [this.isLost && goneNotice(), this.isAdrift && choose, isOvertaken && overtakenNotice()]
      .filter(Boolean)
      .join(' ');
  }

  setData(data: CommentRecord): void {
    this.data = data;
    this.isLost = false;
    this.isAdrift = false;
    this.updatePosition();
    for (const box of this.boxes) box.setData(data);
  }

  /** It is about what is selected now. */
  followSelection(): void {
    this.docLayer.newAnnotation(this.data);
    this.updatePosition();
    for (const box of this.boxes) box.setData(this.data);
  }

  // ---- Where it is ------------------------------------------------------------------------------------------

  /** The slide that it is on, or -1. Slides come and go before it. */
  get partIndex(): number {
    return this.docLayer.slides?.slideIds.indexOf(this.data.parthash ?? '') ?? -1;
  }

  /** Where all slides are in view, its own always is. */
  get isOnShownSlide(): boolean {
    const { partIndex, docLayer } = this;
    return partIndex >= 0 && (app.file.fileBasedView || partIndex === docLayer.selectedPart);
  }

  /** Where all slides stand below each other, each begins further down. */
  get yAddition(): number {
    const { docLayer } = this;
    if (!app.file.fileBasedView) return 0;
    return this.partIndex * (docLayer.partHeightTwips + docLayer.spaceBetweenPartsTwips);
  }

  /** The height in the document where the box belongs, in core pixels. */
  get anchorY(): number {
    return Math.round((this.data.anchorPos[1] + this.yAddition) * app.twipsToPixels);
  }

  /** Also called when it cannot be seen now, as when its slide is not shown. */
  updatePosition(): void {
    const { docLayer } = this;
    this.showSection = this.comments.isShown(this);
    if (docLayer.isSpreadsheet()) this.placeInSheet();
    else if (docLayer.isText()) this.placeInText();
    else this.placeOnSlide();
    this.isVisible = this.containerObject.isDocumentObjectVisible(this);
  }

  private placeInText(): void {
    const { rectanglesOriginal } = this.data;
    if (rectanglesOriginal.length === 0) return;
    const [x, y, width, height] = this.toCorePixels(rectanglesOriginal.reduce(enclose));
    this.size = [Math.max(5, width), height];
    this.setPosition(x, y);
  }

  private placeOnSlide(): void {
    const { rectangle } = this.data;
    if (!rectangle) return;
    const [x, y] = this.toCorePixels(rectangle);
    const side = markerSizeCssPixels * app.dpiScale;
    this.size = [side, side];
    this.setPosition(x, y);
    // What one writes stays open on other slides, but has nothing to do with what is there.
    this.showSection = this.isOnShownSlide;
    if (this.showSection) {
      this.marker ??= new SlideMarker(this);
      this.marker.show();
    } else this.marker?.hide();
  }

  private placeInSheet(): void {
    const { cellPos } = this.data;
    if (!cellPos) return;
    const [x, y, width, height] = this.toCorePixels(cellPos);
    const split = this.docLayer.getSplitPanesContext()?.getSplitPos();
    const place: Pair = [x, y];
    for (const [axis, splitCssPixels] of [split?.x ?? 0, split?.y ?? 0].entries()) {
      const frozenEnd = splitCssPixels * app.dpiScale;
      const scrolled = this.documentTopLeft[axis]!;
      // What is frozen stays where it is on the screen, and covers what scrolls below it.
      if (place[axis]! < frozenEnd) place[axis]! += scrolled;
      else if (frozenEnd > 0 && place[axis]! - scrolled < frozenEnd) this.showSection = false;
    }
    this.size = [width, height];
    this.setPosition(...place);
  }

  private toCorePixels([x, y, width, height]: Rectangle): Rectangle {
    const scale = app.twipsToPixels;
    const top = Math.round((y + this.yAddition) * scale);
    return [Math.round(x * scale), top, Math.round(width * scale), Math.round(height * scale)];
  }

  /** Whether the place in the document, in core pixels, is on what the comment is about. */
  includes([x, y]: Pair): boolean {
    return this.marks().some(
      ([left, top, width, height]) => x >= left && x <= left + width && y >= top && y <= top + height,
    );
  }

  /** The marked text, in the document. */
  private marks(): Rectangle[] {
    return this.data.rectanglesOriginal.map((rectangle) => {
      const [x, y, width, height] = this.toCorePixels(rectangle);
      return [x, y, Math.max(leastWidthCorePixels, width), height];
    });
  }

  // ---- How it looks in the document -------------------------------------------------------------------------

  /** For texts. */
  drawMarks(context: CanvasRenderingContext2D, { area, origin, scale }: PaneFrame): void {
    const { comments, data, position, size } = this;
    const isInSight = area.intersects(new Bounds(position, [position[0] + size[0], position[1] + size[1]]));
    // The core marks changes itself.
    if (!isInSight || data.change || !comments.isShown(this) || !comments.marksText(this)) return;
    context.globalAlpha = 0.25;
    context.fillStyle = this.isHighlighted ? highlightedTextColor : comments.authors.colorOf(data.author);
    for (const [x, y, width, height] of this.marks())
      context.fillRect((x - origin.x) * scale, (y - origin.y) * scale, width * scale, height * scale);
    context.globalAlpha = 1;
  }

  highlight(): void {
    if (this.docLayer.isSpreadsheet()) {
      this.backgroundColor = highlightedTextColor;
      this.backgroundOpacity = 0.25;
    }
    this.isHighlighted = true;
    this.bringIntoView();
    this.containerObject.requestReDraw();
  }

  /** Who has it before their eyes keeps the view. */
  private bringIntoView(): void {
    const { map, sheets } = this.docLayer;
    const start = new Point(...this.position);
    const end = start.add(this.size);
    const cells = sheets?.cells.view;
    if (cells) {
      cells.scrollBy(cells.distanceToCell(new Bounds(start, end)));
      return;
    }
    const view = map.getPixelBounds();
    const area = new Bounds(start.divideBy(app.dpiScale), end.divideBy(app.dpiScale));
    map.fire('scrollto', view.min.add(wayIntoView(area, view)));
  }

  removeHighlight(): void {
    if (!this.isHighlighted) return;
    this.isHighlighted = false;
    this.backgroundColor = undefined;
    this.backgroundOpacity = 1;
    this.containerObject.requestReDraw();
  }

  // ---- The pointer ------------------------------------------------------------------------------------------

  override onClick(point: Pair, event: PointerInput): void {
    const { docLayer } = this;
    if (docLayer.isSpreadsheet()) {
      // One works in the cell.
      if (mode.isDesktop()) clearTimeout(this.hovering);
      return;
    }
    const [left, top] = this.position;
    // The uppermost of those there hears of the click, whatever it was on.
    const comment = docLayer.isText() ? this.comments.findAt([left + point[0], top + point[1]]) : this;
    // In a changed text, one goes on writing, and the core tells which change the caret is in.
    if (!comment || comment.data.change) return;
    this.comments.selectById(comment.data.id);
    this.comments.openThread(comment.data.id);
    // A click on the document ends the selection.
    event.stopPropagation();
    this.stopPropagating();
  }

  /** A finger on a slide makes no click. */
  override onMouseUp(point: Pair, event: PointerInput): void {
    if (mode.isDesktop() || this.containerObject.draggingSomething) return;
    const { docLayer } = this;
    if (mode.isMobile() && !docLayer.isSpreadsheet() && !docLayer.isText()) this.comments.openPanel(this);
    this.read();
    this.onClick(point, event);
  }

  override onMouseEnter(): void {
    clearTimeout(this.hovering);
    this.hovering = setTimeout(() => this.read(), restMs);
  }

  /** In a sheet, where the box only stands beside its cell while somebody is there with the pointer or the keyboard. */
  read(): void {
    clearTimeout(this.hovering);
    if (!this.reactsToHover()) return;
    const { selectedComment } = this.comments;
    if (selectedComment?.isEdit) return;
    if (selectedComment !== this) selectedComment?.existingBox?.hide();
    this.comments.selectById(this.data.id);
    this.showBesideCell();
  }

  /** Without a point, the pointer has left the canvas, perhaps for the box. */
  override onMouseLeave(point: Pair | undefined): void {
    if (!point && this.existingBox?.isShown) return;
    clearTimeout(this.hovering);
    this.hovering = setTimeout(() => this.hideUnlessRead(), timeToReachBoxMs);
  }

  private hideUnlessRead(): void {
    const { existingBox: box } = this;
    // Its menu belongs to it.
    const isRead = box?.container.matches(
      ':hover, :focus-visible, :has(:focus-visible, [aria-expanded=true])',
    );
    const isCopied = box?.hasFocus() && isCommentSelected();
    // The keyboard would go back to another cell than the one that was clicked.
    const isMeant = isCopied || this.comments.isAtOtherCell;
    if (this.reactsToHover() && !isRead && !isMeant) box?.hide();
  }

  private reactsToHover(): boolean {
    const { docLayer, selectedComment } = this.comments;
    if (!docLayer.isSpreadsheet() || this.data.tab !== docLayer.selectedPart || this.isEdit) return false;
    return selectedComment?.data.id !== unsavedId;
  }

  /** For sheets, where the boxes do not stand in a column. */
  showBesideCell(): void {
    const { box, data } = this;
    const room = document.getElementById('comment-area');
    if (!data.cellPos || !room || mode.isMobile()) return;
    if (box.container.parentElement !== room) {
      room.append(box.container);
      box.container.addEventListener('mouseenter', () => clearTimeout(this.hovering));
      for (const type of ['mouseleave', 'focusout'] as const)
        box.container.addEventListener(type, () => this.onBoxLeft());
    }
    const [left, top, width] = [...this.myTopLeft, this.size[0]].map((side) => side / app.dpiScale) as [
      number,
      number,
      number,
    ];
    const before = left - box.width + overlapCssPixels;
    const behind = left + width - overlapCssPixels;
    const isBefore = this.isSheetRTL() ? before >= 0 : behind + box.width > room.clientWidth;
    // Its user has yet to select a cell, and sees them all.
    const edge = this.isSheetRTL() ? 0 : room.clientWidth;
    // The cell may be out of view while somebody writes about it.
    const keepWithin = (place: number, end: number): number => Math.round(Math.max(0, Math.min(place, end)));
    box.moveTo(
      keepWithin(this.isStray ? edge : isBefore ? before : behind, room.clientWidth - box.width),
      keepWithin(top, room.clientHeight - box.height),
    );
    box.show();
  }

  /** The document does not hear of a pointer that leaves the box. */
  private onBoxLeft(): void {
    clearTimeout(this.hovering);
    // Only then does the browser know which element has the focus.
    this.hovering = setTimeout(() => this.hideUnlessRead());
  }

  /** The pointer may have left the box for it. */
  onMenuClosed(): void {
    if (mode.isDesktop()) this.hideUnlessRead();
  }
}

/** The smallest rectangle around both. */
function enclose(
  [x, y, width, height]: Rectangle,
  [otherX, otherY, otherWidth, otherHeight]: Rectangle,
): Rectangle {
  const left = Math.min(x, otherX);
  const top = Math.min(y, otherY);
  const right = Math.max(x + width, otherX + otherWidth);
  return [left, top, right - left, Math.max(y + height, otherY + otherHeight) - top];
}
