import type { Rectangle } from '../base/geometry';

/** The pieces of an area that nothing covers. They don't overlap. */
export function findUncovered(area: Rectangle, covers: readonly Rectangle[]): Rectangle[] {
  let pieces = [area];
  for (const cover of covers) pieces = pieces.flatMap((piece) => cutOut(piece, cover));
  return pieces;
}

/** What is left above, below, to the left and to the right. */
function cutOut(piece: Rectangle, cover: Rectangle): Rectangle[] {
  const [x, y, width, height] = piece;
  const left = Math.max(x, cover[0]);
  const top = Math.max(y, cover[1]);
  const right = Math.min(x + width, cover[0] + cover[2]);
  const bottom = Math.min(y + height, cover[1] + cover[3]);
  if (left >= right || top >= bottom) return [piece];
  const around: Rectangle[] = [
    [x, y, width, top - y],
    [x, bottom, width, y + height - bottom],
    [x, top, left - x, bottom - top],
    [right, top, x + width - right, bottom - top],
  ];
  return around.filter((rest) => rest[2] > 0 && rest[3] > 0);
}

/** Makes few large rectangles of those that stand row by row side by side, as tiles do. */
export function joinNeighbours(rectangles: readonly Rectangle[]): Rectangle[] {
  const rows: Rectangle[] = [];
  for (const [x, y, width, height] of rectangles) {
    const last = rows.at(-1);
    if (last && last[1] === y && last[3] === height && last[0] + last[2] === x) last[2] += width;
    else rows.push([x, y, width, height]);
  }
  const joined: Rectangle[] = [];
  for (const row of rows) {
    const above = joined.find(
      ([x, y, width, height]) => x === row[0] && width === row[2] && y + height === row[1],
    );
    if (above) above[3] += row[3];
    else joined.push(row);
  }
  return joined;
}
