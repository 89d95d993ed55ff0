import { visibleHeight } from '../base/visible-height';

export interface FramedWindowOptions {
  id?: string;
  /** Without one, the title bar is not shown. */
  title?: string;
  className?: string;
  /** The user closed it: with its button, or with Escape where that closes it. The window stays until it is removed. */
  onClose(): void;
  closesOnEscape?: boolean;
  /** Can be dragged by its title bar. */
  isMovable?: boolean;
}

let titleCount = 0;

/** Of a window's upper left corner, in client pixels. */
export interface Position {
  x: number;
  y: number;
}

/** A window with a title bar that stands above the page without blocking it. */
export class FramedWindow {
  readonly element = document.createElement('div');
  /** For what the window shows. It never submits. */
  readonly content = document.createElement('form');
  readonly titleBar = document.createElement('div');
  private readonly titleText = document.createElement('span');
  /** Where the user has dragged it to. */
  userPlace: Position | undefined;
  private place: Position = { x: 0, y: 0 };

  constructor(options: FramedWindowOptions) {
    const { element, content, titleBar, titleText } = this;
    element.className = `framed-window ui-dialog ui-widget-content qokdialog_container ${options.className ?? ''}`;
    if (options.id) element.id = options.id;
    element.role = 'dialog';
    titleBar.className = 'ui-dialog-titlebar ui-corner-all ui-widget-header ui-helper-clearfix';
    titleText.className = 'ui-dialog-title';
    titleText.id = `window-title-${(titleCount += 1)}`;
    element.setAttribute('aria-labelledby', titleText.id);
    titleBar.append(titleText, createCloseButton(options.onClose));
    content.className = 'ui-dialog-content';
    content.noValidate = true;
    content.addEventListener('submit', (event) => event.preventDefault());
    element.append(titleBar, content);
    this.title = options.title ?? '';
    if (options.isMovable) titleBar.addEventListener('pointerdown', this.onPress);
    if (options.closesOnEscape) element.addEventListener('keydown', (event) => closeByKey(event, options));
    this.hide();
    document.body.append(element);
  }

  get title(): string {
    return this.titleText.textContent;
  }

  set title(title: string) {
    this.titleText.textContent = title;
    this.element.classList.toggle('qokdialog_notitle', title === '');
  }

  moveTo(x: number, y: number): void {
    this.place = { x, y };
    this.element.style.translate = `${x}px ${y}px`;
  }

  /** Back to where the user wants it, as far as that is in sight. */
  moveToUserPlace(): void {
    if (this.userPlace) this.moveWithin(this.userPlace, this.furthestPlace());
  }

  center(): void {
    const { offsetWidth, offsetHeight } = this.element;
    const middle = (room: number, size: number): number => Math.max(0, Math.round((room - size) / 2));
    this.moveTo(middle(innerWidth, offsetWidth), middle(visibleHeight(), offsetHeight));
  }

  show(): void {
    this.element.style.visibility = '';
  }

  /** Keeps its size, so that it can be placed. */
  hide(): void {
    this.element.style.visibility = 'hidden';
  }

  remove(): void {
    this.element.remove();
  }

  /** Half of it is still in sight there. */
  private furthestPlace(): Position {
    const { offsetWidth, offsetHeight } = this.element;
    return { x: innerWidth - offsetWidth / 2, y: visibleHeight() - offsetHeight / 2 };
  }

  /** The title bar can always be reached. */
  private moveWithin(wanted: Position, furthest: Position): void {
    const [x, y] = [Math.min(wanted.x, furthest.x), Math.min(wanted.y, furthest.y)];
    this.moveTo(Math.max(0, x), Math.max(0, y));
  }

  /** The result moves the window away from where it is now. Unless told, it stays within reach. */
  startDrag(isLimited = true): (x: number, y: number) => void {
    const { place } = this;
    const furthest = this.furthestPlace();
    return (x, y) => {
      const wanted = { x: place.x + x, y: place.y + y };
      if (isLimited) this.moveWithin(wanted, furthest);
      else this.moveTo(wanted.x, wanted.y);
      this.userPlace = this.place;
    };
  }

  private readonly onPress = (press: PointerEvent): void => {
    if (press.button !== 0 || (press.target instanceof Element && press.target.closest('button'))) return;
    press.preventDefault();
    const { titleBar } = this;
    const moveBy = this.startDrag();
    const drag = new AbortController();
    const { signal } = drag;
    titleBar.setPointerCapture(press.pointerId);
    titleBar.addEventListener(
      'pointermove',
      ({ clientX, clientY }) => moveBy(clientX - press.clientX, clientY - press.clientY),
      { signal },
    );
    titleBar.addEventListener('lostpointercapture', () => drag.abort(), { signal });
  };
}

/** Out of the keyboard's way: it is for the window's own controls, and Escape closes, too. */
function createCloseButton(onClose: () => void): HTMLElement {
  const button = document.createElement('button');
  button.type = 'button';
  button.className =
    'ui-button ui-corner-all ui-widget ui-button-icon-only ui-dialog-titlebar-close close-button';
  button.tabIndex = -1;
  button.textContent = '×';
  button.ariaLabel = _('Close');
  button.addEventListener('mousedown', (event) => event.preventDefault());
  button.addEventListener('click', onClose);
  return button;
}

function closeByKey(event: KeyboardEvent, { onClose }: FramedWindowOptions): void {
  if (event.key !== 'Escape' || event.isComposing) return;
  event.preventDefault();
  event.stopPropagation();
  onClose();
}
