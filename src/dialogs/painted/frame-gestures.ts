import type { FramedWindow } from '../../kit/framed-window';
import { Gestures, type Gesture } from '../../kit/gestures';

/** A shorter way on the picture is part of a click, or of what the core does with the pointer. */
const dragPixels = 20;
const smallestScale = 0.4;
/** Beside a window that is made to fit on the screen. */
const marginPixels = 40;

/** Moves and zooms the window of a dialog with fingers or the mouse, by its title and by its picture. */
export class FrameGestures {
  private scale = 1;
  private startScale = 1;
  readonly hooks = new AbortController();
  /** The user has moved or zoomed it since it was made to fit. */
  areUsed = false;
  private drag: { moveBy(x: number, y: number): void; startX: number; startY: number } | undefined;

  /** `repaintCount` grows whenever the core has changed what a window shows: it follows the pointer itself then. */
  constructor(
    private readonly frame: FramedWindow,
    canvas: HTMLElement,
    private readonly repaintCount: () => number,
  ) {
    this.recognize(frame.titleBar, false);
    this.recognize(canvas, true);
  }

  /** Fingers can't scroll it: on tablets, a window that is larger than the screen is first seen as a whole. */
  fit(): void {
    this.areUsed = false;
    const [width, height] = [this.frame.content.offsetWidth, this.frame.element.offsetHeight];
    const shareOf = (size: number, room: number): number => (size > room ? room / (size + marginPixels) : 1);
    const scale = mode.isDesktop() ? 1 : Math.min(shareOf(width, innerWidth), shareOf(height, innerHeight));
    this.setScale(scale);
    if (scale < 1) this.frame.moveTo((innerWidth - width) / 2, (innerHeight - height) / 2);
  }

  end(): void {
    this.hooks.abort();
  }

  private recognize(element: HTMLElement, isPicture: boolean): void {
    const gestures = new Gestures(element, this.hooks.signal);
    let countBefore = 0;
    let first: Gesture['center'] = { x: 0, y: 0 };
    gestures.on('input', ({ isFirst, center }) => {
      if (!isFirst) return;
      countBefore = this.repaintCount();
      first = center;
      this.drag = undefined;
    });
    gestures.on('panmove', ({ center: { x, y } }) => {
      if (isPicture && this.repaintCount() !== countBefore) return;
      if (!this.drag && Math.hypot(x - first.x, y - first.y) <= (isPicture ? dragPixels : 0)) return;
      this.areUsed = true;
      this.drag ??= { moveBy: this.frame.startDrag(mode.isDesktop()), startX: x, startY: y };
      this.drag.moveBy(x - this.drag.startX, y - this.drag.startY);
    });
    gestures.on('pinchstart', () => (this.startScale = this.scale));
    gestures.on('pinchmove', ({ scale }) => {
      this.areUsed = true;
      if (this.startScale * scale > smallestScale) this.setScale(this.startScale * scale);
    });
  }

  private setScale(scale: number): void {
    this.scale = scale;
    this.frame.element.style.scale = String(scale);
  }
}
