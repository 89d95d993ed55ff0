import type { CanvasSection, Pair, PointerInput } from './canvas-section';
import { isShown } from './section-drawing';

/** How far the mouse moves, on either axis, before a press becomes a drag. */
const dragToleranceCorePixels = 5;

/** The browser reports a tap once more as that of a mouse, but not later than this. */
const tapEchoMs = 1000;

interface Stage {
  /** The height of what is seen of the canvas. */
  readonly bottom: number;
  canvas: HTMLCanvasElement;
  /** In drawing order. */
  readonly sections: readonly CanvasSection[];
  getSectionWithName(name: string | undefined): CanvasSection | undefined;
  drawSections(): void;
}

/**
 * It goes from a press to the click after it, or to the release where no click follows. Sections are remembered by name, since
 * they may go in between.
 */
interface Gesture {
  pressedAt?: Pair;
  releasedAt?: Pair;
  /** The section under the press. A drag stays with it. */
  section?: string | undefined;
  isDrag?: boolean;
  dragDistance?: Pair;
  /** Between two fingers, when they began to move. */
  touchCenter?: Pair;
  /** It was a tap, at this time of the event. */
  tapMs?: number;
  /** This section keeps the rest of the gesture from those below. */
  stoppedAt?: string | undefined;
}

/** Finds out what the pointer does, and tells the sections. */
export class SectionInput {
  private gesture: Gesture = {};
  private sectionUnderMouse: string | undefined;
  private isMouseInside = false;
  /** One finger is down and has not moved. */
  private mayBeLongPress = false;
  private isMultiTouch = false;

  private readonly hooks = new AbortController();
  private lineHeightCssPixels: number | undefined;
  /** The canvas's corner on the page. Moves of the pointer go by what the last press or entry found. */
  private corner: DOMRect | undefined;

  constructor(private readonly stage: Stage) {
    const { signal } = this.hooks;
    document.addEventListener('mousemove', this.onMouseMove, { signal });
    document.addEventListener('mouseup', this.onMouseUp, { signal });
    this.listenTo(stage.canvas);
  }

  /** With `capture`, sections hear of the element's events before those who listen further inside. */
  listenTo(element: HTMLElement, { capture = false } = {}): void {
    const { signal } = this.hooks;
    const options = { signal, capture, passive: false };
    element.addEventListener('mousedown', this.onMouseDown, options);
    element.addEventListener('click', this.onClick, options);
    element.addEventListener('dblclick', this.onDoubleClick, options);
    element.addEventListener('contextmenu', this.onContextMenu, options);
    element.addEventListener('wheel', this.onMouseWheel, options);
    element.addEventListener('touchstart', this.onTouchStart, options);
    element.addEventListener('touchmove', this.onTouchMove, options);
    element.addEventListener('touchend', this.onTouchEnd, options);
    element.addEventListener('touchcancel', this.onTouchCancel, options);
    // While capturing, we'd also hear that the pointer leaves some element inside.
    element.addEventListener('mouseenter', this.onMouseEnter, { signal });
    element.addEventListener('mouseleave', this.onMouseLeave, { signal });
  }

  dispose(): void {
    this.hooks.abort();
  }

  /** The canvas has another size, so no position means anything any more. */
  reset(): void {
    this.corner = undefined;
    this.endGesture();
  }

  /** The press has become a drag. */
  get draggingSomething(): boolean {
    return this.gesture.isDrag ?? false;
  }

  get dragDistance(): Pair | undefined {
    return this.gesture.dragDistance;
  }

  isToolAt(event: PointerInput): boolean {
    this.corner = undefined;
    return this.findSectionAt(this.locate(event))?.isTool ?? false;
  }

  stopPropagating(sectionName: string): void {
    this.gesture.stoppedAt = sectionName;
  }

  private endGesture(): void {
    this.gesture = {};
  }

  // ---- Mouse ------------------------------------------------------------------------------------------------
  private readonly onMouseDown = (event: MouseEvent): void => {
    if (event.button === 0 && !this.isTapEcho(event)) this.press(event);
  };

  private readonly onMouseMove = (event: MouseEvent): void => {
    if (!this.isMouseInside && !this.draggingSomething) return;
    if (this.mayBeLongPress) {
      const position = this.locate(event);
      const target = this.findSectionAt(position);
      if (target) this.route(target, position, (section, point) => section.onLongPress(point, event));
      return;
    }
    if (this.isTapEcho(event)) return;
    // Released where the page did not hear of it, as when another window has come up.
    if (this.draggingSomething && event.buttons === 0) {
      this.release(event);
      this.endGesture();
    }
    const position = this.locate(event);
    const { gesture } = this;
    if (gesture.pressedAt && !gesture.releasedAt) {
      const distance = subtract(position, gesture.pressedAt);
      gesture.isDrag ||= Math.max(...distance.map(Math.abs)) >= dragToleranceCorePixels;
      if (gesture.isDrag) gesture.dragDistance = distance;
    }

    const target = this.findSectionOfGesture(position);
    this.hover(target, position, event);
    if (target) this.move(target, position, event);
  };

