import type { StoredComment } from '../../shared/comments';
import { getOrCreate } from '../../shared/get-or-create';
import { type Author, History } from '../../shared/history';
import type { CellContent, CellFormat } from './cell';
import { readInput, textOf } from './cell-text';
import { filterRows } from './filter-rows';
import { evaluate } from './formulas/evaluate';
import { type Expression, parseFormula } from './formulas/parser';
import { errors, type Value } from './formulas/values';
import type { AxisName } from './moved-index';
import { cellCountOf, keyOf, type Place, placeOf, placesIn, type Range, type Span } from './places';
import { Recorder } from './recorder';
import type { Sheet, SheetProperties } from './sheet';
import { readSheetFile, writeSheetFile } from './sheet-file';
import { endOfPicture, type SheetPicture } from './sheet-pictures';
import { carryOut, formulaMoveOf, reverse, type Step } from './steps';

export interface ElementValues {
  sizes?: number;
  hidden?: boolean;
}

/** A formula is no place for a whole sheet of values. */
const mostValues = 2_000_000;

/** What `edit` gives, for everything that can be done to a document. */
export interface Editor {
  /** As if the user had typed it. */
  enter(sheet: Sheet, place: Place, input: string): void;
  setCell(sheet: Sheet, place: Place, cell: CellContent | undefined): void;
  /** Cells have come to other places in the range that has `moved`. */
  setCells(sheet: Sheet, cells: Iterable<[Place, CellContent | undefined]>, moved?: Range): void;
  /** Puts what `change` gives onto the formats of all cells, also the empty ones. */
  format(sheet: Sheet, range: Range, change: (format: CellFormat, place: Place) => CellFormat): void;
  set(sheet: Sheet, properties: Partial<Omit<SheetProperties, 'columns' | 'rows'>>): void;
  /** Gives all elements from the first to the last the same sizes, in twips, or hides or shows them. */
  setElements(sheet: Sheet, axis: AxisName, span: Span, values: ElementValues): void;
  /** Of these rows, the filter leaves out those that are meant. */
  filterRows(sheet: Sheet, first: number, last: number, isLeftOut: (row: number) => boolean): void;
  setGroups(sheet: Sheet, axis: AxisName, groups: Sheet['properties'][AxisName]['groups']): void;
  insertElements(sheet: Sheet, axis: AxisName, at: number, count: number): void;
  removeElements(sheet: Sheet, axis: AxisName, at: number, count: number): void;
  /** Without `before` it comes, and without `after` it goes. */
  setPicture(sheet: Sheet, before: SheetPicture | undefined, after: SheetPicture | undefined): void;
  insertSheet(sheet: Sheet, at: number): void;
  removeSheet(sheet: Sheet): void;
  moveSheet(sheet: Sheet, to: number): void;
}

export interface CommentedCell {
  sheet: Sheet;
  part: number;
  place: Place;
  comment: StoredComment;
}

/** A spreadsheet with its history. Cells are calculated when somebody asks for their values. */
export class SheetDocument extends History<Step> {
  readonly sheets: Sheet[];
  /** Grows with each change. */
  version = 0;
  /** Results of formulas by their cells; a formula that is being calculated has a cycle if it is asked for again. */
  private results = new Map<Sheet, Map<number, Value>>();
  /** Those before the last change. */
  private resultsBefore = this.results;
  private readonly parsed = new Map<string, Expression | undefined>();

  constructor(json: string) {
    super();
    this.sheets = readSheetFile(json);
    const recorder = new Recorder(this);
    for (const sheet of this.sheets) filterRows(this, recorder, sheet);
    this.results = new Map();
  }

  get json(): string {
    return writeSheetFile(this.sheets);
  }

  // ---- What is in a cell ------------------------------------------------------------------------------------

  valueAt(sheet: Sheet, place: Place): Value {
    const cell = sheet.cellAt(place);
    if (!cell) return undefined;
    if (!cell.input.startsWith('=') || cell.format.number === 'text')
      return readInput(cell.input, cell.format).value;
    const key = keyOf(place);
    const results = getOrCreate(this.results, sheet, () => new Map<number, Value>());
    if (!results.has(key)) {
      results.set(key, errors.cycle);
      results.set(key, this.calculate(cell.input, sheet));
    }
    return results.get(key);
  }

