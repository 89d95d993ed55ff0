import { firstIndexWhere } from '../../base/first-index';
import { type Axis, type Stretch, stretchOf } from './orientation';
import type { Thumbnail } from './thumbnail';

/**
 * The small slides to ask pictures for: those in sight first, then what scrolling on shows next. `moved` says in which
 * direction the strip was scrolled; so far ahead of it we look twice as far.
 */
export function findMissing(
  thumbnails: readonly Thumbnail[],
  list: HTMLElement,
  axis: Axis,
  moved: number,
): Thumbnail[] {
  if (thumbnails.every(({ isFetched }) => isFetched)) return [];
  const { start, end } = stretchOf(list, axis);
  const extent = end - start;
  // A strip that is not shown needs no pictures.
  if (extent === 0) return [];
  const near = {
    start: start - (moved < 0 ? extent : extent / 2),
    end: end + (moved > 0 ? extent : extent / 2),
  };
  return findWithin(thumbnails, axis, near)
    .filter(({ thumbnail }) => !thumbnail.isFetched)
    .map(({ thumbnail, place }) => ({
      thumbnail,
      distance: Math.max(0, start - place.end, place.start - end),
    }))
    .sort((one, other) => one.distance - other.distance)
    .map(({ thumbnail }) => thumbnail);
}

interface Placed {
  thumbnail: Thumbnail;
  place: Stretch;
}

/** Thumbnails stand in a row. To measure each of hundreds would take longer than all else that scrolling the strip does. */
function findWithin(thumbnails: readonly Thumbnail[], axis: Axis, { start, end }: Stretch): Placed[] {
  const placeOf = (index: number): Stretch => stretchOf(thumbnails[index]!.frame, axis);
  // In languages from right to left, a strip below the document begins at the right.
  const isMirrored = placeOf(0).start > placeOf(thumbnails.length - 1).start;
  const isBefore = (place: Stretch): boolean => (isMirrored ? place.start > end : place.end < start);
  const isBehind = (place: Stretch): boolean => (isMirrored ? place.end < start : place.start > end);

  const first = firstIndexWhere(thumbnails.length, (index) => !isBefore(placeOf(index)));
  const found: Placed[] = [];
  for (const thumbnail of thumbnails.slice(first)) {
    const place = stretchOf(thumbnail.frame, axis);
    if (isBehind(place)) break;
    found.push({ thumbnail, place });
  }
  return found;
}
