import { intersectionOf, type Rectangle } from '../base/geometry';

interface Picture {
  readonly bitmap: ImageBitmap;
}

/** The rows of pixels of a part, or none where it lies outside the picture's area. */
function readRows({ bitmap }: Picture, area: Rectangle, part: Rectangle): Uint8ClampedArray[] {
  const shared = intersectionOf(area, part);
  if (!shared) return [];
  const scale = bitmap.width / area[2];
  const [x, y, ...size] = shared.map((twips) => twips * scale) as Rectangle;
  const [width, height] = size.map((pixels) => Math.max(1, Math.floor(pixels))) as [number, number];
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.drawImage(bitmap, x - area[0] * scale, y - area[1] * scale, width, height, 0, 0, width, height);
  const { data } = context.getImageData(0, 0, width, height);
  return Array.from({ length: height }, (_, row) => data.subarray(4 * width * row, 4 * width * (row + 1)));
}

function isSame(one: Uint8ClampedArray, other: Uint8ClampedArray): boolean {
  return one.every((value, index) => value === other[index]);
}

/** Whether two pictures of the same area look different in a part of that. */
export function looksOther(before: Picture, now: Picture, area: Rectangle, part: Rectangle): boolean {
  // What was far from the view has a small one.
  if (before.bitmap.width !== now.bitmap.width) return false;
  const rows = readRows(now, area, part);
  return readRows(before, area, part).some((row, index) => !isSame(row, rows[index]!));
}

/** Whether there is more in that part of a row of cells than their colours and the lines between them, which go from top to bottom. */
export function showsText(picture: Picture, area: Rectangle, part: Rectangle): boolean {
  const [first, ...rows] = readRows(picture, area, part);
  return rows.some((row) => !isSame(row, first!));
}
