import { isDeepStrictEqual } from 'node:util';
import type { Rectangle } from '../../shared/rectangle';
import type { AxisLayout } from './axis-layout';
import { type AxisName, moveIndex, nameAlong } from './moved-index';
import type { Place } from './places';
import type { Sheet } from './sheet';
import type { Step } from './steps';

/** Lies over the cells, and goes along with the one that its corner is in. */
export interface SheetPicture {
  /** Stays the same wherever it is moved. */
  id: string;
  /** The name of what it shows. */
  picture: string;
  cell: Place;
  /** How far in the cell it begins, in twips as all lengths here. */
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Where columns and rows are: exactly, or in the whole pixels of a zoom. */
export interface SheetLayout {
  columns: AxisLayout;
  rows: AxisLayout;
  twipsPerPixel: { x: number; y: number };
}

export function exactLayoutOf({ properties }: Sheet): SheetLayout {
  const { columns, rows } = properties;
  return { columns: columns.layoutAt(), rows: rows.layoutAt(), twipsPerPixel: { x: 1, y: 1 } };
}

export function areaOfPicture(
  picture: SheetPicture,
  { columns, rows, twipsPerPixel }: SheetLayout,
): Rectangle {
  const { cell, x, y, width, height } = picture;
  return {
    x: Math.round(columns.positionOf(cell.column) * twipsPerPixel.x) + x,
    y: Math.round(rows.positionOf(cell.row) * twipsPerPixel.y) + y,
    width,
    height,
  };
}

/** The same picture with its corner elsewhere. */
export function movePicture(
  picture: SheetPicture,
  to: { x: number; y: number },
  { columns, rows, twipsPerPixel }: SheetLayout,
): SheetPicture {
  const [x, y] = [Math.max(0, to.x), Math.max(0, to.y)];
  const cell = { column: columns.indexAt(x / twipsPerPixel.x), row: rows.indexAt(y / twipsPerPixel.y) };
  return {
    ...picture,
    cell,
    x: Math.max(0, Math.round(x - columns.positionOf(cell.column) * twipsPerPixel.x)),
    y: Math.max(0, Math.round(y - rows.positionOf(cell.row) * twipsPerPixel.y)),
  };
}

/** The last cell that it covers. */
export function endOfPicture(sheet: Sheet, picture: SheetPicture): Place {
  const layout = exactLayoutOf(sheet);
  const { x, y, width, height } = areaOfPicture(picture, layout);
  return { column: layout.columns.indexAt(x + width), row: layout.rows.indexAt(y + height) };
}

/** What is in use of a sheet when its pictures count, too. */
export function withPictureEnds(sheet: Sheet, end: Place): Place {
  const ends = sheet.properties.pictures.map((picture) => endOfPicture(sheet, picture));
  return {
    column: Math.max(end.column, ...ends.map(({ column }) => column)),
    row: Math.max(end.row, ...ends.map(({ row }) => row)),
  };
}

export type PictureStep = Step & { kind: 'picture' };

/** Leaves a picture as it is that others have moved or removed since. */
export function changePicture(step: PictureStep): PictureStep | undefined {
  const { sheet, before, after } = step;
  const { pictures } = sheet.properties;
  const id = (before ?? after)?.id;
  const index = pictures.findIndex((picture) => picture.id === id);
  if (!isDeepStrictEqual(pictures[index], before)) return undefined;
  if (!after) sheet.properties.pictures = pictures.toSpliced(index, 1);
  else sheet.properties.pictures = before ? pictures.with(index, after) : [...pictures, after];
  return step;
}

/** Where a picture is after rows or columns have come or gone. */
export function followCells(picture: SheetPicture, axis: AxisName, at: number, by: number): SheetPicture {
  const name = nameAlong[axis];
  const index = moveIndex(picture.cell[name], at, by) ?? at;
  return index === picture.cell[name] ? picture : { ...picture, cell: { ...picture.cell, [name]: index } };
}
