import { EventHub } from '../base/event-hub';
import { keepFromClicking } from './keep-from-clicking';

/** How far a finger may stray and still count as resting. */
export const restPixels = 10;
const pressMs = 500;
const tapPauseMs = 300;
/** Between the taps of one series: thumbs are not mice. */
const tapDistancePixels = 100;
/** A finger's speed is that of so long. */
const velocityMs = 50;

/** A finger that leaves the screen faster than this, in pixels per millisecond, throws what it dragged. */
export const minSwipeVelocity = 0.3;

export interface Gesture {
  /** The latest event of the finger that came first. */
  pointer: PointerEvent;
  /** What that finger was put on. */
  target: EventTarget | null;
  /** The page's own event behind this moment. */
  srcEvent: PointerEvent;
  /** Nothing else touched the element before. */
  isFirst: boolean;
  /** Taps of this series so far: 1 for a single tap. */
  tapCount: number;
  /** Between the fingers, in client pixels. */
  center: { x: number; y: number };
  /** Grows as the fingers part; 1 where the pinch began. */
  scale: number;
  /** Of the first finger, in pixels per millisecond. */
  velocityX: number;
  velocityY: number;
}

interface GestureEvents {
  /** Everything that fingers do, each time before the gesture that it becomes. */
  input: Gesture;
  /** Comes for each tap of a series, also for those that make a double or triple tap. */
  tap: Gesture;
  doubletap: Gesture;
  tripletap: Gesture;
  press: Gesture;
  panstart: Gesture;
  panmove: Gesture;
  panend: Gesture;
  /** Comes right after a `panend` when the finger was fast. */
  swipe: Gesture;
  pinchstart: Gesture;
  pinchmove: Gesture;
  pinchend: Gesture;
}

interface Finger {
  down: PointerEvent;
  last: PointerEvent;
  /** The latest events; the first of them is where its speed is measured from. */
  recent: PointerEvent[];
}

/** What a touch has turned out to be so far. */
type Phase = 'resting' | 'pressed' | 'panning' | 'parting' | 'pinching' | 'over';

/**
 * Tells what fingers mean that touch an element; a mouse counts as a finger while its main button is held. One
 * finger pans, a second one ends that and pinches.
 */
export class Gestures extends EventHub<GestureEvents> {
  /** One or two, in the order in which they came. */
  private readonly fingers = new Map<number, Finger>();
  private phase: Phase = 'over';
  private pressTimer: ReturnType<typeof setTimeout> | undefined;
  private pinchStartPixels = 0;
  private tapCount = 0;
  private lastTap: PointerEvent | undefined;
  /** Ends what we listen to while fingers are down. */
  private touch: AbortController | undefined;

  constructor(element: HTMLElement, signal: AbortSignal) {
    super();
    // The browser would scroll or zoom the page instead, and take the finger away from us.
    element.style.touchAction = 'none';
    element.addEventListener('pointerdown', this.onDown, { signal });
    signal.addEventListener('abort', () => this.letGo());
  }

  private readonly onDown = (event: PointerEvent): void => {
    if (event.pointerType === 'mouse' && event.button !== 0) return;
    // A first finger is the only one. Whichever we still know of was lifted unseen, say over a frame.
    if (event.isPrimary) this.start();
    else if (this.fingers.size !== 1) return;

    this.fingers.set(event.pointerId, { down: event, last: event, recent: [event] });
    this.report('input', event, event.isPrimary);
    if (event.isPrimary) {
      this.pressTimer = setTimeout(() => this.press(), pressMs);
      return;
    }
    clearTimeout(this.pressTimer);
    this.endDrag(event);
    this.phase = 'parting';
    this.pinchStartPixels = this.measure().distance;
  };

  private readonly onMove = (event: PointerEvent): void => {
    const finger = this.fingers.get(event.pointerId);
    if (!finger) return;
    follow(finger, event);
    this.report('input', event);

    if (this.phase === 'resting' || this.phase === 'pressed') {
      if (distanceBetween(finger.down, event) <= restPixels) return;
      clearTimeout(this.pressTimer);
      this.phase = 'panning';
      this.report('panstart', event);
    } else if (this.phase === 'parting') {
      const { distance } = this.measure();
      if (Math.abs(distance - this.pinchStartPixels) <= restPixels) return;
      // With the way until it was clear, the pinch would begin with a jump.
      this.pinchStartPixels += Math.sign(distance - this.pinchStartPixels) * restPixels;
      this.phase = 'pinching';
      this.report('pinchstart', event);
    }
    if (this.phase === 'panning') this.report('panmove', event);
    if (this.phase === 'pinching') this.report('pinchmove', event);
  };

