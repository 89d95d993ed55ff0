import { Point } from '../base/geometry';
import type { Click, MouseMessageType } from '../document/input-forwarding';
import { isMac } from './browser-keys';
import type { MapEvents, PointerRecord } from './events';
import { Handler } from './handler';
import { VYNModifier } from '../channel/key-codes';
import { tellFinishedNumber } from '../channel/untold-entry';

/** The core's bits for the buttons, and the browser's numbers for them. */
export const QOButtons = { left: 1, middle: 2, right: 4 } as const;
export const EventButtons = { left: 0, middle: 1, right: 2 } as const;

const longPressMs = 500;
/** For readers, a click opens a link. So long we wait whether it becomes a double click, which must not. */
const readOnlyClickMs = 250;
const hoverMs = 100;
/** A hand may shake in a double click. */
const shakeCssPixels = 5;

interface MouseMessage extends Click {
  type: MouseMessageType;
  count: number;
  x: number;
  y: number;
}

/**
 * Tells the core what the mouse does. A press is held back until it is clear what becomes of it: a click, a drag, a
 * double click or a pan. Whatever press the core hears of, it hears of one release, too.
 */
export class Mouse extends Handler {
  /** Presses that have not been released, by the browser's number of their button. */
  private readonly presses = new Map<number, MouseMessage>();
  private pressedMs = 0;
  /** In the container. */
  private pressedAt = new Point(0, 0);
  /** Where it has been dragged to. */
  draggedTo = this.pressedAt;
  /** What the core is to hear soon, in order. */
  private held: MouseMessage[] = [];
  private holdTimer: ReturnType<typeof setTimeout> | undefined;
  private hoverTimer: ReturnType<typeof setTimeout> | undefined;

  get isPressed(): boolean {
    return this.presses.size > 0;
  }

  get hasDragged(): boolean {
    return this.isAway(this.draggedTo);
  }

  protected override addHooks(signal: AbortSignal): void {
    const { map } = this;
    map.on('mousedown', (event) => this.onPress(event), signal);
    map.on('mousemove', (event) => this.onMove(event), signal);
    map.on('mouseup', (event) => this.onRelease(event), signal);
    map.on('dblclick', (event) => this.onMultiClick(event, 2), signal);
    map.on('trplclick', (event) => this.onMultiClick(event, 3), signal);
    map.on('qdrplclick', (event) => this.onMultiClick(event, 4), signal);
    map.on('textmoved', (move) => this.held.forEach((message) => moveWithText(message, move)), signal);
    // What is typed after a click belongs where the click was, and not in place of what was selected before.
    const container = map.getContainer();
    container.addEventListener('keydown', () => this.sendHeld(), { signal, capture: true });
    // The same goes for a button beside the document. The browser may tell of it before a timer that is due.
    const onPressAnywhere = ({ target }: PointerEvent): void => {
      if (!(target instanceof Node && container.contains(target))) this.sendHeld();
    };
    document.addEventListener('pointerdown', onPressAnywhere, { signal, capture: true });
  }

  private onPress(event: PointerRecord): void {
    if (this.isTakenByOthers()) return;
    this.map.docLayer?.tilePrefetch.restart();
    // A position from before would end the drag that may follow.
    clearTimeout(this.hoverTimer);
    this.pressedMs = Date.now();
    this.pressedAt = this.draggedTo = event.containerPoint;
    const press = { ...this.describe('buttondown', event), count: this.countInText(event) };
    this.presses.set(event.originalEvent.button, press);
    // A click before this one needs to wait no longer, unless it may become a double click.
    if (this.map.isPermissionEdit()) this.sendHeld();
    this.hold(press, longPressMs);
  }

  private onMove(event: PointerRecord): void {
    clearTimeout(this.hoverTimer);
    if (this.isTakenByOthers()) return;
    // Released where the page did not hear of it, as when another window has come up.
    if (event.originalEvent.buttons === 0) this.onRelease(event);
    const { map } = this;
    if (this.isPressed && map.dragging.enabled()) this.leavePressToPanning();
    else if (this.isPressed) {
      const isCounted = this.held.some(({ type, count }) => type === 'buttondown' && count > 1);
      if (isCounted && !this.isAway(event.containerPoint)) return;
      this.sendHeld();
      this.draggedTo = event.containerPoint;
      map.fire('handleautoscroll', { pos: event.containerPoint, map });
      // Once the view moves on past the edge, each step of it tells up to where one sees things selected.
      const scroll = app.sectionContainer?.getSectionWithName('scroll');
      if (!scroll?.isAutoScrolling) this.send(this.describe('move', event));
      this.letHandlesCatchPointer(false);
    } else if (event.originalEvent.buttons === 0) {
      tellFinishedNumber();
      const hover = { ...this.describe('move', event), buttons: 0 };
      this.hoverTimer = setTimeout(() => this.send(hover), hoverMs);
    }
  }

  private onRelease(event: PointerRecord): void {
    const { button, buttons } = event.originalEvent;
    // A move that tells of a release doesn't name the button.
    const released = buttons === 0 ? [...this.presses.keys()] : [button];
    for (const key of released) this.release(key, event);
  }

