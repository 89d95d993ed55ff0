import type { Request } from '../protocol/request';
import { getOrCreate } from '../shared/get-or-create';
import type { Rectangle } from '../shared/rectangle';
import { View } from '../shared/view';
import { usualFunctions } from './commands/status-functions';
import { FormulaWindow } from './formula-line/formula-window';
import type { ListWindow } from './list-window';
import type { AxisLayout } from './model/axis-layout';
import type { CellFormat } from './model/cell';
import { type Place, type Range, rangeOf } from './model/places';
import type { Sheet } from './model/sheet';

/** What a user has selected on a sheet. */
export interface CellSelection {
  /** Where one types. */
  cursor: Place;
  /** The last one is the one that is being made; there is always one. */
  ranges: Range[];
}

/** Somebody writes in a cell. */
export interface CellEdit {
  sheet: Sheet;
  place: Place;
  text: string;
  /** What it was before each word, for undo. */
  earlier: string[];
  /** Offsets in the text; both are the same while nothing is selected. */
  caret: number;
  anchor: number;
  /** The caret is in the formula's window, and not in the cell. */
  isInWindow?: boolean;
  /** Begun by typing over the cell: arrow keys leave it, or point at cells for the formula. */
  isTyped?: boolean;
  /** Others have removed the cell, or moved it by itself. */
  isCellGone?: boolean;
  /** The reference that was put into the formula last and can still be another one, with its corners. */
  pointed?: { start: number; end: number; from: Place; to: Place };
}

/** One user's place in a spreadsheet. */
export class SheetView extends View {
  edit: CellEdit | undefined;
  /** The look that goes onto what is selected next. */
  brush: CellFormat | undefined;
  /** Those that the status bar shows, added up as pages do. */
  statusFunctions = usualFunctions;
  /** The corner of the selected cells is being dragged over others, to fill them. */
  fill: { source: Range; target: Range | undefined } | undefined;
  /** Where one began to go on with Tab, and where that has led. A click or an address ends it. */
  line: { sheet: Sheet; column: number; cursor: Place } | undefined;
  readonly formulaWindow = new FormulaWindow(() => !this.isPhone);
  /** The values to choose from, while they are open. */
  list: ListWindow | undefined;
  /** Where the page was told to show the button of a list. */
  cellWithList = '';
  /** The heading whose filter button is held down. */
  pressedFilter: Place | undefined;
  /** The id of the picture that is selected in place of the cells. */
  selectedPicture: string | undefined;
  /** Where the pointer holds it. */
  pictureGrip: { x: number; y: number } | undefined;
  /** Where frozen columns and rows end. */
  split = { x: 0, y: 0 };
  private readonly selections = new WeakMap<Sheet, CellSelection>();

  /** Each sheet keeps its own. */
  selectionOn(sheet: Sheet): CellSelection {
    const cursor = { column: 0, row: 0 };
    return getOrCreate(this.selections, sheet, () => ({ cursor, ranges: [rangeOf(cursor)] }));
  }

  get twipsPerPixel(): { x: number; y: number } {
    const { widthTwips, heightTwips, widthPixels, heightPixels } = this.tileSize;
    return { x: widthTwips / widthPixels, y: heightTwips / heightPixels };
  }

  /** Where columns and rows are in the pixels of this page. */
  layoutOf({ properties }: Sheet): { columns: AxisLayout; rows: AxisLayout } {
    const { x, y } = this.twipsPerPixel;
    return { columns: properties.columns.layoutAt(x), rows: properties.rows.layoutAt(y) };
  }

  /** In tile twips: pixels of this page turned back into twips. */
  areaOf(sheet: Sheet, { start, end }: Range): Rectangle {
    const { columns, rows } = this.layoutOf(sheet);
    const { x: perColumn, y: perRow } = this.twipsPerPixel;
    const x = Math.floor(columns.positionOf(start.column) * perColumn);
    const y = Math.floor(rows.positionOf(start.row) * perRow);
    return {
      x,
      y,
      width: Math.floor(columns.positionOf(end.column + 1) * perColumn) - x,
      height: Math.floor(rows.positionOf(end.row + 1) * perRow) - y,
    };
  }

  /** The cell at a point in tile twips. */
  placeAt(sheet: Sheet, x: number, y: number): Place {
    const { columns, rows } = this.layoutOf(sheet);
    const perPixel = this.twipsPerPixel;
    return { column: columns.indexAt(x / perPixel.x), row: rows.indexAt(y / perPixel.y) };
  }

  override setVisibleArea(request: Request): void {
    super.setVisibleArea(request);
    this.split = { x: request.numberOf('splitx'), y: request.numberOf('splity') };
  }

  /** Frozen columns and rows show the sheet from its start. */
  protected override get visibleAreas(): Rectangle[] {
    const { x, y, width, height } = this.visibleArea;
    const { split } = this;
    const areas = [{ x, y, width, height }];
    if (split.x) areas.push({ x: 0, y, width: split.x, height });
    if (split.y) areas.push({ x, y: 0, width, height: split.y });
    if (split.x && split.y) areas.push({ x: 0, y: 0, width: split.x, height: split.y });
    return areas;
  }

  protected override topOf(part: number): number | undefined {
    return part === this.part ? 0 : undefined;
  }
}
