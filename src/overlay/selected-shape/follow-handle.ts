import { type LatLng, Point } from '../../base/geometry';
import type { PointerRecord } from '../../map/events';
import { Marker } from '../marker';
import { followPress } from './follow-press';
import type { DraggedShape, HandleDrag } from './handle-drag';
import { locateFrom } from './locate-from';

/** A handle, or a marker that is used as one. */
export interface Grip {
  getLatLng(): LatLng;
  on(type: 'mousedown', listener: (event: PointerRecord) => void): void;
}

/** Drags a handle from the press on it to the release, wherever that is, or until `hooks` is aborted. */
export function followHandle(
  shape: DraggedShape,
  { grip, press, drag }: { grip: Grip; press: MouseEvent; drag: HandleDrag },
  hooks: AbortController,
): void {
  const { map } = shape;
  const locate = locateFrom(map, press);
  let last = locate(press);
  // Nobody hits the very middle of a handle, and it must not jump. A marker is taken to where the pointer is.
  const toMiddle =
    grip instanceof Marker ? new Point(0, 0) : map.latLngToLayerPoint(grip.getLatLng())._subtract(last);
  const move = (event: MouseEvent): void => {
    const pointer = locate(event);
    if (pointer.equals(last)) return;
    last = pointer;
    drag.move(pointer.add(toMiddle));
  };
  const end = (event: MouseEvent): void => {
    hooks.abort();
    move(event);
    drag.end();
  };
  drag.start();
  if (press.type === 'mousedown') {
    followPress(press, { map, move, end }, hooks);
    return;
  }
  // It is a finger, of which the map's touch handler tells as if it were a mouse.
  map.on('mousemove', ({ originalEvent }) => move(originalEvent), hooks.signal);
  map.on('mouseup', ({ originalEvent }) => end(originalEvent), hooks.signal);
}
