import { setPosition } from '../base/element-position';
import { EventHub } from '../base/event-hub';
import type { LatLng } from '../base/geometry';
import type { DragRecord } from '../map/draggable';
import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import type { EventTargetOnMap, RoutedType } from '../map/page-events';
import type { Layer } from '../map/parts';
import { MarkerDrag } from './marker-drag';
import { type Inward, placeInPane } from './pane-place';

export interface MarkerMoveRecord extends DragRecord {
  /** Where the marker is now. */
  latlng: LatLng;
}

/** What the pointer does to a marker, and how it is dragged. */
export interface MarkerEvents extends Pick<MapEvents, RoutedType | 'preclick'> {
  dragstart: DragRecord;
  drag: MarkerMoveRecord;
  dragend: DragRecord & { distance: number };
  /** The press was released without a drag. */
  up: DragRecord;
}

export interface MarkerOptions {
  /** Gives the marker its look and, where `size` is missing, its size. Without it, the marker is a pin. */
  className?: string;
  /** In CSS pixels; the marker's point is at its top left corner. */
  size?: [width: number, height: number];
  draggable?: boolean;
  /** For a marker at a corner of a cell. */
  inward?: Inward;
  /** It lies over text that one wants to reach with the mouse: clicks go there, and only drags are for the marker. */
  leavesClicks?: boolean;
  /** It hears of the pointer itself; draggable markers always do. */
  interactive?: boolean;
}

/** An element that stands at a place in the document, such as a handle. Add it with `addLayer` of the map. */
export class Marker extends EventHub<MarkerEvents> implements Layer, EventTargetOnMap {
  /** The same element for as long as the marker lives, on the map or not. */
  readonly element = document.createElement('div');
  /** Absent where the marker cannot be dragged. */
  readonly dragging: MarkerDrag | undefined;

  private map: DocumentMap | undefined;
  private hooks: AbortController | undefined;

  constructor(
    private position: LatLng,
    private readonly options: MarkerOptions = {},
  ) {
    super();
    this.element.classList.add('map-marker-icon', ...(options.className ?? 'marker-pin').split(' '));
    if (options.size) {
      const [width, height] = options.size;
      this.element.style.width = `${width}px`;
      this.element.style.height = `${height}px`;
    }
    if (options.draggable) this.dragging = new MarkerDrag(this);
  }

  onAdd(map: DocumentMap): void {
    this.map = map;
    this.hooks = new AbortController();
    const { signal } = this.hooks;
    map.getPane('markerPane').append(this.element);
    map.on('viewreset', () => this.place(), signal);
    if (map.docLayer?.docType === 'spreadsheet') map.on('move', () => this.place(), signal);
    this.place();
    this.dragging?.enable();
    if (this.dragging || this.options.interactive) {
      map.eventTargets.set(this.element, this);
      signal.addEventListener('abort', () => map.eventTargets.delete(this.element));
    }
  }

  onRemove(): void {
    this.dragging?.disable();
    this.hooks?.abort();
    this.element.remove();
    this.map = undefined;
  }

  get leavesClicks(): boolean {
    return this.options.leavesClicks ?? false;
  }

  /** The map that the marker is on. */
  getMap(): DocumentMap | undefined {
    return this.map;
  }

  getLatLng(): LatLng {
    return this.position;
  }

  setLatLng(position: LatLng): void {
    this.position = position;
    this.place();
  }

  setOpacity(opacity: number): void {
    this.element.style.opacity = String(opacity);
  }

  getMarkerPosition(): LatLng {
    return this.position;
  }

  private place(): void {
    if (!this.map) return;
    const place = placeInPane(this.map, this.position, this.options.inward);
    this.element.style.visibility = place ? '' : 'hidden';
    if (place) setPosition(this.element, place);
  }
}
