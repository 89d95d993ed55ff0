import type { SKRSContext2D } from '@napi-rs/canvas';
import type { PaperPage } from '../shared/pdf';
import { twipsPerPixel } from '../shared/rectangle';
import type { AxisLayout } from './model/axis-layout';
import { type Place, placeOf } from './model/places';
import { firstIndexWhere } from './model/runs';
import type { Sheet } from './model/sheet';
import type { SheetDocument } from './model/sheet-document';
import { endOfPicture, withPictureEnds } from './model/sheet-pictures';
import { SheetPainter } from './sheet-painter';

/** In pixels, as on the screen at 100 %. */
const paper = { width: 816, height: 1056, margin: 60 };

/** The columns, or rows, that a page has room for: where they begin, and how long they are together. */
interface Piece {
  start: number;
  length: number;
}

/** Every sheet that isn't hidden, on as many pages as it needs. */
export function* paperPagesOf(document: SheetDocument): Iterable<PaperPage> {
  const shown = document.sheets.filter(({ properties }) => !properties.isHidden);
  const written = shown.filter(({ cells, properties }) => cells.size + properties.pictures.length > 0);
  // A file without pages could not be opened.
  for (const sheet of written.length > 0 ? written : shown.slice(0, 1)) yield* pagesOf(document, sheet);
}

function* pagesOf(document: SheetDocument, sheet: Sheet): Iterable<PaperPage> {
  const end = withPictureEnds(sheet, sheet.writtenRange.end);
  const columns = sheet.properties.columns.layoutAt(twipsPerPixel);
  const rows = sheet.properties.rows.layoutAt(twipsPerPixel);
  // A table that is too wide for an upright page often fits on a turned one.
  const isTurned = columns.positionOf(end.column + 1) > paper.width - 2 * paper.margin;
  const [width, height] = isTurned ? [paper.height, paper.width] : [paper.width, paper.height];
  const across = split(columns, end.column, width - 2 * paper.margin);
  const down = split(rows, end.row, height - 2 * paper.margin);
  for (const [row, column] of pagesInUse(sheet, rows, columns, down, across))
    yield {
      width: width * twipsPerPixel,
      height: height * twipsPerPixel,
      paint: (context) => {
        context.scale(twipsPerPixel, twipsPerPixel);
        context.translate(paper.margin, paper.margin);
        paintPiece(context, document, sheet, across[column]!, down[row]!);
      },
    };
}

/** A single note far down in a sheet is no reason to print all the empty pages before it. */
function pagesInUse(
  sheet: Sheet,
  rows: AxisLayout,
  columns: AxisLayout,
  down: Piece[],
  across: Piece[],
): [row: number, column: number][] {
  const used = new Set([0]);
  const use = (place: Place): void => {
    const row = pieceAt(down, rows.positionOf(place.row));
    used.add(row * across.length + pieceAt(across, columns.positionOf(place.column)));
  };
  for (const [key, { input }] of sheet.cells) if (input) use(placeOf(key));
  for (const picture of sheet.properties.pictures) {
    const { column, row } = endOfPicture(sheet, picture);
    // It may lie across the corner of four pages.
    for (const place of [
      picture.cell,
      { ...picture.cell, column },
      { ...picture.cell, row },
      { column, row },
    ])
      use(place);
  }
  return [...used]
    .sort((a, b) => a - b)
    .map((page) => [Math.floor(page / across.length), page % across.length]);
}

function pieceAt(pieces: Piece[], position: number): number {
  return Math.max(0, firstIndexWhere(pieces.length, (i) => pieces[i]!.start > position) - 1);
}

function paintPiece(
  context: SKRSContext2D,
  document: SheetDocument,
  sheet: Sheet,
  across: Piece,
  down: Piece,
): void {
  context.beginPath();
  // The borders of the first cells lie on the line before them.
  context.rect(-1, -1, across.length + 1, down.length + 1);
  context.clip();
  if (sheet.properties.isRightToLeft) {
    context.translate(across.length, 0);
    context.scale(-1, 1);
  }
  const tile = {
    part: document.sheets.indexOf(sheet),
    x: across.start * twipsPerPixel,
    y: down.start * twipsPerPixel,
    widthPixels: across.length,
    heightPixels: down.length,
    widthTwips: across.length * twipsPerPixel,
    heightTwips: down.length * twipsPerPixel,
  };
  new SheetPainter(document, sheet, tile, context).paint({ isOnPaper: true });
}

/** No cell is cut in two, unless it is longer than a page. */
function split(layout: AxisLayout, last: number, room: number): Piece[] {
  const end = layout.positionOf(last + 1);
  const pieces: Piece[] = [];
  let start = 0;
  do {
    const cut = layout.positionOf(layout.indexAt(start + room));
    const next = end - start <= room ? end : cut > start ? cut : start + room;
    pieces.push({ start, length: next - start });
    start = next;
  } while (start < end);
  return pieces;
}
