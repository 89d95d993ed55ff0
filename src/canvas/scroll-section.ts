import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import { shapeHandleUnder } from '../map/touch-drags';
import { AutoScroll } from './auto-scroll';
import { CanvasSection, type Pair, type PointerInput } from './canvas-section';
import { DraggedSelection } from './dragged-selection';
import { ScrollBar } from './scroll-bar';
import { ScrollRequests } from './scroll-requests';
import { CSections } from './sections-table';
import { WheelScroll } from './wheel-scroll';

const fadeMs = 2000;
/** Until then a bar that fades out stays as it is. */
const fadeStartMs = 1800;
const visibleOpacity = 0.5;
const lowestOpacity = 0.1;

/** The scroll bars, and everything that scrolls the document: add it after the tiles and the overlay. */
export class ScrollSection extends CanvasSection {
  override windowSection = true;

  private readonly horizontal = new ScrollBar(this, 0);
  private readonly vertical = new ScrollBar(this, 1);
  private readonly ended = new AbortController();
  private requests!: ScrollRequests;
  private selection!: DraggedSelection;
  /** The wheel scrolls as far as on any other page, whatever the pixel ratio. */
  private readonly wheel = new WheelScroll((x, y) => this.scrollWithin(x * app.dpiScale, y * app.dpiScale));
  private readonly autoScroll = new AutoScroll(
    (x, y) => this.onScrollBy({ x, y }),
    (distance) => this.requests.reach(distance),
    (velocity) => this.selection.follow(velocity),
    () => this.selection.end(),
  );
  private fadingOpacity = 1;

  constructor(readonly map: DocumentMap) {
    super(CSections.Scroll);
  }

  override onInitialize(): void {
    const { map, containerObject: container } = this;
    const { signal } = this.ended;
    const bars = [this.horizontal, this.vertical] as const;
    this.requests = new ScrollRequests(map, container, (axis) => bars[axis].range, signal);
    this.selection = new DraggedSelection(map, this.requests);
    map.on('scrollto', (place) => this.onScrollTo(place), signal);
    map.on('scrollby', (distance) => this.onScrollBy(distance), signal);
    map.on(
      'scrollvelocity',
      (velocity) =>
        velocity.vx || velocity.vy ? this.autoScroll.setVelocity(velocity) : this.autoScroll.end(),
      signal,
    );
    map.on('handleautoscroll', (pointer) => this.autoScroll.followPointer(pointer), signal);
    map.on('updatescrolloffset', () => this.requests.updateSheet(), signal);
    // A document that has grown may need a bar.
    map.on('scrolllimits', () => container.drawWithDisplayFrame(), signal);
  }

  override onRemove(): void {
    this.ended.abort();
    this.wheel.stop();
    this.autoScroll.stop();
  }

  // ---- Requests ---------------------------------------------------------------------------------------------

  /** Brings a place of the document to the view's corner, once drawing is allowed. */
  onScrollTo(place: MapEvents['scrollto']): void {
    this.wheel.stop();
    this.requests.scrollTo(place);
  }

  /** Carries out the last scroll request that came while drawing was not allowed. */
  completePendingScroll(): void {
    this.requests.completePending();
  }

  onScrollBy(distance: MapEvents['scrollby']): void {
    this.requests.scrollBy(distance);
  }

  /** Moves the view as far as there is any document. */
  scrollWithin(xCorePixels: number, yCorePixels: number): void {
    this.requests.scrollWithin(xCorePixels, yCorePixels);
  }

  // ---- Pointer and wheel ------------------------------------------------------------------------------------

  override onMouseMove(point: Pair, _dragDistance: Pair | undefined, event: PointerInput): void {
    // While something else is dragged across a bar, the bar ignores it.
    if (!this.containerObject.draggingSomething) this.hover(point, event);
    else if (this.heldBar) {
      this.heldBar.drag(point);
      this.keepFromOthers(event);
    }
  }

  override onMouseDown(point: Pair, event: PointerInput): void {
    this.wheel.stop();
    this.letGo();
    const bar = this.barToGrab(point, event);
    this.hover(point, event);
    if (!bar) return;
    bar.grab(point);
    this.map.scrollingIsHandled = true;
    this.map.fire('userscroll');
    this.keepFromOthers(event);
    // The keyboard stays with the document.
    if (event.type === 'mousedown') event.preventDefault();
    this.containerObject.requestReDraw();
  }

  override onMouseUp(point: Pair, event: PointerInput): void {
    if (this.heldBar) this.keepFromOthers(event);
    this.letGo();
    // A lifted finger is nowhere.
    if ('touches' in event) this.onMouseLeave();
    else this.hover(point, event);
  }

  /** Two fingers zoom, and no release of the first one follows. */
  override onMultiTouchStart(): void {
    this.letGo();
  }