  private readonly onUp = (event: PointerEvent): void => {
    const finger = this.fingers.get(event.pointerId);
    if (!finger) return;
    follow(finger, event);
    this.report('input', event);
    const isCancelled = event.type === 'pointercancel';
    if (this.phase === 'resting' && !isCancelled) this.tap(event);
    this.endDrag(event);
    const { velocityX, velocityY } = velocityOf(finger);
    const isFast = Math.hypot(velocityX, velocityY) >= minSwipeVelocity;
    if (this.phase === 'panning' && isFast && !isCancelled) this.report('swipe', event);
    // The finger that stays on after a pinch is on its way up, too.
    this.phase = 'over';
    this.fingers.delete(event.pointerId);
    if (this.fingers.size === 0) this.letGo();
  };

  private start(): void {
    const [lost] = this.fingers.values();
    if (lost) this.endDrag(lost.last);
    this.letGo();
    this.phase = 'resting';
    this.touch = new AbortController();
    const { signal } = this.touch;
    // A mouse may leave the element, and what a finger was put on may go while it is dragged.
    window.addEventListener('pointermove', this.onMove, { signal });
    window.addEventListener('pointerup', this.onUp, { signal });
    window.addEventListener('pointercancel', this.onUp, { signal });
  }

  private endDrag(event: PointerEvent): void {
    if (this.phase === 'panning') this.report('panend', event);
    if (this.phase === 'pinching') this.report('pinchend', event);
  }

  private letGo(): void {
    clearTimeout(this.pressTimer);
    this.touch?.abort();
    this.fingers.clear();
  }

  private press(): void {
    const [finger] = this.fingers.values();
    if (!finger) return;
    this.phase = 'pressed';
    if (finger.down.target) keepFromClicking(finger.down.target);
    this.report('press', finger.last);
  }

  private tap(event: PointerEvent): void {
    const { lastTap } = this;
    const continues =
      lastTap &&
      this.tapCount < 3 &&
      event.timeStamp - lastTap.timeStamp <= tapPauseMs &&
      distanceBetween(lastTap, event) <= tapDistancePixels;
    this.tapCount = continues ? this.tapCount + 1 : 1;
    this.lastTap = event;
    this.report('tap', event);
    if (this.tapCount === 2) this.report('doubletap', event);
    if (this.tapCount === 3) this.report('tripletap', event);
  }

  private report(type: keyof GestureEvents, srcEvent: PointerEvent, isFirst = false): void {
    const [first] = this.fingers.values();
    if (!first) return;
    const { center, distance } = this.measure();
    this.fire(type, {
      pointer: first.last,
      target: first.down.target,
      srcEvent,
      isFirst,
      tapCount: this.tapCount,
      center,
      scale: this.phase === 'pinching' ? distance / this.pinchStartPixels : 1,
      ...velocityOf(first),
    });
  }

  private measure(): { center: { x: number; y: number }; distance: number } {
    const [a, b = a] = [...this.fingers.values()].map(({ last }) => last);
    if (!a || !b) throw new Error('There is nothing to measure without fingers.');
    const center = { x: (a.clientX + b.clientX) / 2, y: (a.clientY + b.clientY) / 2 };
    return { center, distance: distanceBetween(a, b) };
  }
}

function distanceBetween(a: PointerEvent, b: PointerEvent): number {
  return Math.hypot(b.clientX - a.clientX, b.clientY - a.clientY);
}

function follow(finger: Finger, event: PointerEvent): void {
  const start = finger.recent.findLastIndex((past) => event.timeStamp - past.timeStamp >= velocityMs);
  finger.recent = [...finger.recent.slice(Math.max(0, start)), event];
  finger.last = event;
}

/** A finger that rests before it is lifted has none. */
function velocityOf({ recent: [from], last }: Finger): { velocityX: number; velocityY: number } {
  const durationMs = from ? last.timeStamp - from.timeStamp : 0;
  if (!from || durationMs === 0) return { velocityX: 0, velocityY: 0 };
  return {
    velocityX: (last.clientX - from.clientX) / durationMs,
    velocityY: (last.clientY - from.clientY) / durationMs,
  };
}
