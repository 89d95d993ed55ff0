import { getPosition, setPosition } from '../base/element-position';
import { EventHub } from '../base/event-hub';
import { Point } from '../base/geometry';
import type { Map } from './map';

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
  /** Comes before the element moves; a listener may still change `_newPos`. */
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
  _map: Map | undefined;
  /** A click means something else than a drag, so a mouse that shakes a little does not drag yet. */
  forgivesShaking = false;
  /** The element ends where the pointer was released, also when no display frame has shown that yet. */
  countsRelease = false;
  /** No outline shows that the press has given the element the focus. */
  hidesOutline = false;
  /** Another handler calls `_onDown`, `_onMove` and `_onUp`; we listen to nothing. */
  _manualDrag = false;
  /** Where the pointer was pressed, in client pixels; absent while nothing is pressed. */
  _startPoint: Point | undefined;
  /** Where the element was when the drag began, and where it is to go. */
  _startPos = new Point(0, 0);
  _newPos = new Point(0, 0);
  /** From the corner of the element on the screen to the pointer, at the press. */
  startOffset = new Point(0, 0);
  /** There was a drag since the last press. It stays true after the release, so that the click can be told apart. */
  _moved = false;
  /** A drag is under way. */
  _moving = false;

  private readonly frozen = { x: false, y: false };
  private lastEvent: DragInput | undefined;
  private lastTarget: Element | undefined;
  private frame = 0;
  private hooks: AbortController | undefined;
  /** Ends what we listen to from the press to the release. */
  private press: AbortController | undefined;

  constructor(
    private readonly _element: HTMLElement,
    private readonly _dragStartTarget: HTMLElement = _element,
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
    if (this._manualDrag || this.hooks) return;
    this.hooks = new AbortController();
    const { signal } = this.hooks;
    this._dragStartTarget.addEventListener('mousedown', this._onDown, { signal });
    if (Browser.touch)
      this._dragStartTarget.addEventListener('touchstart', this._onDown, { signal, passive: true });
  }

  disable(): void {
    if (this._manualDrag || !this.hooks) return;
    this.hooks.abort();
    this.hooks = undefined;
    // Whoever was told that a drag began must hear of its end, too.
    if (this._startPoint && this.lastEvent) this._onUp(this.lastEvent);
    this._moved = false;
  }

  readonly _onDown = (event: DragInput): void => {
    if (!this._moving) this._moved = false;
    const isTouch = 'touches' in event;
    if (event.shiftKey || (!isTouch && event.button !== 0)) return;
    // A press on something that stands on the map is none on the document.
    if (!this._map) event.stopPropagation?.();
    if (this.hidesOutline) hideOutline(this._element);
    if (this._moving) return;

    this.fire('down');
    const { clientX, clientY } = pointerOf(event);
    this._startPoint = new Point(clientX, clientY);
    this._startPos = getPosition(this._element);
    this._newPos = this._startPos.clone();
    const { left, top } = this._element.getBoundingClientRect();
    this.startOffset = new Point(clientX - left, clientY - top);
    this.lastEvent = event;
    if (!this._manualDrag) this.follow(isTouch ? 'touch' : 'mouse');
  };

  readonly _onMove = (event: DragInput): void => {
    if (!this._startPoint) return;
    if ('touches' in event && event.touches.length > 1) {
      this._moved = true;
      return;
    }
    const { clientX, clientY } = pointerOf(event);
    // A pointer without a place has not moved.
    const offset = new Point(clientX - this._startPoint.x || 0, clientY - this._startPoint.y || 0);
    if (this._map) keepWhatFits(this._map, offset);
    if (!this._moving && !this.isDrag(offset, event)) return;
    event.preventDefault();

    if (this.frozen.x) offset.x = 0;
    if (this.frozen.y) offset.y = 0;
    if (!this._moved) this.begin(event, offset);
    this._newPos = this._startPos.add(offset);
    this._moving = true;
    this.lastEvent = event;
    cancelAnimationFrame(this.frame);
    this.frame = requestAnimationFrame(() => this._updatePosition());
  };

  readonly _onUp = (event: DragInput): void => {
    this.press?.abort();
    document.body.classList.remove('map-dragging');
    this.lastTarget?.classList.remove('map-drag-target');
    this.lastTarget = undefined;
    cancelAnimationFrame(this.frame);
    const isDragged = this._moved && this._moving;
    // Whoever is switched off during a drag is not released anywhere.
    const isReleased = event !== this.lastEvent;
    if (isDragged && isReleased && this.frame && this.countsRelease) this._updatePosition();
    this._moving = false;
    this._startPoint = undefined;
    if (isDragged)
      this.fire('dragend', { originalEvent: event, distance: this._newPos.distanceTo(this._startPos) });
    else this.fire('up', { originalEvent: event });
  };

  /** Somebody else has put the element elsewhere: a drag under way goes on from there. */
  goOnFromHere(): void {
    if (!this._startPoint || !this.lastEvent) return;
    cancelAnimationFrame(this.frame);
    const { clientX, clientY } = pointerOf(this.lastEvent);
    this._startPoint = new Point(clientX, clientY);
    this._startPos = getPosition(this._element);
    this._newPos = this._startPos.clone();
  }

  _updatePosition(): void {
    this.frame = 0;
    const record = { originalEvent: this.lastEvent! };
    this.fire('predrag', record);
    setPosition(this._element, this._newPos);
    this.fire('drag', record);
  }

  private isDrag({ x, y }: Point, event: DragInput): boolean {
    if (!x && !y) return false;
    const isAutomatic = 'autoscroll' in event && event.autoscroll;
    return !(this.forgivesShaking || Browser.touch) || isAutomatic || Math.abs(x) + Math.abs(y) >= calmPixels;
  }

  private begin(event: DragInput, offset: Point): void {
    this.fire('dragstart', { originalEvent: event });
    this._moved = true;
    this._startPos = getPosition(this._element);
    // The way to the threshold does not count, or the element would jump. What one holds with care stays in the hand.
    if (!this.forgivesShaking) this._startPos._subtract(offset);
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
    listen(move, this._onMove, signal);
    listen(end, this._onUp, signal);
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
function keepWhatFits(map: Map, offset: Point): void {
  const documentSize = map.getDocSize();
  const size = map.getSize();
  if (documentSize.x < size.x) offset.x = 0;
  if (documentSize.y < size.y) offset.y = 0;
}

/** Until the user turns to the keyboard, where the outline is needed. */
function hideOutline(element: HTMLElement): void {
  element.style.outline = 'none';
  window.addEventListener('keydown', () => (element.style.outline = ''), { once: true });
}
