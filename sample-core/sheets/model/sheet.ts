import { Axis } from './axis';
import type { CellContent } from './cell';
import {
  cellCountOf,
  columnCount,
  isWithin,
  keyOf,
  type Place,
  placeOf,
  placesIn,
  type Range,
  rowCount,
} from './places';
import type { SheetPicture } from './sheet-pictures';

/** What a cell takes, and what one is told who goes there. */
export interface Validity {
  range: Range;
  /** The values in its list. */
  list?: string[];
  title?: string;
  help?: string;
}

/** The heading row and the rows below it that a filter works on. */
export interface Filter {
  range: Range;
  /** The texts that are left out, by column. */
  leftOut: Readonly<Record<number, readonly string[]>>;
}

/** Everything of a sheet but its cells. Each value is replaced, never changed, so that an undo can bring it back. */
export interface SheetProperties {
  name: string;
  isHidden: boolean;
  isRightToLeft: boolean;
  columns: Axis;
  rows: Axis;
  /** The first column and row that scroll. */
  frozen: Place;
  filter: Filter | undefined;
  validities: readonly Validity[];
  /** The later ones lie over the earlier ones. */
  pictures: readonly SheetPicture[];
}

/** As pages know them from cores: about 23 and 4.5 millimetres. */
export const usualColumnTwips = 1280;
export const usualRowTwips = 256;

/** Knows which cells have comments, since pages hear of them after each change. */
class Cells extends Map<number, CellContent> {
  readonly commented = new Set<number>();

  override set(key: number, cell: CellContent): this {
    if (cell.comment) this.commented.add(key);
    else this.commented.delete(key);
    return super.set(key, cell);
  }

  override delete(key: number): boolean {
    this.commented.delete(key);
    return super.delete(key);
  }
}

/** A sheet keeps only the cells that something is in. `SheetDocument` changes it. */
export class Sheet {
  readonly cells = new Cells();
  private ranges: { used: Range; written: Range } | undefined;

  constructor(readonly properties: SheetProperties) {}

  static named(name: string): Sheet {
    return new Sheet({
      name,
      isHidden: false,
      isRightToLeft: false,
      columns: Axis.of(columnCount, usualColumnTwips),
      rows: Axis.of(rowCount, usualRowTwips),
      frozen: { column: 0, row: 0 },
      filter: undefined,
      validities: [],
      pictures: [],
    });
  }

  get name(): string {
    return this.properties.name;
  }

  cellAt(place: Place): CellContent | undefined {
    return this.cells.get(keyOf(place));
  }

  /** A filter leaves the row out: what one does to the rows around it is not meant for it. */
  isFiltered(row: number): boolean {
    return this.properties.rows.filtered.at(row) === true;
  }

  /** Those that something is in, whatever the size of the range. */
  *cellsIn(range: Range): Iterable<[Place, CellContent]> {
    if (cellCountOf(range) < this.cells.size) {
      for (const place of placesIn(range)) {
        const cell = this.cellAt(place);
        if (cell) yield [place, cell];
      }
      return;
    }
    for (const [key, cell] of this.cells) {
      const place = placeOf(key);
      if (isWithin(place, range)) yield [place, cell];
    }
  }

  /** From the first cell to the last column and row in use; the first cell alone in an empty sheet. */
  get usedRange(): Range {
    return (this.ranges ??= this.findRanges()).used;
  }

  /** The same, without cells that only look different. */
  get writtenRange(): Range {
    return (this.ranges ??= this.findRanges()).written;
  }

  /** Whoever changes many cells calls this. */
  forgetRanges(): void {
    this.ranges = undefined;
  }

  /** Changes one cell. Only where the last column or row may have become empty must all cells be looked at again. */
  setCell(key: number, cell: CellContent | undefined): void {
    const place = placeOf(key);
    const before = this.cells.get(key);
    if (cell) this.cells.set(key, cell);
    else this.cells.delete(key);
    if (!this.ranges) return;
    const { used, written } = this.ranges;
    const isLess = before && (!cell || (before.input !== '' && cell.input === ''));
    if (isLess && (isAtEnd(place, used) || isAtEnd(place, written))) this.forgetRanges();
    else if (cell)
      this.ranges = { used: include(used, place), written: cell.input ? include(written, place) : written };
  }

  private findRanges(): { used: Range; written: Range } {
    const ends = { used: { column: 0, row: 0 }, written: { column: 0, row: 0 } };
    for (const [key, { input }] of this.cells) {
      const { column, row } = placeOf(key);
      for (const end of input === '' ? [ends.used] : [ends.used, ends.written]) {
        if (column > end.column) end.column = column;
        if (row > end.row) end.row = row;
      }
    }
    const start = { column: 0, row: 0 };
    return { used: { start, end: ends.used }, written: { start, end: ends.written } };
  }
}

function include({ start, end }: Range, { column, row }: Place): Range {
  return { start, end: { column: Math.max(end.column, column), row: Math.max(end.row, row) } };
}

function isAtEnd({ column, row }: Place, { end }: Range): boolean {
  return column === end.column || row === end.row;
}
