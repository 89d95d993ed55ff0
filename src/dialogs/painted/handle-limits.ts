import type { Place } from './text-selection';

interface HandlePlace {
  readonly type: 'start' | 'end';
  readonly place: Place;
  readonly lastPlace: Place;
  readonly rowHeight: number;
}

interface Room {
  /** Buttons may stand before the text. */
  left: number;
  width: number;
  height: number;
}

interface Limits {
  /** Absent while it is not shown. */
  other: HandlePlace | undefined;
  room: Room;
  /** The handle was released there. */
  isEnd?: boolean;
}

/** A hand is never quite steady. */
const steadyPixels = 6;
const edgePixels = 5;

/**
 * Where a handle may go that is dragged to `wanted`: it stays in its line and in the window, and does not pass the other
 * one. Above or below the window, `step` tells that the line there is wanted.
 */
export function limitHandle(
  handle: HandlePlace,
  wanted: Place,
  { other, room, isEnd = false }: Limits,
): Place & { step?: -1 | 1 } {
  const { lastPlace } = handle;
  let { x, y } = wanted;
  if (Math.abs(y - lastPlace.y) < steadyPixels) y = lastPlace.y;
  if (other) ({ x, y } = keepOrder(handle, other, { x, y }));

  const [right, bottom] = [room.width - edgePixels, room.height - edgePixels];
  if (x < room.left || x > right) x = isEnd ? lastPlace.x : Math.max(room.left, Math.min(right, x));
  if (y >= 0 && y <= bottom) return { x, y };
  const step = y < 0 ? -1 : y > room.height - 1 ? 1 : undefined;
  return { x, y: isEnd ? lastPlace.y : Math.max(0, Math.min(bottom, y)), step };
}

function keepOrder(handle: HandlePlace, other: HandlePlace, { x, y }: Place): Place {
  const { lastPlace } = handle;
  const isLast = handle.type === 'end';
  /** How far the handle is on the wrong side of the other one. */
  const wrongLines = (): number => (isLast ? other.place.y - y : y - other.place.y);
  if (wrongLines() > 2) y = lastPlace.y;
  const distance = isLast ? x - other.place.x : other.place.x - x;
  const isInSameLine = wrongLines() > (isLast ? -2 : -other.rowHeight);
  return isInSameLine && distance < 2 ? lastPlace : { x, y };
}