  private readonly onMouseUp = (event: MouseEvent): void => {
    if (!this.gesture.pressedAt) {
      this.endGesture();
      return;
    }
    const isOurs = event.button === 0 && !this.isTapEcho(event);
    if (isOurs) this.release(event);
    // No click follows a release outside. After a drag one may follow or not, and it would mean nothing.
    if (!this.isMouseInside || (isOurs && this.draggingSomething)) this.endGesture();
  };

  private readonly onClick = (event: MouseEvent): void => {
    const { pressedAt, releasedAt } = this.gesture;
    // The click after a drag.
    if (!pressedAt) return;
    const pressed = this.findSectionAt(pressedAt);
    if (pressed && releasedAt && pressed === this.findSectionAt(releasedAt)) {
      const position = this.locate(event);
      const target = this.findSectionAt(position);
      if (target) this.route(target, position, (section, point) => section.onClick(point, event));
    }
    this.endGesture();
    this.stage.drawSections();
  };

  private readonly onDoubleClick = (event: MouseEvent): void => {
    const position = this.locate(event);
    const target = this.findSectionAt(position);
    if (target) this.route(target, position, (section, point) => section.onDoubleClick(point, event));
    this.endGesture();
    this.stage.drawSections();
  };

  private readonly onContextMenu = (event: MouseEvent): void => {
    const position = this.locate(event);
    const target = this.findSectionAt(position);
    if (target) this.route(target, position, (section) => section.onContextMenu());
    if (!this.mayBeLongPress) return;
    event.preventDefault();
    event.stopPropagation();
  };

  private readonly onMouseWheel = (event: WheelEvent): void => {
    const position = this.locate(event);
    const target = this.findSectionAt(position);
    if (!target) return;
    const unit = this.unitOf(event);
    this.route(target, position, (section, point) =>
      section.onMouseWheel(point, [event.deltaX * unit, event.deltaY * unit], event),
    );
  };

  /** Some wheels count in lines or pages. */
  private unitOf({ deltaMode }: WheelEvent): number {
    if (deltaMode === WheelEvent.DOM_DELTA_LINE) return (this.lineHeightCssPixels ??= measureLineHeight());
    return deltaMode === WheelEvent.DOM_DELTA_PAGE ? this.stage.bottom / app.dpiScale : 1;
  }

  private readonly onMouseEnter = (event: MouseEvent): void => {
    this.corner = undefined;
    this.isMouseInside = true;
    for (const section of this.interactableWindows()) section.onMouseEnter(undefined, event);
  };

  private readonly onMouseLeave = (event: MouseEvent): void => {
    this.isMouseInside = false;
    if (this.draggingSomething) return;
    this.hover(undefined, undefined, event);
    // A fast pointer may be over another element before a press has become a drag.
    const isPressed = this.gesture.pressedAt && !this.gesture.releasedAt && event.buttons === 1;
    if (!isPressed) this.endGesture();
  };

  // ---- Fingers ----------------------------------------------------------------------------------------------
  private readonly onTouchStart = (event: TouchEvent): void => {
    if (event.touches.length === 1) {
      this.isMultiTouch = false;
      this.mayBeLongPress = true;
      this.press(event);
    } else if (!this.isMultiTouch) {
      this.mayBeLongPress = false;
      this.isMultiTouch = true;
      const target = this.stage.getSectionWithName(this.gesture.section);
      if (target) this.route(target, [0, 0], (section) => section.onMultiTouchStart(event));
    }
  };

  private readonly onTouchMove = (event: TouchEvent): void => {
    const { gesture } = this;
    if (!gesture.pressedAt) return;
    this.mayBeLongPress = false;
    const target = this.stage.getSectionWithName(gesture.section);
    if (!this.isMultiTouch) {
      const position = this.locate(event);
      gesture.isDrag = true;
      gesture.dragDistance = subtract(position, gesture.pressedAt);
      if (target) this.move(target, position, event);
      return;
    }
    const [first, second] = event.touches;
    if (!first || !second || event.touches.length > 2) return;
    gesture.touchCenter ??= this.locatePoint(
      (first.clientX + second.clientX) / 2,
      (first.clientY + second.clientY) / 2,
    );
    const distance = Math.hypot(first.clientX - second.clientX, first.clientY - second.clientY);
    if (!target) return;
    this.route(target, gesture.touchCenter, (section, point) =>
      section.onMultiTouchMove(point, distance, event),
    );
  };

  private readonly onTouchEnd = (event: TouchEvent): void => {
    this.mayBeLongPress = false;
    if (this.isMultiTouch) {
      if (event.touches.length > 0) return;
      this.isMultiTouch = false;
      const target = this.stage.getSectionWithName(this.gesture.section);
      if (target) this.route(target, [0, 0], (section) => section.onMultiTouchEnd(event));
      this.endGesture();
      return;
    }
    if (!this.gesture.pressedAt) return;
    this.release(event);
    // After a tap the browser sends the click, which ends the gesture; after a drag it sends nothing.
    if (this.draggingSomething) this.endGesture();
    else this.gesture.tapMs = event.timeStamp;
  };

