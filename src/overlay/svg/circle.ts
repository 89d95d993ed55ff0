import { Point, type LatLng } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import { SVGPath, type PathOptions } from './path';

export interface CircleOptions extends PathOptions {
  /** In CSS pixels, at every zoom level. */
  radius: number;
}

/** A circle around a position, such as a handle. It keeps its size when the document is zoomed. */
export class CircleMarker extends SVGPath {
  private radius: number;
  /** Where it is shown for now, in layer pixels, when that is not its position. */
  private preview: Point | undefined;

  constructor(
    private position: LatLng,
    { radius = 10, ...options }: Partial<CircleOptions> = {},
  ) {
    super({ fill: true, ...options });
    this.radius = radius;
  }

  getLatLng(): LatLng {
    return this.position;
  }

  setLatLng(position: LatLng): void {
    this.position = position;
    this.preview = undefined;
    this.redraw();
  }

  setRadius(radius: number): void {
    this.radius = radius;
    this.redraw();
  }

  /** Shows it elsewhere until it gets a position. */
  previewAt(layerPoint: Point): void {
    this.preview = layerPoint;
    this.redraw();
  }

  /** Where it is shown. */
  getLayerPoint(map: DocumentMap): Point {
    return this.preview ?? map.latLngToLayerPoint(this.position);
  }

  /** Whether a pointer at this layer point hits it. */
  containsPoint(point: Point): boolean {
    if (!this.map) return false;
    return point.distanceTo(this.getLayerPoint(this.map)) <= this.radius + this.clickTolerance();
  }

  override transformPositions(change: (position: LatLng) => LatLng): void {
    this.setLatLng(change(this.position));
  }

  /** Two half circles. */
  protected override toPathData(map: DocumentMap): string {
    const { x, y } = this.getLayerPoint(map);
    const r = this.radius;
    const half = `a${r},${r} 0 1,0 `;
    return `M${x - r},${y}${half}${2 * r},0 ${half}${-2 * r},0 `;
  }
}
