/** Across and down, in CSS pixels. */
export interface Spot {
  x: number;
  y: number;
}

export interface SheetInView {
  /** How many times larger the document is than at 100 %. */
  scale: number;
  /** The document's pixel in the corner of the view. */
  topLeft: Spot;
  /** Where the part begins that scrolls. */
  split: Spot;
  /** What the headers take of the view. */
  headers: Spot;
  /** Where the cells end at the right. */
  rightPixels: number;
  isRightToLeft: boolean;
}

/** Where a point of the document is in the view; what is frozen does not scroll. */
export function placeInView(point: Spot, view: SheetInView): Spot {
  const { scale, topLeft, split, headers, rightPixels, isRightToLeft } = view;
  const x = scrolled(Math.abs(point.x * scale), topLeft.x, split.x);
  const y = scrolled(point.y * scale, topLeft.y, split.y);
  return { x: isRightToLeft ? rightPixels - x : x + headers.x, y: y + headers.y };
}

/** What would be out of sight before the view's start stays where the document has it. */
function scrolled(position: number, start: number, split: number): number {
  const moved = position - start;
  return position >= split && moved >= 0 ? moved : position;
}

/** A box that would reach out of its room opens to the other side, but not beyond the start. */
export function fitInto(
  { x, y }: Spot,
  box: { width: number; height: number },
  room: { width: number; height: number },
): Spot {
  return {
    x: x + box.width > room.width ? Math.max(0, x - box.width) : x,
    y: y + box.height > room.height ? Math.max(0, y - box.height) : y,
  };
}
