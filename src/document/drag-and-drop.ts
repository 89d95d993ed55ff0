import type { PointerRecord } from '../map/events';
import type { DocumentMap } from '../map/map';
import type { CanvasTileLayer } from './canvas-tile-layer';

/** Pastes what is dropped on the document. */
export class DragAndDrop {
  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {}

  /** For the map's events `dragover`, `drop` and `dragstart`. */
  readonly onDragOver = ({ originalEvent }: PointerRecord<DragEvent>): void => {
    // The browser takes a drop only where this is done.
    originalEvent.preventDefault();
  };

  readonly onDrop = ({ originalEvent, latlng }: PointerRecord<DragEvent>): void => {
    const { map, layer } = this;
    // Otherwise the browser would open a dropped file in place of the page.
    originalEvent.preventDefault();
    if (!map.isPermissionEdit()) return;
    const place = layer.latLngToTwips(latlng);
    // Puts the caret where the content is to go.
    for (const type of ['buttondown', 'buttonup'] as const)
      layer.inputForwarding.postMouse(type, place, { modifier: map.keyboard.modifier });
    const { dataTransfer } = originalEvent;
    if (dataTransfer) map.clipboard?.drop(dataTransfer);
  };

  /** The user pans the document: from now on everybody hears where each move has led. */
  readonly onDragStart = (): void => this.map.tellOffsetAfterMoves({ update: true });
}
