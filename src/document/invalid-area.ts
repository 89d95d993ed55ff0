import { Bounds, Point, readWholeNumbers } from '../base/geometry';

/** Where the document has changed, in twips. */
export interface InvalidArea {
  part: number;
  area: Bounds;
}

/** Older cores write only the four numbers of the rectangle, which is then in the part that is shown. */
export function readInvalidArea(message: string, shownPart: number): InvalidArea {
  const command = app.socket!.parseServerCmd(message);
  if (command.x === undefined || command.y === undefined || command.part === undefined) {
    const [x = 0, y = 0, width = 0, height = 0] = readWholeNumbers(message);
    return { part: shownPart, area: areaOf(x, y, width, height) };
  }
  const { part, x, y, width = 0, height = 0 } = command;
  return { part, area: areaOf(x, y, width, height) };
}

function areaOf(x: number, y: number, width: number, height: number): Bounds {
  return new Bounds(new Point(x, y), new Point(x + width, y + height));
}
