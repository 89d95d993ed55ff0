import type { LatLng } from '../base/geometry';
import { Burst } from './burst';
import { Handler } from './handler';
import type { DocumentMap } from './map';
import { ShapeFinger } from './shape-finger';
import { WheelZoom } from './wheel-zoom';

/** So many pixels of a finger's way scroll by one part of the view's height. */
const fingerPixels = 120;
const viewParts = 20;
/** On a trackpad, fingers that part by a fifth, as one level enlarges, turn the wheel so far. */
const pinchPixels = 18;

/**
 * The wheel and the touch screen of a desktop: Ctrl and the wheel zoom, and a finger scrolls. The wheel alone scrolls
 * elsewhere, but over the document it never reaches the page.
 */
export class Scroll extends Handler {
  private burst!: Burst;
  private zoom!: WheelZoom;
  private shapeFinger: ShapeFinger | undefined;
  private finger = { x: 0, y: 0 };
  /** Scrolled by fingers since the last action, in steps along the axis of the last move. */
  private fingerSteps = 0;
  private isVertical = true;
  private isCtrlHeld = false;
  /** By how much fingers on a trackpad have turned the wheel since the last level. */
  private pinched = 0;

  protected override addHooks(signal: AbortSignal): void {
    this.burst = new Burst(this.map.options.wheelDebounceTime, signal);
    this.zoom = new WheelZoom(this.map, signal);
    const container = this.map.getContainer();
    container.addEventListener('wheel', this.onWheel, { signal, passive: false });
    for (const type of ['keydown', 'keyup'] as const)
      window.addEventListener(type, ({ ctrlKey }) => (this.isCtrlHeld = ctrlKey), { signal, capture: true });
    if (this.map.touchGesture) return;
    // Else the browser takes the finger away, to scroll or zoom the page.
    container.style.touchAction = 'none';
    signal.addEventListener('abort', () => (container.style.touchAction = ''));
    this.shapeFinger = new ShapeFinger(this.map, signal);
    container.addEventListener('touchstart', this.onTouchStart, { signal, passive: true });
    container.addEventListener('touchmove', this.onTouchMove, { signal, passive: true });
  }

  /** Comments hand their wheel events over to this. */
  readonly onWheel = (event: WheelEvent): void => {
    this.map.notifyActive();
    if (!this.map.docLayer) return;
    // Finding the place has the browser lay out the page, which would hold up whoever only scrolls.
    if (event.ctrlKey) this.zoom.center = zoomCenter(this.map, event);
    const levels = event.ctrlKey ? this.readLevels(event) : 0;
    if (levels) this.burst.add(() => this.zoomBy(levels));
    else if (!event.ctrlKey) this.burst.add();
    event.preventDefault();
    event.stopPropagation();
  };

  private readLevels({ deltaMode, deltaY }: WheelEvent): number {
    // A pinch on a trackpad comes as many turns of few pixels, with a Ctrl that nobody holds.
    if (!this.isCtrlHeld && deltaMode === WheelEvent.DOM_DELTA_PIXEL) {
      this.pinched += deltaY;
      if (Math.abs(this.pinched) < pinchPixels) return 0;
      this.pinched = 0;
    }
    // Mice tell pixels, lines or pages: only the direction can be relied on.
    return -Math.sign(deltaY);
  }

  private zoomBy(levels: number): void {
    this.burst.close();
    this.zoom.step(levels);
  }

  private readonly onTouchStart = ({ touches: [touch] }: TouchEvent): void => {
    if (touch) this.finger = { x: touch.clientX, y: touch.clientY };
  };

  private readonly onTouchMove = ({ touches: [touch] }: TouchEvent): void => {
    // For readers, `dragging` moves the document.
    if (!touch || this.map.dragging.enabled() || this.shapeFinger?.isOnShape()) return;
    const dx = touch.clientX - this.finger.x;
    const dy = touch.clientY - this.finger.y;
    this.finger = { x: touch.clientX, y: touch.clientY };
    this.isVertical = Math.abs(dx) <= Math.abs(dy);
    this.fingerSteps += (this.isVertical ? dy : dx) / fingerPixels;
    this.burst.add(() => this.scroll());
  };

  private scroll(): void {
    const distance = -this.fingerSteps * Math.round(this.map.getSize().y / viewParts);
    this.fingerSteps = 0;
    this.burst.close();
    if (distance === 0) return;
    this.map.fire('scrollby', this.isVertical ? { x: 0, y: distance } : { x: distance, y: 0 });
  }
}

/** What stays in its place when the wheel zooms. */
function zoomCenter(map: DocumentMap, event: WheelEvent): LatLng {
  const pointer = map.mouseEventToLatLng(event);
  const center = map.getCenter();
  if (map.docLayer?.isSpreadsheet()) return pointer;
  if (!map.docLayer?.isText()) return center;
  // A page that fills the window zooms at the pointer. A narrower one keeps its place in the middle.
  return { lat: pointer.lat, lng: pageFillsView(map) ? pointer.lng : center.lng };
}

function pageFillsView(map: DocumentMap): boolean {
  const page = app.file.prosel.pageRectangleList[map.docLayer?.pages?.currentPage ?? 0];
  if (!page) return false;
  const left = Math.round(page[0] * app.twipsToPixels);
  const right = left + Math.round(page[2] * app.twipsToPixels);
  const { min, max } = map.getPixelBoundsCore();
  return min.x >= left && max.x <= right;
}
