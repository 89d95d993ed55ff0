import type { Rectangle } from '../base/geometry';
import { whenIdle } from '../base/when-idle';
import { railCssPixels } from '../canvas/scroll-bar-geometry';
import type { CommentBox } from './box';
import type { Comment } from './comment';
import type { CommentSection } from './comment-section';
import type { Comments } from './comments';
import { Connector } from './connector';
import { placeThreads } from './placing';
import { unsavedId } from './records';
import { boxScaleAt } from './scaling';

const debounceMs = 10;
const gapCssPixels = 10;
const boxWidthCssPixels = 300;
/** Where small pictures stand for the boxes. */
export const collapsedWidthCssPixels = 70;
const selectedShiftCssPixels = 60;
/** Of a box that nobody has seen yet. */
const usualHeightCssPixels = 100;
/** Boxes are ready before they come into view: so much of its height ahead. */
const aheadShare = 0.25;
/** A page that scrolls may have no rest at all. One box in each display frame is better than many when they are in view. */
const longestWaitMs = 16;
/** Even boxes out of view take a browser some time for each frame. They stay until they are so far away. */
const behindShare = 1;

/** A comment that is to be seen, and where its box goes in the column. In core pixels. */
interface Place {
  comment: Comment;
  /** Its thread is selected. */
  isSelected: boolean;
  top: number;
  end: number;
  /** Of its thread. */
  threadEnd: number;
}

/**
 * Places the boxes in a column beside the page. The column scrolls with the document as a whole, so its boxes are placed
 * anew only when something about them changes. Those far from the view are not even made.
 */
export class CommentLayout {
  /** As large as the view, so that no box lies over what is around that. */
  private readonly area = document.createElement('div');
  readonly column = document.createElement('div');
  private readonly connector = new Connector(this.column);
  private readonly isRightToLeft = document.documentElement.dir === 'rtl';
  /** In CSS pixels. The browser tells them once it has laid out the page, and needs not do so for us in between. */
  private readonly heights = new WeakMap<Element, number>();
  private readonly sizes = new ResizeObserver((entries) => this.onSizes(entries));
  private timer: ReturnType<typeof setTimeout> | undefined;
  /** What was to be seen when the boxes were last placed. */
  private threads: readonly Comment[][] = [];
  /** In the order of the threads, which is that of the keyboard. */
  private places: readonly Place[] = [];
  private forgetIdle: (() => void) | undefined;
  /** On the screen, the boxes stay where they are. */
  private isStill = false;
  /** What the document's view is high with all boxes. */
  private height = 0;

  constructor(
    private readonly comments: Comments,
    private readonly section: CommentSection,
  ) {
    this.column.id = 'comment-column';
    this.area.id = 'comment-area';
    // The document around it is never mirrored.
    this.area.dir = document.documentElement.dir;
    this.area.append(this.column);
    this.column.addEventListener('focusin', ({ target }) => this.onFocus(target as Element));
    document.getElementById('document-container')?.append(this.area);
  }

  remove(): void {
    clearTimeout(this.timer);
    this.forgetIdle?.();
    this.sizes.disconnect();
    this.area.remove();
  }

  layout(now = false): void {
    if (now) this.place();
    else this.timer ??= setTimeout(() => this.place(), debounceMs);
  }

  /** The view has gone along with text that others have moved. By the next display frame, the core has told where the comments are now. */
  followText(): void {
    this.isStill = true;
    requestAnimationFrame(() => {
      this.place();
      this.isStill = false;
    });
  }

  /** The view has moved: nothing but the column does. */
  follow([left, top]: readonly [number, number]): void {
    const anchor = this.section.containerObject.getDocumentAnchorSection();
    if (!anchor || this.threads.length === 0) return;
    const y = (anchor.myTopLeft[1] - top) / app.dpiScale;
    this.column.style.transform = `translateY(${y}px)`;
    this.connector.scrollTo(left - anchor.myTopLeft[0]);
    this.makeMissing();
  }

