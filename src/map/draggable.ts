import { getPosition, setPosition } from '../base/element-position';
import { EventHub } from '../base/event-hub';
import { Point } from '../base/geometry';
import type { DocumentMap } from './map';

/** A mouse event, or a record in its place that a handler makes up to drag by hand. */
export interface DragPointer {
  readonly type: string;
  readonly clientX: number;
  readonly clientY: number;
  readonly button: number;
  readonly shiftKey: boolean;
  readonly target: EventTarget | null;
  /** Part of a glide, in which the smallest move counts. */
  readonly autoscroll?: boolean;
  preventDefault(): void;
  stopPropagation?(): void;
}

export type DragInput = DragPointer | TouchEvent;

export interface DragRecord {
  originalEvent: DragInput;
}

interface DraggableEvents {
  /** A press that may become a drag. */
  down: void;
  dragstart: DragRecord;
  /** Comes before the element moves; a listener may still change `newPos`. */
  predrag: DragRecord;
  drag: DragRecord;
  dragend: DragRecord & { distance: number };
  /** The press was released without a drag. */
  up: DragRecord;
}

/** A hand that only clicks may shake so much. */
const calmPixels = 3;

const following = {
  mouse: { move: ['mousemove'], end: ['mouseup'] },
  touch: { move: ['touchmove'], end: ['touchend', 'touchcancel'] },
};

/**
 * Moves an element with the pointer. Its fields are open to handlers that correct the position, or that drive the
 * whole drag by hand.
 */
export class Draggable extends EventHub<DraggableEvents> {
  /** Set for the map's own pane only, which does not leave what there is to see. */
  map: DocumentMap | undefined;
  /** A click means something else than a drag, so a mouse that shakes a little does not drag yet. */
  forgivesShaking = false;
  /** The element ends where the pointer was released, also when no display frame has shown that yet. */
  countsRelease = false;
  /** No outline shows that the press has given the element the focus. */
  hidesOutline = false;
  /** Another handler calls `onDown`, `onMove` and `onUp`; we listen to nothing. */
  manualDrag = false;
  /** Where the pointer was pressed, in client pixels; absent while nothing is pressed. */
  startPoint: Point | undefined;
  /** Where the element was when the drag began, and where it is to go. */
  startPos = new Point(0, 0);
  newPos = new Point(0, 0);
  /** From the corner of the element on the screen to the pointer, at the press. Nobody asks for that of the map. */
  startOffset = new Point(0, 0);
  /** There was a drag since the last press. It stays true after the release, so that the click can be told apart. */
  moved = false;
  /** A drag is under way. */
  moving = false;

  private readonly frozen = { x: false, y: false };
  private lastEvent: DragInput | undefined;
  private lastTarget: Element | undefined;
  private frame = 0;
  private hooks: AbortController | undefined;
  /** Ends what we listen to from the press to the release. */
  private press: AbortController | undefined;

  constructor(
    private readonly element: HTMLElement,
    private readonly dragStartTarget: HTMLElement = element,
  ) {
    super();
  }

  /** Keeps the element where it is across. */
  freezeX(isFrozen: boolean): void {
    this.frozen.x = isFrozen;
  }

  freezeY(isFrozen: boolean): void {
    this.frozen.y = isFrozen;
  }

  enable(): void {
    if (this.manualDrag || this.hooks) return;
    this.hooks = new AbortController();
    const { signal } = this.hooks;
    this.dragStartTarget.addEventListener('mousedown', this.onDown, { signal });
    if (Browser.touch)
      this.dragStartTarget.addEventListener('touchstart', this.onDown, { signal, passive: true });
  }

  disable(): void {
    if (this.manualDrag || !this.hooks) return;
    this.hooks.abort();
    this.hooks = undefined;
    // Listeners that heard of the beginning of a drag must hear of its end.
    if (this.startPoint && this.lastEvent) this.onUp(this.lastEvent);
    this.moved = false;
  }

  readonly onDown = (event: DragInput): void => {
    if (!this.moving) this.moved = false;
    const isTouch = 'touches' in event;
    if (event.shiftKey || (!isTouch && event.button !== 0)) return;
    // A press on something that stands on the map is none on the document.
    if (!this.map) event.stopPropagation?.();
    if (this.hidesOutline) hideOutline(this.element);
    if (this.moving) return;

    this.fire('down');
    const { clientX, clientY } = pointerOf(event);
    this.startPoint = new Point(clientX, clientY);
    this.startPos = getPosition(this.element);
    this.newPos = this.startPos.clone();
    if (!this.map) {
      const { left, top } = this.element.getBoundingClientRect();
      this.startOffset = new Point(clientX - left, clientY - top);
    }
    this.lastEvent = event;
    if (!this.manualDrag) this.follow(isTouch ? 'touch' : 'mouse');
  };

