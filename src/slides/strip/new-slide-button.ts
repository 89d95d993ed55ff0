import type { DocumentMap } from '../../map/map';

/** Phones have a button that adds a slide, or a page of a drawing, exactly while the user edits. */
export function offerNewSlides(map: DocumentMap, signal: AbortSignal): void {
  const bar = createButton(map);
  map.on(
    'updatepermission',
    ({ perm }) => (perm === 'edit' ? map.options.documentContainer?.append(bar) : bar.remove()),
    signal,
  );
  signal.addEventListener('abort', () => bar.remove());
}

function createButton(map: DocumentMap): HTMLElement {
  const bar = document.createElement('div');
  bar.id = 'mobile-slide-button';
  const button = document.createElement('a');
  button.className = 'button primary';
  button.href = '#';
  button.role = 'button';
  button.textContent = '+';
  const command = map.getDocType() === 'drawing' ? '.vyn:InsertPage' : '.vyn:TaskPaneInsertPage';
  button.ariaLabel = _VYN(command, 'presentation', true);
  bar.append(button);
  // What one presses here is not meant for the document.
  bar.addEventListener('mousedown', (event) => event.stopPropagation());
  bar.addEventListener('click', (event) => {
    event.stopPropagation();
    event.preventDefault();
    map.focus();
    map.insertPage();
  });
  return bar;
}
