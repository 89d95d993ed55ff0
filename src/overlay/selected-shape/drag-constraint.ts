import type { Point } from '../../base/geometry';

/** Keeps a drag from going just anywhere. */
export interface DragConstraint {
  dragMethod?: string;
  /** A preview for this drag. */
  svg?: string;
}

/** A segment of a pie chart slides out of the pie and back. */
export interface PieSlide extends DragConstraint {
  /** How far out it is, from 0 to 1. */
  initialOffset: number;
  /** The way from 0 to 1 in CSS pixels, and its squared length. */
  dragDirection: Point;
  range2: number;
}

export function isPieSlide(constraint: DragConstraint | undefined): constraint is PieSlide {
  return constraint?.dragMethod === 'PieSegmentDragging';
}
