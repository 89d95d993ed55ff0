import type { DocumentMap } from '../../map/map';

/** The keyboard gets from a bar or the sidebar to the document with Escape. What is open there closes first. */
export function leaveByEscape(map: DocumentMap, bar: HTMLElement): void {
  bar.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || event.defaultPrevented) return;
    event.preventDefault();
    map.focus();
  });
}

/** Enter in a field of a bar, as behind a font's size, leads back to the document. */
export function leaveByEnter(map: DocumentMap, panel: HTMLElement): void {
  panel.addEventListener('keydown', (event) => {
    const isInField = event.target instanceof HTMLInputElement && event.target.selectionStart !== null;
    if (event.key !== 'Enter' || event.isComposing || event.defaultPrevented || !isInField) return;
    // The text would get a new line. The field tells of its value as it loses the focus.
    event.preventDefault();
    map.focus();
  });
}

/**
 * Who has pressed a tool writes on in the document, too. One that opens something keeps the keyboard for that, and the zoom
 * is changed several times in a row.
 */
export function leaveByTool(map: DocumentMap, panel: HTMLElement): void {
  const tools =
    ':is(.vynface, .ui-valueset button):not([aria-haspopup], [aria-disabled], #zoomin *, #zoomout *)';
  const onClick = ({ target }: Event): void => {
    const isAtTool = target instanceof Element && target.closest(tools) !== null;
    if (isAtTool && panel.contains(document.activeElement)) map.focus();
  };
  // A tool keeps its clicks to itself, and may open a dialog.
  panel.addEventListener('click', onClick, { capture: true });
}

/** The same goes for who has chosen from an opened list. The keys that go through a closed one stay there. */
export function leaveByChoice(map: DocumentMap, panel: HTMLElement): void {
  let isStepping = false;
  // Enter and the space bar open the list, which then keeps its keys to itself.
  panel.addEventListener('keydown', ({ key }) => (isStepping = key !== 'Enter' && key !== ' '));
  panel.addEventListener('keyup', () => (isStepping = false));
  panel.addEventListener('change', ({ target }) => {
    if (target instanceof HTMLSelectElement && !isStepping) map.focus();
  });
}
