import { Bounds } from '../../base/geometry';
import type { LatLngBounds } from '../../base/lat-lng-bounds';
import type { DocumentMap } from '../../map/map';
import { columnNumber, columnOfAddress, rowOfAddress } from '../../base/cell-address';
import type { SheetLayer } from '../sheet-layer';

const lastRow = 1_048_576;
/** The last column of a sheet with 1024 of them. */
const usualLastColumn = 'AMJ';

/** The range of cells that the user has selected last. */
export class CellRange {
  /** Absent while no more than a cell is selected. */
  area: LatLngBounds | undefined;
  /** Where one grasps the range to fill further cells. */
  autoFillCorePixels: Bounds | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: SheetLayer,
  ) {}

  onMessage(message: string): void {
    const { map, layer } = this;
    const printed = map.isPermissionEdit() ? Bounds.parseArray(message)?.[0] : undefined;
    if (!printed) {
      this.forget();
      return;
    }
    const twips = layer.convertToTileTwipsSheetArea(printed);
    const before = this.area;
    this.area = layer.twipsToLatLngBounds(twips);
    layer.cells.autoFill?.calculatePositionViaCellSelection(toCorner(layer.twipsToCorePixelsBounds(twips)));
    this.follow(before, this.area);
  }

  forget(): void {
    const { map, layer } = this;
    this.area = undefined;
    layer.cells.autoFill?.calculatePositionViaCellSelection(null);
    layer.cellSelections = [];
    map.wholeColumnSelected = false;
    map.wholeRowSelected = false;
    layer.refreshRowColumnHeaders();
  }

  /** It comes in tile twips. */
  onAutoFillMessage(message: string): void {
    const { map, layer } = this;
    const twips = map.isPermissionEdit() ? Bounds.parseArray(message)?.[0] : undefined;
    this.autoFillCorePixels = twips && layer.twipsToCorePixelsBounds(twips);
  }

  /** Keeps the end in sight that the user moves. Before that, a selection is the cell that they are in. */
  follow(before: LatLngBounds | undefined, after: LatLngBounds): void {
    const { map, layer } = this;
    // Whole rows and columns have their other end at the end of the sheet.
    if (map.wholeColumnSelected || map.wholeRowSelected) return;
    if (this.isWholeColumn() || this.isWholeRow()) return;
    const { view, cursor } = layer.cells;
    view.followEnd(before ? this.toPixels(before) : cursor.corePixels, this.toPixels(after));
  }

  /** Without an address such as "B1:B1048576", the one in the formula bar. */
  isWholeColumn(address = shownAddress()): boolean {
    const [start, end] = address.split(':');
    if (end === undefined) return false;
    return rowOfAddress(start!) === 1 && rowOfAddress(end) === lastRow;
  }

  isWholeRow(address = shownAddress()): boolean {
    const [start, end] = address.split(':');
    if (end === undefined || columnOfAddress(start!) !== 'A') return false;
    const column = columnOfAddress(end);
    return (
      column === usualLastColumn ||
      columnNumber(column) - 1 === this.layer.sheetGeometry?.columns.getMaxIndex()
    );
  }

  toPixels(bounds: LatLngBounds): Bounds {
    const toPixels = this.layer.latLngToCorePixels.bind(this.layer);
    const pixels = new Bounds(toPixels(bounds.getNorthWest()), toPixels(bounds.getSouthEast()));
    pixels.round();
    return pixels;
  }
}

/** Cells that a filter hides have none, as what stands there would cover others. They are still told as one pixel high. */
export function toCorner({ min, max }: Bounds): [x: number, y: number] | null {
  return max.x - min.x > 1.5 && max.y - min.y > 1.5 ? [max.x, max.y] : null;
}

function shownAddress(): string {
  const field = document.getElementById('addressInput');
  return field instanceof HTMLInputElement ? field.value : '';
}
