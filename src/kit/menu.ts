import { createIcon } from './icon';
import { MenuList } from './menu-list';
import type { Place } from './place';

/** Menus that open at an element or at a point. */

export type MenuEntry = MenuCommand | { type: 'separator' };

export interface MenuCommand {
  /** Marks that can be ticked. Plain entries have none. */
  type?: 'check' | 'radio';
  id?: string;
  text: string;
  /** The keys that do the same. */
  hint?: string;
  /** The name of its icon. */
  icon?: string;
  checked?: boolean;
  disabled?: boolean;
  /** Opens to the side. */
  items?: MenuEntry[];
  onSelect?(): void;
}

export interface MenuOptions {
  /** Called once, however the menu closes, and before a choice is reported. */
  onClose?(): void;
  /** The keyboard opened it at a point, and begins there. At an element, the menu knows by itself. */
  startsAt?: 'first';
  /** Names the menu for screen readers; else the element that it opens at does. */
  label?: string;
}

export interface Menu {
  readonly element: HTMLElement;
  close(): void;
}

let openedMenu: MenuList | undefined;

/**
 * Opens a menu, and closes the one before. Called for the element whose menu is open, it closes that. What the user
 * chooses is reported inside the click that chose it, when the focus is back where it was: the entry's own `onSelect`
 * first, then the menu's.
 */
export function openMenu(
  at: Place,
  entries: MenuEntry[],
  onSelect?: (entry: MenuCommand) => void,
  { onClose, label, startsAt }: MenuOptions = {},
): Menu {
  const before = openedMenu;
  before?.close();
  if (before?.anchor === at) return before;
  const commandOf = new Map<HTMLAnchorElement, MenuCommand>();
  const element = createList(entries, commandOf);
  element.ariaLabel = label ?? (at instanceof Element ? at.ariaLabel || at.textContent.trim() : _('Menu'));
  openedMenu = new MenuList(element, {
    at,
    onClose: () => {
      openedMenu = undefined;
      onClose?.();
    },
    startsAt,
    onSelect: (anchor) => {
      const command = commandOf.get(anchor);
      if (!command) return;
      command.onSelect?.();
      onSelect?.(command);
    },
  });
  return openedMenu;
}

function createList(entries: MenuEntry[], commandOf: Map<HTMLAnchorElement, MenuCommand>): HTMLUListElement {
  const list = document.createElement('ul');
  // The texts of all entries begin at one line, whether or not something stands before them.
  const commands = entries.filter((entry) => entry.type !== 'separator');
  list.classList.toggle(
    'has-marks',
    commands.some(({ type, checked }) => type ?? checked),
  );
  list.classList.toggle(
    'has-icons',
    commands.some(({ icon }) => icon),
  );
  for (const entry of entries) {
    const item = document.createElement('li');
    const anchor = document.createElement('a');
    item.append(anchor);
    list.append(item);
    if (entry.type === 'separator') {
      anchor.className = 'separator';
      continue;
    }
    commandOf.set(anchor, entry);
    if (entry.id) anchor.dataset.id = entry.id;
    anchor.classList.toggle('disabled', entry.disabled ?? false);
    anchor.classList.toggle('qo-menu-item-checked', entry.checked ?? false);
    if (entry.type) anchor.classList.add(`is-${entry.type}`);
    if (entry.icon) anchor.append(createIcon(entry.icon));
    anchor.append(entry.text);
    if (entry.hint) anchor.append(' ', createHint(entry.hint));
    if (entry.items) item.append(createList(entry.items, commandOf));
  }
  return list;
}

function createHint(keys: string): HTMLElement {
  const hint = document.createElement('bdi');
  hint.className = 'menu-shortcut';
  hint.textContent = keys;
  return hint;
}