  private place(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    const { comments } = this;
    if (mode.isMobile()) return;
    if (comments.docLayer.isSpreadsheet()) {
      for (const comment of comments.list.all) if (comment.existingBox?.isShown) comment.showBesideCell();
      return;
    }
    this.threads = comments.list.threads
      .map((thread) => this.findShown(thread))
      .filter(({ length }) => length > 0);
    this.hideOthers(new Set(this.threads.flat()));
    this.places = this.findPlaces();
    // Only what is on the page can take the keyboard, and the view may have yet to get there.
    const isInView = this.near(0);
    this.makeBoxes((place) => isInView(place) || place.comment.isEdit);
    if (!mode.isDesktop())
      this.column.style.setProperty('--comment-scale', String(boxScaleAt(comments.docLayer.map)));
    this.follow(this.section.containerObject.getDocumentTopLeft());
    this.arrange(!this.isStill);
  }

  /** New boxes are put to their places before anybody sees them. */
  private onSizes(entries: readonly ResizeObserverEntry[]): void {
    for (const { target, borderBoxSize } of entries) this.heights.set(target, borderBoxSize[0]!.blockSize);
    this.places = this.findPlaces();
    this.arrange(false);
    // The field that somebody writes in has opened, or grown.
    const written = this.findWritten();
    if (written && entries.some(({ target }) => target === written.container)) this.section.showBox(written);
  }

  private findFocused(): number {
    if (!this.column.contains(document.activeElement)) return -1;
    return this.places.findIndex(({ comment }) => comment.existingBox?.hasFocus());
  }

  private findWritten(): CommentBox | undefined {
    const comment = this.places[this.findFocused()]?.comment;
    return comment?.isEdit ? comment.existingBox : undefined;
  }

  /** The Tab key leads from comment to comment. The view goes along, and the next one is there in time. */
  private onFocus(element: Element): void {
    const box = this.places[this.findFocused()]?.comment.existingBox;
    if (!box || !element.matches(':focus-visible')) return;
    this.section.showBox(box);
    this.makeMissing();
  }

  /** Call what this returns when the view has its new size or zoom: what somebody writes in view is still there then. */
  holdWriting(): () => void {
    const written = this.findWritten();
    if (!written) return () => undefined;
    const [, viewTop, , viewHeight] = app.file.viewedRectangle.map(
      (side) => side / app.dpiScale,
    ) as Rectangle;
    const { top, height } = written;
    const isInView = top + height > viewTop && top < viewTop + viewHeight;
    return () => isInView && this.section.showBox(written);
  }

  private arrange(isAnimated: boolean): void {
    const { places } = this;
    const x = this.columnX();
    const isNear = this.near(aheadShare);
    let end = 0;
    for (const place of places) {
      end = Math.max(end, place.end);
      if (this.isMade(place.comment)) this.moveBox(place, x, isAnimated && isNear(place));
    }
    this.height = places.length > 0 ? Math.round(end + gapCssPixels * app.dpiScale) : 0;
    this.connect();
    this.makeMissing();
    // Each new box may change it again.
    if (!this.forgetIdle) this.keepRoom();
  }

  /** Where there is no room, one picture stands for a whole thread. */
  private findShown(thread: readonly Comment[]): Comment[] {
    const { comments } = this;
    // What one writes in a dialog needs no box yet.
    const hasBox = ({ data }: Comment): boolean => mode.isDesktop() || data.id !== unsavedId;
    const shown = thread.filter((comment) => comments.isShown(comment) && hasBox(comment));
    if (!this.section.isCollapsed) return shown;
    shown[0]?.existingBox?.showReplyCount(countOpen(thread));
    return shown.filter((comment, index) => index === 0 || comment.existingBox?.isEdit);
  }

  private hideOthers(shown: ReadonlySet<Comment>): void {
    for (const comment of this.comments.list.all)
      if (comment.existingBox?.isShown && !shown.has(comment)) comment.existingBox.hide();
  }

