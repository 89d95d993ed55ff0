/*
 * Keeps one SheetDimension for the columns and one for the rows, and turns questions about points,
 * cells and areas into one question for each axis. An answer from the core is checked as a whole
 * by faultOf before either axis reads its share. The tile size sets the scale between twips and
 * core pixels, and a change of it makes the axes work out their positions anew from the sizes they
 * already hold. What is in view is separate state: it has to be set with setViewArea before the
 * view ranges and the groups in view mean anything.
 */
import { Bounds, Point } from '../../base/geometry';
import {
  type DimensionReply,
  type ElementData,
  type ElementRange,
  type GroupData,
  SheetDimension,
  type SheetUnit,
} from './sheet-dimension';

/**
 * Serves both as the name that an answer must carry and as the start of log messages.
 */
export const geometryCommand = '.vyn:SheetGeometryData';

/** The core's answer to the command above. What it leaves out has not changed. */
export interface SheetGeometryReply {
  commandName?: string;
  /**
   * This and maxtiledrow are decimal digits as text, and are required even in an answer that
   * leaves out both axes.
   */
  maxtiledcolumn?: string;
  maxtiledrow?: string;
  columns?: DimensionReply;
  rows?: DimensionReply;
}

/**
 * Where the rows and columns of the selected sheet are. Whoever needs a place on a sheet asks here; `sheet-dimension.ts`
 * has the units. Page scripts use both classes, too: `src/start/published.ts` lists what they may count on.
 */
export class SheetGeometry {
  /** The sheet that the data belongs to; -1 while there is none. */
  part = -1;
  /**
   * Neither axis knows which one it is. The pairing of x and width with columns, and of y and
   * height with rows, is made in this class alone.
   */
  readonly columns = new SheetDimension();
  readonly rows = new SheetDimension();

  /** The tiles are those of the current zoom level. */
  constructor(
    reply: SheetGeometryReply,
    tileWidthTwips: number,
    tileHeightTwips: number,
    tileSidePixels: number,
    part: number,
  ) {
    // Returning here leaves the part at -1, so isUsable stays false.
    if (typeof reply !== 'object') {
      app.console.error('Incorrect constructor argument types or missing required arguments');
      return;
    }
    // Comes before the update so that positions are worked out once, at the right scale. A new
    // axis starts with 1 twip for a core pixel.
    this.setTileGeometryData(tileWidthTwips, tileHeightTwips, tileSidePixels);
    this.update(reply, true, part);
  }

  /** Nobody can work with a geometry whose first answer was refused. */
  get isUsable(): boolean {
    return this.part >= 0;
  }

  /** False when the answer was refused, or could be read only in part. */
  update(reply: SheetGeometryReply, mustBeComplete: boolean, part: number): boolean {
    // A fault found here leaves both axes, their last indexes and the part as they were.
    const fault = faultOf(reply, mustBeComplete);
    if (fault) {
      app.console.error(fault);
      return false;
    }
    // An axis that is left out counts as good. Both axes are tried even when the first one fails,
    // so the rows can still take in their sizes after a failure in the columns.
    const areColumnsGood = reply.columns === undefined || this.columns.update(reply.columns);
    if (!areColumnsGood) app.console.error(`${geometryCommand}: columns update failed.`);
    const areRowsGood = reply.rows === undefined || this.rows.update(reply.rows);
    if (!areRowsGood) app.console.error(`${geometryCommand}: rows update failed.`);
    const isGood = areColumnsGood && areRowsGood;
    // After a partial failure the part still names the sheet of the last answer that was read in
    // full, or stays -1 if there was none.
    if (isGood) this.part = part;
    // Number can't give NaN here, since faultOf has let through nothing but digits.
    this.columns.setMaxIndex(Number(reply.maxtiledcolumn));
    this.rows.setMaxIndex(Number(reply.maxtiledrow));
    return isGood;
  }

