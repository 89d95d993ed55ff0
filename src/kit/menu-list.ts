import type { Place } from './place';
import { Popup } from './popup';

/** So long a mouse may cross other entries on its way into a submenu. */
const hoverMs = 120;
const typeAheadMs = 700;

export interface MenuListOptions {
  at: Place;
  /** Where the keyboard begins. Unless told, at the chosen or first entry when the keyboard opened the menu, else at none. */
  startsAt?: 'first' | 'last';
  /** The list, or one inside it, is about to open, or its entries may have changed meanwhile. */
  onBeforeShow?(list: HTMLUListElement): void;
  /** Any entry was clicked, also one that opens a submenu. */
  onClick?(anchor: HTMLAnchorElement): void;
  /** The menu is closed and the focus back where it was. */
  onSelect(anchor: HTMLAnchorElement): void;
  onClose?(): void;
  /** The arrow keys leave the menu sideways: 1 for the side that text runs to. */
  onLeave?(direction: 1 | -1): void;
}

/**
 * Runs a menu that nested lists make up: each `li` holds an anchor and perhaps another list, which opens beside it. The
 * classes `disabled` and `separator` of the anchors tell what can be chosen.
 */
export class MenuList {
  private readonly popup: Popup;
  /** The submenus that are open, each inside the one before. */
  private submenus: Popup[] = [];
  private readonly hooks = new AbortController();
  private hoverTimer: ReturnType<typeof setTimeout> | undefined;
  private hovered: HTMLAnchorElement | undefined;
  private typed = '';
  private typedAtMs = 0;

  constructor(
    readonly element: HTMLUListElement,
    private readonly options: MenuListOptions,
  ) {
    this.prepare(element);
    this.popup = new Popup(element, { at: options.at, onClose: () => this.onClose() });
    const { signal } = this.hooks;
    element.addEventListener('click', this.onClick, { signal });
    element.addEventListener('keydown', this.onKeyDown, { signal });
    element.addEventListener('pointermove', this.onPointerMove, { signal });
    element.addEventListener('pointerleave', () => clearTimeout(this.hoverTimer), { signal });
    // The focus is moved by us alone, so that it can stay in the document.
    element.addEventListener('mousedown', (event) => event.preventDefault(), { signal });
    element.addEventListener('contextmenu', (event) => event.preventDefault(), { signal });
    if (this.popup.wantsFocus) this.takeFocus();
  }

  get anchor(): Element | undefined {
    return this.popup.anchor;
  }

  close(): void {
    this.popup.close();
  }

  /** Shows anew what can be chosen. */
  update(): void {
    this.prepare(this.element);
    for (const { element } of this.submenus) if (element instanceof HTMLUListElement) this.prepare(element);
  }

  private prepare(list: HTMLUListElement): void {
    this.options.onBeforeShow?.(list);
    describe(list);
  }

  private takeFocus(): void {
    const { startsAt } = this.options;
    this.element.tabIndex = -1;
    if (!startsAt && !this.popup.isFromKeyboard) {
      this.element.focus({ preventScroll: true });
      return;
    }
    this.element.classList.remove('is-pointed');
    const anchors = anchorsOf(this.element);
    const isChosen = (anchor: Element): boolean => anchor.matches('.is-radio.qo-menu-item-checked');
    const chosen = startsAt ? undefined : anchors.find(isChosen);
    (chosen ?? anchors.at(startsAt === 'last' ? -1 : 0))?.focus();
  }

  private onClose(): void {
    clearTimeout(this.hoverTimer);
    this.hooks.abort();
    this.options.onClose?.();
  }

  private readonly onClick = (event: MouseEvent): void => {
    const anchor = anchorAt(event.target);
    if (!anchor) return;
    event.preventDefault();
    event.stopPropagation();
    this.options.onClick?.(anchor);
    if (anchor.classList.contains('disabled')) return;
    if (submenuOf(anchor)) {
      this.openSubmenu(anchor);
      return;
    }
    this.close();
    this.options.onSelect(anchor);
  };

  private readonly onPointerMove = (event: PointerEvent): void => {
    const anchor = anchorAt(event.target);
    if (event.pointerType === 'touch' || !anchor || anchor === this.hovered) return;
    this.hovered = anchor;
    clearTimeout(this.hoverTimer);
    const isBelowOpen = this.submenus.some(({ element }) => element.contains(anchor));
    const settle = (): void => {
      if (this.popup.wantsFocus) anchor.focus({ preventScroll: true });
      if (submenuOf(anchor) && !anchor.classList.contains('disabled'))
        this.openSubmenu(anchor, { movesFocus: false });
      else this.closeSubmenusBeside(anchor);
    };
    // Only a submenu that might be on the way is worth waiting for.
    if (this.submenus.length === 0 && !submenuOf(anchor)) settle();
    else this.hoverTimer = setTimeout(settle, isBelowOpen ? 0 : hoverMs);
  };

  private openSubmenu(anchor: HTMLAnchorElement, { movesFocus = this.popup.wantsFocus } = {}): void {
    const list = submenuOf(anchor);
    if (!list) return;
    let popup = this.submenus.find(({ element }) => element === list);
    if (!popup) {
      this.closeSubmenusBeside(anchor);
      this.prepare(list);
      const opened = new Popup(list, {
        at: anchor,
        side: 'beside',
        onClose: () => {
          this.submenus = this.submenus.filter((other) => other !== opened);
        },
      });
      popup = opened;
      this.submenus.push(popup);
    }
    if (movesFocus) anchorsOf(list)[0]?.focus();
  }

