import type { Bounds } from '../base/geometry';

/** A caret may stand so far from the edge of what is selected there. */
const toleranceTwips = 30;

interface CaretMove {
  before: Bounds;
  now: Bounds;
  /** What was selected by whoever has moved it. */
  selected: readonly Bounds[];
  /** The caret's own user had selected something up to there, which is gone. */
  wasSelecting: boolean;
}

/**
 * Whoever moves somebody's caret out of what they had selected, to where that began, has deleted it. All else that others do takes the
 * caret along with its text. When they have only deleted what stood before it, it is still in its place.
 */
export function isDeletion({ before, now, selected, wasSelecting }: CaretMove): boolean {
  const [from, to] = [before.getCenter(), now.getCenter()];
  const [first, last] = [selected[0], selected.at(-1)];
  if (!first || !last || !selected.some((area) => area.contains(from))) return false;
  const goesOn = last.min.y > from.y || last.max.x > from.x + toleranceTwips;
  const isAtStart =
    Math.abs(to.x - first.min.x) <= toleranceTwips && to.y >= first.min.y && to.y <= first.max.y;
  return isAtStart && !before.equals(now) && (goesOn || wasSelecting);
}
