import { Gestures } from '../../kit/gestures';
import type { DocumentMap } from '../../map/map';
import type { Part } from '../../pages/way-to-part';
import { stretchOf, stripAxis } from './orientation';
import { findDropSite, findFrame, markDropSite, moveDraggedSlides, partOf } from './reordering';
import type { SlideSelection } from './selection';

/** So near to an end of the strip, a dragged slide scrolls it. */
const edgePixels = 32;
const scrollPixelsPerFrame = 6;

/** Moves one slide with a finger that rested on it first. Without the rest, the finger scrolls the strip. */
export function dragByFinger(
  map: DocumentMap,
  list: HTMLElement,
  selection: SlideSelection,
  signal: AbortSignal,
): void {
  const gestures = new Gestures(list, signal);
  list.style.touchAction = 'pan-x pan-y';
  let drag: FingerDrag | undefined;
  gestures.on('press', ({ target, center, pointer }) => {
    const frame = findFrame(list, target);
    const image = frame?.querySelector('img');
    if (pointer.pointerType !== 'touch' || !frame || !image || !map.isPermissionEdit()) return;
    selection.selectOnly(partOf(list, frame));
    drag?.end();
    drag = new FingerDrag(map, list, image, target!);
    drag.place(center.x, center.y);
  });
  // Browsers let us keep the strip from scrolling only if somebody listens when the finger comes.
  list.addEventListener('touchmove', () => {}, { signal, passive: false });
  // A long touch would open the browser's menu for pictures, and take the finger away from us.
  list.addEventListener(
    'contextmenu',
    (event) => event instanceof PointerEvent && event.pointerType === 'touch' && event.preventDefault(),
    { signal },
  );
  signal.addEventListener('abort', () => drag?.end());
}

class FingerDrag {
  /** The frame that the slide would go behind, once the finger has moved. */
  private dropSite: HTMLElement | undefined;
  private readonly copy: HTMLImageElement;
  private readonly width: number;
  private readonly height: number;
  private readonly over = new AbortController();
  private scrollRequest = 0;
  private readonly dragged: Part | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly list: HTMLElement,
    image: HTMLImageElement,
    touched: EventTarget,
  ) {
    this.dragged = map.docLayer?.slides?.way.partAt(map.getCurrentPartNumber());
    ({ offsetWidth: this.width, offsetHeight: this.height } = image);
    this.copy = document.createElement('img');
    this.copy.src = image.src;
    this.copy.alt = '';
    this.copy.className = 'dragged-slide';
    this.copy.style.width = `${this.width}px`;
    this.copy.style.height = `${this.height}px`;
    document.body.append(this.copy);
    // What was touched hears of the finger to its end, even if somebody deletes the slide meanwhile.
    const { signal } = this.over;
    touched.addEventListener('touchmove', (event) => this.onMove(event as TouchEvent), {
      signal,
      passive: false,
    });
    touched.addEventListener('touchend', (event) => this.drop(event), { signal });
    touched.addEventListener('touchcancel', () => this.end(), { signal });
  }

  /** Above the finger, which hides what is below it. */
  place(x: number, y: number): void {
    this.copy.style.left = `${x - this.width / 2}px`;
    this.copy.style.top = `${y - this.height}px`;
  }

  private onMove(event: TouchEvent): void {
    const [finger] = event.touches;
    if (!finger) return;
    // The strip would scroll.
    event.preventDefault();
    this.place(finger.clientX, finger.clientY);
    this.aimAt(finger);
  }

  private aimAt(finger: Touch): void {
    const { list } = this;
    const target = document.elementFromPoint(finger.clientX, finger.clientY);
    this.dropSite = findDropSite(list, target, finger);
    markDropSite(list, this.dropSite);
    cancelAnimationFrame(this.scrollRequest);
    if (this.dropSite && this.scrollAt(finger))
      this.scrollRequest = requestAnimationFrame(() => this.aimAt(finger));
  }

  /** Brings what is beyond the end of the strip that the finger is at. Returns whether there was more. */
  private scrollAt({ clientX, clientY }: Touch): boolean {
    const { list } = this;
    const axis = stripAxis();
    const { start, end } = stretchOf(list, axis);
    const place = axis === 'x' ? clientX : clientY;
    const step = place < start + edgePixels ? -1 : place > end - edgePixels ? 1 : 0;
    const before = list.scrollLeft + list.scrollTop;
    if (step !== 0) list.scrollBy({ [axis === 'x' ? 'left' : 'top']: step * scrollPixelsPerFrame });
    return list.scrollLeft + list.scrollTop !== before;
  }

  private drop(event: Event): void {
    const { map, list, dragged, dropSite } = this;
    // No click follows.
    if (event.cancelable) event.preventDefault();
    this.end();
    if (dropSite) moveDraggedSlides(map, dragged, partOf(list, dropSite));
  }

  end(): void {
    this.over.abort();
    cancelAnimationFrame(this.scrollRequest);
    this.copy.remove();
    markDropSite(this.list, undefined);
  }
}
