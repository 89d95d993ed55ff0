import type { DocumentMap } from '../../map/map';
import { setCanvasSize } from './canvas-size';
import { ChildWindow } from './child-window';
import { requestPaint } from './paint-request';
import { WindowCaret } from './window-caret';
import type { Area, WindowMessage } from './window-message';

/** The element of a window that the core paints, and the start of the ids of what is in it. */
function elementIdOf(id: number | string): string {
  return `qokdialog-${id}`;
}

/** A picture of the core's that stands for one of its windows, with the caret in it. */
export abstract class PaintedWindow {
  abstract readonly isFormulaBar: boolean;
  readonly canvas = document.createElement('canvas');
  readonly caret: WindowCaret;
  /** A list or a note that the core has opened in it. */
  child: ChildWindow | undefined;

  constructor(
    protected readonly map: DocumentMap,
    /** Text when the core does not know the window any more. */
    public id: number | string,
    /** What holds the canvas. */
    readonly element: HTMLElement,
    public width: number,
    public height: number,
  ) {
    element.id = elementIdOf(id);
    this.canvas.id = `${element.id}-canvas`;
    this.caret = new WindowCaret(map, element.id);
    setCanvasSize(this.canvas, width, height);
    element.append(this.canvas, this.caret.element);
  }

  abstract setShown(isShown: boolean): void;

  /** The place is in pixels of the screen. */
  paint(image: CanvasImageSource, { x, y }: { x: number; y: number }): void {
    this.canvas.getContext('2d')?.drawImage(image, x, y);
    this.setShown(true);
  }

  /** Asks the core for a picture, of the whole window if nothing else is said. */
  requestPaint(area: Area = { x: 0, y: 0, width: this.width, height: this.height }): void {
    requestPaint(this.id, area);
    if (this.map.docLayer?.tileDebugging.isOn && area.width > 0 && area.height > 0) this.markRequested(area);
  }

  /** The page was zoomed, or its window moved to another display. */
  sharpen(): void {
    if (setCanvasSize(this.canvas, this.width, this.height)) this.requestPaint();
    this.child?.requestPaint();
  }

  /** A note gives way to a list. */
  openChild({ id, type, width, height, place }: WindowMessage): void {
    const isTooltip = type === 'tooltip';
    if (isTooltip && this.child && !this.child.isTooltip) return;
    this.child?.remove();
    // At the place that the core gives, the list would cover the line that one writes in.
    const y = this.isFormulaBar ? this.height : (place?.y ?? 0);
    const area = { x: place?.x ?? 0, y, width, height };
    this.child = new ChildWindow(this.map, this.element, { id, isTooltip, area });
    this.child.requestPaint();
  }

  changeChild({ action, area }: WindowMessage): void {
    const { child } = this;
    if (action === 'close') {
      child?.remove();
      this.child = undefined;
    } else if (action === 'invalidate') {
      if (child?.isTooltip && area) child.resize(area.width, area.height);
      child?.requestPaint();
    }
  }

  remove(): void {
    this.element.remove();
  }

  /** Developers see what is asked for until its picture covers it. */
  private markRequested({ x, y, width, height }: Area): void {
    const context = this.canvas.getContext('2d');
    const scale = app.roundedDpiScale;
    if (!context) return;
    context.fillStyle = 'rgb(255 0 0 / 50%)';
    context.fillRect(x * scale, y * scale, width * scale, height * scale);
  }
}
