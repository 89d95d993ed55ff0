import { barButtonClass, barFields, buildItem, drawItem, patchItem, type ItemFields } from './bar-item';
import { openMenu, type MenuEntry } from './menu';
import { openOverlay } from './overlay';
import { closeAllPopups, isPopupOpenAt } from './popup';
import { ScrollArrows } from './scroll-arrows';
import { goToStop, isCaretAtEdge } from './tab-stops';
import { enableTooltip, hideTooltip } from './tooltip';

/** What an item's click runs: one command, or one for text and another for selected objects. */
export type ItemCommand = string | { textCommand: string; objectCommand: string };

/** What items and the entries of their menus have in common. */
export interface BarEntry {
  /** Unique in its bar, or in its menu. */
  id?: string;
  /** The name of its icon, which is what the class "icon-<name>" shows. */
  img?: string;
  /** The address of a picture in place of an icon. */
  imgurl?: string;
  text?: string;
  /** Shown as tooltip. It names the item where it shows no text. */
  hint?: string;
  disabled?: boolean;
  hidden?: boolean;

  // The bar only carries these, for whoever handles its clicks and states.
  vyn?: ItemCommand;
  /** Takes the place of `vyn` in spreadsheets. */
  vynsheet?: string;
  /** It belongs to the page that embeds the editor, which is told of clicks. */
  postmessage?: boolean;
  /** The zoom level that it sets. */
  scale?: number;
}

/** An entry of an item's menu; a "break" is a line between entries. */
export interface BarMenuEntry extends BarEntry {
  type?: 'break';
}

export type BarItemType =
  'button' | 'break' | 'spacer' | 'html' | 'drop' | 'menu' | 'menu-radio' | 'menu-check';

export interface BarItem extends BarEntry {
  type: BarItemType;
  /** Drawn pressed. */
  checked?: boolean;
  /** Keeps its room, but is not drawn. */
  invisible?: boolean;
  /**
   * The content of an "html" item, or what a "drop" item opens. A function is called once, when the content is first
   * needed. A "drop" without any leaves it to `overlay.onShow` to open something.
   */
  html?: HTMLElement | (() => HTMLElement);
  overlay?: { onShow?(item: BarItem, bar: Bar): void };
  /** The entries of a menu. */
  items?: BarMenuEntry[];
  /** The marked entry of a "menu-radio", or those of a "menu-check". Only the latter change with a click. */
  selected?: string | string[];
  /** Called before the item's menu opens, and whenever the item is refreshed. May change the item's record. */
  onRefresh?(item: BarItem, bar: Bar): void;
  /** A CSS colour that runs along the lower edge of the icon. */
  stripe?: string;
  /** The last colour that was picked here: six hexadecimal digits, or "" for none. */
  color?: string;

  // Only carried, as above. `transparent` says whether no colour is among the choices.
  transparent?: boolean;
  context?: string[];
  mobile?: boolean;
  tablet?: boolean;
  desktop?: boolean;
  mobilebrowser?: boolean;
  iosapptablet?: boolean;
}

export interface BarClick {
  /** The item's id; for an entry of its menu "<id of the item>:<id of the entry>". */
  target: string;
  item: BarItem;
  /** The entry of the item's menu. */
  subItem?: BarMenuEntry;
  color?: string;
}

export interface BarOptions {
  /** Names the bar for screen readers. */
  label: string;
  /** Runs inside the user's own click, after a menu has closed and before an item's own menu or drop opens. */
  onClick?(event: BarClick, bar: Bar): void;
  /** Called with an item's element when it was built, and whenever it is refreshed. */
  onRefresh?(item: BarItem, element: HTMLElement, bar: Bar): void;
  /** Arrows at the ends scroll a bar that is too long. True unless said otherwise. */
  hasScrollArrows?: boolean;
}