  readonly onMove = (event: DragInput): void => {
    if (!this.startPoint) return;
    if ('touches' in event && event.touches.length > 1) {
      this.moved = true;
      return;
    }
    const { clientX, clientY } = pointerOf(event);
    // A pointer without a place has not moved.
    const offset = new Point(clientX - this.startPoint.x || 0, clientY - this.startPoint.y || 0);
    if (this.map) keepWhatFits(this.map, offset);
    if (!this.moving && !this.isDrag(offset, event)) return;
    event.preventDefault();

    if (this.frozen.x) offset.x = 0;
    if (this.frozen.y) offset.y = 0;
    if (!this.moved) this.begin(event, offset);
    this.newPos = this.startPos.add(offset);
    this.moving = true;
    this.lastEvent = event;
    cancelAnimationFrame(this.frame);
    this.frame = requestAnimationFrame(() => this.updatePosition());
  };

  readonly onUp = (event: DragInput): void => {
    this.press?.abort();
    document.body.classList.remove('map-dragging');
    this.lastTarget?.classList.remove('map-drag-target');
    this.lastTarget = undefined;
    cancelAnimationFrame(this.frame);
    const isDragged = this.moved && this.moving;
    // When dragging is switched off halfway, nothing is released.
    const isReleased = event !== this.lastEvent;
    if (isDragged && isReleased && this.frame && this.countsRelease) this.updatePosition();
    this.moving = false;
    this.startPoint = undefined;
    if (isDragged)
      this.fire('dragend', { originalEvent: event, distance: this.newPos.distanceTo(this.startPos) });
    else this.fire('up', { originalEvent: event });
  };

  /** Somebody else has put the element elsewhere: a drag under way goes on from there. */
  goOnFromHere(): void {
    if (!this.startPoint || !this.lastEvent) return;
    cancelAnimationFrame(this.frame);
    const { clientX, clientY } = pointerOf(this.lastEvent);
    this.startPoint = new Point(clientX, clientY);
    this.startPos = getPosition(this.element);
    this.newPos = this.startPos.clone();
  }

  updatePosition(): void {
    cancelAnimationFrame(this.frame);
    this.frame = 0;
    const record = { originalEvent: this.lastEvent! };
    this.fire('predrag', record);
    if (this.map) this.map.movePaneTo(this.newPos);
    else setPosition(this.element, this.newPos);
    this.fire('drag', record);
  }

  private isDrag({ x, y }: Point, event: DragInput): boolean {
    if (!x && !y) return false;
    const isAutomatic = 'autoscroll' in event && event.autoscroll;
    return !(this.forgivesShaking || Browser.touch) || isAutomatic || Math.abs(x) + Math.abs(y) >= calmPixels;
  }

  private begin(event: DragInput, offset: Point): void {
    this.fire('dragstart', { originalEvent: event });
    this.moved = true;
    this.startPos = getPosition(this.element);
    // The way to the threshold does not count, or the element would jump. What one holds with care stays in the hand.
    if (!this.forgivesShaking) this.startPos._subtract(offset);
    // New classes take a browser long, and for the document itself, nothing looks another way.
    if (this.map) return;
    document.body.classList.add('map-dragging');
    if (event.target instanceof Element) {
      this.lastTarget = event.target;
      this.lastTarget.classList.add('map-drag-target');
    }
  }

  private follow(pointer: 'mouse' | 'touch'): void {
    this.press?.abort();
    this.press = new AbortController();
    const { signal } = this.press;
    const { move, end } = following[pointer];
    listen(move, this.onMove, signal);
    listen(end, this.onUp, signal);
    // The browser would drag pictures and select text on the way.
    listen(['dragstart', 'selectstart'], (event: Event) => event.preventDefault(), signal);
  }
}

function listen(types: string[], listener: (event: never) => void, signal: AbortSignal): void {
  for (const type of types)
    document.addEventListener(type, listener as (event: Event) => void, { signal, passive: false });
}

function pointerOf(event: DragInput): { clientX: number; clientY: number } {
  return 'touches' in event ? event.touches[0]! : event;
}

/** A document that fits the view on an axis is not moved along it. */
function keepWhatFits(map: DocumentMap, offset: Point): void {
  const documentSize = map.getDocSize();
  const size = map.getSize();
  if (documentSize.x < size.x) offset.x = 0;
  if (documentSize.y < size.y) offset.y = 0;
}

/** Until the user turns to the keyboard, where the outline is needed. */
function hideOutline(element: HTMLElement): void {
  if (element.style.outlineStyle === 'none') return;
  element.style.outline = 'none';
  window.addEventListener('keydown', () => (element.style.outline = ''), { once: true });
}
