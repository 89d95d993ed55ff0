/** Bars of buttons, menus and fields. A bar keeps a record of each item, and its elements follow the records. */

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

/** Ids that a bar does not hold are ignored by all of its operations. */
export interface Bar {
  readonly name: string;
  readonly element: HTMLElement;
  readonly items: readonly Readonly<BarItem>[];
  /** Its owner notes here that fingers are at work. */
  touchStarted: boolean;
  /** A place at the far end for content of the owner's; its id is "tb_<name of the bar>_right". */
  readonly right: HTMLElement;

  get(id: string): Readonly<BarItem> | undefined;
  /** Finds what was clicked: an item, or an entry of its menu by "<id of the item>:<id of the entry>". */
  find(target: string): Readonly<BarEntry> | undefined;
  /** Its id is "tb_<name of the bar>_item_<id of the item>". */
  elementOf(id: string): HTMLElement | undefined;

  /** Changes fields of an item and what is seen of them. Costs next to nothing when they had those values already. */
  set(id: string, fields: Partial<Omit<BarItem, 'id' | 'type'>>): void;
  show(...ids: string[]): void;
  hide(...ids: string[]): void;
  enable(...ids: string[]): void;
  disable(...ids: string[]): void;
  check(...ids: string[]): void;
  uncheck(...ids: string[]): void;

  /** At the end where no such item is. */
  insert(beforeId: string | undefined, items: BarItem[]): void;
  remove(...ids: string[]): void;

  /** Does what a click of the user's does. With a colour it says that this colour was picked. */
  click(target: string, color?: string): void;
  /** Runs the refresh hooks, of one item or of all. The elements stay. */
  refresh(id?: string): void;
  /** Call it when the bar's room changed without the window's. */
  resize(): void;
  /** Closes what an item opened. */
  closeDrop(): void;
  destroy(): void;
}

/** All bars on the page, by name. */
export const bars: ReadonlyMap<string, Bar> = new Map();

/** Fills the element with a bar. One of the same name is destroyed first. */
export function createBar(name: string, element: HTMLElement, items: BarItem[], options: BarOptions): Bar {
  throw new Error(`To come: ${name} ${element.id} ${items.length} ${options.label}`);
}