/** What the arrow keys go through. Disabled buttons are read out, but a disabled field can't have the focus. */
const usableStops = `.bar-row :is(.${barButtonClass}, ${barFields}):not(:disabled, [hidden], .bar-item[hidden] *)`;

/**
 * A bar of buttons, menus and fields. It keeps a record of each item, and its elements follow the records. Ids that it
 * does not hold are ignored by all operations.
 */
export class Bar {
  private readonly root = document.createElement('div');
  private readonly row = document.createElement('div');
  private readonly arrows: ScrollArrows | undefined;
  private readonly elements = new Map<BarItem, HTMLElement>();
  private readonly itemOf = new Map<HTMLElement, BarItem>();
  private readonly byId = new Map<string, BarItem>();
  private orderedItems: BarItem[] = [];
  private rightCell: HTMLElement | undefined;
  private breakCount = 0;
  /** The one button or field that the Tab key stops at; the arrow keys go on from there. */
  private tabStop: HTMLElement | undefined;

  constructor(
    readonly name: string,
    readonly element: HTMLElement,
    items: BarItem[],
    private readonly options: BarOptions,
  ) {
    const { root, row } = this;
    root.className = 'bar';
    root.role = 'toolbar';
    root.ariaLabel = options.label;
    row.className = 'bar-row';
    root.append(row);
    if (options.hasScrollArrows ?? true) this.arrows = new ScrollArrows(row);
    root.addEventListener('click', this.onClick);
    root.addEventListener('keydown', this.onKeyDown);
    root.addEventListener('focusin', ({ target }) => this.moveTabStop(target));
    enableTooltip(root);
    this.insert(undefined, items);
    // Others disable the fields.
    new MutationObserver(() => this.keepTabStop()).observe(row, {
      subtree: true,
      attributeFilter: ['disabled'],
    });
    element.append(root);
  }

  /** Another list once an item has come or gone. */
  get items(): readonly Readonly<BarItem>[] {
    return this.orderedItems;
  }

  /** A place at the far end for content of the owner's; its id is "tb_<name of the bar>_right". */
  get right(): HTMLElement {
    if (!this.rightCell) {
      this.rightCell = document.createElement('div');
      this.rightCell.className = 'bar-right';
      this.rightCell.id = `tb_${this.name}_right`;
      this.root.append(this.rightCell);
    }
    return this.rightCell;
  }

  get(id: string): Readonly<BarItem> | undefined {
    return this.byId.get(id);
  }

  /** Finds what was clicked: an item, or an entry of its menu by "<id of the item>:<id of the entry>". */
  find(target: string): Readonly<BarEntry> | undefined {
    return this.get(target) ?? this.findEntry(target)?.entry;
  }

  /** Its id is "tb_<name of the bar>_item_<id of the item>". */
  elementOf(id: string): HTMLElement | undefined {
    const item = this.byId.get(id);
    return item && this.elements.get(item);
  }

  /** Changes fields of an item and what is seen of them. Costs next to nothing when they had those values already. */
  set(id: string, fields: ItemFields): void {
    const item = this.byId.get(id);
    const element = this.elementOf(id);
    if (!item || !element || !patchItem(element, item, fields)) return;
    this.keepTabStop();
    this.arrows?.updateSoon();
  }

  show(...ids: string[]): void {
    for (const id of ids) this.set(id, { hidden: false });
  }

  hide(...ids: string[]): void {
    for (const id of ids) this.set(id, { hidden: true });
  }

  enable(...ids: string[]): void {
    for (const id of ids) this.set(id, { disabled: false });
  }

  disable(...ids: string[]): void {
    for (const id of ids) this.set(id, { disabled: true });
  }

  check(...ids: string[]): void {
    for (const id of ids) this.set(id, { checked: true });
  }

  uncheck(...ids: string[]): void {
    for (const id of ids) this.set(id, { checked: false });
  }

