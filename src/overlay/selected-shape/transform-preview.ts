import { Point, type LatLng } from '../../base/geometry';
import type { Handle } from './handle';
import type { DraggedShape } from './handle-drag';

/** Shows a shape and its handles transformed. Nothing but their nodes changes until the end. */
export class TransformPreview {
  private matrix = new DOMMatrix();

  constructor(
    private readonly shape: DraggedShape,
    /** Stays where it is. */
    private readonly origin?: Handle,
  ) {}

  /** Where the transformation takes a point. */
  follow(point: Point): Point {
    const { x, y } = this.matrix.transformPoint(point);
    return new Point(x, y);
  }

  show(matrix: DOMMatrix): void {
    this.matrix = matrix;
    const { map, group, handles } = this.shape;
    for (const handle of handles.followers)
      if (handle !== this.origin) handle.previewAt(this.follow(map.latLngToLayerPoint(handle.getLatLng())));
    group.showTransformed(matrix);
    handles.outline?.showTransformed(matrix);
    handles.rotation?.line.showTransformed(matrix);
  }

  /** The shape and its handles stay like that until the core tells where they are. */
  settle(): void {
    const { map, group, handles, gluePoints } = this.shape;
    const corner = map.getPixelOrigin();
    const change = (position: LatLng): LatLng =>
      map.layerPointToLatLng(this.follow(map.project(position)._subtract(corner)));
    // A turned one has no upright rectangle that it could fill.
    if (this.matrix.b === 0) {
      group.showInPlace();
      group.transformPositions(change);
    }
    handles.moveTo(change);
    gluePoints.leave();
  }
}
