/**
 * A row of titles with menus below them, made from nested lists:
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
  /** A list is about to open. */
  onBeforeShow?(submenu: HTMLUListElement): void;
  /** An entry that is not disabled was chosen. The menus are closed, and the focus is back where it was. */
  onSelect?(anchor: HTMLAnchorElement): void;
  /** Any anchor was clicked, titles too; comes before `onSelect`. */
  onClick?(anchor: HTMLAnchorElement): void;
  onHideAll?(): void;
}

export interface MenuBar {
  /** Call it whenever the lists were built anew. */
  refresh(): void;
  hideAll(): void;
  /** Leaves the lists as they are. */
  destroy(): void;
}

export function createMenuBar(element: HTMLUListElement, handlers: MenuBarHandlers): MenuBar {
  throw new Error(`To come: ${element.id} ${Object.keys(handlers).join()}`);
}
