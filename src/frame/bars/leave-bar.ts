import type { Map as DocumentMap } from '../../map/map';

/** The keyboard gets from a bar or the sidebar to the document with Escape. What is open there closes first. */
export function leaveByEscape(map: DocumentMap, bar: HTMLElement): void {
  bar.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || event.defaultPrevented) return;
    event.preventDefault();
    map.focus();
  });
}
