/** Windows with a title bar that stand above the page without blocking it. */

export interface FramedWindowOptions {
  id?: string;
  /** Without one, the title bar is not shown. */
  title?: string;
  className?: string;
  widthPixels?: number;
  /** The user closed it: with its button, or with Escape where that closes it. The window stays until it is removed. */
  onClose(): void;
  closesOnEscape?: boolean;
  /** Can be dragged by its title bar. */
  isMovable?: boolean;
}

export interface FramedWindow {
  /** A form, which never submits. Has the classes "ui-dialog ui-widget-content qokdialog_container". */
  readonly element: HTMLFormElement;
  /** For what the window shows. */
  readonly content: HTMLElement;
  title: string;
  /** Of the window's upper left corner, in client pixels. */
  readonly position: { x: number; y: number };
  moveTo(x: number, y: number): void;
  center(): void;
  /** A new window is hidden: fill it, place it, then show it. */
  show(): void;
  hide(): void;
  remove(): void;
}

export function createFramedWindow(options: FramedWindowOptions): FramedWindow {
  throw new Error(`To come: ${options.title}`);
}
