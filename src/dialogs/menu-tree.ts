import type { WidgetNode } from './nodes';

/** An entry of a pop-up menu, by its key in the menu: usually its command. */
export interface MenuMapEntry {
  name?: string;
  items?: MenuMap;
  /** Runs in place of the command. */
  callback?(): void;
  /** A mark that says the entry is chosen. */
  icon?: unknown;
  isHtmlName?: boolean;
  command?: string;
}

/** Separators are texts. */
export type MenuMap = Record<string, MenuMapEntry | string>;

export interface MenuNode extends WidgetNode {
  type: 'mainmenu' | 'submenu' | 'menuitem';
  executionType: 'menu' | 'callback' | 'command';
  checked?: boolean;
  callback?(): void;
  hyperlink?: boolean;
  children: MenuNode[];
}

/** The menu as a tree of widgets: phones show menus level by level in their panel. */
export function getMenuStructureForMobileWizard(menu: MenuMap): MenuNode {
  const entries = Object.entries(menu).map(([key, entry]) => [key, entry, commandOf(entry) ?? key] as const);
  return {
    type: 'mainmenu',
    enabled: true,
    text: '',
    executionType: 'menu',
    children: entries.flatMap(([key, entry, command]) => convert(key, entry, command)),
  };
}

function convert(key: string, entry: MenuMapEntry | string, command = key): MenuNode[] {
  // Commands may contain "sep", too, as that of a word which the spelling offers.
  if (typeof entry === 'string' || /^sep\d*$/.test(key)) return [];
  const { name, items, callback, icon, isHtmlName } = entry;
  const isSubmenu = Boolean(items && !callback);
  const node: MenuNode = {
    type: isSubmenu ? 'submenu' : 'menuitem',
    enabled: true,
    text: name ?? '',
    executionType: isSubmenu ? 'menu' : callback ? 'callback' : 'command',
    children: [],
  };
  if (command) node.command = command;
  if (icon) node.checked = true;
  if (callback) node.callback = callback;
  if (isHtmlName) node.hyperlink = true;
  if (isSubmenu && items) {
    node.children = Object.entries(items).flatMap(([childKey, child]) => convert(childKey, child));
    // Finds the icon.
    if (entry.command) node.id = entry.command.replace(/^\.vyn:/, '').toLowerCase();
  }
  return [node];
}

function commandOf(entry: MenuMapEntry | string): string | undefined {
  return typeof entry === 'string' ? undefined : entry.command;
}