  override onMouseLeave(): void {
    this.hide(this.vertical);
    this.hide(this.horizontal);
  }

  // The core would place the caret, or select the word, that lies under the bar.
  override onClick(point: Pair, event: PointerInput): void {
    if (this.barToGrab(point, event)) this.keepFromOthers(event);
  }

  override onDoubleClick(point: Pair, event: PointerInput): void {
    this.onClick(point, event);
  }

  override onMouseWheel(_point: Pair, [x, y]: Pair, event: WheelEvent): void {
    // With Ctrl, the wheel zooms.
    if (event.ctrlKey) {
      this.wheel.stop();
      return;
    }
    const isVertical = Math.abs(y) > Math.abs(x);
    const distance = isVertical ? y : x;
    if (distance === 0) return;
    const bar = isVertical && !event.shiftKey ? this.vertical : this.horizontal;
    // With Shift one goes on in the sheet, and else to the side: the sheet may begin on the right.
    const isBackwards = !event.shiftKey && this.map.docLayer?.isSheetRTL();
    const way: Pair = bar === this.vertical ? [0, distance] : [isBackwards ? -distance : distance, 0];
    const reach = this.requests.reach({ x: way[0], y: way[1] });
    if (reach.x || reach.y) this.map.fire('userscroll');
    this.wheel.scroll(way);
    if (!bar.isAlwaysShown && !bar.isUnderPointer && bar.canScroll) this.fadeOut(bar);
  }

  /** The view moves on under a pointer that selects, and tells the core where that is by then. */
  get isAutoScrolling(): boolean {
    return this.selection.isUnderWay;
  }

  private get heldBar(): ScrollBar | undefined {
    return [this.vertical, this.horizontal].find(({ isHeld }) => isHeld);
  }

  private barToGrab(point: Pair, event: PointerInput): ScrollBar | undefined {
    if (this.isOnHandle(event)) return undefined;
    return [this.vertical, this.horizontal].find((bar) => bar.canBeGrabbedAt(point));
  }

  /** Handles lie over the bars. A finger also reaches those of a shape that it just misses. */
  private isOnHandle(event: PointerInput): boolean {
    const { map } = this;
    if (event.target && map.eventTargets.has(event.target)) return true;
    const finger = 'touches' in event ? event.touches[0] : undefined;
    return finger !== undefined && shapeHandleUnder(map, finger) !== undefined;
  }

  private letGo(): void {
    this.map.scrollingIsHandled = false;
    const held = this.heldBar;
    if (!held) return;
    held.isHeld = false;
    this.containerObject.requestReDraw();
  }

  private keepFromOthers(event: PointerInput): void {
    event.stopPropagation();
    this.stopPropagating();
  }

  // ---- Showing the bars -------------------------------------------------------------------------------------

  override onDraw(elapsedMs?: number): void {
    // The last frame of the zoom stays for a while. We are in it already, and would get darker each time.
    if (this.map.painter?.waitForTiles()) return;
    if (this.isAnimating && elapsedMs !== undefined) this.fadingOpacity = opacityAfter(elapsedMs);
    this.vertical.draw(this.context, this.fadingOpacity);
    this.horizontal.draw(this.context, this.fadingOpacity);
  }

  override onAnimationEnded(): void {
    this.vertical.isFading = false;
    this.horizontal.isFading = false;
  }

  private hover(point: Pair, event: PointerInput): void {
    const isOnHandle = this.isOnHandle(event);
    for (const bar of [this.vertical, this.horizontal]) {
      if (!isOnHandle && bar.isAt(point)) this.show(bar);
      else this.hide(bar);
    }
  }

  private show(bar: ScrollBar): void {
    if (this.isAnimating && bar.isFading) this.containerObject.stopAnimating();
    if (bar.isUnderPointer) return;
    bar.isUnderPointer = true;
    this.markPointer();
    this.containerObject.requestReDraw();
  }

  private hide(bar: ScrollBar): void {
    if (!bar.isUnderPointer) return;
    bar.isUnderPointer = false;
    this.markPointer();
    if (!mode.isDesktop()) this.fadeOut(bar);
  }

  private markPointer(): void {
    const isOnBar = this.vertical.isUnderPointer || this.horizontal.isUnderPointer;
    this.map.getContainer().classList.toggle('over-scroll-bar', isOnBar);
  }

  /** There is one animation at a time: while somebody else has it, the bar is gone at once. */
  private fadeOut(bar: ScrollBar): void {
    bar.isFading = true;
    if (this.isAnimating) this.resetAnimation();
    else if (!this.startAnimating(fadeMs)) bar.isFading = false;
  }
}

function opacityAfter(elapsedMs: number): number {
  const faded = Math.max(0, elapsedMs - fadeStartMs) / (fadeMs - fadeStartMs);
  return Math.max((1 - faded) * visibleOpacity, lowestOpacity);
}
