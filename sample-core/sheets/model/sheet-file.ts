/*
 * Turns the JSON text of a spreadsheet into `Sheet` objects and back. Reading starts each sheet
 * from what `Sheet.named` gives and lays the record over it; writing leaves out sizes, flags and
 * lists that are still as they were there, so both sides must agree on these defaults. The text
 * counts rows and columns from 1 and the model from 0. Cells that look the same share one format
 * record, whose written text is cached too, so a format must be replaced and not changed in place.
 * The `filtered` runs are not written: `SheetDocument` calls `filterRows` for each sheet after
 * reading.
 */
import type { StoredComment } from '../../shared/comments';
import { getOrCreate } from '../../shared/get-or-create';
import { readPictures, withPictures } from '../../shared/pictures';
import type { Axis, OutlineGroup } from './axis';
import { type CellContent, type CellFormat, emptyCell } from './cell';
import { keyOf, nameOf, placeOf, placesIn, type Range, readPlace, readRange } from './places';
import type { Runs } from './runs';
import { type Filter, Sheet, usualColumnTwips, usualRowTwips, type Validity } from './sheet';
import type { SheetPicture } from './sheet-pictures';
import type { AxisName } from './moved-index';

/** Places are written as users see them: "B3" and "A1:C9". */
interface SheetRecord {
  name: string;
  isHidden?: boolean;
  isRightToLeft?: boolean;
  frozen?: { columns?: number; rows?: number };
  columns?: AxisRecord;
  rows?: AxisRecord;
  filter?: { range: string; leftOut?: Filter['leftOut'] };
  validities?: (Omit<Validity, 'range'> & { range: string })[];
  pictures?: (Omit<SheetPicture, 'cell'> & { cell: string })[];
  /**
   * A cell is its text alone, or a record with its format, as in `"A1:C1": { "input": "", "fill": "#e8f0fe" }`. A range has the
   * same in all its cells.
   */
  cells?: Record<string, string | CellRecord>;
}

interface CellRecord extends CellFormat {
  input?: string;
  comment?: StoredComment;
}

/** Rows and columns are counted from 1, as users see them: `{ "sizes": { "1-3": 900 }, "hidden": ["5-9"] }`. */
interface AxisRecord {
  sizes?: Record<string, number>;
  hidden?: string[];
  groups?: { from: number; to: number; isCollapsed?: boolean }[][];
}

/** An empty file is a spreadsheet with one empty sheet. */
export function readSheetFile(json: string): Sheet[] {
  // Has to come before parsing, since `JSON.parse` throws on empty text.
  if (json === '') return [Sheet.named('Sheet1')];
  const file = JSON.parse(json) as { sheets?: SheetRecord[]; pictures?: object };
  readPictures(file);
  // A missing list and an empty one both end here, so whatever is returned has at least one sheet.
  if (!file.sheets?.length) throw new Error('There are no sheets.');
  return file.sheets.map(readSheet);
}

function readSheet(record: SheetRecord): Sheet {
  const {
    name,
    isHidden = false,
    isRightToLeft = false,
    frozen,
    filter,
    validities,
    pictures,
    cells,
  } = record;
  const sheet = Sheet.named(name);
  const { properties } = sheet;
  Object.assign(properties, { isHidden, isRightToLeft });
  properties.columns = readAxis(properties.columns, record.columns);
  properties.rows = readAxis(properties.rows, record.rows);
  // The number of frozen columns is also the index, from 0, of the first one that scrolls: 2
  // frozen columns give column 2, the third.
  if (frozen) properties.frozen = { column: frozen.columns ?? 0, row: frozen.rows ?? 0 };
  // Unlike the range, the column keys of `leftOut` are taken over unconverted, and `writeSheet`
  // puts them back the same way.
  if (filter) properties.filter = { range: rangeIn(filter.range), leftOut: filter.leftOut ?? {} };
  properties.validities = (validities ?? []).map((each) => ({ ...each, range: rangeIn(each.range) }));
  properties.pictures = (pictures ?? []).map((each) => ({ ...each, cell: readPlace(each.cell)! }));
  for (const [place, cell] of Object.entries(cells ?? {})) {
    const content =
      typeof cell === 'object' ? readCell(cell) : { input: String(cell), format: emptyCell.format };
    // All cells of a range hold the same content object, and where entries overlap, the later one
    // wins. Writing straight into the map needs no `forgetRanges`, as the new sheet has not worked
    // out its ranges yet.
    for (const at of placesIn(rangeIn(place))) sheet.cells.set(keyOf(at), content);
  }
  return sheet;
}

/**
 * Shared by all files that are read and never emptied. The key is the JSON of the format, so the
 * same fields in another order make a second record.
 */
const knownFormats = new Map<string, CellFormat>();

/** A long table has thousands of cells that look the same. They share one record. */
function readCell({ input = '', comment, ...format }: CellRecord): CellContent {
  const known = getOrCreate(knownFormats, JSON.stringify(format), () => format);
  return { input, format: known, ...(comment && { comment }) };
}

/**
 * One unreadable range makes reading the whole file fail.
 */
function rangeIn(text: string): Range {
  const range = readRange(text);
  if (!range) throw new Error(`There are no cells "${text}".`);
  return range;
}

