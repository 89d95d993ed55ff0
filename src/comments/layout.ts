import type { Comment } from './comment';
import type { CommentSection } from './comment-section';
import { Connector } from './connector';
import { placeThreads } from './placing';
import { boxScaleAt } from './scaling';

const debounceMs = 10;
const gapCssPixels = 10;
const boxWidthCssPixels = 300;
const collapsedWidthCssPixels = 70;
const selectedShiftCssPixels = 60;
/** Of a box that nobody has seen yet. */
const usualHeightCssPixels = 100;

/**
 * Places the boxes in a column beside the page. The column scrolls with the document as a whole, so its boxes are placed
 * anew only when something about them changes. Those far from the view are not even made.
 */
export class CommentLayout {
  /** As large as the view, so that no box lies over what is around that. */
  private readonly area = document.createElement('div');
  readonly column = document.createElement('div');
  private readonly connector = new Connector(this.column);
  /** In CSS pixels. The browser tells them once it has laid out the page, and needs not do so for us in between. */
  private readonly heights = new WeakMap<Element, number>();
  private readonly sizes = new ResizeObserver((entries) => this.onSizes(entries));
  private timer: ReturnType<typeof setTimeout> | undefined;
  /** The part of the document around the view in which all boxes are made, in core pixels. */
  private madeFrom = 0;
  private madeTo = -1;
  /** Boxes come into view, and need not move there. */
  private hasScrolled = false;
  /** What the document's view is high with all boxes. */
  private height = 0;

  constructor(private readonly list: CommentSection) {
    this.column.id = 'comment-column';
    this.area.id = 'comment-area';
    // The document around it is never mirrored.
    this.area.dir = document.documentElement.dir;
    this.area.append(this.column);
    document.getElementById('document-container')?.append(this.area);
  }

  remove(): void {
    clearTimeout(this.timer);
    this.sizes.disconnect();
    this.area.remove();
  }

  layout(now = false): void {
    if (now) this.place();
    else
      this.timer ??= setTimeout(() => {
        this.timer = undefined;
        this.place();
      }, debounceMs);
  }

  /** The view has moved: nothing but the column does. */
  follow([left, top]: readonly [number, number]): void {
    const anchor = this.list.containerObject.getDocumentAnchorSection();
    if (!anchor || this.list.docLayer.isTabulo()) return;
    const y = (anchor.myTopLeft[1] - top) / app.dpiScale;
    this.column.style.transform = `translateY(${y}px)`;
    this.connector.scrollTo(left - anchor.myTopLeft[0]);
    if (this.madeTo >= 0 && (top < this.madeFrom || top + anchor.size[1] > this.madeTo)) {
      this.hasScrolled = true;
      this.layout();
    }
  }

  private place(): void {
    const { list } = this;
    if (mode.isMobile()) return;
    if (list.docLayer.isTabulo()) {
      for (const comment of list.all) if (comment.existingBox?.isShown) comment.showBesideCell();
      return;
    }
    const shown = this.findAllShown();
    this.hideOthers(new Set(shown.flat()));
    for (const { existingBox } of shown.flat()) existingBox?.setCollapsed(list.isCollapsed);
    // To make the boxes in view can move others into it.
    let tops = this.findTops(shown);
    let areNew = false;
    while (this.makeBoxesInView(shown, tops)) {
      areNew = true;
      tops = this.findTops(shown);
    }
    if (!mode.isDesktop()) this.scale(shown);
    // To switch the animation on and off costs as much as all boxes that there are.
    this.arrange(shown, tops, !areNew && !this.hasScrolled);
    this.hasScrolled = false;
  }

  private scale(threads: readonly Comment[][]): void {
    const { docLayer, sectionProperties } = this.list;
    this.column.style.setProperty('--comment-scale', String(boxScaleAt(docLayer._map)));
    for (const thread of threads) {
      const isSelected = thread.some((comment) => comment === sectionProperties.selectedComment);
      for (const { existingBox } of thread) existingBox?.showFullSize(isSelected);
    }
  }

  /** New boxes are put to their places before anybody sees them. */
  private onSizes(entries: readonly ResizeObserverEntry[]): void {
    for (const { target, borderBoxSize } of entries) this.heights.set(target, borderBoxSize[0]!.blockSize);
    const shown = this.findAllShown();
    const tops = this.findTops(shown);
    this.arrange(shown, tops, false);
    if (this.findMissing(shown, tops).length > 0) this.layout();
    this.keepWritingInView(entries);
  }

  /** The field that somebody writes in has opened, or grown. */
  private keepWritingInView(grown: readonly ResizeObserverEntry[]): void {
    const written = grown.find(({ target }) => target.contains(document.activeElement))?.target;
    const box = this.list.all.find(({ existingBox }) => existingBox?.container === written)?.existingBox;
    if (box?.isEdit) this.list.scrollDownTo(box.top + this.heights.get(box.container)! + gapCssPixels);
  }

  private findAllShown(): Comment[][] {
    return this.list.threads.map((thread) => this.findShown(thread)).filter(({ length }) => length > 0);
  }

