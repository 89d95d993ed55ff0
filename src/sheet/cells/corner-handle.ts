import { type LatLng, Point } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import { Marker } from '../../overlay/marker';

/** So far inside of a dragged corner are the cells that it means, in CSS pixels: a finger wavers, but rows are low. */
const reach = new Point(8, 5);

/** What a finger drags at a corner of some cells. It stands with its middle on the corner. */
export class CornerHandle extends Marker {
  isDragged = false;

  constructor(
    private readonly sheetMap: DocumentMap,
    /** Where its cells lie. */
    readonly inward: 1 | -1,
  ) {
    super(
      { lat: 0, lng: 0 },
      { className: 'spreadsheet-cell-resize-marker', draggable: true, inward: [inward, inward] },
    );
    // A finger has gone some way before it counts as a drag, and ends up in the cell that it is on.
    this.dragging!.draggable.forgivesShaking = true;
    this.on('dragstart', () => (this.isDragged = true));
    this.on('dragend', () => (this.isDragged = false));
  }

  /** Where the cells are that it means while it is dragged. */
  get target(): LatLng {
    const { sheetMap: map, inward } = this;
    return map.unproject(map.project(this.getLatLng()).add(reach.multiplyBy(inward)));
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