  textAt(sheet: Sheet, place: Place): string {
    return textOf(this.valueAt(sheet, place), sheet.cellAt(place)?.format ?? {});
  }

  private calculate(formula: string, own: Sheet): Value {
    if (!this.parsed.has(formula)) this.parsed.set(formula, parseFormula(formula));
    const expression = this.parsed.get(formula);
    if (!expression) return errors.name;
    try {
      return evaluate(expression, {
        valuesIn: (sheetName, range) => {
          const sheet = sheetName === undefined ? own : this.sheetNamed(sheetName);
          if (!sheet) return undefined;
          // Of whole columns and rows, most is empty.
          const { column, row } = sheet.usedRange.end;
          const end = { column: Math.min(range.end.column, column), row: Math.min(range.end.row, row) };
          const used = { start: range.start, end };
          if (cellCountOf(used) > mostValues) return undefined;
          return [...placesIn(used)].map((place) => this.valueAt(sheet, place));
        },
      });
    } catch {
      // Too many formulas build on each other.
      return errors.value;
    }
  }

  get commentedCells(): CommentedCell[] {
    return this.sheets.flatMap((sheet, part) =>
      Array.from(sheet.cells.commented, (key) => ({
        sheet,
        part,
        place: placeOf(key),
        comment: sheet.cells.get(key)!.comment!,
      })),
    );
  }

  sheetNamed(name: string): Sheet | undefined {
    return this.sheets.find((sheet) => sheet.name.toLowerCase() === name.toLowerCase());
  }

  // ---- Changes ----------------------------------------------------------------------------------------------

  /** What happens in `change` is undone in one go. Returns the steps, for those who show the document. */
  edit(author: Author, change: (editor: Editor) => void, drag?: object): Step[] {
    const recorder = new Recorder(this);
    change(recorder);
    this.remember(author, recorder.steps, drag);
    return this.afterChange(author, recorder.steps);
  }

  protected override reverse(step: Step): Step {
    return reverse(step);
  }

  /** Whoever calls this remembers what it returns. */
  override carryOut(step: Step): Step | undefined {
    if (step.kind !== 'insert' && step.kind !== 'remove') return carryOut(step, this.sheets);
    const formulas = formulaMoveOf(step);
    for (const sheet of this.sheets)
      for (const [key, cell] of sheet.cells) {
        const moved = formulas.moveCell(sheet, cell);
        if (moved !== cell) sheet.cells.set(key, moved);
      }
    return carryOut(step, this.sheets, formulas);
  }

  override undo(author: Author): Step[] {
    return this.afterChange(author, super.undo(author));
  }

  override redo(author: Author): Step[] {
    return this.afterChange(author, super.redo(author));
  }

  private afterChange(author: Author, steps: Step[]): Step[] {
    // What others did before is in other places now.
    if (steps.some(({ kind }) => kind === 'insert' || kind === 'remove')) this.forgetOthers(author);
    if (steps.length > 0) {
      this.version += 1;
      this.resultsBefore = this.results;
      this.results = new Map();
    }
    return steps;
  }

  /**
   * The rows that look different after the last change, by their sheets. A text may reach into the cells beside it, but
   * not into other rows. Undefined when more than cells has changed.
   */
  changedRows(steps: readonly Step[]): Map<Sheet, number[]> | undefined {
    const changed = new Map<Sheet, number[]>();
    const add = (sheet: Sheet, { row }: Place): void => {
      getOrCreate(changed, sheet, (): number[] => []).push(row);
    };
    for (const step of steps) {
      if (step.kind === 'picture') {
        for (const picture of [step.before, step.after].filter((each) => each !== undefined))
          for (const end of [picture.cell, endOfPicture(step.sheet, picture)]) add(step.sheet, end);
        continue;
      }
      if (step.kind === 'insert' || step.kind === 'remove') {
        const { sheet, axis, at } = step;
        for (const row of [axis === 'rows' ? at : 0, sheet.properties.rows.count - 1])
          add(sheet, { column: 0, row });
        continue;
      }
      if (step.kind !== 'cells') return undefined;
      for (const { place } of step.cells) add(step.sheet, place);
    }
    // Nobody has seen a formula that has never been calculated.
    for (const [sheet, results] of this.resultsBefore)
      for (const [key, before] of results)
        if (this.valueAt(sheet, placeOf(key)) !== before) add(sheet, placeOf(key));
    return changed;
  }
}
