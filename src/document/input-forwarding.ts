import { VYNKey, VYNModifier } from '../channel/key-codes';
import { isCaretKey } from '../channel/message-kinds';
import { keyForCore } from '../map/mac-keys';
import { QOButtons } from '../map/mouse-handler';
import type { DocumentMap } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';

export type MouseMessageType = 'buttondown' | 'buttonup' | 'move';

/** Buttons and modifier are the core's bits. */
export interface Click {
  count?: number;
  buttons?: number;
  modifier?: number;
  /** When the user pressed, if that was a moment ago. What they mean was in sight then. */
  pressedMs?: number;
}

const toStart = VYNKey.HOME | VYNModifier.CTRL;
const toEnd = VYNKey.END | VYNModifier.CTRL;

/** Tells the core what pointer and keyboard do. */
export class InputForwarding {
  /** The keys that have turned a page in a sheet. Until the cell cursor has moved, they turn no further one. */
  private readonly usedPageKeys = new Set<number>();

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {}

  /** The place is in twips. Unless told, it is a single click with the left button. */
  postMouse(
    type: MouseMessageType,
    { x, y }: { x: number; y: number },
    { count = 1, buttons = QOButtons.left, modifier = 0, pressedMs = Date.now() }: Click = {},
  ): void {
    const { map, layer } = this;
    // The core would take the keyboard from the formula bar.
    if (type === 'move' && map.formulaBarHasFocus()) return;
    layer.toldView.tell();
    const message = `mouse type=${type} x=${x} y=${y} count=${count} buttons=${buttons} modifier=${modifier}`;
    app.socket?.turns.sendLate(pressedMs, () => app.socket!.sendMessage(message));
    if (type !== 'buttondown') return;
    layer.searchResults.clear();
    layer.ownCaret.onClick({ mayLead: modifier === VYNModifier.CTRL });
  }

  /** `keyCode` is the core's, with its modifier bits. The key goes to the window that has the keyboard. */
  postKey(type: 'input' | 'up', charCode: number, keyCode: number): void {
    const { map } = this;
    const key = keyForCore(keyCode);
    const winId = map.getWinId();
    if (type === 'up') this.letPagesTurn();
    if (type === 'input' && winId === 0 && !this.prepareSheet(key)) return;
    const trace = app.socket?.traces.complete('postKeyboardEvent', {
      type,
      charCode: String(charCode),
    });
    this.layer.toldView.tell();
    const target = winId === 0 ? 'key' : `windowkey id=${winId}`;
    app.socket?.sendMessage(`${target} type=${type} char=${charCode} key=${key}\n`);
    trace?.finish();
    if (type === 'input' && winId === 0) this.followToRest(key);
  }

  /** The cell cursor has moved, or there is none any more; or the key is released, whatever has come of it. */
  letPagesTurn(): void {
    this.usedPageKeys.clear();
  }

  /** False when the key is to wait: the core is slower at turning pages than a key that is held. */
  private prepareSheet(key: number): boolean {
    const { map, layer } = this;
    if (!layer.sheets?.cells.cursor.lastKnown) return true;
    if (key === VYNKey.PAGEUP || key === VYNKey.PAGEDOWN) {
      if (this.usedPageKeys.has(key)) return false;
      this.usedPageKeys.add(key);
    } else if (key === (VYNKey.SPACE | VYNModifier.CTRL)) {
      map.wholeColumnSelected = true;
    } else if (key === (VYNKey.SPACE | VYNModifier.SHIFT)) {
      map.wholeRowSelected = true;
    }
    return true;
  }

  /**
   * Who goes to where all begins or ends, or leaves a selection, wants to see where they are. The core tells nothing of a cursor that is
   * there already.
   */
  private followToRest(key: number): void {
    const { map, layer } = this;
    const { sheets, ownSteps, textSelections } = layer;
    const edge = key & ~VYNModifier.SHIFT;
    const isInCells = (): boolean => sheets !== undefined && !map.isCursorVisible;
    const showPlace = (): void => {
      if (!isInCells()) layer.ownCaret.showInView();
      // The first cell may be a frozen one, which is in sight wherever the others are.
      else if (edge === toStart) map.fire('scrollto', { x: 0, y: 0 });
      // With Shift, the cell cursor stays at the other end of the selection.
      else if (key === toEnd) sheets!.cells.view.showCursor();
    };
    const isLeaving = key === edge && isCaretKey(key) && !textSelections.text.empty();
    // News of cells before that leads nowhere any more.
    if (isInCells() && edge === toStart) showPlace();
    // The core may yet have to close the cell in which one has written.
    else if (edge === toStart || edge === toEnd || isLeaving) ownSteps.whenTold(showPlace);
  }
}
