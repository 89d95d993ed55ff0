import type { DocumentMap } from './map';
import { dragShapeUnder, type TouchDrag } from './touch-drags';

/** Drags the selected shape or a handle of it with a finger, where all else belongs to the mouse. */
export class ShapeFinger {
  private press: PointerEvent | undefined;
  private last: PointerEvent | undefined;
  private drag: TouchDrag | undefined;

  constructor(
    private readonly map: DocumentMap,
    signal: AbortSignal,
  ) {
    map.getContainer().addEventListener('pointerdown', this.onPress, { signal });
    // The shape under the finger may be replaced while it is dragged, and with it what would hear of the finger.
    window.addEventListener('pointermove', this.onMove, { signal });
    for (const type of ['pointerup', 'pointercancel'] as const)
      window.addEventListener(type, this.onRelease, { signal });
  }

  isOnShape(): boolean {
    return this.drag !== undefined;
  }

  private readonly onPress = (event: PointerEvent): void => {
    if (event.pointerType !== 'touch' || !event.isPrimary) return;
    this.press = event;
    this.drag = dragShapeUnder(this.map, event);
  };

  /** A tap is a click, which the browser tells of like one of the mouse. */
  private readonly onMove = (event: PointerEvent): void => {
    if (!this.drag || event.pointerId !== this.press?.pointerId) return;
    if (!this.last) {
      this.drag = dragShapeUnder(this.map, this.press) ?? this.drag;
      this.drag.start(this.press);
    }
    this.last = event;
    this.drag.move(event);
  };

  private readonly onRelease = (event: PointerEvent): void => {
    if (event.pointerId !== this.press?.pointerId) return;
    // Nobody knows where the finger was when the system took it.
    if (this.last) this.drag?.end(event.type === 'pointerup' ? event : this.last);
    this.press = undefined;
    this.last = undefined;
    this.drag = undefined;
  };
}
