import type { Map as DocumentMap } from '../../map/map';

/** The keyboard gets from a bar or the sidebar to the document with Escape. What is open there closes first. */
export function leaveByEscape(map: DocumentMap, bar: HTMLElement): void {
  bar.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || event.defaultPrevented) return;
    event.preventDefault();
    map.focus();
  });
}

/** Who has typed a number or a name and presses Enter goes on writing. */
export function leaveByEnter(map: DocumentMap, panel: HTMLElement): void {
  panel.addEventListener('keydown', (event) => {
    const isInField = event.target instanceof HTMLInputElement && event.target.selectionStart !== null;
    if (event.key !== 'Enter' || event.isComposing || event.defaultPrevented || !isInField) return;
    // The text would get a new line. The field tells of its value as it loses the focus.
    event.preventDefault();
    map.focus();
  });
}
