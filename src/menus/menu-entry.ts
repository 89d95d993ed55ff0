import { pageLanguage } from '../base/translation';
import type { DocumentMap } from '../map/map';
import { isVisible } from './entry-visibility';
import type { MenuDefinition } from './menu-definition';
import { nameKeys, shortcuts } from './menu-shortcuts';

// What an entry does stands in the data of its anchor: the `type` is "vyncommand" with the command in `vyn`, or "action"
// with the `id` of the action.

/** Builds the entries that there are for this user and this document. Submenus without any are left out, too. */
export function createMenu(
  map: DocumentMap,
  definitions: MenuDefinition[],
  readonlyMenus: readonly string[],
): HTMLLIElement[] {
  return definitions.flatMap((definition) => {
    if (!isVisible(map, definition, readonlyMenus)) return [];
    const children = definition.menu && createMenu(map, definition.menu, readonlyMenus);
    if (children?.every((child) => isSeparator(child) || !isShown(child))) return [];
    const item = createEntry(definition);
    if (children) {
      const submenu = document.createElement('ul');
      submenu.append(...children);
      item.append(submenu);
    }
    item.hidden = definition.hidden || (definition.tablet === false && mode.isTablet());
    if (definition.id === 'closedocument') item.classList.toggle('readonly', map.isPermissionReadOnly());
    map.hideRestrictedItems(definition, anchorOf(item));
    return [item];
  });
}

function createEntry({ name = '', id, type, vyn, tag, disabled, shortcut }: MenuDefinition): HTMLLIElement {
  const item = document.createElement('li');
  if (id) item.id = `menu-${id}`;
  const anchor = document.createElement('a');
  anchor.textContent = name;
  anchor.classList.toggle('disabled', disabled ?? false);
  if (type === 'separator') anchor.className = 'separator';
  else if (vyn && type !== 'menu') {
    Object.assign(anchor.dataset, { type: 'vyncommand', vyn });
    if (tag) anchor.dataset.tag = tag;
  } else if (type === 'action') Object.assign(anchor.dataset, { type, id });
  if (shortcut) anchor.append(' ', describeShortcut(shortcuts[shortcut]));
  item.append(anchor);
  return item;
}

/** Reads "(Ctrl + S)", of which the brackets don't show: the keys stand in a column of their own. */
function describeShortcut(keys: string): HTMLElement {
  const element = document.createElement('bdi');
  element.className = 'menu-shortcut';
  const brackets = ['(', ')'].map((bracket) => {
    const hidden = document.createElement('span');
    hidden.hidden = true;
    hidden.textContent = bracket;
    return hidden;
  });
  element.append(brackets[0]!, nameKeys(keys, pageLanguage()), brackets[1]!);
  return element;
}

export function createCommandEntry(name: string, vyn: string, tag?: string): HTMLLIElement {
  return createEntry({ name, vyn, tag });
}

export function createSeparator(): HTMLLIElement {
  return createEntry({ type: 'separator' });
}

export function anchorOf(item: Element): HTMLAnchorElement {
  return item.querySelector<HTMLAnchorElement>(':scope > a')!;
}

function isSeparator(item: Element): boolean {
  return anchorOf(item).classList.contains('separator');
}

/** The lines between groups go where there is nothing on one of their sides. */
export function tidySeparators(menu: HTMLUListElement): void {
  let pending: HTMLElement | undefined;
  let hasEntries = false;
  for (const item of menu.querySelectorAll<HTMLElement>(':scope > li')) {
    if (isSeparator(item)) {
      item.hidden = true;
      if (hasEntries) pending ??= item;
    } else if (isShown(item)) {
      if (pending) pending.hidden = false;
      pending = undefined;
      hasEntries = true;
    }
  }
}

function isShown(item: HTMLElement): boolean {
  return (
    !item.hidden && item.style.display !== 'none' && !anchorOf(item).classList.contains('restricted-item')
  );
}
