import { findById } from './element-index';
import type { WidgetNode } from './nodes';

export interface PopupNode extends WidgetNode {
  /** The pop-up stands below this element; "_POPOVER_" is the marker of a cell. */
  popupParent?: string;
  /** The id or the command of what opened the pop-up. */
  clickToClose?: string;
}

function idOrCommandOf({ clickToClose }: PopupNode): string | undefined {
  return clickToClose?.replace(/^\.vyn:/, '');
}

/** Where phones show the menu of a tool that has a level for it. */
export function idOfMenuPlace(popup: PopupNode): string {
  return `popup-${idOrCommandOf(popup)}`;
}

/** In the page or in another window. */
export function findOpener(popup: PopupNode): HTMLElement | undefined {
  const { popupParent = '' } = popup;
  const idOrCommand = idOrCommandOf(popup);
  if (!idOrCommand) return undefined;
  const parent = document.getElementById(popupParent);
  if (!parent) return document.getElementById(idOrCommand) ?? undefined;
  const ofCommand = parent.getElementsByClassName(`vyn${idOrCommand}`)[0];
  return findById(parent, idOrCommand) ?? (ofCommand instanceof HTMLElement ? ofCommand : undefined);
}

/** Pop-ups have no names of their own. */
export function nameOfOpener(opener: HTMLElement | undefined): string {
  return opener?.ariaLabel || opener?.textContent.trim() || '';
}
