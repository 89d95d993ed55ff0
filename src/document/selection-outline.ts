import { Bounds } from '../base/geometry';
import type { PointSet } from '../overlay/on-canvas/point-set';
import { outlineRectangles } from '../overlay/on-canvas/rectangle-outlines';
import type { CanvasTileLayer } from './canvas-tile-layer';

/** What every document but a sheet makes of the rectangles of a selection; "EMPTY" has none. */
export function readSelectionRectangles(text: string): Bounds[] {
  if (typeof text === 'string') return Bounds.parseArray(text) ?? [];
  app.console.error('invalid text selection message');
  return [];
}

/** One line around rectangles in twips that touch, in core pixels. */
export function outlineOf(rectangles: readonly Bounds[], layer: CanvasTileLayer): PointSet {
  return outlineRectangles(
    rectangles.map((rectangle) => rectangle.getPointArray()),
    (corner) => layer.twipsToCorePixels(corner)._round(),
  );
}
