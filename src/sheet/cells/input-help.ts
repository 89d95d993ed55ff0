/*
 * Shows a title and a text beside the cell cursor, in a box on a marker that has no size of its
 * own. Each message replaces the help before it. The box is measured once it is on the map, and
 * moves below the cell if it sticks out of the view sideways.
 */
import type { DocumentMap } from '../../map/map';
import { Marker } from '../../overlay/marker';
import type { CellCursor } from './cell-cursor';

/** Tells beside the cell cursor what is to be written there. */
export class InputHelp {
  private marker: Marker | undefined;

  /** For who has the page read out. */
  text = '';

  constructor(
    private readonly map: DocumentMap,
    private readonly cursor: CellCursor,
  ) {}

  onMessage(message: string): void {
    // The space after the colon may stay, as JSON.parse skips it.
    const help = JSON.parse(message.slice(message.indexOf(':') + 1)) as {
      title?: unknown;
      content?: unknown;
    };
    // The old help goes even when there is no cell to show the new one at; the text is empty then.
    this.remove();
    if (!this.cursor.corePixels) return;
    const heading = document.createElement('h4');
    heading.id = 'input-help-title';
    heading.textContent = String(help.title ?? '');
    const text = document.createElement('p');
    text.id = 'input-help-content';
    text.textContent = String(help.content ?? '');
    this.text = [heading, text].map(({ textContent }) => textContent).join(', ');
    const box = document.createElement('div');
    box.className = 'input-help';
    box.classList.toggle('at-left', this.map.docLayer?.isSheetRTL());
    box.append(heading, text);
    this.marker = new Marker(this.cursor.bounds.getNorthEast(), {
      className: 'input-help-marker',
      size: [0, 0],
      inward: [-1, 1],
    });
    this.marker.element.append(box);
    this.map.addLayer(this.marker);
    // Only a box that is in the page has a place to measure, so this comes after the marker is
    // added.
    this.keepInView(box);
  }

  /** Where there is no room beside the cell, it is told below. */
  private keepInView(box: HTMLElement): void {
    const view = this.map.getContainer().getBoundingClientRect();
    const cell = this.cursor.corePixels;
    const { left, right } = box.getBoundingClientRect();
    if (!cell || (left >= view.left && right <= view.right)) return;
    box.classList.add('is-below');
    // The cell is in core pixels and the style in CSS pixels: a height of 34 at a scale of 2 gives
    // 17px.
    box.style.top = `${cell.getSize().y / app.dpiScale}px`;
  }

  /** The cell has another place on the screen. */
  update(): void {
    this.marker?.setLatLng(this.cursor.bounds.getNorthEast());
  }

  remove(): void {
    if (this.marker) this.map.removeLayer(this.marker);
    this.marker = undefined;
    this.text = '';
  }
}