  private findPlaces(): Place[] {
    const { threads } = this;
    const heights = threads.map((thread) => thread.map((comment) => this.heightOf(comment)));
    const wanted = threads.map((thread, index) => ({
      anchorY: this.wantedTop(thread[0]!),
      height: heights[index]!.reduce((sum, height) => sum + height, 0),
    }));
    const selected = threads.findIndex((thread) => this.isSelected(thread));
    // What somebody has begun to write must not get lost among the others, either.
    const chosen = selected < 0 ? threads.findIndex((thread) => thread.some(isEdit)) : selected;
    const tops = placeThreads(wanted, gapCssPixels * app.dpiScale, chosen);
    return threads.flatMap((thread, index) => {
      let end = tops[index]!;
      const threadEnd = end + wanted[index]!.height;
      return thread.map((comment, member) => {
        const top = end;
        end += heights[index]![member]!;
        return { comment, isSelected: index === selected, top, end, threadEnd };
      });
    });
  }

  /** What is written where there is no room lies over the text, but not over the line that it is about. */
  private wantedTop({ anchorY, data, existingBox }: Comment): number {
    const isOverText = this.section.isCollapsed && this.comments.docLayer.isText() && existingBox?.isEdit;
    return isOverText ? anchorY + Math.round(data.anchorPos[3] * app.twipsToPixels) : anchorY;
  }

  private isSelected(thread: readonly Comment[]): boolean {
    const { selectedComment } = this.comments;
    return selectedComment !== undefined && thread.includes(selectedComment);
  }

  // ---- Making the boxes -------------------------------------------------------------------------------------

  /** Those in view soon, and those near it one after the other, if possible while there is nothing else to do. */
  private makeMissing(): void {
    if (this.findMissing(0).length > 0) this.layout();
    else if (!this.forgetIdle && this.findMissing(aheadShare).length > 0)
      this.forgetIdle = whenIdle(() => {
        this.forgetIdle = undefined;
        // Some comments may be gone, which the layout that is due finds out.
        if (this.timer !== undefined) return;
        const next = this.findNextMissing();
        if (next === undefined) this.keepRoom();
        else {
          this.makeBoxes((place) => place === next);
          this.moveBox(next, this.columnX());
          this.takeFarBoxesOut();
        }
      }, longestWaitMs);
  }

  /** The one that comes into view first, whichever way one scrolls. */
  private findNextMissing(): Place | undefined {
    const [, top, , height] = app.file.viewedRectangle;
    const distanceOf = (place: Place): number => Math.abs(place.top - top - height / 2);
    return this.findMissing(aheadShare).toSorted((one, other) => distanceOf(one) - distanceOf(other))[0];
  }

  private findMissing(share: number): Place[] {
    const isNear = this.near(share);
    return this.places.filter((place) => isNear(place) && !this.isMade(place.comment));
  }

  /**
   * Tells of places whether they are in view, or no further from it than this share of its height. Of a thread that reaches
   * there, more is made above, since nobody knows before how high that is, and what one reads must stay where it is. From
   * where the keyboard is, it gets on to the ones before and behind, wherever those are.
   */
  private near(share: number): (place: Place) => boolean {
    const focused = this.findFocused();
    const beside = focused < 0 ? [] : [this.places[focused - 1], this.places[focused + 1]];
    const [, viewTop, , height] = app.file.viewedRectangle;
    const start = viewTop - height * share;
    const last = viewTop + height * (1 + share);
    return (place) => {
      const { top, end, threadEnd } = place;
      return beside.includes(place) || (threadEnd >= start && end >= start - height && top <= last);
    };
  }

  private isMade({ existingBox }: Comment): boolean {
    return existingBox?.container.parentElement === this.column;
  }

  /** The keyboard goes through them in their order. Those that are there stay, since somebody may write in them. */
  private makeBoxes(isMeant: (place: Place) => boolean): void {
    let next: Element | null = null;
    for (let index = this.places.length - 1; index >= 0; index -= 1) {
      const place = this.places[index]!;
      const { comment } = place;
      if (!this.isMade(comment)) {
        if (!isMeant(place)) continue;
        if (this.section.isCollapsed)
          comment.box.showReplyCount(countOpen(this.comments.list.threadOf(comment.data.id)));
        this.column.insertBefore(comment.box.container, next);
        this.sizes.observe(comment.box.container);
      }
      next = comment.box.container;
    }
  }

