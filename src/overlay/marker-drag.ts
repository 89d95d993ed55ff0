import { getPosition } from '../base/element-position';
import { Switchable } from '../base/switchable';
import { Draggable, type DragInput } from '../map/draggable';
import type { Marker } from './marker';
import { positionInPane } from './pane-place';

/** As long as systems wait for the second click. */
const doubleClickMs = 500;

/** Drags a marker with the pointer. */
export class MarkerDrag extends Switchable {
  /** Open to those who must correct a drag while the document scrolls under it. */
  readonly draggable: Draggable;

  constructor(private readonly marker: Marker) {
    super();
    this.draggable = new Draggable(marker.element);
    this.draggable.hidesOutline = true;
    this.draggable.forgivesShaking = marker.leavesClicks;
    this.draggable.countsRelease = true;
  }

  /** It was dragged since the last press, so that the click after a drag can be told apart. */
  moved(): boolean {
    return this.draggable.moved;
  }

  /** Keeps the marker where it is across. */
  freezeX(isFrozen: boolean): void {
    this.draggable.freezeX(isFrozen);
  }

  freezeY(isFrozen: boolean): void {
    this.draggable.freezeY(isFrozen);
  }

  protected override addHooks(signal: AbortSignal): void {
    const { marker, draggable } = this;
    // From the press on, or a finger would pan the document before there is a drag.
    draggable.on('down', () => (globalThis.IgnorePanning = true), signal);
    draggable.on('dragstart', (event) => marker.fire('dragstart', event), signal);
    draggable.on(
      'drag',
      (event) => {
        const latlng = positionInPane(marker.getMap()!, getPosition(marker.element));
        marker.setLatLng(latlng);
        marker.fire('drag', { ...event, latlng });
      },
      signal,
    );
    draggable.on(
      'dragend',
      (event) => {
        globalThis.IgnorePanning = false;
        marker.fire('dragend', event);
      },
      signal,
    );
    draggable.on(
      'up',
      (event) => {
        globalThis.IgnorePanning = false;
        marker.fire('up', event);
        if (marker.leavesClicks) leaveClick(marker, event.originalEvent);
      },
      signal,
    );
    draggable.enable();
    marker.element.classList.add('draggable-marker');
  }

  override disable(): void {
    // This ends a drag, and the listeners must still hear of that.
    this.draggable.disable();
    super.disable();
    this.marker.element.classList.remove('draggable-marker');
  }
}

/** The press was kept from the document, since it might have become a drag. */
function leaveClick(marker: Marker, event: DragInput): void {
  const map = marker.getMap()!;
  if (event instanceof MouseEvent) {
    // The browser tells of no double click when the marker goes between its second press and release.
    marker.element.animate({ pointerEvents: ['none', 'none'] }, doubleClickMs);
    map.fireDOMEvent(map, event, 'mousedown');
    // A marker that goes under the pressed button leaves the rest to the document, too.
    if (event.type === 'mouseup') map.fireDOMEvent(map, event, 'mouseup');
  } else if (event.type === 'touchend') {
    // The browser would follow the touch up with a click of a mouse.
    event.preventDefault();
  }
}
