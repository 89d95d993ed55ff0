import { MenuList, submenuOf } from './menu-list';

/**
 * The menu bar is made from nested lists that its owner builds:
 *
 * ```html
 * <ul>
 *   <li><a>File</a><ul><li><a>Save</a></li><li><a class="separator"></a></li></ul></li>
 * </ul>
 * ```
 *
 * On the anchors, the classes `disabled`, `separator` and `qo-menu-item-checked` say how an entry is; change them at
 * any time before its menu opens. The bar adds `has-submenu`, and `highlighted` to the title of the open menu, and it
 * keeps roles and states for screen readers in line with them.
 */
export interface MenuBarHandlers {
  /** A list is about to open, or `update` was called while it is. */
  onBeforeShow?(submenu: HTMLUListElement): void;
  /** An entry that is not disabled was chosen. The menus are closed, and the focus is back where it was. */
  onSelect?(anchor: HTMLAnchorElement): void;
  /** Any anchor was clicked, titles too; comes before `onSelect`. */
  onClick?(anchor: HTMLAnchorElement): void;
}

/** A row of titles with menus below them. */
export class MenuBar {
  private readonly hooks = new AbortController();
  private opened: MenuList | undefined;
  /** The mouse has opened the menu on its way to the title, so the click that follows must not close it again. */
  private isOpenedByHover = false;

  constructor(
    readonly element: HTMLUListElement,
    private readonly handlers: MenuBarHandlers,
  ) {
    const { signal } = this.hooks;
    element.addEventListener('click', this.onClick, { signal });
    element.addEventListener('keydown', this.onKeyDown, { signal });
    element.addEventListener('pointerover', this.onPointerOver, { signal });
    element.addEventListener('focusin', ({ target }) => this.moveTabStop(target), { signal });
    // The document keeps its selection and its keyboard.
    element.addEventListener('mousedown', (event) => event.preventDefault(), { signal });
    this.refresh();
  }

  /** Call it whenever the lists were built anew. */
  refresh(): void {
    this.hideAll();
    this.element.role = 'menubar';
    for (const title of this.titles) {
      if (title.parentElement) title.parentElement.role = 'none';
      title.role = 'menuitem';
      title.tabIndex = -1;
      if (!submenuOf(title)) continue;
      title.classList.add('has-submenu');
      title.ariaHasPopup = 'true';
      title.ariaExpanded = 'false';
    }
    this.moveTabStop(this.titles.find((title) => title.checkVisibility()) ?? this.titles[0]);
  }

  /** Gives the first title the keyboard. */
  focus(): void {
    this.neighbourOf(undefined, 1)?.focus();
  }

  /** Call it when something else can be chosen now. */
  update(): void {
    this.opened?.update();
  }

  hideAll(): void {
    this.opened?.close();
  }

  /** Leaves the lists as they are. */
  destroy(): void {
    this.hideAll();
    this.hooks.abort();
  }

  private get titles(): HTMLAnchorElement[] {
    return [...this.element.querySelectorAll<HTMLAnchorElement>(':scope > li > a')];
  }

  private titleAt(target: EventTarget | null): HTMLAnchorElement | undefined {
    return this.titles.find((title) => target instanceof Node && title.contains(target));
  }

  private moveTabStop(target: EventTarget | null | undefined): void {
    const title = this.titleAt(target ?? null);
    if (title) for (const other of this.titles) other.tabIndex = other === title ? 0 : -1;
  }

  private readonly onClick = (event: MouseEvent): void => {
    const title = this.titleAt(event.target);
    if (!title) return;
    event.preventDefault();
    this.handlers.onClick?.(title);
    const wasOpen = this.opened?.anchor === title;
    if (wasOpen && this.isOpenedByHover) {
      this.isOpenedByHover = false;
      return;
    }
    this.hideAll();
    if (title.classList.contains('disabled')) return;
    if (!submenuOf(title)) this.handlers.onSelect?.(title);
    else if (!wasOpen) this.open(title);
  };

  /** Once a menu is open, the others follow the mouse. */
  private readonly onPointerOver = (event: PointerEvent): void => {
    const title = this.titleAt(event.target);
    if (!title || !this.opened || this.opened.anchor === title || event.pointerType === 'touch') return;
    if (!submenuOf(title)) return;
    this.open(title);
    this.isOpenedByHover = true;
  };

  private readonly onKeyDown = (event: KeyboardEvent): void => {
    const title = this.titleAt(event.target);
    if (!title || event.isComposing) return;
    const isRightToLeft = getComputedStyle(this.element).direction === 'rtl';
    const { key } = event;
    if (key === 'ArrowDown' || key === 'ArrowUp') this.open(title, key === 'ArrowUp' ? 'last' : 'first');
    else if (key === 'Enter' || key === ' ') title.click();
    else if (key === 'ArrowRight') this.neighbourOf(title, isRightToLeft ? -1 : 1)?.focus();
    else if (key === 'ArrowLeft') this.neighbourOf(title, isRightToLeft ? 1 : -1)?.focus();
    else if (key === 'Home') this.neighbourOf(undefined, 1)?.focus();
    else if (key === 'End') this.neighbourOf(undefined, -1)?.focus();
    else if (key.length === 1 && !event.ctrlKey && !event.metaKey) this.goToLetter(title, key);
    else return;
    event.preventDefault();
    event.stopPropagation();
  };

  /** Opens the menu that begins with the letter. Where several do, it goes from one to the next. */
  private goToLetter(from: HTMLAnchorElement, letter: string): void {
    const { titles } = this;
    const start = titles.indexOf(from) + 1;
    const fitting = [...titles.slice(start), ...titles.slice(0, start)].filter(
      (title) =>
        title.checkVisibility() &&
        title.textContent.trim().toLocaleLowerCase().startsWith(letter.toLocaleLowerCase()),
    );
    fitting[0]?.focus();
    if (fitting[0] && fitting.length === 1) this.open(fitting[0], 'first');
  }

  private neighbourOf(title: Element | undefined, step: 1 | -1): HTMLAnchorElement | undefined {
    const titles = this.titles.filter((other) => other.checkVisibility());
    const index = titles.findIndex((other) => other === title);
    if (index === -1) return titles.at(step === 1 ? 0 : -1);
    return titles.at((index + step) % titles.length);
  }

  private open(title: HTMLAnchorElement, startsAt?: 'first' | 'last'): void {
    const list = submenuOf(title);
    if (!list) return;
    this.opened?.close();
    this.isOpenedByHover = false;
    title.classList.add('highlighted');
    const menu = new MenuList(list, {
      at: title,
      startsAt,
      onBeforeShow: (submenu) => this.handlers.onBeforeShow?.(submenu),
      onClick: (anchor) => this.handlers.onClick?.(anchor),
      onSelect: (anchor) => this.handlers.onSelect?.(anchor),
      onLeave: (direction) => this.openNext(title, direction),
      onClose: () => {
        title.classList.remove('highlighted');
        this.opened = undefined;
      },
    });
    this.opened = menu;
  }

  private openNext(title: HTMLAnchorElement, direction: 1 | -1): void {
    let next = this.neighbourOf(title, direction);
    while (next && next !== title && !submenuOf(next)) next = this.neighbourOf(next, direction);
    if (next) this.open(next, 'first');
  }
}