  /** They come back when somebody scrolls there. */
  private takeFarBoxesOut(): void {
    const { selectedComment } = this.comments;
    const isNear = this.near(behindShare);
    for (const place of this.places) {
      const { comment } = place;
      if (!this.isMade(comment) || isNear(place)) continue;
      if (comment.isEdit || comment === selectedComment || comment.box.hasFocus()) continue;
      this.sizes.unobserve(comment.box.container);
      comment.box.takeOut();
    }
  }

  // ---- Where they go ----------------------------------------------------------------------------------------

  private moveBox({ comment, isSelected, top }: Place, columnX: number, isAnimated = false): void {
    const { isCollapsed } = this.section;
    const { box } = comment;
    const x = Math.round(columnX / app.dpiScale);
    box.setCollapsed(isCollapsed);
    // On tablets, others are as small or large as the document.
    if (!mode.isDesktop()) box.showFullSize(isSelected);
    // What is written in a narrow window lies over the page only as far as it has no room between that and the scroll bar.
    const room = (this.viewWidth - Math.abs(columnX) + this.section.size[0]) / app.dpiScale - railCssPixels;
    const excess = isCollapsed ? Math.ceil(boxWidthCssPixels - room) : 0;
    const shift = box.isCollapsed ? 0 : Math.max(excess, isSelected ? selectedShiftCssPixels : 0);
    box.moveTo(this.isRightToLeft ? x + shift : x - shift, Math.round(top / app.dpiScale), isAnimated);
    box.show();
  }

  private get viewWidth(): number {
    return this.section.containerObject.getDocumentAnchorSection()?.size[0] ?? 0;
  }

  /** Beside the page if there is room, else at the edge of the window. In core pixels, from the side where one begins. */
  private columnX(): number {
    const { viewWidth } = this;
    const free = viewWidth - app.file.size.pixels[0];
    const width = (this.section.isCollapsed ? collapsedWidthCssPixels : boxWidthCssPixels) * app.dpiScale;
    const fromEdge = free > width ? Math.max(width, Math.round(free / 2)) : width - this.section.size[0];
    return this.isRightToLeft ? fromEdge - viewWidth : viewWidth - fromEdge;
  }

  private connect(): void {
    const { selectedComment, docLayer, place } = this.comments;
    // Its user has yet to select what it is about.
    const isPlaceless = selectedComment?.isStray && place.isLost;
    if (!selectedComment || isPlaceless || !this.threads.some((thread) => this.isSelected(thread))) {
      this.connector.hide();
      return;
    }
    const { data, anchorY } = selectedComment;
    const origin = this.isRightToLeft ? this.viewWidth : 0;
    const start = Math.round(data.anchorPos[0] * app.twipsToPixels) - origin;
    this.connector.show(start, this.columnX(), anchorY);
    this.connector.scrollTo(app.file.viewedRectangle[0] - docLayer.painter.tilesSection!.myTopLeft[0]);
  }

  /** In core pixels. */
  private heightOf({ existingBox }: Comment): number {
    return ((existingBox && this.heights.get(existingBox.container)) || usualHeightCssPixels) * app.dpiScale;
  }

  /** One can scroll to the last box. The core's news of the document's size, and each zoom, take that away. */
  keepRoom(): void {
    const height = Math.max(this.height, app.file.size.pixels[1]);
    if (app.view.size.pixels[1] === height) return;
    app.view.size.pixels[1] = height;
    this.comments.docLayer.updateMaxBounds(true);
  }
}

const isEdit = (comment: Comment): boolean => comment.isEdit;

function countOpen(thread: readonly Comment[]): number {
  return thread.filter(({ data, comments }) => !comments.list.isResolved(data)).length;
}