  /**
   * Tiles are square in pixels but may differ in twips for each axis; 3200 twips on 256 pixels
   * make 12.5 twips for a core pixel. The ranges in view are kept as element indexes and don't
   * follow a new scale until setViewArea is called again.
   */
  setTileGeometryData(widthTwips: number, heightTwips: number, sidePixels: number): void {
    this.columns.setTileGeometryData(widthTwips, sidePixels);
    this.rows.setTileGeometryData(heightTwips, sidePixels);
  }

  getPart(): number {
    return this.part;
  }

  /**
   * Hands out the live axis, not a copy, so a caller that keeps it sees later updates.
   */
  getColumnsGeometry(): SheetDimension {
    return this.columns;
  }

  getRowsGeometry(): SheetDimension {
    return this.rows;
  }

  // ---- What is in view --------------------------------------------------------------------------------------

  /** In tile twips. */
  setViewArea(topLeft: Point, size: Point): boolean {
    if (!(topLeft instanceof Point) || !(size instanceof Point)) {
      app.console.error('invalid argument types');
      return false;
    }
    // The second point is an extent, not a corner: 1300 with a width of 2550 reaches to 3850.
    this.columns.setViewLimits(topLeft.x, topLeft.x + size.x);
    this.rows.setViewLimits(topLeft.y, topLeft.y + size.y);
    return true;
  }

  /**
   * A fresh copy for each call; start and end are -1 until setViewArea has been called.
   */
  getViewColumnRange(): ElementRange {
    return this.columns.getViewElementRange();
  }

  getViewRowRange(): ElementRange {
    return this.rows.getViewElementRange();
  }

  getViewCellRange(): { columnrange: ElementRange; rowrange: ElementRange } {
    return { columnrange: this.getViewColumnRange(), rowrange: this.getViewRowRange() };
  }

  // ---- Groups -----------------------------------------------------------------------------------------------

  getColumnGroupLevels(): number {
    return this.columns.getGroupLevels();
  }

  getRowGroupLevels(): number {
    return this.rows.getGroupLevels();
  }

  /**
   * Empty while no view is set. The positions are in core pixels at the current zoom.
   */
  getColumnGroupsDataInView(): GroupData[] {
    return this.columns.getGroupsDataInView();
  }

  getRowGroupsDataInView(): GroupData[] {
    return this.rows.getGroupsDataInView();
  }

  // ---- Cells ------------------------------------------------------------------------------------------------

  getRowData(row: number): ElementData | undefined {
    return this.rows.getElementData(row);
  }

  /** In core pixels, at the current zoom or at another one. */
  getCellRect(column: number, row: number, zoomScale?: number): Bounds {
    const [x, y] = [this.columns, this.rows].map((axis, i) => {
      const index = i === 0 ? column : row;
      // The two calls can't be merged: getElementData has one overload without a zoom and one with
      // a number, and neither takes a zoom that may be undefined.
      const data =
        zoomScale === undefined ? axis.getElementData(index) : axis.getElementData(index, zoomScale);
      // At the current zoom, an index that the lists don't reach gives undefined and becomes an
      // empty extent at 0.
      return data ?? { startpos: 0, size: 0 };
    }) as [{ startpos: number; size: number }, { startpos: number; size: number }];
    const start = new Point(x.startpos, y.startpos);
    return new Bounds(start, start.add([x.size, y.size]));
  }

  /**
   * The resulting point holds a column in x and a row in y. Positions outside the sheet give the
   * first or the last element.
   */
  getCellFromPos(position: Point, unit: SheetUnit): Point {
    return this.eachAxis(position, (axis, value) => axis.getIndexFromPos(value, unit));
  }

  /**
   * The end of the last element on each axis, or 0 for an axis that has no sizes yet.
   */
  getSize(unit: SheetUnit): Point {
    return new Point(this.columns.getSize(unit) ?? 0, this.rows.getSize(unit) ?? 0);
  }

  getSnapDocPosX(position: number, unit: SheetUnit): number {
    return this.columns.getSnapPos(position, unit);
  }

  getSnapDocPosY(position: number, unit: SheetUnit): number {
    return this.rows.getSnapPos(position, unit);
  }

  // ---- From one unit to another -----------------------------------------------------------------------------

