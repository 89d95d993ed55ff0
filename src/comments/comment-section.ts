import { CanvasSection, type Pair } from '../canvas/canvas-section';
import { CSections } from '../canvas/sections-table';
import type { CanvasTileLayer } from '../document/canvas-tile-layer';
import type { CommentBox } from './box';
import type { Comment } from './comment';
import type { Comments } from './comments';
import { collapsedWidthCssPixels, CommentLayout } from './layout';
import { SlideArrows } from './slide-arrows';

const roomForBoxesCssPixels = 600;
/** With so little of the page out of view, its margin has room for small pictures. */
const coveredMarginCssPixels = 10;
/** Around a box that comes into view. */
const marginCssPixels = 10;

/**
 * The room of the comments beside the document. As a section of the canvas it hears of the view, and it keeps one CSS pixel
 * at the edge while there are boxes beside the page, or a strip where their small pictures would lie on the text.
 */
export class CommentSection extends CanvasSection {
  override interactable = false;
  override readonly docLayer: CanvasTileLayer;
  private readonly boxes: CommentLayout;
  private readonly slideArrows: SlideArrows;
  private documentWidth = 0;
  /** For when a zoom has ended. */
  private showWriting: (() => void) | undefined;

  constructor(private readonly comments: Comments) {
    super(CSections.CommentList);
    this.docLayer = comments.docLayer;
    this.anchor = ['top', 'right'];
    this.expand = ['bottom'];
    this.boxes = new CommentLayout(comments, this);
    this.slideArrows = new SlideArrows(comments);
  }

  override onInitialize(): void {
    const { map, ended } = this.docLayer;
    this.showSection = !mode.isMobile();
    map.on('zoomstart', () => (this.showWriting = this.boxes.holdWriting()), ended.signal);
    map.on('zoomend', () => this.onZoomEnd(), ended.signal);
    map.on('scrolllimits', () => this.onDocumentSize(), ended.signal);
    map.on('textmoved', ({ isFollowed }) => isFollowed && this.boxes.followText(), ended.signal);
  }

  override onRemove(): void {
    this.boxes.remove();
    this.slideArrows.remove();
  }

  /** There are other comments now, or others are shown. */
  update(): void {
    this.checkSize();
    this.layout();
  }

  /** Places the boxes, soon or now. */
  layout(now?: boolean): void {
    this.boxes.layout(now);
  }

  /** What somebody writes in view is still there when it has moved. */
  keepWriting(move: () => void): void {
    const show = this.boxes.holdWriting();
    move();
    this.layout(true);
    show();
  }

  // ---- The view ---------------------------------------------------------------------------------------------

  override onResize(): void {
    this.checkCollapseState();
    this.boxes.follow(this.documentTopLeft as Pair);
    this.layout();
    // The view has yet to learn how large it is.
    queueMicrotask(this.boxes.holdWriting());
  }

  override onNewDocumentTopLeft(topLeft: Pair): void {
    const { comments } = this;
    this.boxes.follow(topLeft);
    if (!this.docLayer.isSpreadsheet()) return;
    comments.selectedComment?.existingBox?.hide();
    for (const comment of comments.list.all) comment.updatePosition();
    // What is being written goes along with its cell.
    this.layout(true);
  }

  /** Its pages may be wider now, or narrower, and the boxes stand beside them. */
  private onDocumentSize(): void {
    const [width] = app.file.size.pixels;
    if (width !== this.documentWidth) {
      this.documentWidth = width;
      this.checkCollapseState();
      this.layout();
    }
    this.boxes.keepRoom();
  }

  private onZoomEnd(): void {
    this.comments.threadPopup.close();
    this.checkCollapseState();
    this.comments.updatePositions();
    this.layout(true);
    this.showWriting?.();
  }

  /** The box of a selected thread begins at the height of its text. Beside a small picture, one reads it where there is room. */
  bringIntoView({ anchorY, data, existingBox }: Comment): void {
    const [, top, , height] = app.file.viewedRectangle;
    const end = anchorY + (existingBox?.height ?? 0) * app.dpiScale;
    const place = anchorY / app.dpiScale;
    if (this.isCollapsed)
      this.showBox({ top: place, height: (data.anchorPos[3] * app.twipsToPixels) / app.dpiScale });
    else if (anchorY < top || end > top + height) this.scrollTo(place);
  }

  /** Moves the view no further than it must. Of a box that is higher, one sees the end, where one writes. */
  showBox({ top, height }: Pick<CommentBox, 'top' | 'height'>): void {
    const { y } = this.docLayer.map.scrollOffset();
    const viewHeight = app.file.viewedRectangle[3] / app.dpiScale;
    const wanted = Math.max(top + height + marginCssPixels - viewHeight, Math.min(y, top - marginCssPixels));
    if (wanted !== y) this.scrollTo(Math.max(0, wanted));
  }

  private scrollTo(yCssPixels: number): void {
    const { map } = this.docLayer;
    map.fire('scrollto', { x: map.scrollOffset().x, y: Math.round(yCssPixels) });
  }

  // ---- The room beside the page -----------------------------------------------------------------------------

  /** The strip is there while there are boxes beside the page. */
  private checkSize(): void {
    const { docLayer, comments } = this;
    const { all } = comments.list;
    const hasBoxes = !docLayer.isSpreadsheet() && !mode.isMobile() && all.length > 0;
    this.slideArrows.show(hasBoxes && docLayer.docType === 'presentation');
    const needsRoom = this.wouldLieOnText() && all.some((comment) => comments.isShown(comment));
    // An empty strip keeps one pixel, or the view would move between slides with comments and others.
    const widthCssPixels = needsRoom ? collapsedWidthCssPixels : 1;
    const width = hasBoxes ? Math.round(widthCssPixels * app.dpiScale) : 0;
    if (this.size[0] === width) return;
    this.size = [width, this.size[1]];
    this.origSizeHint = undefined;
    docLayer.paneGeometry.syncSize();
  }

  private wouldLieOnText(): boolean {
    const anchor = this.containerObject.getDocumentAnchorSection();
    // Pages in languages from right to left have them at the other edge.
    if (!anchor || !this.isCollapsed || document.documentElement.dir === 'rtl') return false;
    const covered = app.file.size.pixels[0] - anchor.size[0] - this.size[0];
    return covered > coveredMarginCssPixels * app.dpiScale;
  }

  /** Small pictures stand for the boxes where there is no room for these. */
  private checkCollapseState(): void {
    const { docLayer, comments } = this;
    // The view can't change its size while it does so.
    queueMicrotask(() => docLayer.ended.signal.aborted || this.checkSize());
    const anchor = this.containerObject.getDocumentAnchorSection();
    const free = anchor ? anchor.size[0] - app.file.size.pixels[0] : Infinity;
    const isCollapsed = !docLayer.isSpreadsheet() && free < roomForBoxesCssPixels * app.dpiScale;
    if (isCollapsed === this.isCollapsed) return;
    this.isCollapsed = isCollapsed;
    comments.removeHighlights();
    if (isCollapsed && !comments.selectedComment?.isEdit) comments.unselect();
    if (!isCollapsed) comments.threadPopup.close();
  }

  /** The page goes on below the strip. */
  override onDraw(): void {
    this.context.fillStyle = this.containerObject.getClearColor();
    this.context.fillRect(0, 0, ...this.size);
  }
}
