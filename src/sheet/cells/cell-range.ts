import { Bounds } from '../../base/geometry';
import type { LatLngBounds } from '../../base/lat-lng-bounds';
import type { DocumentMap } from '../../map/map';
import type { SheetLayer } from '../sheet-layer';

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
    const { view, cursor } = layer.cells;
    // Before and after a selection, the cell that the user is in is all of it.
    const before = this.area ? this.toPixels(this.area) : cursor.corePixels;
    if (printed) {
      const twips = layer.convertToTileTwipsSheetArea(printed);
      this.area = layer.twipsToLatLngBounds(twips);
      layer.cells.autoFill?.calculatePositionViaCellSelection(toCorner(layer.twipsToCorePixelsBounds(twips)));
    } else this.forget();
    const after = this.area ? this.toPixels(this.area) : cursor.corePixels;
    if (after) view.followEnd(before, after);
  }

  /** Of several ranges, the core may tell only the cells where the last one begins and ends. While one writes, these are letters. */
  followCorner(before: LatLngBounds | undefined, after: LatLngBounds): void {
    const { cells, isWriting, sheetGeometry } = this.layer;
    if (this.area || isWriting) return;
    const corner = this.toPixels(after);
    // It may be that of a whole column or row, whose range is yet to come.
    const end = sheetGeometry?.getSize('corepixels');
    if (end && (corner.max.x >= end.x || corner.max.y >= end.y)) return;
    cells.view.followEnd(before ? this.toPixels(before) : cells.cursor.corePixels, corner);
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
