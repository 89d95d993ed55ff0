import type { DocumentMap } from '../../map/map';

/** The empty place for the tools. Whatever stood there goes. */
export function renewToolbarPlace({ toolbarUpTemplate }: DocumentMap): HTMLElement {
  document.getElementById('toolbar-up')?.remove();
  const place = (toolbarUpTemplate?.cloneNode(true) ?? document.createElement('td')) as HTMLElement;
  place.id = 'toolbar-up';
  place.style.display = '';
  document.getElementById('toolbar-logo')?.after(place);
  return place;
}
