import {
  checkRecord,
  isColour,
  isNumber,
  isOneOf,
  isPositive,
  isRecord,
  isText,
  isTruth,
} from '../../shared/checks';
import { isComment } from '../../shared/comments';
import { getOrCreate } from '../../shared/get-or-create';
import { readPictures, withPictures } from '../../shared/pictures';
import type { Axis, OutlineGroup } from './axis';
import { type CellContent, type CellFormat, emptyCell } from './cell';
import { cellCountOf, keyOf, nameOf, placeOf, placesIn, type Range, readRange } from './places';
import type { Runs } from './runs';
import { type Filter, Sheet, usualColumnTwips, usualRowTwips, type Validity } from './sheet';
import type { SheetPicture } from './sheet-pictures';
import type { AxisName } from './moved-index';

/** How long a JSON file may make a list of sizes or the like. */
const isCount = (value: unknown): boolean => Number.isInteger(value) && Number(value) >= 0;
const isList = Array.isArray;

const formatChecks = {
  font: isText,
  size: (value: unknown) => isPositive(value) && Number(value) <= 200,
  bold: isTruth,
  italic: isTruth,
  underline: isTruth,
  strikeout: isTruth,
  color: isColour,
  fill: isColour,
  align: isOneOf(['left', 'center', 'right', 'justify']),
  verticalAlign: isOneOf(['top', 'middle', 'bottom']),
  wrap: isTruth,
  indent: isNumber,
  borderTop: isColour,
  borderRight: isColour,
  borderBottom: isColour,
  borderLeft: isColour,
  number: isOneOf(['number', 'percent', 'currency', 'date', 'text']),
  currency: isOneOf(['$', '£']),
  decimals: (value: unknown) => isCount(value) && Number(value) <= 20,
  thousands: isTruth,
} satisfies Record<keyof CellFormat, unknown>;

/** All that the ranges of a file may fill. A few letters could name more cells than there is memory for. */
const mostCellsInRanges = 1_000_000;

/** An empty file is a spreadsheet with one empty sheet. Fails for a damaged one. */
export function readSheetFile(json: string): Sheet[] {
  if (json === '') return [Sheet.named('Sheet1')];
  const file: unknown = JSON.parse(json);
  readPictures(file);
  const sheets = isRecord(file) ? file.sheets : undefined;
  if (!isList(sheets) || sheets.length === 0) throw new Error('There are no sheets.');
  let cellsInRanges = 0;
  for (const name of sheets.flatMap((sheet) => Object.keys((isRecord(sheet) && sheet.cells) || {}))) {
    const range = name.includes(':') ? readRange(name) : undefined;
    if (range) cellsInRanges += cellCountOf(range);
  }
  if (cellsInRanges > mostCellsInRanges) throw new Error('The ranges have too many cells.');
  return sheets.map(readSheet);
}

function readSheet(record: unknown, index: number): Sheet {
  const place = `sheet ${index + 1}`;
  const checks = { name: isText, isHidden: isTruth, isRightToLeft: isTruth, cells: isRecord };
  const read = checkRecord(record, place, checks, ['name']);
  const sheet = Sheet.named(String(read.name));
  const { properties } = sheet;
  properties.isHidden = read.isHidden === true;
  properties.isRightToLeft = read.isRightToLeft === true;
  properties.columns = readAxis(properties.columns, read.columns, `${place}'s columns`);
  properties.rows = readAxis(properties.rows, read.rows, `${place}'s rows`);
  if (isRecord(read.frozen)) {
    const { columns = 0, rows = 0 } = checkRecord(read.frozen, place, { columns: isCount, rows: isCount });
    properties.frozen = { column: Number(columns), row: Number(rows) };
  }
  properties.filter = readFilter(read.filter, place);
  properties.validities = isList(read.validities)
    ? read.validities.map((validity) => readValidity(validity, place))
    : [];
  properties.pictures = isList(read.pictures)
    ? read.pictures.map((picture) => readPicture(picture, place))
    : [];
  for (const [name, cell] of Object.entries(read.cells ?? {}))
    for (const [key, content] of readCells(name, cell, place)) sheet.cells.set(key, content);
  return sheet;
}

/**
 * A cell is its text alone, or a record with its format, as in `"A1:C1": { "input": "", "fill": "#e8f0fe" }`. A range has the
 * same in all its cells.
 */
