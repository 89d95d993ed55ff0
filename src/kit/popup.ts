import { placeAt, type Place, type Side } from './place';

export interface PopupOptions {
  at: Place;
  side?: Side;
  /** Called once, however it closes, when the focus is back where it was. */
  onClose?(): void;
}

/** In the order of opening: each lies above the ones before it. */
const openPopups: Popup[] = [];
/** What is listened to while any is open. */
let hooks: AbortController | undefined;
/** What waits for the user to be done with all of them. */
const postponed = new Set<() => void>();

/**
 * Anything that floats above the page until the user is done with it. A press elsewhere closes it and does what it does
 * anyway, and so does Escape. A press on the element that it stands at leaves it open: the click that follows decides.
 */
export class Popup {
  private readonly returnFocusTo = document.activeElement;
  isOpen = true;
  private readonly wasInPage: boolean;
  /** An element that was in the page opens again and again. */
  private readonly elementHooks = new AbortController();

  constructor(
    readonly element: HTMLElement,
    readonly options: PopupOptions,
  ) {
    this.wasInPage = element.isConnected;
    // While a dialog is open, only what it contains can be used.
    const parent = this.anchor?.closest('[popover], dialog') ?? document.body;
    if (!this.wasInPage) parent.append(element);
    element.popover = 'manual';
    element.classList.add('popup');
    element.showPopover();
    this.place();
    // The ring of the focus is for the keyboard, and would follow the mouse through a menu.
    element.classList.toggle('is-pointed', !this.isFromKeyboard);
    const { signal } = this.elementHooks;
    element.addEventListener('pointermove', () => element.classList.add('is-pointed'), {
      signal,
      passive: true,
    });
    element.addEventListener('keydown', () => element.classList.remove('is-pointed'), {
      signal,
      capture: true,
    });
    if (openPopups.push(this) === 1) listen();
    this.tellAnchor();
  }

  get anchor(): Element | undefined {
    return this.options.at instanceof Element ? this.options.at : undefined;
  }

  get isFromKeyboard(): boolean {
    // A press with a mouse or a finger leaves the focus in the document.
    return Boolean(this.anchor?.contains(this.returnFocusTo));
  }

  /**
   * Whether the keyboard should go to what has opened. On touch devices the document keeps it, or the keyboard on the
   * screen would come and go.
   */
  get wantsFocus(): boolean {
    return mode.isDesktop() || this.isFromKeyboard;
  }

  private tellAnchor(): void {
    if (this.anchor?.ariaHasPopup) this.anchor.ariaExpanded = String(this.isOpen);
  }

  place(): void {
    placeAt(this.element, this.options.at, this.options.side);
  }

  /** What was opened from here goes, too. */
  close(): void {
    if (!this.isOpen) return;
    this.isOpen = false;
    this.elementHooks.abort();
    for (const popup of [...openPopups]) if (this.element.contains(popup.anchor ?? null)) popup.close();
    openPopups.splice(openPopups.indexOf(this), 1);
    if (openPopups.length === 0) {
      hooks?.abort();
      // An aborted controller would keep the last popup in memory.
      hooks = undefined;
    }
    this.tellAnchor();
    const { activeElement } = document;
    const hadFocus = this.element.contains(activeElement) || activeElement === document.body;
    if (hadFocus && this.returnFocusTo instanceof HTMLElement)
      this.returnFocusTo.focus({ preventScroll: true });
    this.element.hidePopover();
    if (!this.wasInPage) this.element.remove();
    this.options.onClose?.();
    // The action that was chosen runs first, and may open the next pop-up.
    queueMicrotask(runPostponed);
  }
}

/** For what would take a menu away in which the user is just choosing. Asked for again meanwhile, it runs once. */
export function runWithoutPopups(action: () => void): void {
  postponed.add(action);
  runPostponed();
}

function runPostponed(): void {
  if (openPopups.length > 0) return;
  for (const action of postponed) {
    postponed.delete(action);
    action();
  }
}

export function isPopupOpenAt(anchor: Element | undefined): boolean {
  return openPopups.some((popup) => popup.anchor === anchor);
}

export function closeAllPopups(): void {
  for (const popup of openPopups.toReversed()) popup.close();
}

/** The one that lies on top. False when there is none. */
export function closeLastPopup(): boolean {
  const popup = openPopups.at(-1);
  popup?.close();
  return popup !== undefined;
}

function listen(): void {
  hooks = new AbortController();
  const { signal } = hooks;
  document.addEventListener('pointerdown', onPointerDown, { signal, capture: true });
  document.addEventListener('keydown', onKeyDown, { signal, capture: true });
  window.addEventListener('resize', () => openPopups.forEach((popup) => popup.place()), { signal });
  // Clicks in the page that embeds us are not told.
  window.addEventListener('blur', () => closeExcept(() => false), { signal });
}

function onPointerDown({ target }: PointerEvent): void {
  if (!(target instanceof Node)) return;
  closeExcept(({ element, anchor }) => element.contains(target) || Boolean(anchor?.contains(target)));
}

function closeExcept(isInUse: (popup: Popup) => boolean): void {
  for (const popup of openPopups.toReversed()) if (!isInUse(popup)) popup.close();
}

function onKeyDown(event: KeyboardEvent): void {
  if (event.key !== 'Escape' || event.isComposing) return;
  event.preventDefault();
  event.stopPropagation();
  closeLastPopup();
}
