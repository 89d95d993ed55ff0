import type { MouseMessageType } from '../../document/input-forwarding';
import type { DocumentMap } from '../../map/map';
import { Point } from '../../base/geometry';

type GestureMessageType = 'panBegin' | 'panUpdate' | 'panEnd';

/** Tells the core what the pointer does in a window. Places are CSS pixels of that window. */
export class PointerMessages {
  private nextMove: (() => void) | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly windowId: () => number | string,
  ) {}

  mouse(type: MouseMessageType, { x, y }: Point, buttons = 0, modifier = 0): void {
    this.sendMove();
    this.send(
      `windowmouse id=${this.windowId()} type=${type} x=${x} y=${y} count=1 buttons=${buttons} modifier=${modifier}`,
    );
  }

  click(place: Point): void {
    this.mouse('buttondown', place, 1);
    this.mouse('buttonup', place, 1);
  }

  /** Nobody sees more than one for each frame of the display. Without a place there is nothing to tell. */
  moveSoon(findPlace: () => Point | undefined): void {
    if (!this.nextMove) requestAnimationFrame(() => this.sendMove());
    this.nextMove = () => {
      const place = findPlace();
      if (place) this.mouse('move', place);
    };
  }

  gesture(type: GestureMessageType, { x, y }: Point, offset: number): void {
    this.send(`windowgesture id=${this.windowId()} type=${type} x=${x} y=${y} offset=${offset}`);
  }

  /** A press belongs where the pointer has come to before. */
  private sendMove(): void {
    const { nextMove } = this;
    this.nextMove = undefined;
    nextMove?.();
  }

  private send(message: string): void {
    app.socket?.sendMessage(message);
    // Work in a dialog counts as work in the document.
    this.map.lastActiveTime = Date.now();
  }
}

/** Where the pointer is in an element, also in one that is drawn larger or smaller. */
export function placeIn(
  element: HTMLElement,
  { clientX, clientY }: { clientX: number; clientY: number },
): Point {
  const { left, top, width } = element.getBoundingClientRect();
  const scale = width > 0 ? element.offsetWidth / width : 1;
  return new Point((clientX - left) * scale, (clientY - top) * scale);
}
