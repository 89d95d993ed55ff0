import { intersectionOf, type Rectangle } from '../base/geometry';

interface Picture {
  readonly bitmap: ImageBitmap;
}

/** Whether two pictures of the same area look different in a part of that. */
export function looksOther(before: Picture, now: Picture, area: Rectangle, part: Rectangle): boolean {
  const shared = intersectionOf(area, part);
  if (!shared) return false;
  const read = ({ bitmap }: Picture): Uint8ClampedArray => {
    const scale = bitmap.width / area[2];
    const [x, y, width, height] = shared.map((twips) => twips * scale) as Rectangle;
    const size = [Math.ceil(width), Math.ceil(height)] as const;
    const canvas = Object.assign(document.createElement('canvas'), { width: size[0], height: size[1] });
    const context = canvas.getContext('2d', { willReadFrequently: true })!;
    context.drawImage(bitmap, x - area[0] * scale, y - area[1] * scale, ...size, 0, 0, ...size);
    return context.getImageData(0, 0, ...size).data;
  };
  const [one, other] = [read(before), read(now)];
  // What was far from the view has a small one.
  return one.length === other.length && one.some((value, index) => value !== other[index]);
}
