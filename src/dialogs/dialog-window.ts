import { FramedWindow, type Position } from '../kit/framed-window';
import { placeAt } from '../kit/place';
import { keepTabInside, tabStopsIn } from '../kit/tab-stops';
import { hideTooltip } from '../kit/tooltip';
import type { WidgetBuilder } from './builder';
import { createDefaultButton } from './default-button';
import { findById } from './element-index';
import { fenceIn } from './fence';
import type { WidgetNode } from './nodes';
import { findOpener, nameOfOpener, type PopupNode } from './popup-opener';
import { TypedFields } from './typed-fields';

/** The top of the tree of a dialog or a pop-up. */
export interface DialogNode extends PopupNode {
  title?: string;
  collapsed?: boolean;
  /** Has the focus at first. */
  init_focus_id?: string;
  /** A click beside the pop-up closes it. */
  cancellable?: boolean;
}

/** By then, pictures have their sizes. */
const settledMs = 200;
const soonMs = 100;
/** Between a dialog and what it leaves free, which has the handles of a selection at its lower edge. */
const gapPixels = 32;

/** A window with the core's widgets: a dialog that can be moved, or a pop-up that keeps the user from the page. */
export class DialogWindow {
  readonly isPopup: boolean;
  /** What opened the pop-up, in the page or in another window. */
  readonly opener: HTMLElement | undefined;
  /** Where the user is in it, or was last. */
  private lastFocused: HTMLElement | undefined;
  /** Where a tab control shows its tabs. */
  readonly tabs = document.createElement('div');
  /** Where the widgets are built, before the window holds it. */
  readonly widgets = document.createElement('div');
  /** The core knows that the user wants it closed. */
  isAskedToClose = false;
  readonly typed: TypedFields;
  private readonly frame: FramedWindow;
  private isUpdated = false;
  private readonly anchor: Element | undefined;
  private overlay: HTMLElement | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private readonly life = new AbortController();
  private findArea: (() => DOMRect | undefined) | undefined;

  constructor(
    readonly builder: WidgetBuilder,
    private readonly data: DialogNode,
    /** The user wants it closed. */
    private readonly onClose: () => void,
  ) {
    this.isPopup = data.type === 'modalpopup';
    const parent = document.getElementById(data.popupParent ?? '') ?? undefined;
    this.opener = findOpener(data);
    this.anchor = parent
      ? (this.opener ?? parent)
      : data.popupParent === '_POPOVER_'
        ? document.getElementsByClassName('spreadsheet-drop-down-marker')[0]
        : undefined;
    if (this.isPopup) this.overlay = this.createOverlay();

    this.frame = new FramedWindow({
      id: data.id,
      title: data.title,
      className: `wiredialog-container ${this.isPopup ? 'modalpopup' : ''}`,
      isMovable: !this.isPopup,
      onClose,
    });
    const { element, content } = this.frame;
    this.typed = new TypedFields(element);
    element.classList.toggle('collapsed', data.collapsed === true);
    // A click beside the widgets would give the focus to the document, and the dialog's keys with it.
    element.tabIndex = -1;
    element.addEventListener('focusin', ({ target }) => (this.lastFocused = target as HTMLElement));
    if (this.isPopup) {
      element.ariaModal = 'true';
      element.ariaLabel = nameOfOpener(this.opener) || null;
    } else keepTabInside(element);
    this.tabs.className = 'wiredialog-tabs';
    this.widgets.className = 'qokdialog ui-dialog-content ui-widget-content';
    content.append(createDefaultButton(data, element), this.tabs);
  }

  get element(): HTMLElement {
    return this.frame.element;
  }

  get title(): string {
    return this.frame.title;
  }

  get responses(): WidgetNode['responses'] {
    return this.data.responses;
  }

  get userPlace(): Position | undefined {
    return this.frame.userPlace;
  }

