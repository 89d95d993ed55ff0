import { getPosition } from '../base/element-position';
import { Draggable } from '../map/draggable';
import { Handler } from '../map/handler';
import type { Marker } from './marker';

/** Drags a marker with the pointer. */
export class MarkerDrag extends Handler<Marker> {
  /** Open to those who must correct a drag while the document scrolls under it. */
  readonly _draggable: Draggable;

  constructor(marker: Marker) {
    super(marker);
    this._draggable = new Draggable(marker._icon, marker._icon, true);
  }

  /** It was dragged since the last press, so that the click after a drag can be told apart. */
  moved(): boolean {
    return this._draggable._moved;
  }

  /** Keeps the marker where it is across. */
  freezeX(isFrozen: boolean): void {
    this._draggable.freezeX(isFrozen);
  }

  freezeY(isFrozen: boolean): void {
    this._draggable.freezeY(isFrozen);
  }

  protected override addHooks(signal: AbortSignal): void {
    const { _map: marker, _draggable: draggable } = this;
    draggable.on('down', () => marker.fire('down'), signal);
    draggable.on(
      'dragstart',
      (event) => {
        marker.fire('movestart', event);
        marker.fire('dragstart', event);
      },
      signal,
    );
    draggable.on(
      'drag',
      (event) => {
        const latlng = marker.getMap()!.layerPointToLatLng(getPosition(marker._icon));
        marker.setLatLng(latlng);
        marker.fire('move', { ...event, latlng });
        marker.fire('drag', { ...event, latlng });
      },
      signal,
    );
    draggable.on(
      'dragend',
      (event) => {
        marker.fire('moveend', event);
        marker.fire('dragend', event);
      },
      signal,
    );
    draggable.on('up', (event) => marker.fire('up', event), signal);
    draggable.enable();
    marker._icon.classList.add('draggable-marker');
  }

  override disable(): void {
    // Whoever was told that a drag began hears of its end, so the listeners go after it.
    this._draggable.disable();
    super.disable();
    this._map._icon.classList.remove('draggable-marker');
  }
}
