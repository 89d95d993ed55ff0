/** One axis of the view. All numbers are core pixels. */
export interface AxisView {
  /** All that can be scrolled through. */
  documentLength: number;
  /** Where in it the view begins. */
  documentStart: number;
  /** The room on the canvas that shows it. */
  start: number;
  length: number;
  /** The part of that room with frozen rows or columns. */
  frozenLength: number;
  /** Sheets that are smaller than the view begin where it does; other documents stand where the map has put them. */
  isSheet: boolean;
}

export interface ScrollBarPlace {
  /** The bar, as it is drawn. */
  start: number;
  length: number;
  railStart: number;
  railEnd: number;
  /** How far the document moves with each pixel that the bar moves. */
  ratio: number;
}

export const thicknessCssPixels = 12;
/** Where a bar has room of its own, with a little air on both sides. */
export const railCssPixels = 16;
const shortestCssPixels = 80;

/** The lowest and the highest `documentStart`. */
export function scrollRange(view: AxisView): [min: number, max: number] {
  const { documentLength, documentStart, length, isSheet } = view;
  const surplus = documentLength - length;
  if (surplus >= 0) return [0, Math.round(surplus)];
  return isSheet ? [0, 0] : [documentStart, documentStart];
}

/**
 * Undefined when there is no room for a bar, or no document yet. `pixelRatio` is a whole number, and `cutOff` what the
 * rail leaves free at its end.
 */
export function placeScrollBar(view: AxisView, pixelRatio: number, cutOff = 0): ScrollBarPlace | undefined {
  const { documentLength, documentStart, start, length, frozenLength } = view;
  const railStart = start + frozenLength;
  const railLength = length - frozenLength - cutOff;
  const exactSize = Math.round(railLength ** 2 / documentLength);
  const missing = Math.max(0, shortestCssPixels * pixelRatio - exactSize);
  // The longer the bar is made, the shorter its way.
  const way = railLength - missing;
  if (documentLength <= 0 || way <= 0) return undefined;

  const ratio = documentLength / way;
  // Half a thickness stays free at either end of the rail.
  const gap = (thicknessCssPixels * pixelRatio) / 2;
  return {
    start: Math.round(Math.max(0, documentStart) / ratio + gap + railStart),
    length: Math.min(exactSize + missing, railLength) - 2 * gap,
    railStart,
    railEnd: railStart + railLength,
    ratio,
  };
}