  private readonly onTouchCancel = (): void => {
    this.endGesture();
    this.mayBeLongPress = false;
  };

  /** Presses, moves and releases of a tap's echo mean nothing new. Its click does. */
  private isTapEcho(event: MouseEvent): boolean {
    return event.timeStamp - (this.gesture.tapMs ?? -Infinity) < tapEchoMs;
  }

  // ---- What mouse and fingers have in common ----------------------------------------------------------------
  private press(event: PointerInput): void {
    this.reset();
    const position = this.locate(event);
    this.gesture.pressedAt = position;
    const target = this.findSectionAt(position);
    this.gesture.section = target?.name;
    if (target) this.route(target, position, (section, point) => section.onMouseDown(point, event));
  }

  private move(target: CanvasSection, position: Pair, event: PointerInput): void {
    this.route(target, position, (section, point) => section.onMouseMove(point, this.dragDistance, event));
  }

  private release(event: PointerInput): void {
    const position = this.locate(event);
    this.gesture.releasedAt = position;
    const target = this.findSectionOfGesture(position);
    if (target) this.route(target, position, (section, point) => section.onMouseUp(point, event));
  }

  /** Tells the section that the pointer has left, and the one that it has come to. */
  private hover(target: CanvasSection | undefined, position: Pair | undefined, event: MouseEvent): void {
    if (target?.name === this.sectionUnderMouse) return;
    const previous = this.stage.getSectionWithName(this.sectionUnderMouse);
    this.sectionUnderMouse = target?.name;
    if (previous) {
      if (!position) for (const section of this.interactableWindows()) section.onMouseLeave(undefined, event);
      const point = position && subtract(position, previous.myTopLeft);
      this.routeToBoundSections(previous, (section) => section.onMouseLeave(point, event));
    }
    if (target && position) {
      const point = subtract(position, target.myTopLeft);
      this.routeToBoundSections(target, (section) => section.onMouseEnter(point, event));
    }
  }

  /** A drag goes on with the section where it began, wherever the pointer is. */
  private findSectionOfGesture(position: Pair): CanvasSection | undefined {
    return this.draggingSomething
      ? this.stage.getSectionWithName(this.gesture.section)
      : this.findSectionAt(position);
  }

  /** The topmost section there, whether or not it takes input: those that it is bound to may. */
  private findSectionAt(position: Pair): CanvasSection | undefined {
    return this.stage.sections.findLast(
      (section) => !section.windowSection && isShown(section) && includes(section, position),
    );
  }

  private interactableWindows(): CanvasSection[] {
    return this.stage.sections.filter(
      (section) => section.windowSection && section.isLocated && section.interactable,
    );
  }

  /** Offers an event to all window sections, then to the target and what lies below it. */
  private route(
    target: CanvasSection,
    position: Pair,
    call: (section: CanvasSection, point: Pair) => void,
  ): void {
    const windows = this.interactableWindows();
    for (const section of windows) call(section, [...position]);
    if (!windows.some(({ name }) => name === this.gesture.stoppedAt)) {
      const point = subtract(position, target.myTopLeft);
      this.routeToBoundSections(target, (section) => call(section, point));
    }
    // Stopping lasts for a gesture, or for the one event where there is none.
    if (!this.gesture.pressedAt) this.gesture.stoppedAt = undefined;
  }

  private routeToBoundSections(target: CanvasSection, call: (section: CanvasSection) => void): void {
    for (const section of [...target.boundsList].reverse()) {
      if (section.interactable) call(section);
      if (section.name === this.gesture.stoppedAt) return;
    }
  }

  // ---- Places -----------------------------------------------------------------------------------------------
  private locate(event: PointerInput): Pair {
    const { clientX, clientY } = 'touches' in event ? (event.touches[0] ?? event.changedTouches[0]!) : event;
    return this.locatePoint(clientX, clientY);
  }

  private locatePoint(clientX: number, clientY: number): Pair {
    const { left, top } = (this.corner ??= this.stage.canvas.getBoundingClientRect());
    return [Math.round((clientX - left) * app.dpiScale), Math.round((clientY - top) * app.dpiScale)];
  }
}

function subtract(a: Readonly<Pair>, b: Readonly<Pair>): Pair {
  return [a[0] - b[0], a[1] - b[1]];
}

/** All edges are inside. */
function includes({ myTopLeft: [left, top], size: [width, height] }: CanvasSection, [x, y]: Pair): boolean {
  return left <= x && x <= left + width && top <= y && y <= top + height;
}

/** How far one line of a wheel goes that counts in lines. */
function measureLineHeight(): number {
  const element = document.createElement('div');
  element.style.fontSize = 'initial';
  element.style.display = 'none';
  document.body.append(element);
  const height = parseInt(getComputedStyle(element).fontSize, 10);
  element.remove();
  return height || 30;
}
