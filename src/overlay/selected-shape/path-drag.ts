import { Point } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import { isPieSlide, type DragConstraint, type PieSlide } from './drag-constraint';
import { locateFrom } from './locate-from';

/** One drag of a shape: how far it has come. */
export class PathDrag {
  /** The shape has left its place. */
  moved = false;
  /** Where the pointer is, in layer pixels. */
  readonly locate: (pointer: MouseEvent) => Point;
  private readonly start: Point;
  /** From the shape's place to where it is now, in layer pixels. */
  readonly way = new Point(0, 0);
  /** Up to where the pointer's way has been used. */
  private last: Point;

  constructor(
    map: DocumentMap,
    readonly press: MouseEvent,
    private readonly constraint: DragConstraint | undefined,
  ) {
    this.locate = locateFrom(map, press);
    this.start = this.locate(press);
    this.last = this.start;
  }

  /** Tells whether the shape has moved. */
  move(event: MouseEvent): boolean {
    const pointer = this.locate(event);
    const step = isPieSlide(this.constraint)
      ? this.stepAlong(this.constraint, pointer)
      : pointer.subtract(this.last);
    if (!step.x && !step.y) return false;
    this.last = this.last.add(step);
    this.way._add(step);
    this.moved = true;
    return true;
  }

  /** A step that leads out of the range is not made at all. */
  private stepAlong({ initialOffset, dragDirection, range2 }: PieSlide, pointer: Point): Point {
    // A way without a length leads nowhere.
    const partOf = ({ x, y }: Point): number => (x * dragDirection.x + y * dragDirection.y) / range2 || 0;
    const step = partOf(pointer.subtract(this.last));
    const offset = initialOffset + partOf(pointer.subtract(this.start));
    const isOutward = (offset < 0 && step < 0) || (offset > 1 && step > 0);
    return isOutward ? new Point(0, 0) : dragDirection.multiplyBy(step);
  }
}
