/*
 * Works out how far a handle has been turned about the centre of a shape's bounds. The middle and
 * the starting point are taken once, on construction. A move derives the angle from both and
 * previews it, and the end reports the last angle in rotateend.
 */
import type { Point } from '../../base/geometry';
import type { Handle } from './handle';
import type { DraggedShape, HandleDrag } from './handle-drag';
import { TransformPreview } from './transform-preview';

const fullTurn = 2 * Math.PI;

/** Turns a shape about its middle. */
export class RotationDrag implements HandleDrag {
  private readonly preview: TransformPreview;
  private readonly middle: Point;
  private readonly from: Point;
  /** In radians, clockwise on the screen. */
  private angle = 0;

  constructor(
    private readonly shape: DraggedShape,
    handle: Handle,
  ) {
    const { map, group } = shape;
    this.preview = new TransformPreview(shape);
    this.middle = map.latLngToLayerPoint(group.getBounds().getCenter());
    this.from = handle.getLayerPoint(map);
  }

  start(): void {
    this.shape.group.fire('rotatestart');
  }

  move(to: Point): void {
    this.angle = this.directionOf(to) - this.directionOf(this.from);
    const { x, y } = this.middle;
    const degrees = (this.angle * 180) / Math.PI;
    this.preview.show(new DOMMatrix().translate(x, y).rotate(degrees).translate(-x, -y));
  }

  end(): void {
    this.preview.settle();
    // The core counts the other way round.
    const rotation = (fullTurn - (this.angle % fullTurn)) % fullTurn;
    // A quarter turn clockwise, π/2, is sent as 3π/2. The outer remainder makes an unturned shape
    // 0 instead of 2π.
    this.shape.group.fire('rotateend', { rotation });
  }

  private directionOf(point: Point): number {
    return Math.atan2(point.y - this.middle.y, point.x - this.middle.x);
  }
}
