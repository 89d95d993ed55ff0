/*
 * Turns edits of a sheet into steps, which the document carries out at once. Each public method
 * compares what is wanted with what the sheet holds, builds a step with both the old and the new
 * state where it needs them, and ends in `do`, which collects what comes back. Later calls in the
 * same go therefore find the sheet as earlier ones left it, and old values must be read before the
 * step that replaces them.
 */
import { isDeepStrictEqual } from 'node:util';
import { type CellContent, type CellFormat, emptyCell, isEmptyCell } from './cell';
import { readInput } from './cell-text';
import { closeBrackets } from './formulas/tokens';
import { moveRanges } from './move-ranges';
import type { AxisName } from './moved-index';
import { cellCountOf, type Place, placesIn, type Range, type Span } from './places';
import type { Run } from './runs';
import type { Sheet, SheetProperties } from './sheet';
import type { Editor, ElementValues, SheetDocument } from './sheet-document';
import { followCells, type SheetPicture } from './sheet-pictures';
import type { CellChange, Step } from './steps';

/** A format for a whole column is kept in its cells, and in as many empty ones behind what is in use. */
const spareRows = 1000;
const spareColumns = 50;
/**
 * Up to this many cells, a range is formatted cell by cell, empty ones included.
 */
const mostFormattedCells = 100_000;

/** Carries out what is done in one go, and keeps its steps. */
export class Recorder implements Editor {
  /**
   * In the order in which they were carried out, since undoing goes through them backwards.
   */
  readonly steps: Step[] = [];

  constructor(private readonly document: SheetDocument) {}

  private get sheets(): readonly Sheet[] {
    return this.document.sheets;
  }

  /**
   * Keeps the step that the document returns, not the one it was given. Where nothing comes back,
   * there is nothing to undo.
   */
  private do(step: Step): void {
    const done = this.document.carryOut(step);
    if (done) this.steps.push(done);
  }

  enter(sheet: Sheet, place: Place, typed: string): void {
    const input = typed.startsWith('=') ? closeBrackets(typed) : typed;
    const cell = sheet.cellAt(place) ?? emptyCell;
    const { format } = cell;
    const own = readInput(input, format).format;
    // A date or a percentage brings its look along, where the cell has none yet. Dollars never turn into euros.
    const isOtherCurrency = own?.number === 'currency' && format.number === 'currency';
    // Spreading undefined or false adds nothing, so "5%" typed into a cell with a date format
    // keeps that format. "£-3" in a dollar cell replaces the currency and leaves the rest.
    const look = format.number === undefined ? own : isOtherCurrency && { currency: own.currency };
    this.setCell(sheet, place, { ...cell, input, format: { ...format, ...look } });
  }

  setCell(sheet: Sheet, place: Place, cell: CellContent | undefined): void {
    this.setCells(sheet, [[place, cell]]);
  }

  /**
   * An empty cell is stored as undefined, so clearing what is already empty makes no change. Cells
   * are compared by identity: a new object with equal content still counts. All changes share one
   * step, and each `before` is the cell from before the whole call.
   */
  setCells(sheet: Sheet, changes: Iterable<[Place, CellContent | undefined]>, moved?: Range): void {
    const cells: CellChange[] = [];
    for (const [place, cell] of changes) {
      const after = cell && !isEmptyCell(cell) ? cell : undefined;
      const before = sheet.cellAt(place);
      if (before !== after) cells.push({ place, before, after });
    }
    if (cells.length > 0) this.do({ kind: 'cells', sheet, cells, moved });
  }

  /**
   * What `change` returns is laid over the old format, so properties that it leaves out stay. To
   * clear one, it has to return it as undefined.
   */
  format(sheet: Sheet, range: Range, change: (format: CellFormat, place: Place) => CellFormat): void {
    const restyle = (place: Place): [Place, CellContent] => {
      const cell = sheet.cellAt(place) ?? emptyCell;
      return [place, { ...cell, format: { ...cell.format, ...change(cell.format, place) } }];
    };
    this.setCells(sheet, Array.from(this.formattedPlaces(sheet, range), restyle));
  }

  /**
   * A whole column has 1,048,576 cells, too many to list. With row 20 as the last one written, it
   * is cut to rows 0 to 1020, which are 1,021 cells. If the cut range is still too large, such as
   * 60 columns by 3,000 rows, the cells that the sheet already has must do. Taking the larger of
   * the used end and the start keeps the range from ending before it begins.
   */
  private formattedPlaces(sheet: Sheet, range: Range): Iterable<Place> {
    if (cellCountOf(range) <= mostFormattedCells) return placesIn(range);
    const used = sheet.writtenRange.end;
    const end = {
      column: Math.min(range.end.column, Math.max(used.column, range.start.column) + spareColumns),
      row: Math.min(range.end.row, Math.max(used.row, range.start.row) + spareRows),
    };
    const near = { start: range.start, end };
    return cellCountOf(near) <= mostFormattedCells
      ? placesIn(near)
      : Array.from(sheet.cellsIn(range), ([place]) => place);
  }

