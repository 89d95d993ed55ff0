import type { Point } from '../../base/geometry';
import type { DocumentMap } from '../../map/map';
import { handleRadius } from './handle';
import type { GluePlace } from './handle-places';
import { CircleMarker } from '../svg/circle';

/** What the end of a line can be tied to. The point under the pointer grows. */
export class GluePoints {
  private readonly points: { ordNum: number; marker: CircleMarker }[];
  private active: (typeof this.points)[number] | undefined;

  constructor(
    private readonly map: DocumentMap,
    places: GluePlace[],
  ) {
    this.points = places.map(({ ordNum, position }) => {
      const marker = new CircleMarker(position, {
        className: 'path-transform-handler',
        radius: handleRadius(),
        weight: 2,
        color: '#202020',
        fillColor: '#ee3e3e',
        fillOpacity: 1,
        interactive: false,
      });
      map.addLayer(marker);
      return { ordNum, marker };
    });
  }

  /** The core's number of the shape whose point is under the pointer. */
  get ordNum(): number | null {
    return this.active?.ordNum ?? null;
  }

  /** A point keeps the pointer until it has left it, however close the next one is. */
  follow(pointer: Point): void {
    const radius = handleRadius();
    if (this.active && this.isWithin(pointer, this.active.marker, 2 * radius)) return;
    this.leave();
    this.active = this.points.find(({ marker }) => this.isWithin(pointer, marker, radius));
    this.active?.marker.setRadius(2 * radius);
  }

  leave(): void {
    this.active?.marker.setRadius(handleRadius());
    this.active = undefined;
  }

  remove(): void {
    for (const { marker } of this.points) this.map.removeLayer(marker);
  }

  private isWithin(pointer: Point, marker: CircleMarker, radius: number): boolean {
    const { x, y } = marker.getLayerPoint(this.map).subtract(pointer);
    return Math.max(Math.abs(x), Math.abs(y)) <= radius + marker.clickTolerance();
  }
}
