import { Point, type LatLng } from '../base/geometry';
import type { DragInput } from '../map/draggable';
import type { Map } from '../map/map';
import { Marker } from '../overlay/marker';
import type { CanvasTileLayer } from './canvas-tile-layer';

const looks = { start: 'text-selection-handle-start', end: 'text-selection-handle-end' };
type End = keyof typeof looks;

/** One end of a selection. It stays what it is, also when it is dragged past the other one and they swap their looks. */
class SelectionHandle extends Marker {
  isDragged = false;

  constructor(readonly type: End) {
    super({ lat: 0, lng: 0 }, { className: looks[type], draggable: true, leavesClicks: true });
  }

  lookLike(end: End): void {
    this._icon.classList.toggle(looks.start, end === 'start');
    this._icon.classList.toggle(looks.end, end === 'end');
  }
}

/** What one drags to make a selection longer or shorter. */
export class SelectionHandles {
  /** `_selectionHandles` of the layer. */
  readonly markers = { start: new SelectionHandle('start'), end: new SelectionHandle('end') };

  /** The container's point of the window's corner, read once for each drag. */
  private corner = new Point(0, 0);
  /** Where the dragged handle was last put: in the container, and in the map pane, which moves with the document. */
  private containerPoint = new Point(0, 0);
  private layerPoint = new Point(0, 0);

  constructor(
    private readonly map: Map,
    private readonly layer: CanvasTileLayer,
  ) {
    map.on('move', () => this.stayUnderPointer(), layer.ended.signal);
    for (const handle of Object.values(this.markers)) {
      // From the press on, or a finger would pan the document before we hear of the drag.
      handle.on('down', () => (globalThis.IgnorePanning = true));
      handle.on('up', () => (globalThis.IgnorePanning = false));
      handle.on('dragstart', () => {
        this.corner = map.mouseEventToContainerPoint({ clientX: 0, clientY: 0 });
      });
      handle.on('drag', ({ originalEvent }) => this.onDrag(handle, originalEvent));
      handle.on('dragend', () => this.onDragEnd(handle));
    }
  }

  get isAnyDragged(): boolean {
    return this.markers.start.isDragged || this.markers.end.isDragged;
  }

  // ---- Where the handles are --------------------------------------------------------------------------------

  /** `_updateMarkers` of the layer. */
  updateMarkers(): void {
    const { map, layer } = this;
    const { start: first, end: last } = layer.textSelections;
    if (!map._isCursorVisible || !first || !last) return;
    if (layer._isEmptyRectangle(first) || layer._isEmptyRectangle(last)) return;
    const { start, end } = this.markers;
    const isSwapped =
      start.getMap() !== undefined &&
      end.getMap() !== undefined &&
      this.distance(start, last.getSouthWest()) < this.distance(start, first.getSouthWest());
    const [before, after] = isSwapped ? [end, start] : [start, end];
    const isRTL = layer.isTabuloRTL();
    before.lookLike(isRTL ? 'end' : 'start');
    after.lookLike(isRTL ? 'start' : 'end');
    this.place(before, first.getSouthWest());
    this.place(after, last.getSouthEast());
  }

  remove(): void {
    for (const handle of Object.values(this.markers)) {
      handle.isDragged = false;
      this.map.removeLayer(handle);
    }
  }

  setOpacity(opacity: number): void {
    for (const handle of Object.values(this.markers)) handle.setOpacity(opacity);
  }

  /** The pointer knows better where a dragged one is to be. */
  private place(handle: SelectionHandle, position: LatLng): void {
    if (handle.isDragged) return;
    handle.setLatLng(position);
    this.map.addLayer(handle);
  }

  private distance(handle: SelectionHandle, position: LatLng): number {
    return this.map.project(handle.getLatLng()).distanceTo(this.map.project(position));
  }

  // ---- Dragging ---------------------------------------------------------------------------------------------

  private onDrag(handle: SelectionHandle, event: DragInput): void {
    const { map } = this;
    handle.isDragged = true;
    const { clientX, clientY } = 'touches' in event ? event.touches[0]! : event;
    // Some browsers end a drag with a pointer that is nowhere.
    if (!clientX && !clientY) return;
    this.containerPoint = map.latLngToContainerPoint(handle.getLatLng());
    this.layerPoint = map.latLngToLayerPoint(handle.getLatLng());
    map.fire('handleautoscroll', { pos: this.corner.add([clientX, clientY]), map });
    this.tellCore(handle);
  }

  private onDragEnd(handle: SelectionHandle): void {
    globalThis.IgnorePanning = false;
    this.map.fire('scrollvelocity', { vx: 0, vy: 0 });
    // The selection may have gone during the drag, and the handle with it.
    if (!handle.isDragged) return;
    this.tellCore(handle);
    handle.isDragged = false;
    this.updateMarkers();
  }

  private tellCore(handle: SelectionHandle): void {
    const { x, y } = this.layer._latLngToTwips(handle.getLatLng());
    this.layer._postSelectTextEvent(handle.type, x, y);
  }

  /** The document moves under a dragged handle when that comes near the edge of the view. */
  private stayUnderPointer(): void {
    for (const handle of Object.values(this.markers)) {
      if (!handle.isDragged) continue;
      const { _startPos, _newPos } = handle.dragging!._draggable;
      const layerPoint = this.map.containerPointToLayerPoint(this.containerPoint);
      const shift = layerPoint.subtract(this.layerPoint);
      _startPos._add(shift);
      _newPos._add(shift);
      this.layerPoint = layerPoint;
      handle.setLatLng(this.map.layerPointToLatLng(layerPoint));
    }
  }
}
