/*
 * Turns rings of document positions into the path data of lines, polygons and rectangles. New
 * rings go through `setLatLngs`, which stores them and redraws. Drawing projects each position to
 * a layer point of the map at that moment, so nothing projected is kept. While the shape is on no
 * map, a redraw does nothing.
 */
import type { LatLng } from '../../base/geometry';
import { LatLngBounds } from '../../base/lat-lng-bounds';
import type { DocumentMap } from '../../map/map';
import { SVGPath, type PathOptions } from './path';
import { SVGRenderer } from './svg-renderer';

/** Lines from position to position. */
export class SVGPolyline extends SVGPath {
  protected readonly isClosed: boolean = false;

  constructor(
    private rings: LatLng[][],
    options?: Partial<PathOptions>,
  ) {
    super(options);
  }

  setLatLngs(rings: LatLng[][]): void {
    this.rings = rings;
    this.redraw();
  }

  override transformPositions(change: (position: LatLng) => LatLng): void {
    this.setLatLngs(this.rings.map((ring) => ring.map(change)));
  }

  protected override toPathData(map: DocumentMap): string {
    const rings = this.rings.map((ring) => ring.map((position) => map.latLngToLayerPoint(position)));
    return SVGRenderer.pointsToPath(rings, this.isClosed);
  }
}

/** Closed lines, filled if the options do not say otherwise. */
export class SVGPolygon extends SVGPolyline {
  /**
   * Set only after the base constructors have run, which is early enough, as it is read only while
   * drawing.
   */
  protected override readonly isClosed = true;

  constructor(rings: LatLng[][], options?: Partial<PathOptions>) {
    // The caller's options are spread last, so that `fill: false` wins.
    super(rings, { fill: true, ...options });
  }
}

export class SVGRectangle extends SVGPolygon {
  constructor(bounds: LatLngBounds, options?: Partial<PathOptions>) {
    super([cornersOf(bounds)], options);
  }

  setBounds(bounds: LatLngBounds): void {
    this.setLatLngs([cornersOf(bounds)]);
  }
}

/** In the order in which one walks around. */
function cornersOf(bounds: LatLngBounds): LatLng[] {
  return [bounds.getSouthWest(), bounds.getNorthWest(), bounds.getNorthEast(), bounds.getSouthEast()];
}
