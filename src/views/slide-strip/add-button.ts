import type { Map as DocumentMap } from '../../map/map';

/** The button of phones that adds a slide. It is there while the user edits. */
export function offerNewSlides(map: DocumentMap, signal: AbortSignal): void {
  const button = document.createElement('button');
  button.type = 'button';
  button.id = 'mobile-slide-button';
  button.className = 'button primary';
  button.textContent = '+';
  button.ariaLabel = _VYN('.vyn:TaskPaneInsertPage', 'presentation', true);
  button.addEventListener('click', () => {
    map.focus(map.canAcceptKeyboardInput());
    map.insertPage();
  });
  map.on(
    'updatepermission',
    ({ perm }) => {
      if (perm === 'edit') map.options.documentContainer?.append(button);
      else button.remove();
    },
    signal,
  );
  signal.addEventListener('abort', () => button.remove());
}
