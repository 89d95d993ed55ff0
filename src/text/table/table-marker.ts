import { Marker, type MarkerOptions } from '../../overlay/marker';

/** Something beside a table that one drags or clicks. The document below hears nothing of it. */
export class TableMarker extends Marker {
  constructor(options: MarkerOptions) {
    super({ lat: 0, lng: 0 }, { ...options, draggable: true });
    // A finger would scroll the document, and put the caret there.
    this.element.addEventListener('pointerdown', (event) => {
      if (this.isAt(event)) event.stopPropagation();
    });
  }

  /** Browsers also give us fingers that are up to 10 pixels away. What these tap is the text there. */
  protected isAt({ clientX, clientY }: { clientX: number; clientY: number }): boolean {
    return document.elementFromPoint(clientX, clientY) === this.element;
  }

  /** Reading this costs a layout. */
  measure(): { width: number; height: number } {
    return { width: this.element.offsetWidth, height: this.element.offsetHeight };
  }
}