  /** At the end where no such item is. */
  insert(beforeId: string | undefined, items: BarItem[]): void {
    const next = beforeId === undefined ? undefined : this.byId.get(beforeId);
    const index = next ? this.orderedItems.indexOf(next) : this.orderedItems.length;
    this.orderedItems = this.orderedItems.toSpliced(index, 0, ...items);
    const elements = items.map((item) => {
      // Lines come and go with the items beside them, so they need a name, too.
      if (item.type === 'break') item.id ??= `break-${++this.breakCount}`;
      const element = buildItem(item, this.name);
      this.elements.set(item, element);
      this.itemOf.set(element, item);
      if (item.id !== undefined) this.byId.set(item.id, item);
      return element;
    });
    const fragment = document.createDocumentFragment();
    fragment.append(...elements);
    this.row.insertBefore(fragment, (next && this.elements.get(next)) ?? null);
    for (const item of items) {
      const element = this.elements.get(item);
      if (element && !item.onRefresh) drawItem(element, item);
      this.refreshItem(item);
    }
    this.keepTabStop();
    this.arrows?.updateSoon();
  }

  remove(...ids: string[]): void {
    for (const id of ids) {
      const item = this.byId.get(id);
      const element = this.elementOf(id);
      if (!item || !element) continue;
      if (isPopupOpenAt(element)) closeAllPopups();
      element.remove();
      this.byId.delete(id);
      this.elements.delete(item);
      this.itemOf.delete(element);
      this.orderedItems = this.orderedItems.filter((other) => other !== item);
    }
    this.keepTabStop();
    this.arrows?.updateSoon();
  }

  /** Does what a click of the user's does. With a colour it says that this colour was picked. */
  click(target: string, color?: string): void {
    const item = this.byId.get(target);
    if (!item) {
      const found = this.findEntry(target);
      if (found) this.choose(found.item, found.entry);
    } else if (item.disabled) {
      return;
    } else if (color === undefined) this.activate(item);
    else {
      item.color = color;
      this.options.onClick?.({ target, item, color }, this);
    }
  }

  /** Runs the refresh hooks. The elements stay. */
  refresh(): void {
    // A hook may remove items.
    for (const item of [...this.orderedItems]) this.refreshItem(item);
  }

  /** Call it when the bar's room changed without the window's. */
  resize(): void {
    this.arrows?.updateSoon();
  }

  /** Closes what an item opened. */
  closeDrop(): void {
    closeAllPopups();
  }

  destroy(): void {
    if (registry.get(this.name) === this) registry.delete(this.name);
    if (this.orderedItems.some(({ id }) => id !== undefined && isPopupOpenAt(this.elementOf(id))))
      closeAllPopups();
    this.arrows?.destroy();
    hideTooltip();
    this.root.remove();
  }

  private findEntry(target: string): { item: BarItem; entry: BarMenuEntry } | undefined {
    const separator = target.indexOf(':');
    const item = this.byId.get(target.slice(0, separator));
    const entry = item?.items?.find(({ id }) => id === target.slice(separator + 1));
    return item && entry && { item, entry };
  }

  private refreshItem(item: BarItem): void {
    const element = this.elements.get(item);
    if (!element) return;
    if (item.onRefresh) {
      item.onRefresh(item, this);
      drawItem(element, item);
    }
    this.options.onRefresh?.(item, element, this);
  }

  private readonly onClick = ({ target }: MouseEvent): void => {
    const button = target instanceof Element ? target.closest<HTMLElement>(`.${barButtonClass}`) : null;
    const item = button && this.itemOf.get(button);
    if (item && !item.disabled) this.activate(item);
  };

  private activate(item: BarItem): void {
    const element = this.elements.get(item);
    if (!element) return;
    if (isPopupOpenAt(element)) {
      closeAllPopups();
      return;
    }
    const isFromKeyboard = element === document.activeElement;
    this.options.onClick?.({ target: item.id ?? '', item }, this);
    if (item.type === 'button') return;
    // Its owner may have given the focus to the document, but who came by keyboard goes on in what opens.
    if (isFromKeyboard) element.focus();
    if (item.type === 'drop') this.openDrop(item, element);
    else this.openItemMenu(item, element);
  }

