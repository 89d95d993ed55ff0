/*
 * Shows a document's pages on a canvas no larger than its container, while a stage element as
 * large as the whole document gives the browser something to scroll. The canvas sticks to the
 * visible corner, so what it shows has to be drawn anew at each scroll offset. Scrolling, a
 * resized container and a new document size all end in `onChange`; nothing here paints by itself,
 * so the owner answers that with `paint`. The caret is an element on the stage and scrolls along
 * without painting.
 */
import type { Rectangle } from '../base/geometry';

const marginPixels = 24;
const caretMarginPixels = 40;

export interface Picture {
  image: ImageBitmap;
  /** Of the document, in screen pixels. */
  left: number;
  top: number;
}

/** A canvas that fills the map's element and shows pages. The browser itself scrolls; all measures are twips. */
export class PageView {
  private readonly stage = document.createElement('div');
  readonly canvas = document.createElement('canvas');
  private readonly caret = document.createElement('div');
  private readonly context = this.canvas.getContext('2d');
  private readonly sizeWatch = new ResizeObserver(() => this.layOut());
  private size: [width: number, height: number] = [0, 0];
  /**
   * Kept in twips, since a new layout can shift the left edge and the caret must then be placed
   * again.
   */
  private caretArea: Rectangle = [0, 0, 0, 0];

  constructor(
    private readonly container: HTMLElement,
    private readonly twipsPerPixel: number,
    private readonly onChange: () => void,
  ) {
    container.style.overflow = 'auto';
    this.stage.style.position = 'relative';
    this.canvas.style.cssText = 'position: sticky; display: block; top: 0; left: 0; cursor: text';
    this.caret.style.cssText = 'position: absolute; width: 2px; background: #000; pointer-events: none';
    this.caret.className = 'text-caret';
    this.caret.hidden = true;
    this.caret.animate({ visibility: ['visible', 'hidden'] }, { duration: 1000, iterations: Infinity });
    this.stage.append(this.canvas, this.caret);
    container.prepend(this.stage);
    container.addEventListener('scroll', onChange, { passive: true });
    this.sizeWatch.observe(container);
  }

  remove(): void {
    this.sizeWatch.disconnect();
    this.container.removeEventListener('scroll', this.onChange);
    this.stage.remove();
  }

  setSize(width: number, height: number): void {
    this.size = [width, height];
    this.layOut();
  }

  /** The part of the document that the user sees, in whole numbers. */
  visibleArea(): Rectangle {
    const { scrollLeft, scrollTop, clientWidth, clientHeight } = this.container;
    // With 15 twips per pixel, a `scrollTop` of 100 and a height of 600, the top is (100 - 24) *
    // 15 = 1140 and the bottom (700 - 24) * 15 = 10140, unless the document ends before that.
    const start = (scrolled: number, offset: number): number =>
      Math.max(0, Math.round((scrolled - offset) * this.twipsPerPixel));
    const end = (scrolled: number, offset: number, all: number): number =>
      Math.min(all, Math.round((scrolled - offset) * this.twipsPerPixel));
    const left = start(scrollLeft, this.left);
    const top = start(scrollTop, marginPixels);
    const right = end(scrollLeft + clientWidth, this.left, this.size[0]);
    const bottom = end(scrollTop + clientHeight, marginPixels, this.size[1]);
    // Where only margin is in sight, the end can lie before the start; the size is then 0 rather
    // than negative.
    return [left, top, Math.max(0, right - left), Math.max(0, bottom - top)];
  }

  /** Where in the document the pointer is. */
  positionOf(event: MouseEvent): [x: number, y: number] {
    // The stage's rectangle already moves with scrolling, so no scroll offset is added. Positions
    // in the left or top margin become 0, but those past the far edges are not limited.
    const { left, top } = this.stage.getBoundingClientRect();
    return [event.clientX - left - this.left, event.clientY - top - marginPixels].map((pixels) =>
      Math.max(0, Math.round(pixels * this.twipsPerPixel)),
    ) as [number, number];
  }

  paint(pages: Rectangle[], pictures: Picture[], selection: Rectangle[]): void {
    const { canvas, context, container } = this;
    if (!context) return;
    const width = Math.round(container.clientWidth * app.dpiScale);
    const height = Math.round(container.clientHeight * app.dpiScale);
    // Setting the size clears the canvas and costs an allocation.
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
    // The shift of the last painting outlives it when the canvas keeps its size, and would
    // displace the clearing.
    context.resetTransform();
    context.clearRect(0, 0, width, height);
    context.translate(
      Math.round((this.left - container.scrollLeft) * app.dpiScale),
      Math.round((marginPixels - container.scrollTop) * app.dpiScale),
    );
    const scale = app.dpiScale / this.twipsPerPixel;
    const outline = (areas: Rectangle[]): Path2D => {
      const path = new Path2D();
      for (const area of areas) path.rect(...(area.map((twips) => Math.round(twips * scale)) as Rectangle));
      return path;
    };
    const paper = outline(pages);
    context.strokeStyle = 'rgb(0 0 0 / 20%)';
    context.lineWidth = 2;
    // The fill comes after the stroke and covers its inner half, which leaves a line one pixel
    // wide around each page.
    context.stroke(paper);
    context.fillStyle = '#fff';
    context.fill(paper);
    context.save();
    // Pictures and selection may reach beyond the pages; the clip cuts them off there until
    // `restore`.
    context.clip(paper);
    for (const { image, left, top } of pictures) context.drawImage(image, left, top);
    context.fillStyle = 'rgb(0 90 220 / 25%)';
    context.fill(outline(selection));
    context.restore();
  }

  moveCaret(area: Rectangle): void {
    this.caretArea = area;
    this.placeCaret();
    const { offsetLeft, offsetTop, offsetHeight } = this.caret;
    const { scrollLeft, scrollTop, clientWidth, clientHeight } = this.container;
    // Scrolls no further than needed. For a caret from 700 to 720 in a view of 600 scrolled to 0,
    // this gives 720 + 40 - 600 = 160; a caret well inside leaves the offset as it is.
    const near = (scrolled: number, visible: number, start: number, end: number): number =>
      Math.max(Math.min(scrolled, start - caretMarginPixels), end + caretMarginPixels - visible);
    this.container.scrollTo(
      near(scrollLeft, clientWidth, offsetLeft, offsetLeft),
      near(scrollTop, clientHeight, offsetTop, offsetTop + offsetHeight),
    );
  }

  showCaret(isShown: boolean): void {
    this.caret.hidden = !isShown;
  }

  private placeCaret(): void {
    const [x, y, , height] = this.caretArea.map((twips) => twips / this.twipsPerPixel) as Rectangle;
    this.caret.style.left = `${this.left + x}px`;
    this.caret.style.top = `${marginPixels + y}px`;
    this.caret.style.height = `${height}px`;
  }

  /** A document narrower than the window stands in its middle. */
  private get left(): number {
    // A document 600 pixels wide in a window of 1000 starts at 200; one of 990 would start at 5,
    // so the margin of 24 applies.
    const width = this.size[0] / this.twipsPerPixel;
    return Math.max(marginPixels, (this.container.clientWidth - width) / 2);
  }

  private layOut(): void {
    const [width, height] = this.size.map((twips) => twips / this.twipsPerPixel + 2 * marginPixels);
    this.stage.style.width = `max(100%, ${width}px)`;
    this.stage.style.height = `max(100%, ${height}px)`;
    this.canvas.style.width = `${this.container.clientWidth}px`;
    this.canvas.style.height = `${this.container.clientHeight}px`;
    this.placeCaret();
    this.onChange();
  }
}
