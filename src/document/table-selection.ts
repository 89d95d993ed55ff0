import { parseCoreJson } from '../base/core-json';
import { Bounds } from '../base/geometry';
import type { DocumentMap } from '../map/map';

/** The columns or the rows of a table, in twips of the document. */
export interface TableLines {
  /** Where all positions count from. */
  offset: number;
  /** The edges of the table, and between them the borders, each from `offset`. */
  positions: number[];
}

export interface SelectedTable {
  columns?: TableLines;
  rows?: TableLines;
  /** Of the shape that the table is, on a slide. */
  rectangle?: Bounds;
}

/** The table that holds the caret or the selection. */
export class TableSelection {
  table: SelectedTable | undefined;
  /** What the core said of it, to tell whether it has changed. */
  text = '';

  constructor(private readonly map: DocumentMap) {}

  onMessage(message: string): void {
    const text = message.slice('tableselected:'.length + 1);
    const before = this.table?.rows?.positions.length ?? 0;
    this.table = readTable(parseCoreJson(text));
    const { rows } = this.table;
    if (rows && rows.positions.length < before) this.map.docLayer?.ownCaret.takenText.onTableShrunk();
    this.text = text;
    this.map.fire('tableselected');
  }

  get isAny(): boolean {
    return Boolean(this.table?.columns ?? this.table?.rows);
  }

  forget(): void {
    this.table = undefined;
    this.text = '';
  }
}

interface LinesRecord {
  left: unknown;
  right: unknown;
  tableOffset: unknown;
  entries?: { position: unknown }[];
}

interface TableRecord {
  columns?: LinesRecord;
  rows?: LinesRecord;
  rectangle?: { x: unknown; y: unknown; width: unknown; height: unknown };
}

function readTable({ columns, rows, rectangle }: TableRecord): SelectedTable {
  return {
    columns: columns && readLines(columns),
    rows: rows && readLines(rows),
    rectangle: rectangle && readBounds(rectangle),
  };
}

function readLines({ left, right, tableOffset, entries = [] }: LinesRecord): TableLines {
  const positions = [left, ...entries.map(({ position }) => position), right];
  return { offset: toWhole(tableOffset), positions: positions.map(toWhole) };
}

function readBounds({ x, y, width, height }: NonNullable<TableRecord['rectangle']>): Bounds {
  const [left, top] = [toWhole(x), toWhole(y)];
  return new Bounds([left, top], [left + toWhole(width), top + toWhole(height)]);
}

/** Numbers may come as text. */
function toWhole(value: unknown): number {
  return Number.parseInt(String(value), 10);
}
