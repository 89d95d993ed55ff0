/** Menus that open at an element or at a point. */

export type MenuEntry = MenuCommand | { type: 'separator' };

export interface MenuCommand {
  /** Marks that can be ticked. Plain entries have none. */
  type?: 'check' | 'radio';
  id?: string;
  text: string;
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
  /** Names the menu where it opens at a point. */
  label?: string;
}

export interface Menu {
  readonly element: HTMLElement;
  readonly isOpen: boolean;
  close(): void;
}

/** In client pixels. */
export interface MenuPoint {
  x: number;
  y: number;
}

/**
 * Opens a menu, and closes the one before. Called for the element whose menu is open, it closes that. What the user
 * chooses is reported inside the click that chose it, when the focus is back where it was: the entry's own `onSelect`
 * first, then the menu's.
 */
export function openMenu(
  at: Element | MenuPoint,
  entries: MenuEntry[],
  onSelect?: (entry: MenuCommand) => void,
  options: MenuOptions = {},
): Menu {
  throw new Error(`To come: ${String(at)} ${entries.length} ${String(onSelect)} ${options.label}`);
}