function readCells(name: string, cell: unknown, place: string): [number, CellContent][] {
  const range = readRange(name);
  if (!range) throw new Error(`The ${place} has a cell "${name}".`);
  const {
    input = '',
    comment,
    ...format
  }: Record<string, unknown> = isRecord(cell) ? cell : { input: String(cell) };
  if (!isText(input)) throw new Error(`The cell ${name} has no text.`);
  if (comment !== undefined && !isComment(comment)) throw new Error(`The cell ${name} has no good comment.`);
  const said = comment ? { comment: comment as CellContent['comment'] } : {};
  const known = isRecord(cell) ? readFormat(format, name) : emptyCell.format;
  return Array.from(placesIn(range), (at) => [keyOf(at), { input: String(input), format: known, ...said }]);
}

const knownFormats = new Map<string, CellFormat>();

/** A long table has thousands of cells that look the same. They share one record, which is checked once. */
function readFormat(record: object, name: string): CellFormat {
  return getOrCreate(knownFormats, JSON.stringify(record), () =>
    checkRecord(record, `cell ${name}`, formatChecks),
  );
}

interface AxisRecord {
  sizes?: Record<string, number>;
  hidden?: string[];
  groups?: { from: number; to: number; isCollapsed?: boolean }[][];
}

/** Rows and columns are counted from 1, as users see them: `{ "sizes": { "1-3": 900 }, "hidden": ["5-9"] }`. */
function readAxis(axis: Axis, record: unknown, place: string): Axis {
  if (!isRecord(record)) return axis;
  const { sizes = {}, hidden = [], groups = [] } = record as AxisRecord;
  let read = axis;
  for (const [name, size] of Object.entries(sizes)) {
    if (!isCount(size)) throw new Error(`The ${place} have a size ${size}.`);
    const [start, end] = readSpan(name, place);
    read = read.with({ sizes: read.sizes.with(start, end, () => size) });
  }
  for (const name of hidden) {
    const [start, end] = readSpan(name, place);
    read = read.with({ hidden: read.hidden.with(start, end, () => true) });
  }
  const readGroup = ({
    from,
    to,
    isCollapsed = false,
  }: {
    from: number;
    to: number;
    isCollapsed?: boolean;
  }) => ({
    start: from - 1,
    end: to - 1,
    isCollapsed,
  });
  return read.with({ groups: groups.map((level) => level.map(readGroup)) });
}

function readSpan(name: string, place: string): [start: number, end: number] {
  const [from = NaN, to = from] = name.split('-').map(Number);
  if (!isCount(from) || !isCount(to) || from < 1) throw new Error(`The ${place} have "${name}".`);
  return [from - 1, to - 1];
}

function readFilter(record: unknown, place: string): Filter | undefined {
  if (!isRecord(record)) return undefined;
  const range = readRange(String(record.range));
  if (!range) throw new Error(`The ${place} has a filter without a range.`);
  const leftOut = isRecord(record.leftOut) ? record.leftOut : {};
  if (!Object.values(leftOut).every((texts) => isList(texts) && texts.every(isText)))
    throw new Error(`The ${place} has a filter that leaves out something else than texts.`);
  return { range, leftOut: leftOut as Filter['leftOut'] };
}

function readValidity(record: unknown, place: string): Validity {
  const { range, list, title, help } = checkRecord(record, place, {
    list: isList,
    title: isText,
    help: isText,
  });
  const cells = readRange(String(range));
  if (!cells) throw new Error(`The ${place} has a validity without a range.`);
  return { range: cells, list, title, help } as Validity;
}

function readPicture(record: unknown, place: string): SheetPicture {
  const checks = {
    id: isText,
    picture: isText,
    x: isNumber,
    y: isNumber,
    width: isPositive,
    height: isPositive,
  };
  const { cell, ...picture } = checkRecord(record, `${place}'s picture`, checks, Object.keys(checks));
  const range = readRange(String(cell));
  if (!range) throw new Error(`The ${place} has a picture without a cell.`);
  return { ...picture, cell: range.start } as SheetPicture;
}

/** The names of the sheets, for the start page. */
export function describeSheets(json: string): string {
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
  const cellLines = [...cells]
    .sort(([one], [other]) => one - other)
    .map(([key, cell]) => `        "${nameOf(placeOf(key))}": ${writeCell(cell)}`);
  lines.push(`      "cells": {${cellLines.length > 0 ? `\n${cellLines.join(',\n')}\n      ` : ''}}`);
  return `    {\n${lines.join(',\n')}\n    }`;
}

const writtenFormats = new WeakMap<CellFormat, string>();

function writeCell({ input, format, comment }: CellContent): string {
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
  return Object.keys(record).length > 0 ? record : undefined;
}

function spansOf(flags: Runs<boolean>): string[] {
  return flags.all.filter(({ value }) => value).map(writeSpan);
}

function writeSpan({ start, end }: { start: number; end: number }): string {
  return start === end ? `${start + 1}` : `${start + 1}-${end + 1}`;
}
