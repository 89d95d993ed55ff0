import { closeOverlay } from '../../kit/overlay';
import type { DocumentMap } from '../../map/map';

/** Closes what an item of a bar opened; the user goes on in the document. */
export function closePopup(map: DocumentMap): void {
  closeOverlay();
  map.focus();
}

/** The frame by which style sheets know the grids. */
export function wrapPopup(name: string, ...content: HTMLElement[]): HTMLElement {
  const wrapper = document.createElement('div');
  wrapper.id = `${name}-wrapper`;
  const popup = document.createElement('div');
  popup.id = `${name}-popup`;
  popup.className = `${name}-pop`;
  popup.append(...content);
  wrapper.append(popup);
  return wrapper;
}
