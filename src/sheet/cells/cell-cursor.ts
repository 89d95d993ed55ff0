import { Bounds, Point, readWholeNumbers } from '../../base/geometry';
import { LatLngBounds } from '../../base/lat-lng-bounds';
import type { Map } from '../../map/map';
import type { TabuloTileLayer } from '../sheet-layer';

const nowhere = { lat: 0, lng: 0 };

/** The cell that the user is in. */
export class CellCursor {
  /** `_cellCursorXY` of the layer: column and row; -1 while there is none. */
  cell = new Point(-1, -1);
  /** `_cellCursorTwips` of the layer, in tile twips. */
  twips = new Bounds([0, 0], [0, 0]);
  /** `_cellCursor` of the layer. */
  bounds = new LatLngBounds(nowhere, nowhere);

  constructor(
    private readonly map: Map,
    private readonly layer: TabuloTileLayer,
  ) {}

  onMessage(message: string): void {
    const [x, y, width, height, column, row] = readWholeNumbers(message);
    if (row === undefined || !this.map.isPermissionEdit()) {
      this.hide();
      return;
    }
    const printed = new Bounds([x!, y!], [x! + width!, y! + height!]);
    this.twips = this.layer._convertToTileTwipsSheetArea(printed);
    this.bounds = this.layer._twipsToLatLngBounds(this.twips);
    this.cell = new Point(column!, row);
  }

  hide(): void {
    this.cell = new Point(-1, -1);
    this.twips = new Bounds([0, 0], [0, 0]);
    this.bounds = new LatLngBounds(nowhere, nowhere);
  }
}
