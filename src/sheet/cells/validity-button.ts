import { Point, readWholeNumbers } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import { Marker } from '../../overlay/marker';
import type { CellCursor } from './cell-cursor';

const sizePixels = 16;

/** Stands at a cell that takes only certain values, while the cell cursor is there, and opens the list of them. */
export class ValidityButton {
  /** The cell that has such a list. */
  validatedCell: Point | undefined;
  readonly marker = new Marker(
    { lat: 0, lng: 0 },
    {
      className: 'spreadsheet-drop-down-marker',
      size: [sizePixels, sizePixels],
      interactive: true,
      inward: [-1, 1],
    },
  );

  constructor(
    private readonly map: DocumentMap,
    private readonly cursor: CellCursor,
  ) {
    this.marker.on('click', this.openList);
  }

  /** "column, row, 1" shows the button, and 0 in place of 1 hides it. */
  onMessage(message: string): void {
    const [column, row, isShown] = readWholeNumbers(message);
    if (isShown === undefined) return;
    const cell = new Point(column!, row!);
    if (isShown) this.validatedCell = cell;
    else if (this.validatedCell?.equals(cell)) this.validatedCell = undefined;
    this.update();
  }

  update(): void {
    if (!this.isAtCursor()) {
      this.map.removeLayer(this.marker);
      return;
    }
    this.marker.element.classList.toggle('at-left', this.map.docLayer?.isSheetRTL());
    this.marker.setLatLng(this.cursor.bounds.getNorthEast());
    this.map.addLayer(this.marker);
  }

  readonly openList = (): void => {
    if (this.isAtCursor()) this.map.sendVynCommand('.vyn:DataSelect');
  };

  private isAtCursor(): boolean {
    return this.validatedCell?.equals(this.cursor.cell) ?? false;
  }
}
