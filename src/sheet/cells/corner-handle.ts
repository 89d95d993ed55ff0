import type { LatLng } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import { Marker } from '../../overlay/marker';

/** What a finger drags at a corner of some cells. It stands with its middle on the corner. */
export class CornerHandle extends Marker {
  isDragged = false;

  constructor(
    private readonly sheetMap: DocumentMap,
    inward: 1 | -1,
  ) {
    super(
      { lat: 0, lng: 0 },
      { className: 'spreadsheet-cell-resize-marker', draggable: true, inward: [inward, inward] },
    );
    this.on('dragstart', () => (this.isDragged = true));
    this.on('dragend', () => (this.isDragged = false));
  }

  /** The finger knows better where a dragged one is to be. */
  placeAt(corner: LatLng): void {
    if (this.isDragged) return;
    this.setLatLng(corner);
    this.sheetMap.addLayer(this);
  }

  remove(): void {
    if (!this.isDragged) this.sheetMap.removeLayer(this);
  }
}
