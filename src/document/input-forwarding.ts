import type { LatLngBounds } from '../base/lat-lng-bounds';
import type { Map } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';
import type { MouseMessageType } from './document-layer';

/** What a made-up mouse event is made from. */
export type PointerSource =
  TouchEvent | { clientX: number; clientY: number; screenX?: number; screenY?: number };

/** Tells the core what pointer and keyboard do. */
export class InputForwarding {
  /** `_cellCursorOnPgUp` and `_cellCursorOnPgDn` of the layer. */
  cellCursorOnPageUp: LatLngBounds | undefined;
  cellCursorOnPageDown: LatLngBounds | undefined;

  constructor(
    private readonly map: Map,
    private readonly layer: CanvasTileLayer,
  ) {}

  postMouseEvent(
    _type: MouseMessageType,
    _x: number,
    _y: number,
    _count: number,
    _buttons: number,
    _modifier: number,
  ): void {}
  postKeyboardEvent(_type: 'input' | 'up', _charCode: number, _keyCode: number): void {}
  /** Pages can be turned again: the cell cursor has moved, or there is none any more. */
  clearPageMarks(): void {
    this.cellCursorOnPageUp = this.cellCursorOnPageDown = undefined;
  }
}

/** `_createNewMouseEvent` of the layer. */
export function createNewMouseEvent(type: string, _input: PointerSource): MouseEvent {
  return new MouseEvent(type);
}