  private closeSubmenusBeside(anchor: HTMLAnchorElement): void {
    this.submenus.find(({ element }) => !element.contains(anchor))?.close();
  }

  private readonly onKeyDown = (event: KeyboardEvent): void => {
    const anchor = anchorAt(event.target);
    const list = event.target instanceof Element ? event.target.closest<HTMLElement>('[popover]') : null;
    if (!list || event.isComposing) return;
    if (this.handleKey(event, anchor, list)) event.preventDefault();
    // The page behind has no business with keys that are pressed in a menu, but for the help key.
    if (event.key !== 'F1') event.stopPropagation();
  };

  private handleKey(event: KeyboardEvent, anchor: HTMLAnchorElement | undefined, list: HTMLElement): boolean {
    const anchors = anchorsOf(list);
    const index = anchors.findIndex((other) => other === anchor);
    if (event.key.length > 1) this.typed = '';
    const forward = getComputedStyle(list).direction === 'rtl' ? 'ArrowLeft' : 'ArrowRight';
    switch (event.key) {
      case 'ArrowDown':
        anchors[(index + 1) % anchors.length]?.focus();
        return true;
      case 'ArrowUp':
        anchors.at(Math.max(index, 0) - 1)?.focus();
        return true;
      case 'Home':
        anchors[0]?.focus();
        return true;
      case 'End':
        anchors.at(-1)?.focus();
        return true;
      case 'ArrowLeft':
      case 'ArrowRight':
        this.goSideways(event.key === forward ? 1 : -1, anchor, list);
        return true;
      case 'Enter':
      case ' ':
        anchor?.click();
        return true;
      case 'Tab':
        this.close();
        return true;
      default:
        return (
          event.key.length === 1 && !event.ctrlKey && !event.metaKey && this.typeAhead(event, anchors, index)
        );
    }
  }

  private goSideways(direction: 1 | -1, anchor: HTMLAnchorElement | undefined, list: HTMLElement): void {
    const opensSubmenu = anchor && submenuOf(anchor) && !anchor.classList.contains('disabled');
    if (direction === 1 && opensSubmenu) this.openSubmenu(anchor, { movesFocus: true });
    else if (direction === -1 && list !== this.element)
      this.submenus.find(({ element }) => element === list)?.close();
    else this.options.onLeave?.(direction);
  }

  /** Goes to the next entry that begins with what was typed. */
  private typeAhead(event: KeyboardEvent, anchors: HTMLAnchorElement[], index: number): boolean {
    const isContinued = event.timeStamp - this.typedAtMs < typeAheadMs;
    this.typedAtMs = event.timeStamp;
    this.typed = (isContinued ? this.typed : '') + event.key.toLocaleLowerCase();
    const isRepeated = [...this.typed].every((letter) => letter === this.typed[0]);
    const wanted = isRepeated ? this.typed.charAt(0) : this.typed;
    const start = isRepeated ? index + 1 : index;
    const inOrder = [...anchors.slice(start), ...anchors.slice(0, start)];
    inOrder.find(({ textContent }) => textContent.trim().toLocaleLowerCase().startsWith(wanted))?.focus();
    return true;
  }
}

export function submenuOf(anchor: HTMLAnchorElement): HTMLUListElement | null {
  return anchor.parentElement?.querySelector<HTMLUListElement>(':scope > ul') ?? null;
}

/** The entries of a list that the keyboard goes to. Disabled ones are among them, so that one can read them. */
function anchorsOf(list: HTMLElement): HTMLAnchorElement[] {
  const anchors = list.querySelectorAll<HTMLAnchorElement>(':scope > li > a:not(.separator)');
  return [...anchors].filter((anchor) => anchor.checkVisibility());
}

function anchorAt(target: EventTarget | null): HTMLAnchorElement | undefined {
  const anchor = target instanceof Element ? target.closest('a') : null;
  return anchor && !anchor.classList.contains('separator') ? anchor : undefined;
}

/** Tells screen readers what the classes of a list's entries say. */
function describe(list: HTMLElement): void {
  list.role = 'menu';
  list.classList.add('menu');
  for (const item of list.children) {
    const anchor = item.querySelector<HTMLAnchorElement>(':scope > a');
    if (!anchor) continue;
    const { classList } = anchor;
    const isSeparator = classList.contains('separator');
    item.role = 'none';
    anchor.role = isSeparator ? 'separator' : roleOf(anchor);
    if (isSeparator) continue;
    anchor.tabIndex = -1;
    anchor.ariaDisabled = classList.contains('disabled') ? 'true' : null;
    anchor.ariaChecked =
      anchor.role === 'menuitem' ? null : String(classList.contains('qo-menu-item-checked'));
    const submenu = submenuOf(anchor);
    classList.toggle('has-submenu', submenu !== null);
    anchor.ariaHasPopup = submenu ? 'true' : null;
    if (!submenu) continue;
    submenu.popover = 'manual';
    submenu.role = 'menu';
    anchor.ariaExpanded ??= 'false';
  }
}

function roleOf({ classList }: HTMLAnchorElement): string {
  if (classList.contains('is-radio')) return 'menuitemradio';
  const isTicked = classList.contains('qo-menu-item-checked') || classList.contains('is-check');
  return isTicked ? 'menuitemcheckbox' : 'menuitem';
}
