import type { LatLng } from '../base/geometry';
import type { DragInput } from '../map/draggable';
import type { Map } from '../map/map';
import { EdgeScroll } from '../overlay/edge-scroll';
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

  private readonly edgeScroll: EdgeScroll;

  constructor(
    private readonly map: Map,
    private readonly layer: CanvasTileLayer,
  ) {
    this.edgeScroll = new EdgeScroll(map, layer.ended.signal);
    for (const handle of Object.values(this.markers)) {
      handle.on('dragstart', () => this.edgeScroll.start());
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
    handle.isDragged = true;
    if (this.edgeScroll.follow(handle, event)) this.tellCore(handle);
  }

  private onDragEnd(handle: SelectionHandle): void {
    this.edgeScroll.end();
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
}
