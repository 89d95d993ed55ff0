import { visibleHeight } from '../../base/visible-height';

/** Beside the place that has no room, and from the edge of the view. */
const gapPixels = 20;

/**
 * How far a list has to move from where the core wants it, so that one sees all of it: above that place when there is no
 * room below.
 */
export function wayIntoView(list: HTMLElement, view = document.documentElement): { x: number; y: number } {
  const { top, right, bottom, left, width, height } = list.getBoundingClientRect();
  const room = view.getBoundingClientRect();
  const lastRight = room.left + view.clientWidth;
  const lastBottom = Math.min(room.top + view.clientHeight, visibleHeight());
  const y = bottom > lastBottom ? Math.max(-height - gapPixels, room.top - top) : 0;
  let x = 0;
  if (right > lastRight) x = lastRight - gapPixels - right;
  else if (left < room.left) x = room.left + gapPixels - left;
  // The dialog that it belongs to may be drawn smaller.
  const scale = width / list.offsetWidth || 1;
  return { x: x / scale, y: y / scale };
}
