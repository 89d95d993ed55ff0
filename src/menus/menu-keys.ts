import { isMac } from '../map/browser-keys';
import type { DocumentMap } from '../map/map';

/** The menus, or what stands in their place. */
interface Target {
  element: HTMLElement;
  focus(): void;
  hideAll?(): void;
}

/** F10 and a tap on Alt lead from the document to the menus, and the same keys lead back. */
export function listenForMenuKeys(map: DocumentMap, bar: Target, signal: AbortSignal): void {
  let isAltAlone = false;
  const go = (event: KeyboardEvent): void => {
    if (map.uiManager.isUIBlocked() || document.querySelector('dialog:modal')) return;
    event.preventDefault();
    event.stopPropagation();
    if (bar.element.contains(document.activeElement)) {
      bar.hideAll?.();
      map.focus();
    } else if (bar.element.checkVisibility()) bar.focus();
    // The button that shows them again.
    else document.getElementById('tb_editbar_item_fold')?.focus();
  };
  const options = { signal, capture: true };
  window.addEventListener(
    'keydown',
    (event) => {
      const { key, ctrlKey, shiftKey, altKey, metaKey, repeat } = event;
      const hasOthers = ctrlKey || shiftKey || metaKey;
      // Alt types on a Mac, and elsewhere it may be held while something else is pressed.
      isAltAlone = key === 'Alt' && !hasOthers && !repeat && !isMac();
      if (key === 'F10' && !hasOthers && !altKey) go(event);
    },
    options,
  );
  window.addEventListener('keyup', (event) => isAltAlone && event.key === 'Alt' && go(event), options);
  for (const type of ['pointerdown', 'wheel', 'blur'])
    window.addEventListener(type, () => (isAltAlone = false), options);
}
