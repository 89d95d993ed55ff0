import { Point } from '../../base/geometry';
import type { Handle } from './handle';
import type { DraggedShape, HandleDrag } from './handle-drag';
import { TransformPreview } from './transform-preview';

interface ScaledHandle {
  handle: Handle;
  /** The core's number of it. */
  id: number;
  /** Stays where it is. */
  origin: Handle;
  /** Only corners can keep the proportions of a shape that stands upright. */
  isCorner: boolean;
  /** A point of a line or polygon, which goes wherever the pointer goes. */
  isFree?: boolean;
}

/** Resizes a shape by one of its handles. */
export class ScaleDrag implements HandleDrag {
  private readonly preview: TransformPreview;
  private readonly from: Point;
  private readonly originPoint: Point;
  private to: Point;

  constructor(
    private readonly shape: DraggedShape,
    private readonly dragged: ScaledHandle,
  ) {
    const { handle, origin } = dragged;
    this.preview = new TransformPreview(shape, origin);
    this.from = handle.getLayerPoint(shape.map);
    this.originPoint = origin.getLayerPoint(shape.map);
    this.to = this.from;
  }

  start(): void {
    const { group, handles } = this.shape;
    const { handle, id } = this.dragged;
    group.fire('scalestart', { pos: handle.getLatLng(), handleId: id });
    handles.hideSpecial();
  }

  move(to: Point): void {
    const { gluePoints } = this.shape;
    const { handle, isFree } = this.dragged;
    gluePoints.follow(to);
    const { x, y } = this.originPoint;
    const scale = this.measure(to);
    this.preview.show(new DOMMatrix().scale(scale.x, scale.y, 1, x, y));
    this.to = isFree ? to : this.preview.follow(this.from);
    handle.previewAt(this.to);
  }

  end(): void {
    const { map, group, gluePoints } = this.shape;
    const { handle, id } = this.dragged;
    const pos = this.to === this.from ? handle.getLatLng() : map.layerPointToLatLng(this.to);
    const { ordNum } = gluePoints;
    this.preview.settle();
    handle.setLatLng(pos);
    group.fire('scaleend', { pos, handleId: id, ordNum });
  }

  /** A handle that is level with the origin leaves the height as it is, and so on. */
  private measure(to: Point): Point {
    const { from, originPoint: origin } = this;
    if (this.isUniform()) {
      const ratio = to.distanceTo(origin) / from.distanceTo(origin);
      return Number.isFinite(ratio) ? new Point(ratio, ratio) : new Point(1, 1);
    }
    const before = from.subtract(origin);
    const now = to.subtract(origin);
    return new Point(before.x ? now.x / before.x : 1, before.y ? now.y / before.y : 1);
  }

  private isUniform(): boolean {
    const { options, handles, layer } = this.shape;
    const { isCorner } = this.dragged;
    if (options.isRotated) return true;
    if (!isCorner) return false;
    if (ThisIsAMobileApp && handles.points.length === 0) return true;
    return options.uniformScaling !== layer.shiftKeyPressed;
  }
}
