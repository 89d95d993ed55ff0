/*
 * Moves just the handle while the pointer is down, and leaves the shape as it is until the end,
 * when the group's "scaleend" event carries the handle's id and last position. The group counts as
 * dragged between start and end.
 */
import type { LatLng, Point } from '../../base/geometry';
import type { Handle } from './handle';
import type { DraggedShape, HandleDrag } from './handle-drag';
import type { HandlePlace } from './handle-places';
import { Marker } from '../marker';

/** Drags a handle whose meaning only the core knows, or the anchor. */
export class CustomDrag implements HandleDrag {
  private position: LatLng;

  constructor(
    private readonly shape: DraggedShape,
    private readonly handle: Handle | Marker,
    private readonly place: HandlePlace,
  ) {
    // A press without a move thus reports the place where the handle already was.
    this.position = place.position;
  }

  start(): void {
    this.shape.group.isDragged = true;
    this.markAnchor(true);
  }

  move(to: Point): void {
    this.position = this.shape.map.layerPointToLatLng(to);
    this.handle.setLatLng(this.position);
  }

  end(): void {
    const { group } = this.shape;
    this.markAnchor(false);
    // Cleared first, so that listeners to "scaleend" find the drag over.
    group.isDragged = false;
    group.fire('scaleend', { pos: this.position, handleId: this.place.id });
  }

  private markAnchor(isDragged: boolean): void {
    if (this.handle instanceof Marker) this.handle.element.classList.toggle('anchor-dragging', isDragged);
  }
}
