import type { Ruler } from './ruler';

/** What is dragged. Its places are those of the pointer, in CSS pixels from the upper left corner of the page's ruler. */
export interface Dragged {
  start(): void;
  /** Comes with the press, too, and when the document moves under a pointer that rests. */
  move(x: number, y: number): void;
  /** The drag is over, by a release or without one. */
  stop(): void;
  /** It was released, after `stop`. */
  drop(isMoved: boolean): void;
}

/**
 * Follows the pointer from a press to its release, wherever that is. A mouse is released only with its "mouseup", so that
 * the document still finds the ruler busy then.
 */
export class Drag {
  private readonly hooks = new AbortController();
  private readonly start: number;
  /** Of the ruler, in the window. */
  private readonly corner: DOMRect;

  constructor(
    private readonly ruler: Ruler,
    private pointer: PointerEvent | MouseEvent,
    private readonly dragged: Dragged,
  ) {
    const press = pointer as PointerEvent;
    const isMouse = press.pointerType === 'mouse';
    this.corner = ruler.root.getBoundingClientRect();
    this.start = this.x;
    // Else a pointer that leaves the frame which the editor stands in would be lost.
    (press.currentTarget as Element).setPointerCapture(press.pointerId);

    const { signal } = this.hooks;
    const isOurs = (event: PointerEvent): boolean => event.pointerId === press.pointerId;
    const onMove = (event: PointerEvent): void => {
      if (!isOurs(event)) return;
      if (isMouse && (event.buttons & 1) === 0) {
        // The button was released out of our sight. What was dragged stays where we last saw the pointer.
        this.drop();
        return;
      }
      this.pointer = event;
      this.follow();
    };
    const onRelease = (event: PointerEvent | MouseEvent): void => {
      if (isMouse ? event.button !== 0 : !isOurs(event as PointerEvent)) return;
      this.pointer = event;
      this.follow();
      this.drop();
    };
    window.addEventListener('pointermove', onMove, { signal });
    window.addEventListener(isMouse ? 'mouseup' : 'pointerup', onRelease, { signal });
    window.addEventListener('pointercancel', (event) => isOurs(event) && this.cancel(), { signal });
    dragged.start();
    this.follow();
  }

  /** Puts what is dragged under the pointer. */
  follow(): void {
    this.dragged.move(this.x, this.pointer.clientY - this.corner.top);
  }

  /** Everything goes back to where the core has it. */
  cancel(): void {
    this.stop();
    this.ruler.draw();
  }

  private drop(): void {
    // The places of some events are fractions of a pixel, and those of others whole ones.
    const isMoved = Math.abs(this.x - this.start) >= 1;
    if (isMoved) this.stop();
    else this.cancel();
    this.dragged.drop(isMoved);
  }

  private stop(): void {
    this.hooks.abort();
    this.ruler.drag = undefined;
    this.dragged.stop();
  }

  private get x(): number {
    return this.pointer.clientX - this.corner.left - this.ruler.rulerOffset;
  }
}
