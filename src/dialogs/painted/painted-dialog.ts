import { FramedWindow } from '../../kit/framed-window';
import type { DocumentMap } from '../../map/map';
import { setCanvasSize } from './canvas-size';
import { FrameGestures } from './frame-gestures';
import { PaintedWindow } from './painted-window';
import { wayIntoView } from './way-into-view';
import { forwardMouse } from './window-input';

export interface DialogOptions {
  id: number;
  width: number;
  height: number;
  title: string;
  /** Of its upper left corner on the page. Without one it stands in the middle. */
  place: { x: number; y: number } | undefined;
  /** The user wants it closed. */
  onClose(): void;
  /** How often the core has changed what a window shows. */
  repaintCount(): number;
}

/** A dialog of the core's, or a list that it has dropped down, in a frame of ours. */
export class PaintedDialog extends PaintedWindow {
  readonly isFormulaBar = false;
  private readonly frame: FramedWindow;
  private readonly gestures: FrameGestures;
  /** Of its upper left corner on the page. Without one it stands in the middle. */
  private wantedPlace: DialogOptions['place'];

  constructor(map: DocumentMap, { id, width, height, title, place, onClose, repaintCount }: DialogOptions) {
    const frame = new FramedWindow({ title, className: 'painted-dialog', closesOnEscape: true, onClose });
    super(map, id, frame.content, width, height);
    this.frame = frame;
    this.element.classList.add('qokdialog');
    this.canvas.className = 'qokdialog_canvas';
    forwardMouse(map, this.canvas, this);
    this.gestures = new FrameGestures(frame, this.canvas, repaintCount);
    this.wantedPlace = place;
    this.place();
    const { signal } = this.gestures.hooks;
    window.addEventListener('resize', () => this.onPageResize(), { signal });
  }

  private place(): void {
    const { frame, wantedPlace } = this;
    this.fit();
    if (wantedPlace) {
      frame.moveTo(wantedPlace.x, wantedPlace.y);
      const { x, y } = wayIntoView(frame.element);
      frame.moveTo(wantedPlace.x + x, wantedPlace.y + y);
    } else frame.center();
    this.gestures.fit();
  }

  /** Where the user has moved or zoomed it, it stays so, as long as it is within reach. */
  private onPageResize(): void {
    if (this.gestures.areUsed) this.frame.moveToUserPlace();
    else this.place();
  }

  /** One that is larger than the page is scrolled. Fingers make it smaller instead. */
  private fit(): void {
    const { width, height, element } = this;
    const isTooLarge = width > innerWidth || height > innerHeight - element.offsetTop;
    element.classList.toggle('qokdialog_scrolls', mode.isDesktop() && isTooLarge);
  }

  /** Those without a title are lists and the like, which close as soon as the user does something else. */
  get isPopup(): boolean {
    return this.title === '';
  }

  get title(): string {
    return this.frame.title;
  }

  set title(title: string) {
    this.frame.title = title;
  }

  setShown(isShown: boolean): void {
    if (isShown) this.frame.show();
    else this.frame.hide();
  }

  resize(width: number, height: number): void {
    this.width = width;
    this.height = height;
    setCanvasSize(this.canvas, width, height);
    this.wantedPlace = undefined;
    this.place();
  }

  override remove(): void {
    this.gestures.end();
    this.frame.remove();
  }
}
