import { Point } from '../../base/geometry';
import type { SheetLayer } from '../sheet-layer';

/** A cell that one sees. */
export interface SeenCell {
  column: number;
  row: number;
  /** The same for the same text, however high and on whatever colour it stands. Undefined in a blank cell. */
  look: number | undefined;
}

interface CellPlace {
  column: number;
  row: number;
  /** In pixels of the canvas. */
  corner: Point;
  size: Point;
}

/** Keeps what is on the screen, and reads its cells for whoever asks later. */
export function keepPicture(layer: SheetLayer): () => SeenCell[] {
  const { canvas } = layer.elements;
  const { width, height } = canvas;
  const context = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!;
  context.drawImage(canvas, 0, 0);
  const cells = cellsInSight(layer);
  return () => {
    const pixels = new Uint32Array(context.getImageData(0, 0, width, height).data.buffer);
    return cells.map(({ column, row, corner, size }) => ({
      ...{ column, row },
      look: lookOf(pixels, width, corner, size),
    }));
  };
}

function cellsInSight(layer: SheetLayer): CellPlace[] {
  const { painter, sheetGeometry: geometry, map } = layer;
  const { cell: own } = layer.cells.cursor;
  const frames = geometry && !painter.isZooming ? painter.paneFrames() : [];
  const start = painter.getTileSectionPos();
  // What stands at the edge of a cell, such as a line or somebody's cursor, is no text.
  const edge = new Point(1, 1)._multiplyBy(Math.ceil(2 * app.dpiScale));
  return frames.flatMap(({ area, origin }) => {
    const [first, last] = [area.min, area.max].map((place) => geometry!.getCellFromPos(place, 'corepixels'));
    const cells: CellPlace[] = [];
    for (let row = first!.y; row <= last!.y; row += 1)
      for (let column = first!.x; column <= last!.x; column += 1) {
        const rectangle = geometry!.getCellRect(column, row);
        // The user's own cell has a handle, and what they are typing.
        if (!area.contains(rectangle) || own.equals([column, row])) continue;
        const corner = rectangle.min.subtract(origin);
        if (layer.isSheetRTL()) corner.x = map.getSize().x * app.dpiScale - corner.x - rectangle.getSize().x;
        const size = rectangle.getSize()._subtract(edge.multiplyBy(2));
        cells.push({ column, row, corner: corner._add(start)._add(edge)._round(), size });
      }
    return cells;
  });
}

function lookOf(pixels: Uint32Array, width: number, { x, y }: Point, size: Point): number | undefined {
  const background = pixels[y * width + x + Math.round(size.x / 2)];
  let look: number | undefined;
  for (let line = y; line < y + size.y; line += 1) {
    const start = line * width + x;
    let marks = 0;
    for (let at = 0; at < size.x; at += 1)
      if (pixels[start + at] !== background) marks = Math.imul(marks ^ (at + 1), 0x01000193);
    if (marks !== 0) look = Math.imul((look ?? 1) ^ marks, 0x01000193);
  }
  return look;
}
