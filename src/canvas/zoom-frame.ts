import { Bounds, Point } from '../base/geometry';
import type { PaintContext } from './painter';

type Axis = 'x' | 'y';

/** How a pane's part of the document is drawn: a point of it, `p`, goes to `(p - origin) * scale` in the section. */
export interface PaneFrame {
  scale: number;
  origin: Point;
  /** What of the document is in sight, in core pixels at the map's zoom, like `p` and `origin`. */
  area: Bounds;
}

/** One moment of a zoom. */
export interface ZoomFrame {
  /** Relative to the map's zoom. */
  scale: number;
  /** What keeps its place on the screen. */
  fixedPoint: Point;
  /** Otherwise a point outside the pane that scrolls, such as a frozen one, stands for that pane's corner. */
  mayLieOutside?: boolean;
  /** The view stays within a document of this size; one that is smaller than the view stands in its middle. */
  documentSize?: Point;
}

/** Frozen rows and columns grow and shrink in their place, and what scrolls makes room for them. */
export function paneInZoom(pane: Bounds, context: PaintContext, zoom: ZoomFrame): PaneFrame {
  const x = alongAxis('x', pane, context, zoom);
  const y = alongAxis('y', pane, context, zoom);
  return {
    scale: zoom.scale,
    origin: new Point(x.origin, y.origin),
    area: new Bounds([x.start, y.start], [x.end, y.end]),
  };
}

/** The same without a zoom. */
export function paneAtRest(pane: Bounds, { viewBounds, splitPos }: PaintContext): PaneFrame {
  const origin = new Point(
    isFrozen('x', pane, splitPos) ? 0 : viewBounds.min.x,
    isFrozen('y', pane, splitPos) ? 0 : viewBounds.min.y,
  )._round();
  const area = pane.clone();
  area.round();
  return { scale: 1, origin, area };
}

function isFrozen(axis: Axis, pane: Bounds, splitPos: Point): boolean {
  return splitPos[axis] > 0 && pane.min[axis] === 0;
}

function alongAxis(
  axis: Axis,
  pane: Bounds,
  { viewBounds, splitPos }: PaintContext,
  { scale, fixedPoint, mayLieOutside, documentSize }: ZoomFrame,
): { origin: number; start: number; end: number } {
  const split = splitPos[axis];
  if (isFrozen(axis, pane, splitPos)) return { origin: 0, start: 0, end: split };
  const from = pane.min[axis];
  const viewSize = viewBounds.max[axis] - viewBounds.min[axis];
  let origin: number;
  if (documentSize) {
    const wanted = fixedPoint[axis] - (fixedPoint[axis] - from) / scale;
    origin = keepInside(wanted * scale, viewSize, documentSize[axis] * scale) / scale;
  } else {
    const isInPane = fixedPoint[axis] >= from && fixedPoint[axis] <= pane.max[axis];
    const fixed = isInPane || mayLieOutside ? fixedPoint[axis] : from;
    origin = Math.max(0, fixed - (fixed - from) / scale - split);
  }
  // The map's view starts at a whole CSS pixel, and tiles are drawn at whole core pixels. With frames that do the same,
  // the last one is exactly what the view will be.
  const corner = Math.round((origin * scale) / app.dpiScale) * app.dpiScale;
  origin = Math.round(corner) / scale;
  return { origin, start: origin + split, end: origin + viewSize / scale };
}

function keepInside(start: number, viewSize: number, documentSize: number): number {
  if (documentSize <= viewSize) return (documentSize - viewSize) / 2;
  return Math.max(0, Math.min(documentSize - viewSize, start));
}
