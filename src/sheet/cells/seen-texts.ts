import { Point } from '../../base/geometry';
import type { SheetLayer } from '../sheet-layer';

/**
 * What one sees of a sheet, without figures, which may be calculated. The look is the same for the same text, however high and on whatever
 * colour it stands.
 */
export type SeenTexts = { row: number; look: number }[];

interface CellPlace {
  row: number;
  /** In pixels of the canvas. */
  corner: Point;
  size: Point;
}

/** Keeps what is on the screen, and reads it once, should somebody ask. */
export function keepPicture(layer: SheetLayer): () => SeenTexts {
  const { canvas } = layer.elements;
  const { width, height } = canvas;
  // A frame that the host page hides shows nothing.
  if (width * height === 0) return () => [];
  const copy = Object.assign(document.createElement('canvas'), { width, height });
  const context = copy.getContext('2d')!;
  context.drawImage(canvas, 0, 0);
  const cells = cellsInSight(layer);
  const isMirrored = layer.isSheetRTL();
  return () => {
    const pixels = new Uint32Array(context.getImageData(0, 0, width, height).data.buffer);
    // It would keep its memory for a while.
    copy.width = 0;
    return cells.flatMap(({ row, corner, size }) => {
      const look = lookOfText(pixels, width, { corner, size, isMirrored });
      return look === undefined ? [] : [{ row, look }];
    });
  };
}

function cellsInSight(layer: SheetLayer): CellPlace[] {
  const { painter, sheetGeometry: geometry, map } = layer;
  const frames = geometry && !painter.isZooming ? painter.paneFrames() : [];
  const start = painter.getTileSectionPos();
  // What stands at the edge of a cell, such as a line or somebody's cursor, is no text.
  const edge = new Point(1, 1)._multiplyBy(Math.ceil(2 * app.dpiScale));
  // A text begins at the other side.
  const handle = new Point(2 * edge.x, 0);
  return frames.flatMap(({ area, origin }) => {
    const [first, last] = [area.min, area.max].map((place) => geometry!.getCellFromPos(place, 'corepixels'));
    const cells: CellPlace[] = [];
    for (let row = first!.y; row <= last!.y; row += 1)
      for (let column = first!.x; column <= last!.x; column += 1) {
        const rectangle = geometry!.getCellRect(column, row);
        if (!area.contains(rectangle)) continue;
        const corner = rectangle.min.subtract(origin);
        const size = rectangle.getSize()._subtract(edge.multiplyBy(2))._subtract(handle);
        if (layer.isSheetRTL()) corner.x = map.getSize().x * app.dpiScale - corner.x - size.x - 2 * edge.x;
        cells.push({ row, corner: corner._add(start)._add(edge)._round(), size });
      }
    return cells;
  });
}

interface CellPicture {
  corner: Point;
  size: Point;
  isMirrored: boolean;
}

/** Undefined for a blank cell, and where it stands at the end, as figures do. */
function lookOfText(
  pixels: Uint32Array,
  width: number,
  { corner: { x, y }, size, isMirrored }: CellPicture,
): number | undefined {
  const background = pixels[y * width + x + Math.round(size.x / 2)];
  let look = 0;
  let [first, last] = [size.x, 0];
  for (let line = y; line < y + size.y; line += 1) {
    const start = line * width + x;
    let marks = 0;
    for (let at = 0; at < size.x; at += 1) {
      if (pixels[start + at] === background) continue;
      marks = Math.imul(marks ^ (at + 1), 0x01000193);
      first = Math.min(first, at);
      last = at;
    }
    if (marks !== 0) look = Math.imul(look ^ marks, 0x01000193);
  }
  const distance = isMirrored ? size.x - last : first;
  return distance < size.x / 5 ? look : undefined;
}
