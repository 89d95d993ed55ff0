import { Marker, type MarkerOptions } from '../../overlay/marker';

/** Something beside a table that one drags or clicks. The document below hears nothing of it. */
export class TableMarker extends Marker {
  constructor(options: MarkerOptions) {
    super({ lat: 0, lng: 0 }, { ...options, draggable: true });
    // A finger would scroll the document, and put the caret there.
    this.element.addEventListener('pointerdown', (event) => event.stopPropagation());
  }

  /** Reading this costs a layout. */
  measure(): { width: number; height: number } {
    return { width: this.element.offsetWidth, height: this.element.offsetHeight };
  }
}
