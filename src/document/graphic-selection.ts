import { Bounds, Point } from '../base/geometry';
import { LatLngBounds } from '../base/lat-lng-bounds';
import type { Map } from '../map/map';
import type { SVGGroup } from '../overlay/svg-group';
import type { CanvasTileLayer } from './canvas-tile-layer';

/** The shape, picture or chart that this user has selected. */
export class GraphicSelection {
  /** `_graphicSelection` of the layer; both corners are at the origin while nothing is selected. */
  bounds = new LatLngBounds({ lat: 0, lng: 0 }, { lat: 0, lng: 0 });
  /** `_graphicSelectionTwips` of the layer. */
  boundsTwips = new Bounds([0, 0], [0, 0]);
  /** `_graphicSelectionAngle` of the layer, in hundredths of a degree. */
  angle = 0;
  /** `_shapeGridOffset` of the layer. */
  gridOffsetTwips = new Point(0, 0);
  /** `_hasActiveSelection` of the layer. */
  isActive = false;
  /** `_graphicMarker` of the layer. */
  marker: SVGGroup | undefined;

  constructor(
    private readonly map: Map,
    private readonly layer: CanvasTileLayer,
  ) {}

  /** `isReplay` when a zoom makes us handle the last message again: what is selected has not changed then. */
  onGraphicSelectionMsg(_message: string, _isReplay = false): void {}
  onShapeSelectionContent(_message: string): void {}
  onUpdateGraphicSelection(): void {}
  renderDarkOverlay(): void {}
  hasGraphicSelection(): boolean {
    return false;
  }
  resetSelectionRanges(): void {}
  /** The darkening around an object that is edited in place is drawn in pixels: call it at the end of each zoom. */
  onZoomEnd(): void {}
  /** For when the layer goes. */
  remove(): void {}
}