function readAxis(axis: Axis, { sizes = {}, hidden = [], groups = [] }: AxisRecord = {}): Axis {
  let read = axis;
  // JavaScript lists whole-number keys first, so "5" is applied before "1-9" even if it stands
  // after it in the file.
  for (const [name, size] of Object.entries(sizes))
    read = read.with({ sizes: read.sizes.with(...readSpan(name), () => size) });
  for (const name of hidden) read = read.with({ hidden: read.hidden.with(...readSpan(name), () => true) });
  return read.with({
    groups: groups.map((level) =>
      level.map(({ from, to, isCollapsed = false }) => ({ start: from - 1, end: to - 1, isCollapsed })),
    ),
  });
}

function readSpan(name: string): [start: number, end: number] {
  // A single number is a span of one: "5" gives [4, 4], and "5-9" gives [4, 8].
  const [from = NaN, to = from] = name.split('-').map(Number);
  return [from - 1, to - 1];
}

/** The names of the sheets, for the start page. */
export function describeSheets(json: string): string {
  // Reads the file in full, so it throws where opening would, and it names hidden sheets too.
  return readSheetFile(json)
    .map(({ name }) => name)
    .join('\n');
}

// ---- Writing --------------------------------------------------------------------------------------------------

/** A line for each cell, so that versions can be compared. */
export function writeSheetFile(sheets: readonly Sheet[]): string {
  const written = sheets.map(writeSheet).join(',\n');
  return withPictures(`{\n  "sheets": [\n${written}\n  ]\n}\n`);
}

function writeSheet({ properties, cells }: Sheet): string {
  const { name, isHidden, isRightToLeft, frozen, filter, validities, pictures } = properties;
  // Fields that are undefined are filtered out below, while `cells` is added separately and is
  // there even when empty.
  const fields = {
    name,
    isHidden: isHidden || undefined,
    isRightToLeft: isRightToLeft || undefined,
    frozen: frozen.column || frozen.row ? { columns: frozen.column, rows: frozen.row } : undefined,
    columns: writeAxis(properties, 'columns'),
    rows: writeAxis(properties, 'rows'),
    filter: filter && { ...filter, range: writeRange(filter.range) },
    validities: validities.length > 0 ? validities.map(writeValidity) : undefined,
    pictures:
      pictures.length > 0
        ? pictures.map((picture) => ({ ...picture, cell: nameOf(picture.cell) }))
        : undefined,
  };
  const lines = Object.entries(fields)
    .filter(([, value]) => value !== undefined)
    .map(([field, value]) => `      ${JSON.stringify(field)}: ${JSON.stringify(value)}`);
  // Sorted by key, so that the text does not depend on the order in which cells were filled.
  const cellLines = [...cells]
    .sort(([one], [other]) => one - other)
    .map(([key, cell]) => `        "${nameOf(placeOf(key))}": ${writeCell(cell)}`);
  lines.push(`      "cells": {${cellLines.length > 0 ? `\n${cellLines.join(',\n')}\n      ` : ''}}`);
  return `    {\n${lines.join(',\n')}\n    }`;
}

const writtenFormats = new WeakMap<CellFormat, string>();

function writeCell({ input, format, comment }: CellContent): string {
  // Without its braces the format can be joined to the other fields: `{"fill":"#e8f0fe"}` becomes
  // `"fill":"#e8f0fe"`. An empty format leaves an empty text, which is dropped below, so a cell
  // without format and comment is written as its text alone.
  const fields = getOrCreate(writtenFormats, format, () => JSON.stringify(format).slice(1, -1));
  const text = JSON.stringify(input);
  const said = comment && `"comment":${JSON.stringify(comment)}`;
  const others = [fields, said].filter(Boolean);
  return others.length > 0 ? `{"input":${text},${others.join()}}` : text;
}

function writeRange({ start, end }: Range): string {
  return `${nameOf(start)}:${nameOf(end)}`;
}

function writeValidity({ range, ...validity }: Validity): object {
  return { range: writeRange(range), ...validity };
}

function writeAxis(properties: Sheet['properties'], name: AxisName): AxisRecord | undefined {
  const axis = properties[name];
  const usual = name === 'columns' ? usualColumnTwips : usualRowTwips;
  // The usual size is left out because `readAxis` starts from an axis that has it everywhere.
  const sizes = Object.fromEntries(
    axis.sizes.all.filter(({ value }) => value !== usual).map((run) => [writeSpan(run), run.value]),
  );
  const hidden = spansOf(axis.hidden);
  const groups = axis.groups.map((level) =>
    level.map(({ start, end, isCollapsed }: OutlineGroup) => ({ from: start + 1, to: end + 1, isCollapsed })),
  );
  const record = {
    ...(Object.keys(sizes).length > 0 && { sizes }),
    ...(hidden.length > 0 && { hidden }),
    ...(groups.length > 0 && { groups }),
  };
  // Undefined rather than an empty record, so that `writeSheet` drops the whole field.
  return Object.keys(record).length > 0 ? record : undefined;
}

function spansOf(flags: Runs<boolean>): string[] {
  return flags.all.filter(({ value }) => value).map(writeSpan);
}

function writeSpan({ start, end }: { start: number; end: number }): string {
  // The inverse of `readSpan`: start 0 and end 2 become "1-3", and 4 to 4 becomes "5".
  return start === end ? `${start + 1}` : `${start + 1}-${end + 1}`;
}
