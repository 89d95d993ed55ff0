import { StyledText } from '../../shared/styled-text';
import type { Change } from '../../text/text-document';
import { isTable, readShapeText, type ShapeText, writeShapeText } from '../text-content';

/** The smallest replacement that makes one text of another. Of several, the last that begins no later than `latest`. */
export function differenceOf(before: StyledText, after: StyledText, latest = Infinity): Change {
  const start = Math.min(before.commonLength(after), latest);
  const [oldRest, newRest] = [before.slice(start), after.slice(start)];
  const shorter = Math.min(oldRest.length, newRest.length);
  let same = 0;
  while (same < shorter && isSameFromEnd(oldRest, newRest, same + 1)) same += 1;
  return {
    start,
    removed: oldRest.text.slice(0, oldRest.length - same),
    inserted: newRest.slice(0, newRest.length - same),
  };
}

function isSameFromEnd(one: StyledText, other: StyledText, distance: number): boolean {
  return (
    one.text.at(-distance) === other.text.at(-distance) &&
    one.marks.at(-distance) === other.marks.at(-distance)
  );
}

/** Carries out a change of a text that others have written in since; undefined when that was in the same place. */
export function mergeTexts(before: ShapeText, after: ShapeText, now: ShapeText): ShapeText | undefined {
  const [old, wanted, present] = [before, after, now].map((text) => readShapeText(text, '')) as [
    StyledText,
    StyledText,
    StyledText,
  ];
  const ours = differenceOf(old, wanted);
  const theirs = differenceOf(old, present);
  const isBefore = ours.start + ours.removed.length <= theirs.start;
  if (!isBefore && ours.start < theirs.start + theirs.removed.length) return undefined;
  const start = ours.start + (isBefore ? 0 : theirs.inserted.length - theirs.removed.length);
  const merged = present.replace(start, start + ours.removed.length, ours.inserted);
  return writeShapeText(merged, isTable(now));
}