  /**
   * `before` gets the same names as `after`, even those whose new value is undefined, as for a
   * filter whose cells have all gone.
   */
  set(sheet: Sheet, after: Partial<SheetProperties>): void {
    const before = Object.fromEntries(
      Object.keys(after).map((name) => [name, sheet.properties[name as keyof SheetProperties]]),
    );
    this.do({ kind: 'properties', sheet, before, after });
  }

  setElements(sheet: Sheet, axis: AxisName, { first, last }: Span, values: ElementValues): void {
    for (const [key, value] of Object.entries(values)) {
      const name = key as keyof ElementValues;
      // The old runs are cut to the span, so they cover the same elements as the single new run.
      // Each property gets a step of its own, and one that has the value throughout gets none.
      const before = sheet.properties[axis][name].between(first, last) as Run<never>[];
      if (before.every((run) => run.value === value)) continue;
      const after = [{ start: first, end: last, value: value as never }];
      this.do({ kind: 'runs', sheet, axis, name, before, after });
    }
  }

  filterRows(sheet: Sheet, first: number, last: number, isLeftOut: (row: number) => boolean): void {
    const after: Run<boolean>[] = [];
    for (let row = first; row <= last; row += 1) {
      const value = isLeftOut(row);
      const run = after.at(-1);
      // Neighbours with the same answer share a run: for rows 2 to 6 with 4 and 5 left out, the
      // runs are 2 to 3, 4 to 5 and 6.
      if (run?.value === value) run.end = row;
      else after.push({ start: row, end: row, value });
    }
    const before = sheet.properties.rows.filtered.between(first, last);
    const step = { kind: 'runs', sheet, axis: 'rows', name: 'filtered' } as const;
    if (JSON.stringify(before) !== JSON.stringify(after))
      this.do({ ...step, before: before as Run<never>[], after: after as Run<never>[] });
  }

  setGroups(sheet: Sheet, axis: AxisName, groups: Sheet['properties'][AxisName]['groups']): void {
    this.set(sheet, { [axis]: sheet.properties[axis].with({ groups }) });
  }

  insertElements(sheet: Sheet, axis: AxisName, at: number, count: number): void {
    // The ranges have to be worked out from the properties as they are before the step, and set
    // once the rows or columns are there. Two rows inserted at 0 take a filter on A1:C9 to A3:C11.
    const moved = moveRanges(sheet, axis, at, count);
    this.do({ kind: 'insert', sheet, axis, at, count });
    if (Object.keys(moved).length > 0) this.set(sheet, moved);
    this.movePictures(sheet, axis, at, count);
  }

  removeElements(sheet: Sheet, axis: AxisName, at: number, count: number): void {
    // The shift is negative here, while the step has the plain count. Removing four rows at 6
    // shortens a filter on A1:C9 to A1:C6.
    const moved = moveRanges(sheet, axis, at, -count);
    this.do({ kind: 'remove', sheet, axis, at, count });
    if (Object.keys(moved).length > 0) this.set(sheet, moved);
    this.movePictures(sheet, axis, at, -count);
  }

  private movePictures(sheet: Sheet, axis: AxisName, at: number, by: number): void {
    for (const picture of sheet.properties.pictures) {
      const after = followCells(picture, axis, at, by);
      if (after !== picture) this.setPicture(sheet, picture, after);
    }
  }

  setPicture(sheet: Sheet, before: SheetPicture | undefined, after: SheetPicture | undefined): void {
    // Compared by content, so an equal copy makes no step. Either side may be undefined, for a
    // picture that comes or goes.
    if (!isDeepStrictEqual(before, after)) this.do({ kind: 'picture', sheet, before, after });
  }

  insertSheet(sheet: Sheet, at: number): void {
    // With `to` alone the sheet comes, with `from` alone it goes, and with both it moves.
    this.do({ kind: 'sheet', sheet, to: at });
  }

  removeSheet(sheet: Sheet): void {
    this.do({ kind: 'sheet', sheet, from: this.sheets.indexOf(sheet) });
  }

  moveSheet(sheet: Sheet, to: number): void {
    this.do({ kind: 'sheet', sheet, from: this.sheets.indexOf(sheet), to });
  }
}
