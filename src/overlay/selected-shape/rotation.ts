import type { Point } from '../../base/geometry';
import type { Handle } from './handle';
import type { DraggedShape, HandleDrag } from './handle-drag';
import { Matrix } from '../svg/matrix';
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
    const { group } = this.shape;
    group.fire('transformstart', { layer: group });
    group.fire('rotatestart', { layer: group, rotation: 0 });
  }

  move(to: Point): void {
    const { group } = this.shape;
    this.angle = this.directionOf(to) - this.directionOf(this.from);
    this.preview.show(new Matrix(1, 0, 0, 1, 0, 0).rotate(this.angle, this.middle));
    group.fire('rotate', { layer: group, rotation: this.angle });
  }

  end(): void {
    const { group } = this.shape;
    this.preview.settle({ rotation: this.angle });
    // The core counts the other way round.
    const rotation = (fullTurn - (this.angle % fullTurn)) % fullTurn;
    group.fire('rotateend', { layer: group, rotation });
  }

  private directionOf(point: Point): number {
    return Math.atan2(point.y - this.middle.y, point.x - this.middle.x);
  }
}
