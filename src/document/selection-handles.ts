import { type LatLng, Point } from '../base/geometry';
import type { LatLngBounds } from '../base/lat-lng-bounds';
import type { DragInput } from '../map/draggable';
import type { DocumentMap } from '../map/map';
import { EdgeScroll } from '../overlay/edge-scroll';
import { Marker } from '../overlay/marker';
import type { CanvasTileLayer } from './canvas-tile-layer';

const looks = { start: 'text-selection-handle-start', end: 'text-selection-handle-end' };
type End = keyof typeof looks;

/** As wide and as high as a handle, and a little more. */
const nearPixels = 24;
/** Half of a usual line. Where a heading's handle is dragged, lines are lower than the heading. */
const halfLinePixels = 10;

/** One end of a selection. It stays what it is, also when it is dragged past the other one and they swap their looks. */
class SelectionHandle extends Marker {
  isDragged = false;
  /** How far above the handle its line begins, in CSS pixels. */
  lineHeight = 0;

  constructor(readonly type: End) {
    super({ lat: 0, lng: 0 }, { className: looks[type], draggable: true, leavesClicks: true });
  }

  lookLike(end: End): void {
    this.element.classList.toggle(looks.start, end === 'start');
    this.element.classList.toggle(looks.end, end === 'end');
  }
}

/** What one drags to make a selection longer or shorter. */
export class SelectionHandles {
  /** In the container, as long as it is a mouse that nothing is selected with at the moment. */
  private mouse: Point | undefined;
  /** Fingers need the handles where they can see them. */
  private isForFingers = !mode.isDesktop();
  readonly markers = { start: new SelectionHandle('start'), end: new SelectionHandle('end') };

  private readonly edgeScroll: EdgeScroll;

  constructor(
    private readonly map: DocumentMap,
    private readonly layer: CanvasTileLayer,
  ) {
    this.edgeScroll = new EdgeScroll(map, layer.ended.signal);
    for (const handle of Object.values(this.markers)) {
      handle.on('dragstart', () => this.edgeScroll.start());
      handle.on('drag', ({ originalEvent }) => this.onDrag(handle, originalEvent));
      handle.on('dragend', () => this.onDragEnd(handle));
    }
    if (mode.isDesktop()) this.followMouse(layer.ended.signal);
  }

  get isAnyDragged(): boolean {
    return this.markers.start.isDragged || this.markers.end.isDragged;
  }

  // ---- Where the handles are --------------------------------------------------------------------------------

  update(): void {
    const { map, layer } = this;
    const { start: first, end: last } = layer.textSelections;
    if (!map.isCursorVisible || map.textInput.isPlaceless || !first || !last) return;
    if (layer.isEmptyRectangle(first) || layer.isEmptyRectangle(last)) return;
    const { start, end } = this.markers;
    const isSwapped =
      start.getMap() !== undefined &&
      end.getMap() !== undefined &&
      this.distance(start, last.getSouthWest()) < this.distance(start, first.getSouthWest());
    const [before, after] = isSwapped ? [end, start] : [start, end];
    const isRTL = layer.isSheetRTL();
    before.lookLike(isRTL ? 'end' : 'start');
    after.lookLike(isRTL ? 'start' : 'end');
    this.place(before, first, first.getSouthWest());
    this.place(after, last, last.getSouthEast());
    this.showNear();
  }

  remove(): void {
    for (const handle of Object.values(this.markers)) {
      handle.isDragged = false;
      this.map.removeLayer(handle);
    }
  }

  /** The pointer knows better where a dragged one is to be. */
  private place(handle: SelectionHandle, caret: LatLngBounds, position: LatLng): void {
    if (handle.isDragged) return;
    handle.lineHeight = this.map.project(position).y - this.map.project(caret.getNorthWest()).y;
    handle.setLatLng(position);
    this.map.addLayer(handle);
  }

  private distance(handle: SelectionHandle, position: LatLng): number {
    return this.map.project(handle.getLatLng()).distanceTo(this.map.project(position));
  }

  // ---- Which of them one sees -------------------------------------------------------------------------------

  private followMouse(signal: AbortSignal): void {
    const { map } = this;
    const onPointer = ({ pointerType }: PointerEvent): void => {
      const isForFingers = pointerType !== 'mouse';
      if (isForFingers === this.isForFingers) return;
      this.isForFingers = isForFingers;
      this.showNear();
    };
    const container = map.getContainer();
    for (const type of ['pointerdown', 'pointermove'] as const)
      container.addEventListener(type, onPointer, { signal, capture: true, passive: true });
    map.on(
      'mousemove',
      ({ containerPoint, originalEvent }) => {
        if (originalEvent.buttons !== 0 && !this.isAnyDragged) return;
        this.mouse = containerPoint;
        this.showNear();
      },
      signal,
    );
    map.on('mousedown', () => (this.mouse = undefined), signal);
  }

  /** They hang over the next line. So with a mouse, one sees only the one that the mouse is near. */
  private showNear(): void {
    for (const handle of Object.values(this.markers)) {
      if (!handle.getMap()) continue;
      const isShown = this.isForFingers || handle.isDragged || this.isMouseNear(handle);
      handle.element.classList.toggle('is-away', !isShown);
    }
  }

  /** Near from above, where the selected text is. From below, one wants to read the next line, which it would cover. */
  private isMouseNear(handle: SelectionHandle): boolean {
    if (!this.mouse) return false;
    const { x, y } = this.mouse.subtract(this.map.latLngToContainerPoint(handle.getLatLng()));
    const below = handle.element.classList.contains('is-away') ? 0 : nearPixels;
    return Math.abs(x) <= nearPixels && y >= -handle.lineHeight && y <= below;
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
    this.update();
  }

  private tellCore(handle: SelectionHandle): void {
    const { map, layer } = this;
    // It hangs between two lines and means the upper one, also when a finger does not stay quite level.
    const above = Math.min(handle.lineHeight / 2, halfLinePixels);
    const place = map.project(handle.getLatLng()).subtract(new Point(0, above));
    const { x, y } = layer.latLngToTwips(map.unproject(place));
    layer.textSelections.moveEnd(handle.type, x, y);
  }
}
