/*
 * Shows the core's picture of the formula line inside a holder of the page and turns mouse or
 * finger input on it into caret, selection and line changes. The constructor and `adjust` both
 * pass through `showShape`, which keeps the element, canvas and selection layer at one size. Input
 * arrives on that layer: a press on a handle starts a drag, which then receives the moves until
 * the release. The rest becomes clicks and swipes, or is left to the general mouse forwarding. The
 * drag and the selection are shared by both kinds of input.
 */
import { Point } from '../../base/geometry';
import { Gestures, type Gesture } from '../../kit/gestures';
import type { DocumentMap } from '../../map/map';
import { setCanvasSize } from './canvas-size';
import { TextHandleDrag } from './text-handle-drag';
import { PaintedWindow } from './painted-window';
import { placeIn, PointerMessages } from './pointer-messages';
import { TextSelection } from './text-selection';
import { forwardMouse } from './window-input';

export interface FormulaBarShape {
  /** Where the line begins in the core's window. */
  left: number;
  top: number;
  width: number;
  height: number;
  /**
   * More than one marks the toolbar around the bar as multiline.
   */
  lineCount: number;
}

/** The line above a spreadsheet in which one reads and writes what a cell holds. */
export class FormulaInputBar extends PaintedWindow {
  /**
   * Makes `openChild` put a list below the line, at y = `height`, instead of where the core says.
   */
  readonly isFormulaBar = true;
  left: number;
  top: number;
  readonly textSelection: TextSelection;
  private readonly drag: TextHandleDrag;
  private readonly hooks = new AbortController();

  constructor(
    map: DocumentMap,
    id: number,
    private readonly holder: HTMLElement,
    { left, top, width, height, lineCount }: FormulaBarShape,
  ) {
    // Must run first: it gives the element its id, from which the selection derives its own, and
    // appends the canvas that the selection is placed after.
    super(map, id, document.createElement('div'), width, height);
    this.left = left;
    this.top = top;
    this.element.className = 'inputbar_container';
    this.canvas.className = 'inputbar_canvas';
    this.textSelection = new TextSelection(this.element.id);
    this.canvas.after(this.textSelection.element);
    // A function, because `id` can be changed later and the drag must use the current one.
    this.drag = new TextHandleDrag(map, this.textSelection, () => this.id);
    this.showShape(lineCount);
    // It keeps its room until there is something to see.
    this.setShown(false);
    // Whatever the holder contained before is dropped, so it holds one bar at a time.
    holder.replaceChildren(this.element);
    if (mode.isDesktop()) forwardMouse(map, this.textSelection.layer, this);
    else this.followFingers();
  }

  /**
   * Hides the holder by visibility, so the layout does not jump. `paint` of the base class calls
   * it with true.
   */
  setShown(isShown: boolean): void {
    this.holder.style.visibility = isShown ? '' : 'hidden';
  }

  /** The core has changed it. */
  adjust({ left, top, width, height, lineCount }: FormulaBarShape): void {
    // Compared before the new values are assigned, or nothing would ever differ. Width is left
    // out: from 600,24 to 800,24 only the sizes are set, with no paint request and the line class
    // untouched.
    const isOther = height !== this.height || left !== this.left || top !== this.top;
    Object.assign(this, { left, top, width, height });
    this.showShape(isOther ? lineCount : undefined);
    if (isOther) this.requestPaint();
  }

  /**
   * Without a line count the multiline class stays as it was.
   */
  private showShape(lineCount?: number): void {
    const { width, height, textSelection } = this;
    this.element.style.height = `${height}px`;
    this.element.style.setProperty('--painted-width', `${width}px`);
    setCanvasSize(this.canvas, width, height);
    textSelection.layer.style.width = `${width}px`;
    textSelection.layer.style.height = `${height}px`;
    if (lineCount !== undefined)
      document.getElementById('formulabar')?.classList.toggle('inputbar_multiline', lineCount > 1);
  }

  /** From where the line has its place on the page, which may be wider. */
  get caretPlace(): Point {
    // Both rectangles are relative to the viewport, so scrolling cancels out: a caret at 130 in a
    // holder at 100 gives 30.
    const caret = this.caret.element.getBoundingClientRect();
    const { left, top } = this.holder.getBoundingClientRect();
    return new Point(caret.left - left, caret.top - top);
  }

  /**
   * Aborting ends the gesture listeners. The holder itself stays in the page.
   */
  override remove(): void {
    this.hooks.abort();
    super.remove();
  }

  // ---- Mouse ------------------------------------------------------------------------------------------------

  takesMouse(event: MouseEvent, place: Point): boolean {
    // True means that the event is used up here, false that the caller goes on with it.
    const { map, drag, textSelection } = this;
    // While a dialog is open, presses and releases only make it blink; moves still pass.
    if (event.type !== 'mousemove' && map.coreWindows.hasOpenedDialog()) {
      map.coreWindows.blinkOpenDialog();
      return true;
    }
    // Only a press can pick up a handle. Once one is dragged, later events go to the drag, and
    // `mouseup` marks its last move.
    const pressed = event.type === 'mousedown' ? textSelection.handleAt(event.target) : undefined;
    if (pressed) drag.start(pressed, place);
    else if (textSelection.dragged) drag.move(place, event.type === 'mouseup');
    else {
      if (event.type !== 'mousemove') drag.forget();
      return false;
    }
    return true;
  }

  // ---- Fingers ----------------------------------------------------------------------------------------------

  private followFingers(): void {
    const { layer } = this.textSelection;
    const gestures = new Gestures(layer, this.hooks.signal);
    const messages = new PointerMessages(this.map, () => this.id);
    let firstTap: Point | undefined;
    // Where the touch began, for measuring a swipe.
    let start: Gesture['center'] = { x: 0, y: 0 };
    gestures.on('tap', ({ pointer, tapCount }) => {
      this.drag.forget();
      const { x, y } = placeIn(layer, pointer);
      // The second tap of two means the same word as the first.
      if (tapCount === 1 || !firstTap) firstTap = new Point(x + this.left, y + this.top);
      // In the core's coordinates: with `left` 48, a first tap at x 30 is sent as 78, and a second
      // one at 34 sends 78 again.
      messages.click(firstTap);
    });
    gestures.on('input', ({ isFirst, center }) => {
      if (isFirst) start = center;
    });
    gestures.on('panstart', ({ pointer, target }) => {
      const handle = this.textSelection.handleAt(target);
      if (handle) this.drag.start(handle, placeIn(layer, pointer));
    });
    gestures.on('panmove', ({ pointer }) => this.drag.move(placeIn(layer, pointer)));
    // A dragged handle gets its final move. Otherwise the whole way counts as a swipe: from 100 to
    // 60 is -40.
    gestures.on('panend', ({ pointer, center: { x, y } }) => {
      if (this.textSelection.dragged) this.drag.move(placeIn(layer, pointer), true);
      else this.drag.swipe(x - start.x, y - start.y);
    });
  }
}
