import type { LatLng, Point } from '../base/geometry';
import type { Map } from '../map/map';
import { Marker } from '../overlay/marker';

const sizePixels = 16;

/** Stands at a cell that takes only certain values, and opens the list of them. */
export class ValidityButton {
  /** The cell that has such a list. */
  validatedCell: Point | undefined;
  /** The cell with the cell cursor. */
  currentCell: Point | undefined;
  readonly marker = new Marker(
    { lat: 0, lng: 0 },
    { className: 'spreadsheet-drop-down-marker', size: [sizePixels, sizePixels], interactive: true },
  );

  constructor(private readonly map: Map) {
    this.marker.on('click', this.openList);
  }

  /** `corner` is the top right one of the cell. */
  show(corner: LatLng): void {
    if (!this.isAtCursor()) return;
    this.marker.setLatLng(corner);
    this.map.addLayer(this.marker);
  }

  hide(): void {
    if (!this.validatedCell) this.map.removeLayer(this.marker);
  }

  readonly openList = (): void => {
    if (this.isAtCursor()) this.map.sendVynCommand('.vyn:DataSelect');
  };

  private isAtCursor(): boolean {
    const { validatedCell, currentCell } = this;
    return validatedCell !== undefined && currentCell !== undefined && validatedCell.equals(currentCell);
  }
}