  /** In the place to which the user has dragged an earlier window with the same id, if they have. */
  show(userPlace?: Position): void {
    const { frame } = this;
    frame.content.append(this.widgets);
    if (this.isPopup) {
      fenceIn(frame.element, this.onClose);
      // A pop-up that nothing has opened, such as a notice to wait, gets its name from its text.
      frame.element.ariaLabel ??= this.widgets.querySelector('.ui-text')?.textContent ?? null;
    }
    this.deferLongRest();
    // Nothing is painted before it is in its place, and showing it later would cost a second round of styles.
    frame.show();
    frame.userPlace = userPlace;
    this.place();
    this.timer = setTimeout(() => this.place(), settledMs);
    window.addEventListener('resize', () => this.place(), { signal: this.life.signal });
  }

  /** A dialog with hundreds of rows opens as fast as a short one: those far out of sight follow after a frame. */
  private deferLongRest(): void {
    this.element.classList.add('is-opening');
    requestAnimationFrame(() => requestAnimationFrame(() => this.showRest()));
  }

  private showRest(): void {
    const { classList } = this.element;
    if (!classList.contains('is-opening') || !this.element.isConnected) return;
    classList.remove('is-opening');
    this.place();
  }

  /** Below what opened it, where the user has dragged it, or in the middle. */
  private place(): void {
    const { frame, anchor } = this;
    if (anchor) {
      // What opened it may have been built anew.
      if (anchor.isConnected) placeAt(frame.element, anchor);
    } else if (frame.userPlace) frame.moveToUserPlace();
    else {
      frame.center();
      this.stepAside();
    }
  }

  /** The first change of a widget often makes the window larger. It comes with others, and later ones move nothing. */
  onUpdate(): void {
    if (this.isUpdated) return;
    this.isUpdated = true;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.place(), soonMs);
  }

  /**
   * From now on, the window does not cover this area of the page, as long as there is room beside it and the user has
   * not put it there.
   */
  leaveFree(findArea: () => DOMRect | undefined): void {
    this.findArea = findArea;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.stepAside(), soonMs);
  }

  private stepAside(): void {
    const area = this.frame.userPlace ? undefined : this.findArea?.();
    const { left, right, top, bottom, height } = this.element.getBoundingClientRect();
    if (!area || area.right < left || area.left > right || area.bottom < top || area.top > bottom) return;
    const [above, below] = [area.top - gapPixels - height, area.bottom + gapPixels];
    if (below + height <= innerHeight) this.frame.moveTo(left, below);
    else if (above >= 0) this.frame.moveTo(left, above);
  }

  remove(): void {
    clearTimeout(this.timer);
    this.life.abort();
    this.overlay?.remove();
    this.frame.remove();
  }

  takeFocus(): void {
    // Who waits for the document writes on in it.
    if (this.data.id === 'busypopup') return;
    const wanted = findById(this.element, this.data.init_focus_id ?? '');
    if (wanted?.checkVisibility() === false) this.showRest();
    const first = (wanted && tabStopsIn(wanted)[0]) ?? wanted ?? tabStopsIn(this.widgets)[0];
    // Without a field, it is for the button that Enter would press there.
    const button = first?.closest('.ui-button-box')?.querySelector<HTMLElement>('.is-default');
    // Tab leads to no text. In a dialog with nothing but buttons, the text is what matters, and is read out with
    // the dialog's name, also once the core has changed it.
    if (!this.isPopup && tabStopsIn(this.widgets)[0]?.closest('.ui-button-box')) {
      this.widgets.id = `${this.data.id}-widgets`;
      this.element.setAttribute('aria-describedby', this.widgets.id);
    }
    ((!wanted && button) || first)?.focus();
    // It would lie over what one has yet to read.
    hideTooltip();
    // As with the Tab key, what one types takes the place of what is there.
    const { activeElement } = document;
    if (activeElement instanceof HTMLInputElement) activeElement.select();
  }

  /** The user is back from another window, or from the document. */
  returnFocus(): void {
    const { element, lastFocused } = this;
    (lastFocused?.isConnected ? lastFocused : element).focus();
  }

  private createOverlay(): HTMLElement {
    const overlay = document.createElement('div');
    overlay.id = `${this.data.id}-overlay`;
    overlay.className = 'wiredialog wiredialog-overlay';
    if (this.data.cancellable) {
      overlay.classList.add('cancellable');
      overlay.addEventListener('click', this.onClose);
    }
    document.body.append(overlay);
    return overlay;
  }
}
