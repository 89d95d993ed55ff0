import { Point } from '../base/geometry';
import type { DragInput } from '../map/draggable';
import type { DocumentMap } from '../map/map';
import type { Marker } from './marker';

/** Scrolls the document when a handle is dragged past an edge of the view, and keeps the handle under the pointer. */
export class EdgeScroll {
  private dragged: Marker | undefined;
  /** The container's point of the window's corner, read once for each drag. */
  private corner = new Point(0, 0);
  /** Where the handle was last put: in the container, and in the map pane, which moves with the document. */
  private containerPoint = new Point(0, 0);
  private layerPoint = new Point(0, 0);

  constructor(
    private readonly map: DocumentMap,
    signal: AbortSignal,
  ) {
    map.on('move', () => this.stayUnderPointer(), signal);
  }

  start(): void {
    this.corner = this.map.mouseEventToContainerPoint({ clientX: 0, clientY: 0 });
  }

  /** With each move of the drag. False for a pointer that is nowhere: some browsers end a drag with that. */
  follow(handle: Marker, event: DragInput): boolean {
    const { map } = this;
    this.dragged = handle;
    const { clientX, clientY } = 'touches' in event ? event.touches[0]! : event;
    if (!clientX && !clientY) return false;
    this.containerPoint = map.latLngToContainerPoint(handle.getLatLng());
    this.layerPoint = map.latLngToLayerPoint(handle.getLatLng());
    map.fire('handleautoscroll', { pos: this.corner.add([clientX, clientY]), map });
    return true;
  }

  end(): void {
    this.dragged = undefined;
    this.map.fire('scrollvelocity', { vx: 0, vy: 0 });
  }

  private stayUnderPointer(): void {
    if (!this.dragged) return;
    const { startPos, newPos } = this.dragged.dragging!.draggable;
    const layerPoint = this.map.containerPointToLayerPoint(this.containerPoint);
    const shift = layerPoint.subtract(this.layerPoint);
    startPos._add(shift);
    newPos._add(shift);
    this.layerPoint = layerPoint;
    this.dragged.setLatLng(this.map.layerPointToLatLng(layerPoint));
  }
}
