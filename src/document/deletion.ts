import { Bounds } from '../base/geometry';

/** All that the core tells of one deletion is here by then. */
export const newsMs = 50;
/** A caret may stand so far from the edge of what is selected there. */
const toleranceTwips = 30;

/** Half way up a caret. */
function around(caret: Bounds): Bounds {
  const { y } = caret.getCenter();
  return new Bounds([caret.min.x - toleranceTwips, y], [caret.min.x + toleranceTwips, y]);
}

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
  const [first, last] = [selected[0], selected.at(-1)];
  if (!first || !last || before.min.equals(now.min)) return false;
  const start = around(now);
  const isAtStart = start.intersects(first) && start.contains([first.min.x, start.min.y]);
  const { min, max } = around(before);
  const goesOn = last.min.y > min.y || last.max.x > max.x;
  return isAtStart && selected.some((area) => area.intersects([min, max])) && (goesOn || wasSelecting);
}
