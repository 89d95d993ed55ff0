import type { Bounds } from '../../base/geometry';
import type { ElementData, SheetDimension } from '../geometry/sheet-dimension';
import type { SheetLayer } from '../sheet-layer';
import type { AxisView } from './axis-view';
import type { EntryRange } from './meant-entries';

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
  readonly elements = new Map<number, HeaderEntry>();
  /** How many are frozen, and where these end. */
  splitIndex = 0;
  splitPos = 0;
  /** The first one that scrolls. */
  startIndex = 0;

  constructor(
    private readonly layer: SheetLayer,
    private readonly isColumn: boolean,
  ) {}

  private get dimension(): SheetDimension {
    const { columns, rows } = this.layer.sheetGeometry!;
    return this.isColumn ? columns : rows;
  }

  update({ start, split, scale }: AxisView, length: number): void {
    const { dimension } = this;
    this.elements.clear();
    this.splitIndex = split > 0 ? dimension.getIndexFromPos(split + 1, 'corepixels') : 0;
    // The frozen part ends at the edge of a cell.
    const frozen = this.splitIndex > 0 ? dimension.getElementData(this.splitIndex)!.startpos : 0;
    this.splitPos = Math.round(frozen * scale);
    // A little further on: of what has all but gone below the frozen ones, nothing is left to see.
    const first = dimension.getIndexFromPos(frozen > 0 ? start + frozen + 2 : start, 'corepixels');
    const last = dimension.getIndexFromPos(start + length / scale - 1, 'corepixels');
    this.startIndex = first;
    if (this.splitIndex > 0)
      dimension.forEachVisibleInRange(0, this.splitIndex - 1, (index, data) =>
        this.add(index, data, 0, scale),
      );
    dimension.forEachVisibleInRange(first, last, (index, data) => this.add(index, data, start, scale));
  }

  private add(index: number, { startpos, size }: ElementData, viewStart: number, scale: number): void {
    const { x: column, y: row } = this.layer.cells.cursor.cell;
    const pos = Math.round((startpos + size - viewStart) * scale);
    // Of the first one that scrolls, a part may be out of sight.
    const start = index === this.startIndex ? this.splitPos : Math.round((startpos - viewStart) * scale);
    this.elements.set(index, {
      index,
      pos,
      size: Math.max(0, pos - start),
      origsize: size,
      isHighlighted: this.isHeaderEntryHighLighted(startpos + size / 2),
      isCurrent: this.hasPlace && index === (this.isColumn ? column : row),
    });
  }

  /** Where one sees no cell cursor and nothing selected, the headers show none either. */
  private get hasPlace(): boolean {
    const { map, cells } = this.layer;
    return cells.cursor.cell.x >= 0 && !map.textInput.isPlaceless;
  }

  /** Takes a place in the document. */
  isHeaderEntryHighLighted(position: number): boolean {
    return this.hasPlace && this.layer.cellSelections.some((selection) => this.reaches(selection, position));
  }

  private reaches({ min, max }: Bounds, position: number): boolean {
    const [start, end] = this.isColumn ? [min.x, max.x] : [min.y, max.y];
    return Math.round(start) <= position && position <= Math.round(end);
  }

  /** Those that are selected as a whole. None when something else is selected beside them: commands would act on that, too. */
  get selectedRanges(): EntryRange[] {
    const { cellSelections: selections, sheetGeometry } = this.layer;
    const { columns, rows } = sheetGeometry!;
    const length = (this.isColumn ? rows : columns).getSize('corepixels') ?? Infinity;
    const isWhole = ({ min, max }: Bounds): boolean => {
      const [start, end] = this.isColumn ? [min.y, max.y] : [min.x, max.x];
      return Math.round(start) <= 0 && Math.round(end) >= length;
    };
    if (!this.hasPlace || !selections.every(isWhole)) return [];
    const indexAt = (position: number): number => this.dimension.getIndexFromPos(position, 'corepixels');
    return selections.map(({ min, max }) => {
      const [start, end] = this.isColumn ? [min.x, max.x] : [min.y, max.y];
      return [indexAt(Math.round(start) + 1), indexAt(Math.round(end) - 1)];
    });
  }

  /** Calls back until that returns true. */
  forEachElement(callback: (entry: HeaderEntry) => boolean | void): void {
    for (const entry of this.elements.values()) if (callback(entry)) return;
  }

  getElementData(index: number): HeaderEntry | undefined {
    return this.elements.get(index);
  }

  isZeroSize(index: number): boolean {
    return this.getElementData(index)?.size === 0;
  }

  /** Which one stands behind another. */
  getNextIndex(index: number): number {
    return index === this.splitIndex - 1 ? this.startIndex : index + 1;
  }
}
