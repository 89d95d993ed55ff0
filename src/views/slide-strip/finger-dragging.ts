/*
 * Lets a finger drag a slide to another place in the strip. A long press selects the slide and
 * creates a FingerDrag, touch moves carry its copy along and mark the frame below, and lifting the
 * finger moves the slide there. The variable drag is shared by all the listeners: while it is
 * undefined they do nothing, and the strip scrolls as usual.
 */
import { Gestures } from '../../kit/gestures';
import type { Map as DocumentMap } from '../../map/map';
import { findFrame, markDropSite, moveSelectedSlides, partOf } from './reordering';
import type { SlideSelection } from './selection';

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
    if (pointer.pointerType === 'mouse' || !frame || !map.isPermissionEdit()) return;
    const image = frame.querySelector('img');
    if (!image) return;
    // What is moved at the end is the selection, so it must be this slide alone.
    selection.selectOnly(partOf(list, frame));
    drag = new FingerDrag(list, image);
    // Uses place and not move, so target stays undefined and a finger lifted without moving leaves
    // the order as it was.
    drag.place(center.x, center.y);
  });
  // The listener can't be passive, or preventDefault would have no effect.
  list.addEventListener(
    'touchmove',
    (event) => {
      const [finger] = event.touches;
      if (!drag || !finger) return;
      // The strip would scroll.
      event.preventDefault();
      drag.move(finger.clientX, finger.clientY);
    },
    { signal, passive: false },
  );
  const end = (event: TouchEvent): void => {
    const target = drag?.target;
    if (!drag) return;
    // No click follows.
    if (event.cancelable) event.preventDefault();
    drag.end();
    drag = undefined;
    // A cancelled touch clears the drag away but moves nothing.
    if (target && event.type === 'touchend') moveSelectedSlides(map, partOf(list, target));
  };
  list.addEventListener('touchend', end, { signal });
  list.addEventListener('touchcancel', end, { signal });
  // A long touch opens the browser's menu for pictures.
  list.addEventListener('contextmenu', (event) => drag && event.preventDefault(), { signal });
}

class FingerDrag {
  /** The frame under the finger, once that has moved. */
  target: HTMLElement | undefined;
  private readonly copy: HTMLImageElement;
  private readonly width: number;
  private readonly height: number;

  constructor(
    private readonly list: HTMLElement,
    image: HTMLImageElement,
  ) {
    // The size as laid out on the page, so the copy matches the thumbnail and not the picture's
    // own pixels.
    ({ offsetWidth: this.width, offsetHeight: this.height } = image);
    this.copy = document.createElement('img');
    this.copy.src = image.src;
    this.copy.alt = '';
    this.copy.className = 'dragged-slide';
    this.copy.style.width = `${this.width}px`;
    this.copy.style.height = `${this.height}px`;
    document.body.append(this.copy);
  }

  move(x: number, y: number): void {
    this.place(x, y);
    this.target = findFrame(this.list, document.elementFromPoint(x, y));
    markDropSite(this.list, this.target);
  }

  /** Above the finger, which hides what is below it. */
  place(x: number, y: number): void {
    // Centered on the finger, with the lower edge at its height. For a copy of 120 by 90 and a
    // finger at (200, 300), left is 140 and top is 210.
    this.copy.style.left = `${x - this.width / 2}px`;
    this.copy.style.top = `${y - this.height}px`;
  }

  end(): void {
    this.copy.remove();
    markDropSite(this.list, undefined);
  }
}
