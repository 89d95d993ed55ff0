import type { PaperPage } from '../shared/pdf';
import { twipsPerPixel } from '../shared/rectangle';
import type { Sheet } from './model/sheet';
import type { SheetDocument } from './model/sheet-document';
import { withPictureEnds } from './model/sheet-pictures';
import { SheetPainter } from './sheet-painter';

/** In pixels, as on the screen at 100 %. */
const paper = { width: 816, height: 1056, margin: 60 };
/** A single note far out in a sheet is no reason to print all that lies before it. */
const mostPrinted = { column: 30, row: 5000 };

/** Every sheet that isn't hidden, as wide as a page and on as many as it needs. */
export function* paperPagesOf(document: SheetDocument): Iterable<PaperPage> {
  for (const sheet of document.sheets) if (!sheet.properties.isHidden) yield* pagesOf(document, sheet);
}

function* pagesOf(document: SheetDocument, sheet: Sheet): Iterable<PaperPage> {
  const end = withPictureEnds(sheet, sheet.writtenRange.end);
  const columns = sheet.properties.columns.layoutAt(twipsPerPixel);
  const rows = sheet.properties.rows.layoutAt(twipsPerPixel);
  const width = columns.positionOf(Math.min(end.column, mostPrinted.column) + 1);
  const last = rows.positionOf(Math.min(end.row, mostPrinted.row) + 1);
  const scale = Math.min(1, (paper.width - 2 * paper.margin) / width);
  const room = Math.floor((paper.height - 2 * paper.margin) / scale);
  for (let next = 0; next < last || next === 0;) {
    const top = next;
    // No row is cut in two, unless it is longer than a page.
    const cut = top + room < last ? rows.positionOf(rows.indexAt(top + room)) : last;
    next = cut > top ? cut : top + room;
    const height = next - top;
    const size = { widthPixels: width, heightPixels: height };
    const twips = { widthTwips: width * twipsPerPixel, heightTwips: height * twipsPerPixel };
    const tile = { part: document.sheets.indexOf(sheet), x: 0, y: top * twipsPerPixel, ...size, ...twips };
    yield {
      width: paper.width * twipsPerPixel,
      height: paper.height * twipsPerPixel,
      paint: (context) => {
        context.scale(twipsPerPixel, twipsPerPixel);
        context.translate(paper.margin, paper.margin);
        context.scale(scale, scale);
        // The borders of the first cells lie on the line before them.
        context.beginPath();
        context.rect(-1, -1, width + 1, height + 1);
        context.clip();
        new SheetPainter(document, sheet, tile, context).paint({ isOnPaper: true });
      },
    };
  }
}
