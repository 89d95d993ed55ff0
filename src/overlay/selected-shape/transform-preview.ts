import { Point } from '../../base/geometry';
import type { Handle } from './handle';
import type { DraggedShape } from './handle-drag';
import { Matrix } from '../svg/matrix';

/** Shows a shape and its handles transformed. Nothing but their nodes changes until the end. */
export class TransformPreview {
  private matrix = new Matrix(1, 0, 0, 1, 0, 0);

  constructor(
    private readonly shape: DraggedShape,
    /** Stays where it is. */
    private readonly origin?: Handle,
  ) {}

  /** Where the transformation takes a point. */
  follow(point: Point): Point {
    return this.matrix.clone().flip().transform(point);
  }

  show(matrix: Matrix): void {
    this.matrix = matrix;
    const { map, group, handles } = this.shape;
    for (const handle of handles.followers)
      if (handle !== this.origin) handle.previewAt(this.follow(map.latLngToLayerPoint(handle.getLatLng())));
    group._transform(matrix._matrix);
    handles.outline?._transform(matrix._matrix);
    handles.rotation?.line._transform(matrix._matrix);
    group.fire('transform', { layer: group });
  }

  /** The shape stays like that until the core tells where it is. Its handles go back at once. */
  settle({ scale = new Point(1, 1), rotation = 0 } = {}): void {
    const { map, group, handles, gluePoints } = this.shape;
    const corner = map.getPixelOrigin();
    group._transform();
    group.transformPositions((position) =>
      map.layerPointToLatLng(this.follow(map.project(position)._subtract(corner))),
    );
    handles.putBack();
    gluePoints.leave();
    group.fire('transformed', { layer: group, matrix: this.matrix, scale, rotation });
  }
}
