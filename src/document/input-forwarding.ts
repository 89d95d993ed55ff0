import type { LatLngBounds } from '../base/lat-lng-bounds';
import { VYNKey, VYNModifier } from '../map/key-codes';
import { keyForCore } from '../map/mac-keys';
import type { Map } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';
import type { DocumentLayer } from './document-layer';

/** What a made-up mouse event is made from. */
export type PointerSource =
  TouchEvent | { clientX: number; clientY: number; screenX?: number; screenY?: number };

/** Tells the core what pointer and keyboard do. */
export class InputForwarding {
  // Where the cell cursor was when the user turned a page; until it has moved, no further page is turned.
  /** `_cellCursorOnPgUp` of the layer. */
  cellCursorOnPageUp: LatLngBounds | undefined;
  /** `_cellCursorOnPgDn` of the layer. */
  cellCursorOnPageDown: LatLngBounds | undefined;

  constructor(
    private readonly map: Map,
    private readonly layer: CanvasTileLayer,
  ) {}

  /** The position is in twips; buttons and modifier are the core's bits. */
  postMouseEvent(
    ...[type, x, y, count, buttons, modifier]: Parameters<DocumentLayer['_postMouseEvent']>
  ): void {
    const { map, layer } = this;
    if (!map.takesActions) return;
    // The core would take the keyboard from the formula bar.
    if (type === 'move' && map.tabuloInputBarHasFocus()) return;
    this.tellView();
    app.socket?.sendMessage(
      `mouse type=${type} x=${x} y=${y} count=${count} buttons=${buttons} modifier=${modifier}`,
    );
    if (type !== 'buttondown') return;
    layer.searchResults.clear();
    layer.ownCaret.onClick();
  }

  /** `keyCode` is the core's, with its modifier bits. The key goes to the window that has the keyboard. */
  postKeyboardEvent(type: 'input' | 'up', charCode: number, keyCode: number): void {
    const { map } = this;
    if (!map.takesActions) return;
    const key = keyForCore(keyCode);
    const winId = map.getWinId();
    if (type === 'input' && winId === 0 && !this.prepareSheet(key)) return;
    const trace = app.socket?.createCompleteTraceEvent('postKeyboardEvent', {
      type,
      charCode: String(charCode),
    });
    this.tellView();
    const target = winId === 0 ? 'key' : `windowkey id=${winId}`;
    app.socket?.sendMessage(`${target} type=${type} char=${charCode} key=${key}\n`);
    trace?.finish();
  }

  /** Pages can be turned again: the cell cursor has moved, or there is none any more. */
  clearPageMarks(): void {
    this.cellCursorOnPageUp = undefined;
    this.cellCursorOnPageDown = undefined;
  }

  /** What the core answers depends on what it thinks is in sight. */
  private tellView(): void {
    this.layer.toldView.tellZoom();
    this.layer.toldView.tellArea();
  }

  /** False when the key is to wait: the core is slower at turning pages than a key that is held. */
  private prepareSheet(key: number): boolean {
    const { map, layer } = this;
    const { _prevCellCursor: cellCursor } = layer;
    if (!layer.isTabulo() || !cellCursor) return true;
    if (key === VYNKey.PAGEUP) {
      if (this.cellCursorOnPageUp) return false;
      this.cellCursorOnPageUp = cellCursor;
    } else if (key === VYNKey.PAGEDOWN) {
      if (this.cellCursorOnPageDown) return false;
      this.cellCursorOnPageDown = cellCursor;
    } else if (key === (VYNKey.SPACE | VYNModifier.CTRL)) {
      map.wholeColumnSelected = true;
    } else if (key === (VYNKey.SPACE | VYNModifier.SHIFT)) {
      map.wholeRowSelected = true;
    }
    return true;
  }
}

/** `_createNewMouseEvent` of the layer: for code that knows mice only. It is not dispatched yet. */
export function createNewMouseEvent(type: string, input: PointerSource): MouseEvent {
  const source = 'changedTouches' in input ? fingerOf(input) : input;
  const { clientX, clientY, screenX = 0, screenY = 0 } = source;
  const place = { clientX, clientY, screenX, screenY };
  return new MouseEvent(type, { bubbles: true, cancelable: true, view: window, detail: 1, ...place });
}

/** A finger that is lifted is among the changed ones only; the others may still be down. */
function fingerOf({ type, touches, changedTouches }: TouchEvent): Touch {
  return (type === 'touchend' ? changedTouches : touches)[0]!;
}
