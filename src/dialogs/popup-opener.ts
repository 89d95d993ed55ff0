import { findById } from './element-index';
import type { WidgetNode } from './nodes';

export interface PopupNode extends WidgetNode {
  /** The pop-up stands below this element; "_POPOVER_" is the marker of a cell. */
  popupParent?: string;
  /** The id or the command of what opened the pop-up. */
  clickToClose?: string;
}

/** The core names a command with its prefix or without. */
export function withoutPrefix(idOrCommand: string): string {
  return idOrCommand.replace(/^\.vyn:/, '');
}

/** In the page or in another window. */
export function findOpener({ popupParent = '', clickToClose = '' }: PopupNode): HTMLElement | undefined {
  const idOrCommand = withoutPrefix(clickToClose);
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
