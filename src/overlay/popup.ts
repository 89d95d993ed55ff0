import type { LatLng } from '../base/geometry';
import type { DocumentMap } from '../map/map';
import type { Layer } from '../map/parts';
import { placeInPane } from './pane-place';

export interface PopupOptions {
  backgroundColor?: string;
  color?: string;
  /** For a look of its own. */
  className?: string;
}

const gapPixels = 6;

/** A small label that stands over a place in the document, or below it where there is no room, and moves with it. */
export class Popup implements Layer {
  private readonly element = document.createElement('div');
  private map: DocumentMap | undefined;
  private position: LatLng = { lat: 0, lng: 0 };
  private hooks: AbortController | undefined;
  /** Measured once, and not with each move. */
  private size = { width: 0, height: 0 };

  constructor({ backgroundColor, color, className }: PopupOptions = {}) {
    this.element.className = 'map-popup';
    if (className) this.element.classList.add(className);
    if (backgroundColor) this.element.style.setProperty('--popup-background', backgroundColor);
    if (color) this.element.style.setProperty('--popup-color', color);
    // A press on it must not also put the caret under it, which might take the popup away before the click. For a finger,
    // the map would keep the browser from making a click at all.
    for (const type of ['pointerdown', 'touchstart', 'touchend', 'mousedown', 'mouseup', 'click', 'dblclick'])
      this.element.addEventListener(type, (event) => event.stopPropagation());
  }

  /** Text is shown as it is, never read as markup. */
  setContent(content: string | Node): void {
    this.element.replaceChildren(content);
  }

  /** Longer text goes on in the next line. */
  setMaxWidth(cssPixels: number): void {
    this.element.style.maxWidth = `${cssPixels}px`;
  }

  setLatLng(position: LatLng): void {
    this.position = position;
    this.place();
  }

  isOpen(): boolean {
    return this.map !== undefined;
  }

  close(): void {
    this.map?.removeLayer(this);
  }

  onAdd(map: DocumentMap): void {
    this.map = map;
    map.getPane('popupPane').append(this.element);
    this.hooks = new AbortController();
    this.size = { width: this.element.offsetWidth, height: this.element.offsetHeight };
    for (const type of ['viewreset', 'move'] as const) map.on(type, () => this.place(), this.hooks.signal);
    this.place();
  }

  onRemove(): void {
    this.map = undefined;
    this.hooks?.abort();
    this.element.remove();
  }

  private place(): void {
    const { map, element, size } = this;
    if (!map) return;
    const place = placeInPane(map, this.position);
    element.style.visibility = place ? '' : 'hidden';
    if (!place) return;
    element.style.translate = `${place.x}px ${place.y}px`;
    const { x, y } = map.layerPointToContainerPointIgnoreSplits(place);
    const toEnd = map.getSize().x - x - size.width;
    element.style.setProperty('--aside', `${Math.max(-x, Math.min(-size.width / 2, toEnd))}px`);
    element.classList.toggle('is-below', y < size.height + gapPixels);
  }
}
