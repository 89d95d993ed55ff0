import { Bounds } from '../../base/geometry';
import type { PathOptions } from './path';
import { PathGroup } from './path-group';
import type { PointSet } from './point-set';
import { CanvasRectangle } from './rectangle';

const farEdgeCorePixels = 1_000_000;

/** Darkens everything around an object that is edited in its place. */
export class DarkOverlay extends PathGroup {
  private readonly rectangles: CanvasRectangle[];

  constructor(pointSet: PointSet, options: PathOptions) {
    const rectangles = Array.from(
      { length: 4 },
      () => new CanvasRectangle(new Bounds([0, 0], [0, 1]), options),
    );
    super(rectangles);
    this.rectangles = rectangles;
    this.setPointSet(pointSet);
  }

  /** Anything but a single rectangle takes the darkness away. */
  setPointSet(pointSet: PointSet): void {
    const [topLeft, , bottomRight] = pointSet.getPointArray() ?? [];
    const bands = topLeft && bottomRight ? bandsAround(new Bounds(topLeft, bottomRight)) : undefined;
    for (const [i, rectangle] of this.rectangles.entries())
      rectangle.setBounds(bands ? reachingFarOut(bands[i]!) : new Bounds([0, 0], [0, 1]));
  }
}

/** What lies above, left of, right of and below the object. */
function bandsAround({ min, max }: Bounds): Bounds[] {
  const far = Math.max(farEdgeCorePixels, ...app.file.size.pixels);
  return [
    new Bounds([0, 0], [far, min.y]),
    new Bounds([0, min.y], [min.x, max.y]),
    new Bounds([max.x, min.y], [far, max.y]),
    new Bounds([0, max.y], [far, far]),
  ];
}

/** A slide may stand in the middle of the view, and what lies left of it and above is to be as dark as the rest. */
function reachingFarOut({ min, max }: Bounds): Bounds {
  return new Bounds([min.x || -farEdgeCorePixels, min.y || -farEdgeCorePixels], max);
}
