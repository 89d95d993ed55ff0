import type { RemovableControl } from '../../frame/frame-parts';
import type { DocumentMap } from '../../map/map';

/** The button of phones that adds a slide, or a page of a drawing. */
export class NewSlideButton implements RemovableControl {
  private map: DocumentMap | undefined;
  private element: HTMLElement | undefined;

  onAdd(map: DocumentMap): void {
    this.map = map;
    this.element ??= this.build(map);
    map.options.documentContainer?.append(this.element);
  }

  onRemove(): void {
    this.element?.remove();
    this.map = undefined;
  }

  private build(map: DocumentMap): HTMLElement {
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
      this.map?.focus();
      this.map?.insertPage();
    });
    return bar;
  }
}

/** Phones have the button exactly while the user edits. */
export function offerNewSlides(map: DocumentMap, signal: AbortSignal): void {
  const button = new NewSlideButton();
  map.on('updatepermission', ({ perm }) => (perm === 'edit' ? button.onAdd(map) : button.onRemove()), signal);
  signal.addEventListener('abort', () => button.onRemove());
}
