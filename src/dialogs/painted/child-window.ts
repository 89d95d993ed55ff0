/*
 * Shows a small window of the core on a canvas inside its parent's element and sends back what
 * mouse and fingers do there. The canvas stays hidden until its first picture: requestPaint asks
 * for one, and paint sizes the canvas, draws and shifts it into view. Both rely on the stored
 * area. A resize changes only that, and the canvas follows with the next picture.
 */
import type { Point } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import { readButtons } from '../../map/mouse-handler';
import { setCanvasSize } from './canvas-size';
import { requestPaint } from './paint-request';
import { placeIn, PointerMessages } from './pointer-messages';
import { wayIntoView } from './way-into-view';
import type { Area } from './window-message';

/** A list or a note that the core has opened on top of another window. */
export class ChildWindow {
  readonly canvas = document.createElement('canvas');
  private readonly pointer: PointerMessages;
  /** Of a finger on it. */
  private firstTouch: Point | undefined;
  /**
   * Tells a tap from a scroll: a single touchmove after the touchstart is enough to rule out the
   * click.
   */
  private hasMoved = false;

  readonly id: number;
  readonly isTooltip: boolean;
  private area: Area;

  /** The area counts from the parent's corner. */
  constructor(
    map: DocumentMap,
    parent: HTMLElement,
    { id, isTooltip, area }: { id: number; isTooltip: boolean; area: Area },
  ) {
    this.id = id;
    this.isTooltip = isTooltip;
    this.area = area;
    const { canvas } = this;
    this.pointer = new PointerMessages(map, () => id);
    canvas.id = `${parent.id}-floating`;
    canvas.className = 'qokdialogchild-canvas';
    canvas.hidden = true;
    canvas.style.marginInlineStart = `${area.x}px`;
    canvas.style.top = `${area.y}px`;
    parent.append(canvas);
    this.listen();
  }

  requestPaint(): void {
    // The stored x and y place the window in its parent, but its picture begins at its own corner:
    // an area of 20 by 30 at 50,60 asks for 0,0,20,30.
    requestPaint(this.id, { ...this.area, x: 0, y: 0 });
  }

  resize(width: number, height: number): void {
    this.area = { ...this.area, width, height };
  }

  paint(image: CanvasImageSource): void {
    const { canvas, area } = this;
    setCanvasSize(canvas, area.width, area.height);
    canvas.getContext('2d')?.drawImage(image, 0, 0);
    canvas.hidden = false;
    // Takes back the last shift first, as the new one replaces it and isn't added to it.
    canvas.style.translate = '';
    // A dialog that scrolls cuts off whatever goes beyond it.
    const { x, y } = wayIntoView(canvas, canvas.closest<HTMLElement>('.qokdialog_scrolls') ?? undefined);
    canvas.style.translate = `${x}px ${y}px`;
  }

  private listen(): void {
    const { canvas, pointer } = this;
    canvas.addEventListener('contextmenu', (event) => event.preventDefault());
    // They can't be passive, or preventDefault would do nothing. It keeps the browser from
    // scrolling and from sending mouse events after a touch, which would report a tap twice.
    for (const type of ['touchstart', 'touchmove', 'touchend'] as const)
      canvas.addEventListener(type, this.onTouch, { passive: false });
    canvas.addEventListener('mousemove', (event) => pointer.moveSoon(() => placeIn(canvas, event)));
    canvas.addEventListener('mousedown', (event) => {
      // The document's field keeps the keyboard.
      event.preventDefault();
      pointer.mouse('buttondown', placeIn(canvas, event), readButtons(event).buttons);
    });
    canvas.addEventListener('mouseup', (event) =>
      pointer.mouse('buttonup', placeIn(canvas, event), readButtons(event).buttons),
    );
  }

  /** A finger scrolls the list, or taps an entry. */
  private readonly onTouch = (event: TouchEvent): void => {
    event.preventDefault();
    const { canvas, pointer } = this;
    const { type } = event;
    // At touchend, the lifted finger is no longer among targetTouches, only among changedTouches.
    const finger = (type === 'touchend' ? event.changedTouches : event.targetTouches)[0];
    if (!finger) return;
    const place = placeIn(canvas, finger);
    if (type === 'touchstart') {
      this.firstTouch = place;
      this.hasMoved = false;
      pointer.gesture('panBegin', place, 0);
      return;
    }
    const first = this.firstTouch ?? place;
    if (type === 'touchmove') {
      this.hasMoved = true;
      // The distance counts from the first touch, not from the last event: moving from y 80 to 50
      // gives 30, and on to 20 gives 60.
      pointer.gesture('panUpdate', first, first.y - place.y);
      return;
    }
    pointer.gesture('panEnd', first, first.y - place.y);
    if (!this.hasMoved) pointer.click(first);
    this.firstTouch = undefined;
  };

  remove(): void {
    this.canvas.remove();
  }
}