  getTileTwipsPointFromPrint(position: Point): Point {
    return this.eachAxis(position, (axis, value) => axis.getTileTwipsPosFromPrint(value));
  }

  getPrintTwipsPointFromTile(position: Point): Point {
    return this.eachAxis(position, (axis, value) => axis.getPrintTwipsPosFromTile(value));
  }

  /** The smallest range of cells that covers the area. */
  getTileTwipsSheetAreaFromPrint(area: Bounds): Bounds {
    if (!(area instanceof Bounds)) {
      app.console.error('Bad argument type, expected Bounds');
      return area;
    }
    // The axes are widened independently, so an area that is empty in one direction becomes a
    // pixel wide there and still covers whole elements in the other.
    const x = this.columns.getTileTwipsRangeFromPrint(area.min.x, area.max.x);
    const y = this.rows.getTileTwipsRangeFromPrint(area.min.y, area.max.y);
    return new Bounds(new Point(x.startpos, y.startpos), new Point(x.endpos, y.endpos));
  }

  /**
   * Goes by way of print twips, which are the same at every zoom. Scaling tile twips directly
   * would miss the rounding of each element: with columns of 128 twips, the third of them hidden,
   * 260 at 12.5 twips a pixel becomes 250 at 15, not 260 times a factor.
   */
  getTileTwipsAtZoom(position: Point, zoomScale: number): Point {
    return this.eachAxis(position, (axis, value) => axis.getTileTwipsAtZoom(value, zoomScale));
  }

  getCorePixelsAtZoom(position: Point, zoomScale: number): Point {
    return this.eachAxis(position, (axis, value) => axis.getCorePixelsAtZoom(value, zoomScale));
  }

  /**
   * The way back from getCorePixelsAtZoom: the position is one at zoomScale, and the result is at
   * the current zoom.
   */
  getCorePixelsFromZoom(position: Point, zoomScale: number): Point {
    return this.eachAxis(position, (axis, value) => axis.getCorePixelsFromZoom(value, zoomScale));
  }

  /**
   * Anything but a Point, even a plain object with x and y, is logged and handed back unconverted.
   */
  private eachAxis(position: Point, convert: (axis: SheetDimension, value: number) => number): Point {
    if (!(position instanceof Point)) {
      app.console.error('Bad argument type, expected Point');
      return position;
    }
    return new Point(convert(this.columns, position.x), convert(this.rows, position.y));
  }
}

/** What is wrong with an answer, for the log. */
function faultOf(reply: SheetGeometryReply, checkCompleteness: boolean): string | undefined {
  // The first fault found is the one that is told, so the order of the checks decides the message.
  const { commandName, maxtiledcolumn, maxtiledrow, rows, columns } = reply;
  if (!commandName) return `${geometryCommand} response has no property named "commandName"`;
  if (commandName !== geometryCommand)
    return `JSON response has wrong commandName: ${commandName} expected: ${geometryCommand}`;
  if (!isIndex(maxtiledcolumn)) return 'JSON is missing/unreadable maxtiledcolumn property';
  if (!isIndex(maxtiledrow)) return 'JSON is missing/unreadable maxtiledrow property';
  // Later answers may leave out an axis or some of its lists; what they do bring is checked by the
  // axis itself when it loads them.
  if (!checkCompleteness) return undefined;
  if (!rows || !columns) return `${geometryCommand} response is incomplete.`;
  if (typeof rows !== 'object' || typeof columns !== 'object')
    return `${geometryCommand} response has invalid rows/columns children.`;
  // An empty text is refused like a missing one. Groups are not asked for, so a first answer may
  // come without them.
  for (const key of ['sizes', 'hidden', 'filtered'] as const)
    for (const [name, axis] of Object.entries({ rows, columns }))
      if (typeof axis[key] !== 'string' || !axis[key])
        return `${geometryCommand} response has invalid value for ${name}.${key}`;
  return undefined;
}

/**
 * Digits alone pass: "-1", "1.5", an empty text and a real number are all refused.
 */
function isIndex(text: unknown): boolean {
  return typeof text === 'string' && /^\d+$/.test(text);
}