  private openDrop(item: BarItem, element: HTMLElement): void {
    if (typeof item.html === 'function') item.html = item.html();
    const onShow = (): void => item.overlay?.onShow?.(item, this);
    if (item.html) openOverlay(element, item.html, { onShow, label: item.hint });
    else onShow();
  }

  private openItemMenu(item: BarItem, element: HTMLElement): void {
    item.onRefresh?.(item, this);
    const entries = (item.items ?? []).filter(({ hidden }) => !hidden);
    openMenu(
      element,
      entries.map((entry) => this.toMenuEntry(item, entry)),
      undefined,
      { label: item.hint },
    );
  }

  private toMenuEntry(item: BarItem, entry: BarMenuEntry): MenuEntry {
    if (entry.type === 'break') return { type: 'separator' };
    const checked = entry.id !== undefined && [item.selected ?? []].flat().includes(entry.id);
    const isRadio = item.type === 'menu-radio' || checked;
    return {
      type: item.type === 'menu-check' ? 'check' : isRadio ? 'radio' : undefined,
      id: entry.id,
      text: entry.text ?? entry.hint ?? '',
      icon: entry.img,
      disabled: entry.disabled,
      checked,
      onSelect: () => this.choose(item, entry),
    };
  }

  private choose(item: BarItem, subItem: BarMenuEntry): void {
    if (subItem.disabled || item.disabled) return;
    if (item.type === 'menu-check' && subItem.id !== undefined)
      item.selected = toggled(item.selected, subItem.id);
    this.options.onClick?.({ target: `${item.id}:${subItem.id}`, item, subItem }, this);
  }

  private readonly onKeyDown = (event: KeyboardEvent): void => {
    const { target } = event;
    if (!(target instanceof HTMLElement)) return;
    const isButton = target.classList.contains(barButtonClass);
    const isRightToLeft = getComputedStyle(this.root).direction === 'rtl';
    const step = { ArrowRight: isRightToLeft ? -1 : 1, ArrowLeft: isRightToLeft ? 1 : -1 }[event.key];
    // In a field the arrow keys move the caret, until it can't go further.
    if (!isButton && !(step && isCaretAtEdge(target, step))) return;
    const stops = [...this.row.querySelectorAll<HTMLElement>(usableStops)].filter((stop) =>
      stop.checkVisibility({ visibilityProperty: true }),
    );
    const next = step ? stops.indexOf(target) + step : { Home: 0, End: -1 }[event.key];
    if (next !== undefined) {
      const stop = stops.at(next % stops.length);
      // The next arrow key then passes a field.
      if (stop) goToStop(stop);
    } else if (event.key !== 'ArrowDown' || target.ariaHasPopup === null) return;
    else target.click();
    event.preventDefault();
  };

  private moveTabStop(target: EventTarget | null): void {
    if (!(target instanceof HTMLElement) || !target.matches(usableStops)) return;
    if (this.tabStop) this.tabStop.tabIndex = -1;
    this.tabStop = target;
    target.tabIndex = 0;
  }

  private keepTabStop(): void {
    if (!this.tabStop?.matches(usableStops)) this.moveTabStop(this.row.querySelector(usableStops));
  }
}

function toggled(selected: string | string[] = [], id: string): string[] {
  const ids = [selected].flat();
  return ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id];
}

const registry = new Map<string, Bar>();

/** All bars on the page, by name. */
export const bars: ReadonlyMap<string, Bar> = registry;

/** Fills the element with a bar. One of the same name is destroyed first. */
export function createBar(name: string, element: HTMLElement, items: BarItem[], options: BarOptions): Bar {
  registry.get(name)?.destroy();
  const bar = new Bar(name, element, items, options);
  registry.set(name, bar);
  return bar;
}
