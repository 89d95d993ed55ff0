import type { CanvasSection } from '../../canvas/canvas-section';
import type { SheetLayer } from '../sheet-layer';

/** What of the rows or columns is in view, in core pixels of the document. Headers follow the frames of a zoom by it. */
export interface AxisView {
  /** The place at which the cells would begin if nothing was frozen. */
  start: number;
  /** Where the frozen ones end. */
  split: number;
  /** Of the zoom's frame, relative to the zoom before. */
  scale: number;
}

export function axisViewOf(
  { documentTopLeft }: Pick<CanvasSection, 'documentTopLeft'>,
  { painter }: SheetLayer,
  isColumn: boolean,
): AxisView {
  const axis = isColumn ? 'x' : 'y';
  const split = Math.round(painter.getSplitPos()[axis]);
  const frame = painter.isZooming ? painter.paneFrames().at(-1) : undefined;
  if (frame) return { start: frame.origin[axis], split, scale: frame.scale };
  return { start: documentTopLeft[isColumn ? 0 : 1], split, scale: 1 };
}
