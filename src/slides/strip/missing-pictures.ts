import { type Axis, stretchOf } from './orientation';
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
  const missing = thumbnails.filter(({ isFetched }) => !isFetched);
  if (missing.length === 0) return [];
  const { start, end } = stretchOf(list, axis);
  const extent = end - start;
  // A strip that is not shown needs no pictures.
  if (extent === 0) return [];
  const from = start - (moved < 0 ? extent : extent / 2);
  const to = end + (moved > 0 ? extent : extent / 2);
  return missing
    .map((thumbnail) => ({ thumbnail, place: stretchOf(thumbnail.frame, axis) }))
    .filter(({ place }) => place.end >= from && place.start <= to)
    .map(({ thumbnail, place }) => ({
      thumbnail,
      distance: Math.max(0, start - place.end, place.start - end),
    }))
    .sort((one, other) => one.distance - other.distance)
    .map(({ thumbnail }) => thumbnail);
}