  private arrange(shown: readonly Comment[][], tops: readonly number[], isAnimated: boolean): void {
    this.column.classList.toggle('is-animated', isAnimated);
    const last = shown.length - 1;
    this.height =
      last < 0 ? 0 : Math.round(tops[last]! + this.heightOf(shown[last]!) + gapCssPixels * app.dpiScale);
    this.moveBoxes(shown, tops);
    this.connect(shown);
    this.keepRoom();
  }

  /** Where there is no room, one picture stands for a whole thread. */
  private findShown(thread: readonly Comment[]): Comment[] {
    const { list } = this;
    const shown = thread.filter((comment) => list.isShown(comment));
    if (!list.isCollapsed) return shown;
    shown[0]?.existingBox?.showReplyCount(thread.filter(({ data }) => !data.resolved).length);
    return shown.filter((comment, index) => index === 0 || comment.existingBox?.isEdit);
  }

  private hideOthers(shown: ReadonlySet<Comment>): void {
    for (const comment of this.list.all)
      if (comment.existingBox?.isShown && !shown.has(comment)) comment.existingBox.hide();
  }

  private findTops(threads: readonly Comment[][]): number[] {
    const places = threads.map((thread) => ({
      anchorY: thread[0]!.anchorY,
      height: this.heightOf(thread),
    }));
    const { selectedComment } = this.list.sectionProperties;
    const selected = threads.findIndex((thread) => selectedComment && thread.includes(selectedComment));
    return placeThreads(places, gapCssPixels * app.dpiScale, selected);
  }

  /** Tells whether there were any to make. */
  private makeBoxesInView(threads: readonly Comment[][], tops: readonly number[]): boolean {
    const [, top, , height] = app.file.viewedRectangle;
    this.madeFrom = top - height / 4;
    this.madeTo = top + 1.25 * height;
    const missing = this.findMissing(threads, tops);
    if (missing.length > 0) this.addBoxes(threads.flat(), new Set(missing));
    return missing.length > 0;
  }

  private findMissing(threads: readonly Comment[][], tops: readonly number[]): Comment[] {
    return threads
      .filter((thread, index) => {
        const y = tops[index]!;
        return y <= this.madeTo && y + this.heightOf(thread) >= this.madeFrom;
      })
      .flat()
      .filter(({ existingBox }) => existingBox?.container.parentElement !== this.column);
  }

  /** The keyboard goes through them in their order. Those that are there stay, since somebody may write in them. */
  private addBoxes(all: readonly Comment[], missing: ReadonlySet<Comment>): void {
    let next: Element | null = null;
    for (const comment of all.toReversed()) {
      if (missing.has(comment)) {
        comment.box.setCollapsed(this.list.isCollapsed);
        this.column.insertBefore(comment.box.container, next);
        this.sizes.observe(comment.box.container);
      }
      next = comment.existingBox?.container ?? next;
    }
  }

  private moveBoxes(threads: readonly Comment[][], tops: readonly number[]): void {
    const { list } = this;
    const { selectedComment } = list.sectionProperties;
    const x = this.columnX();
    const isRightToLeft = document.documentElement.dir === 'rtl';
    const moves = threads.flatMap((thread, index) => {
      const isSelected = selectedComment !== undefined && thread.includes(selectedComment);
      let y = tops[index]!;
      return thread.map((comment) => {
        const { existingBox: box } = comment;
        const top = y / app.dpiScale;
        y += this.heightOf([comment]);
        // What is written in a narrow window lies over the page, and not outside of the window.
        const excess =
          box && list.isCollapsed && !box.isCollapsed ? boxWidthCssPixels - collapsedWidthCssPixels : 0;
        const shift = excess || (isSelected && !list.isCollapsed ? selectedShiftCssPixels : 0);
        return {
          box,
          x: Math.round(x / app.dpiScale) + (isRightToLeft ? shift : -shift),
          y: Math.round(top),
        };
      });
    });
    for (const { box, x: left, y } of moves) {
      box?.moveTo(left, y);
      box?.show();
    }
  }

  /** Beside the page if there is room, else at the edge of the window. In core pixels, from the side where one begins. */
  private columnX(): number {
    const viewWidth = this.list.containerObject.getDocumentAnchorSection()?.size[0] ?? 0;
    const free = viewWidth - app.file.size.pixels[0];
    const width = (this.list.isCollapsed ? collapsedWidthCssPixels : boxWidthCssPixels) * app.dpiScale;
    const fromEdge = free > width ? Math.max(width, Math.round(free / 2)) : width;
    return document.documentElement.dir === 'rtl' ? fromEdge - viewWidth : viewWidth - fromEdge;
  }

  private connect(threads: readonly Comment[][]): void {
    const { selectedComment, docLayer } = this.list.sectionProperties;
    const isShown = selectedComment && threads.some((thread) => thread.includes(selectedComment));
    if (!isShown) {
      this.connector.hide();
      return;
    }
    const { data, anchorY } = selectedComment;
    const viewWidth = this.list.containerObject.getDocumentAnchorSection()?.size[0] ?? 0;
    const origin = document.documentElement.dir === 'rtl' ? viewWidth : 0;
    const start = Math.round(data.anchorPos[0] * app.twipsToPixels) - origin;
    this.connector.show(start, this.columnX(), anchorY);
    this.connector.scrollTo(app.file.viewedRectangle[0] - docLayer._painter!._tilesSection!.myTopLeft[0]);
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
    this.list.docLayer._updateMaxBounds(true);
  }
}
