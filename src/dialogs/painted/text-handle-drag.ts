import type { DocumentMap } from '../../map/map';
import { VYNKey, VYNModifier } from '../../channel/key-codes';
import { limitHandle } from './handle-limits';
import type { Place, SelectionHandle, TextSelection } from './text-selection';

/** A finger that goes so far over the line goes to another one. */
const swipePixels = { x: 30, y: 20 };

/** Makes the selection in the formula's window longer or shorter, and goes to other lines at its edges. */
export class TextHandleDrag {
  private pressPlace: Place = { x: 0, y: 0 };
  /** The end that the core moves. The other one stays where it is. */
  private lastDragged: SelectionHandle | undefined;
  /** The last drag went to the line above or below, where the handles may have changed places. */
  private lineChange: { step: -1 | 1; x: number } | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly selection: TextSelection,
    private readonly windowId: () => number | string,
  ) {}

  /** The caret is set anew, so neither end is the one that was dragged. */
  forget(): void {
    this.lastDragged = undefined;
    this.selection.start.isDragged = this.selection.end.isDragged = false;
  }

  start(handle: SelectionHandle, place: Place): void {
    const { selection } = this;
    this.pressPlace = place;
    handle.isDragged = true;
    this.followLineChange();
    selection.isDragging = true;
    this.lastDragged ??= selection.end;
    if (handle === this.lastDragged) return;
    this.lastDragged = handle;
    this.send(true, handle.place);
  }

  private followLineChange(): void {
    const { lineChange, selection } = this;
    const { start, end } = selection;
    this.lineChange = undefined;
    if (!lineChange || !start.isShown || !end.isShown) return;
    const distanceTo = (handle: SelectionHandle): number => Math.abs(handle.place.x - lineChange.x);
    const nearer = distanceTo(start) < distanceTo(end) ? start : end;
    if (lineChange.step < 0 && this.lastDragged === end && nearer === start) this.lastDragged = start;
    else if (lineChange.step > 0 && this.lastDragged === start && nearer === end) this.lastDragged = end;
  }

  move(place: Place, isEnd = false): void {
    const { selection } = this;
    const handle = selection.dragged;
    if (!handle) return;
    if (isEnd) handle.isDragged = false;
    if (!selection.isDragging) return;
    if (isEnd) selection.isDragging = false;

    const { layer, start, end } = selection;
    const other = handle === end ? start : end;
    const wanted = {
      x: handle.place.x + place.x - this.pressPlace.x,
      y: handle.place.y + place.y - this.pressPlace.y,
    };
    const room = { left: mode.isMobile() ? 0 : 48, width: layer.offsetWidth, height: layer.offsetHeight };
    const { x, y, step } = limitHandle(handle, wanted, {
      other: other.isShown ? other : undefined,
      room,
      isEnd,
    });
    handle.moveTo(isEnd ? handle.lastPlace : { x, y });
    if (isEnd) handle.place = { x, y };
    this.send(false, { x, y });
    if (step) this.changeLine(step, x);
  }

  /** The selection places the handles again, and the user takes hold of one again. */
  private changeLine(step: -1 | 1, x: number): void {
    this.selection.isDragging = false;
    this.lineChange = { step, x };
    this.pressKey((step < 0 ? VYNKey.UP : VYNKey.DOWN) | VYNModifier.SHIFT);
  }

  /** A finger went over the line, and not by a handle. */
  swipe(x: number, y: number): void {
    if (x > swipePixels.x || y > swipePixels.y) this.pressKey(VYNKey.UP);
    else if (x < -swipePixels.x || y < -swipePixels.y) this.pressKey(VYNKey.DOWN);
  }

  private pressKey(key: number): void {
    const { map } = this;
    map.docLayer?.inputForwarding.postKey('input', 0, key);
    map.textInput.startAnew();
    map.docLayer?.inputForwarding.postKey('up', 0, key);
  }

  private send(swap: boolean, { x, y }: Place): void {
    app.socket?.sendMessage(`windowselecttext id=${this.windowId()} swap=${swap} x=${x} y=${y}`);
  }
}
