import type { LatLng, Point } from '../../base/geometry';
import type { Handle } from './handle';
import type { DraggedShape, HandleDrag } from './handle-drag';
import type { HandlePlace } from './handle-places';
import { SVGPolyline } from '../svg/polyline';
import { thinLine } from './thin-line';
import { TransformPreview } from './transform-preview';

interface GuidedHandle {
  handle: Handle;
  place: HandlePlace;
  /** The points that it is connected with, which are the same one for a straight line. */
  before: Handle;
  after: Handle;
}

/** Drags a point of a line or polygon, and shows with other lines what will come of it. */
export class GuidedDrag implements HandleDrag {
  private readonly guide: SVGPolyline;
  private position: LatLng;

  constructor(
    private readonly shape: DraggedShape,
    private readonly dragged: GuidedHandle,
  ) {
    this.position = dragged.place.position;
    this.guide = new SVGPolyline([this.findGuide()], thinLine(dragged.place.axis !== undefined));
  }

  start(): void {
    const { place } = this.dragged;
    this.shape.group.fire('scalestart', { pos: place.position, handleId: place.id });
  }

  move(to: Point): void {
    const { map, handles } = this.shape;
    const { handle, place } = this.dragged;
    // A mere click needs none.
    if (this.position === place.position) handles.showGuide(this.guide);
    this.position = { ...map.layerPointToLatLng(to) };
    if (place.axis === 'x') this.position.lat = place.position.lat;
    if (place.axis === 'y') this.position.lng = place.position.lng;
    this.guide.setLatLngs([this.findGuide()]);
    handle.previewAt(map.latLngToLayerPoint(this.position));
  }

  end(): void {
    const { handle, place } = this.dragged;
    new TransformPreview(this.shape).settle();
    handle.setLatLng(this.position);
    this.shape.group.fire('scaleend', { pos: this.position, handleId: place.id });
  }

  /** From one side of the shape to the other, or to the points beside this one. */
  private findGuide(): LatLng[] {
    const { place, before, after } = this.dragged;
    if (!place.axis) return [before.getLatLng(), this.position, after.getLatLng()];
    const { north, south, west, east } = this.shape.group.getBounds();
    const { lat, lng } = this.position;
    if (place.axis === 'x')
      return [
        { lat: north, lng },
        { lat: south, lng },
      ];
    return [
      { lat, lng: west },
      { lat, lng: east },
    ];
  }
}
