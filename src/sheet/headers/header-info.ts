import type { Bounds } from '../../base/geometry';
import type { ElementData, SheetDimension } from '../geometry/sheet-dimension';
import type { TabuloTileLayer } from '../sheet-layer';
import type { AxisView } from './axis-view';

/** A row or column in view. Positions and sizes are core pixels along the header, from left to right. */
export interface HeaderEntry {
  /** From 0. */
  index: number;
  /** Where it ends. */
  pos: number;
  /** What of it is in view; 0 when it is hidden. */
  size: number;
  /** All of it. */
  origsize: number;
  isHighlighted: boolean;
  /** It holds the cell cursor. */
  isCurrent: boolean;
  /** The pointer is over it. */
  isOver?: boolean;
}

/** Knows which rows, or which columns, are in view and where. */
export class HeaderInfo {
  /**
   * By index, in the order in which they stand: frozen ones first. Of hidden ones next to each other there is only the
   * first.
   */
  readonly _elements = new Map<number, HeaderEntry>();
  /** How many are frozen, and where these end. */
  _splitIndex = 0;
  _splitPos = 0;
  /** The first one that scrolls. */
  _startIndex = 0;

  constructor(
    private readonly layer: TabuloTileLayer,
    private readonly _isColumn: boolean,
  ) {}

  private get _dimGeom(): SheetDimension {
    const { _columns, _rows } = this.layer.sheetGeometry!;
    return this._isColumn ? _columns : _rows;
  }

  update({ start, split, scale }: AxisView, length: number): void {
    const { _dimGeom: dimension } = this;
    this._elements.clear();
    this._splitIndex = split > 0 ? dimension.getIndexFromPos(split + 1, 'corepixels') : 0;
    // It lies at the edge of a cell.
    const frozen = this._splitIndex > 0 ? dimension.getElementData(this._splitIndex)!.startpos : 0;
    this._splitPos = Math.round(frozen * scale);
    // A little further on: of what has all but gone below the frozen ones, nothing is left to see.
    const first = dimension.getIndexFromPos(frozen > 0 ? start + frozen + 2 : start, 'corepixels');
    const last = dimension.getIndexFromPos(start + length / scale - 1, 'corepixels');
    this._startIndex = first;
    if (this._splitIndex > 0)
      dimension.forEachVisibleInRange(0, this._splitIndex - 1, (index, data) =>
        this.add(index, data, 0, scale),
      );
    dimension.forEachVisibleInRange(first, last, (index, data) => this.add(index, data, start, scale));
  }

  private add(index: number, { startpos, size }: ElementData, viewStart: number, scale: number): void {
    const { x: column, y: row } = this.layer.cells.cursor.cell;
    const pos = Math.round((startpos + size - viewStart) * scale);
    // Of the first one that scrolls, a part may be out of sight.
    const start = index === this._startIndex ? this._splitPos : Math.round((startpos - viewStart) * scale);
    this._elements.set(index, {
      index,
      pos,
      size: Math.max(0, pos - start),
      origsize: size,
      isHighlighted: this.isHeaderEntryHighLighted(startpos + size / 2),
      isCurrent: index === (this._isColumn ? column : row),
    });
  }

  /** Takes a place in the document. */
  isHeaderEntryHighLighted(position: number): boolean {
    return this.layer._cellSelections.some((selection) => this.reaches(selection, position));
  }

  private reaches({ min, max }: Bounds, position: number): boolean {
    const [start, end] = this._isColumn ? [min.x, max.x] : [min.y, max.y];
    return Math.round(start) <= position && position <= Math.round(end);
  }

  /** Also says no when something else is selected beside whole rows or columns: commands would act on that, too. */
  isWhollySelected(index: number): boolean {
    const { _cellSelections: selections, sheetGeometry } = this.layer;
    const { _columns, _rows } = sheetGeometry!;
    const length = (this._isColumn ? _rows : _columns).getSize('corepixels') ?? Infinity;
    const isWhole = ({ min, max }: Bounds): boolean => {
      const [start, end] = this._isColumn ? [min.y, max.y] : [min.x, max.x];
      return Math.round(start) <= 0 && Math.round(end) >= length;
    };
    const { startpos, size } = this._dimGeom.getElementData(index) ?? { startpos: NaN, size: 0 };
    return selections.every(isWhole) && this.isHeaderEntryHighLighted(startpos + size / 2);
  }

  /** Calls back until that returns true. */
  forEachElement(callback: (entry: HeaderEntry) => boolean | void): void {
    for (const entry of this._elements.values()) if (callback(entry)) return;
  }

  getElementData(index: number): HeaderEntry | undefined {
    return this._elements.get(index);
  }

  isZeroSize(index: number): boolean {
    return this.getElementData(index)?.size === 0;
  }

  /** Which one stands behind another. */
  getNextIndex(index: number): number {
    return index === this._splitIndex - 1 ? this._startIndex : index + 1;
  }
}