  private release(button: number, event: PointerRecord): void {
    const press = this.presses.get(button);
    if (!press) return;
    this.presses.delete(button);
    this.draggedTo = event.containerPoint;
    // The modifier keys may have changed since, and on a Mac they can make another button of it.
    const release = { ...this.describe('buttonup', event), buttons: press.buttons, count: press.count };
    this.hold(release, this.map.isPermissionEdit() ? 0 : readOnlyClickMs);
    this.letHandlesCatchPointer(true);
    this.map.fire('scrollvelocity', { vx: 0, vy: 0 });
    if (this.hasDragged) this.map.docLayer?.ownCaret.showSelected(this.draggedTo);
  }

  /** In a text, who drags on from a double click selects word by word. Cells and shapes are dragged like any other. */
  private countInText({ containerPoint, originalEvent: { button, detail } }: PointerRecord): number {
    const isCounted = button === EventButtons.left && this.isInText(containerPoint);
    return isCounted ? Math.max(1, Math.min(detail, 4)) : 1;
  }

  /** On a slide, the caret may still stand in a shape that the first click has left: only who has put it here is in this text. */
  private isInText({ x, y }: Point): boolean {
    const { map } = this;
    const { docLayer: layer, isCursorVisible } = map;
    if (!isCursorVisible || layer?.isText()) return isCursorVisible;
    const caret = layer?.ownCaret.bounds;
    if (!caret || layer.isSpreadsheet()) return false;
    const top = map.latLngToContainerPoint(caret.getNorthWest());
    const height = map.latLngToContainerPoint(caret.getSouthEast()).y - top.y;
    return y >= top.y && y <= top.y + height && Math.abs(x - top.x) <= height;
  }

  /** Further from the press than a hand shakes. */
  private isAway(place: Point): boolean {
    return place.distanceTo(this.pressedAt) >= shakeCssPixels;
  }

  /** The browser tells of it right after the last release, which is still held then. */
  private onMultiClick(event: PointerRecord, count: number): void {
    if (this.isTakenByOthers()) return;
    const [first] = this.held;
    const isPressTold = first?.type === 'buttonup';
    // It was a drag. In a text, it has selected words.
    if (isPressTold && (first.count > 1 || this.isAway(event.containerPoint))) return;
    // The core takes the clicks as one. But a press that it has heard of already needs its release.
    if (!isPressTold) this.held.splice(-2 * count);
    this.sendHeld();
    this.send({ ...this.describe('buttondown', event), count });
    this.send({ ...this.describe('buttonup', event), count });
  }

  /** The user pans the document, which is none of the core's business. */
  private leavePressToPanning(): void {
    for (const press of this.presses.values()) {
      const index = this.held.indexOf(press);
      if (index >= 0) this.held.splice(index, 1);
      else this.held.push({ ...press, type: 'buttonup' });
    }
    this.presses.clear();
    this.sendHeld();
  }

  private hold(message: MouseMessage, durationMs: number): void {
    this.held.push(message);
    clearTimeout(this.holdTimer);
    this.holdTimer = setTimeout(() => this.sendHeld(), durationMs);
  }

  /** For whoever tells the core of something that came after the click. */
  sendHeld(): void {
    clearTimeout(this.holdTimer);
    for (const message of this.held.splice(0)) {
      this.send(message);
      if (message.type === 'buttonup') this.map.focus();
    }
  }

  private send({ type, x, y, ...click }: MouseMessage): void {
    this.map.docLayer?.inputForwarding.postMouse(type, { x, y }, click);
  }

  private describe(type: MouseMessageType, event: PointerRecord): MouseMessage {
    const { map } = this;
    const { originalEvent, containerPoint } = event;
    const layerPoint = map.containerPointToLayerPoint(map.limitToView(containerPoint));
    const { x, y } = map.docLayer!.latLngToTwips(map.layerPointToLatLng(layerPoint));
    // What has moved meanwhile must not make a drag of a click.
    const isOfClick = (type !== 'move' || this.isPressed) && !this.isAway(event.containerPoint);
    const click = isOfClick && { pressedMs: this.pressedMs };
    return { type, x, y, count: 1, ...click, ...readButtons(originalEvent) };
  }

  private isTakenByOthers(): boolean {
    const { map } = this;
    const { docLayer: layer } = map;
    if (!layer || map.slideShow.fullscreen || map.rulerActive || layer.graphicSelection.marker?.isDragged)
      return true;
    return layer.selectionHandles.isAnyDragged;
  }

  /** The handles of the selected text would get in the way of the mouse that selects it. */
  private letHandlesCatchPointer(canCatch: boolean): void {
    for (const { element } of Object.values(this.map.docLayer!.selectionHandles.markers))
      element.style.pointerEvents = canCatch ? '' : 'none';
  }
}

/** Who has pointed at a text means it wherever it is when the core hears of that. */
export function moveWithText(place: { y: number }, { top, by }: MapEvents['textmoved']): void {
  if (place.y >= top) place.y += by;
}

export function readButtons(event: MouseEvent): Pick<MouseMessage, 'buttons' | 'modifier'> {
  const modifier =
    (event.shiftKey ? VYNModifier.SHIFT : 0) |
    (event.ctrlKey ? VYNModifier.CTRL : 0) |
    (event.altKey ? VYNModifier.ALT : 0) |
    (event.metaKey ? VYNModifier.CTRLMAC : 0);
  // This is how one right-clicks with the one button of a Mac.
  if (isMac() && event.button === EventButtons.left && modifier === VYNModifier.CTRL)
    return { buttons: QOButtons.right, modifier: 0 };
  const buttons = [QOButtons.left, QOButtons.middle, QOButtons.right][event.button] ?? 0;
  return { buttons, modifier };
}
