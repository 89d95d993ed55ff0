import { whenIdle } from '../base/when-idle';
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
  /** What was to be seen when the boxes were last placed, and where each thread begins, in core pixels. */
  private threads: readonly Comment[][] = [];
  private tops: readonly number[] = [];
  private forgetIdle: (() => void) | undefined;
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
    this.tops = this.findTops();
    for (const thread of this.findMissing()) this.makeBoxes(thread);
    // Only what is on the page can take the keyboard, and the view may have yet to get there.
    // `entries()` would leave an array behind for each of a thousand threads, at every step.
    this.threads.forEach((thread, index) => {
      if (thread.some((comment) => comment.isEdit && !this.isMade(comment))) this.makeBoxes(index);
    });
    if (!mode.isDesktop())
      this.column.style.setProperty('--comment-scale', String(boxScaleAt(comments.docLayer.map)));
    this.follow(this.section.containerObject.getDocumentTopLeft());
    this.arrange(true);
  }

  /** New boxes are put to their places before anybody sees them. */
  private onSizes(entries: readonly ResizeObserverEntry[]): void {
    for (const { target, borderBoxSize } of entries) this.heights.set(target, borderBoxSize[0]!.blockSize);
    this.tops = this.findTops();
    this.arrange(false);
    this.keepWritingInView(entries);
  }

  /** The field that somebody writes in has opened, or grown. */
  private keepWritingInView(grown: readonly ResizeObserverEntry[]): void {
    const written = grown.find(({ target }) => target.contains(document.activeElement))?.target;
    const box = this.comments.list.all.find(
      ({ existingBox }) => existingBox?.container === written,
    )?.existingBox;
    if (box?.isEdit) this.section.scrollDownTo(box.top + this.heights.get(box.container)! + gapCssPixels);
  }

  private arrange(isAnimated: boolean): void {
    const { threads, tops } = this;
    const last = threads.length - 1;
    this.height =
      last < 0 ? 0 : Math.round(tops[last]! + this.heightOf(threads[last]!) + gapCssPixels * app.dpiScale);
    const [first, end] = this.findNear(aheadShare);
    const x = this.columnX();
    threads.forEach((thread, index) => {
      if (thread.some(({ existingBox }) => existingBox))
        this.moveThread(index, x, isAnimated && index >= first && index <= end);
    });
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

  private findTops(): number[] {
    const places = this.threads.map((thread) => ({
      anchorY: thread[0]!.anchorY,
      height: this.heightOf(thread),
    }));
    const selected = this.threads.findIndex((thread) => this.isSelected(thread));
    return placeThreads(places, gapCssPixels * app.dpiScale, selected);
  }

  private isSelected(thread: readonly Comment[]): boolean {
    const { selectedComment } = this.comments;
    return selectedComment !== undefined && thread.includes(selectedComment);
  }

  // ---- Making the boxes -------------------------------------------------------------------------------------

  /** Those in view soon, and those near it one after the other, if possible while there is nothing else to do. */
  private makeMissing(): void {
    if (this.findMissing().length > 0) this.layout();
    else if (!this.forgetIdle && this.findMissing(aheadShare).length > 0)
      this.forgetIdle = whenIdle(() => {
        this.forgetIdle = undefined;
        // Some may be gone, which shows when they are placed anew.
        if (this.timer !== undefined) return;
        const thread = this.findNextMissing();
        if (thread === undefined) this.keepRoom();
        else {
          this.makeBoxes(thread);
          this.moveThread(thread, this.columnX());
          this.takeFarBoxesOut();
        }
      }, longestWaitMs);
  }

  /** Of the threads near the view, the one that comes into it first, whichever way one scrolls. */
  private findNextMissing(): number | undefined {
    const [, top, , height] = app.file.viewedRectangle;
    const distanceOf = (thread: number): number => Math.abs(this.tops[thread]! - top - height / 2);
    return this.findMissing(aheadShare).toSorted((one, other) => distanceOf(one) - distanceOf(other))[0];
  }

  /** The threads that lack a box, by their places in the list. */
  private findMissing(share = 0): number[] {
    const [first, last] = this.findNear(share);
    const missing: number[] = [];
    for (let index = first; index <= last; index += 1)
      if (!this.threads[index]!.every((comment) => this.isMade(comment))) missing.push(index);
    return missing;
  }

  /** The first and the last thread in view, or no further from it than this share of its height. */
  private findNear(share: number): [first: number, last: number] {
    const [, top, , height] = app.file.viewedRectangle;
    const start = top - height * share;
    const end = top + height * (1 + share);
    // The one that begins before the view may end in it.
    const first = this.tops.findLastIndex((threadTop) => threadTop < start);
    return [Math.max(0, first), this.tops.findLastIndex((threadTop) => threadTop <= end)];
  }

  private isMade({ existingBox }: Comment): boolean {
    return existingBox?.container.parentElement === this.column;
  }

  /** The keyboard goes through them in their order. Those that are there stay, since somebody may write in them. */
  private makeBoxes(thread: number): void {
    const isMade = (comment: Comment): boolean => this.isMade(comment);
    const following = this.threads.find((comments, index) => index > thread && comments.some(isMade));
    let next = following?.find(isMade)?.box.container ?? null;
    for (const comment of this.threads[thread]!.toReversed()) {
      const { container } = comment.box;
      if (!isMade(comment)) {
        if (this.section.isCollapsed)
          comment.box.showReplyCount(countOpen(this.comments.list.threadOf(comment.data.id)));
        this.column.insertBefore(container, next);
        this.sizes.observe(container);
      }
      next = container;
    }
  }

  /** They come back when somebody scrolls there. */
  private takeFarBoxesOut(): void {
    const [first, last] = this.findNear(behindShare);
    this.threads.forEach((thread, index) => {
      if (index >= first && index <= last) return;
      for (const comment of thread)
        if (this.isMade(comment) && !comment.isEdit && !this.isSelected(thread) && !comment.box.hasFocus()) {
          this.sizes.unobserve(comment.box.container);
          comment.box.takeOut();
        }
    });
  }

  // ---- Where they go ----------------------------------------------------------------------------------------

  private moveThread(index: number, columnX: number, isAnimated = false): void {
    const { isCollapsed } = this.section;
    const thread = this.threads[index]!;
    const isSelected = this.isSelected(thread);
    const x = Math.round(columnX / app.dpiScale);
    let y = this.tops[index]!;
    for (const comment of thread) {
      const { existingBox: box } = comment;
      const top = Math.round(y / app.dpiScale);
      y += this.heightOf([comment]);
      if (!box) continue;
      box.setCollapsed(isCollapsed);
      // On tablets, others are as small or large as the document.
      if (!mode.isDesktop()) box.showFullSize(isSelected);
      // What is written in a narrow window lies over the page, and not outside of the window.
      const excess = isCollapsed && !box.isCollapsed ? boxWidthCssPixels - collapsedWidthCssPixels : 0;
      const shift = excess || (isSelected && !isCollapsed ? selectedShiftCssPixels : 0);
      box.moveTo(this.isRightToLeft ? x + shift : x - shift, top, isAnimated);
      box.show();
    }
  }

  /** Beside the page if there is room, else at the edge of the window. In core pixels, from the side where one begins. */
  private columnX(): number {
    const viewWidth = this.section.containerObject.getDocumentAnchorSection()?.size[0] ?? 0;
    const free = viewWidth - app.file.size.pixels[0];
    const width = (this.section.isCollapsed ? collapsedWidthCssPixels : boxWidthCssPixels) * app.dpiScale;
    const fromEdge = free > width ? Math.max(width, Math.round(free / 2)) : width - this.section.size[0];
    return this.isRightToLeft ? fromEdge - viewWidth : viewWidth - fromEdge;
  }

  private connect(): void {
    const { selectedComment, docLayer } = this.comments;
    if (!selectedComment || !this.threads.some((thread) => this.isSelected(thread))) {
      this.connector.hide();
      return;
    }
    const { data, anchorY } = selectedComment;
    const viewWidth = this.section.containerObject.getDocumentAnchorSection()?.size[0] ?? 0;
    const origin = this.isRightToLeft ? viewWidth : 0;
    const start = Math.round(data.anchorPos[0] * app.twipsToPixels) - origin;
    this.connector.show(start, this.columnX(), anchorY);
    this.connector.scrollTo(app.file.viewedRectangle[0] - docLayer.painter.tilesSection!.myTopLeft[0]);
  }

  /** In core pixels. */
  private heightOf(comments: readonly Comment[]): number {
    let height = 0;
    for (const { existingBox } of comments)
      height += (existingBox && this.heights.get(existingBox.container)) || usualHeightCssPixels;
    return height * app.dpiScale;
  }

  /** One can scroll to the last box. The core's news of the document's size, and each zoom, take that away. */
  keepRoom(): void {
    const height = Math.max(this.height, app.file.size.pixels[1]);
    if (app.view.size.pixels[1] === height) return;
    app.view.size.pixels[1] = height;
    this.comments.docLayer.updateMaxBounds(true);
  }
}

function countOpen(thread: readonly Comment[]): number {
  return thread.filter(({ data }) => !data.resolved).length;
}
