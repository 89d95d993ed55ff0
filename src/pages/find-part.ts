/** What the core calls the parts, in their order. */
export type PartNames = readonly string[];

/** The number that a slide or sheet has in a later list; undefined where it is gone. The place in front of all is -1. */
export function findPart(part: number, before: PartNames, now: PartNames): number | undefined {
  if (part < 0 || isSameList(before, now)) return part;
  const found = now.indexOf(before[part]!);
  return found < 0 ? undefined : found;
}

/**
 * The same for all parts of a list, so that what we know of each stays its own. Undefined when they are where they were, and
 * for the first list: the first tiles can be there before it.
 */
export function findParts(
  before: PartNames,
  now: PartNames,
): ((part: number) => number | undefined) | undefined {
  if (before.length === 0 || isSameList(before, now)) return undefined;
  // Sheets may get other names.
  const isRenamed = (part: number): boolean => before.length === now.length && !before.includes(now[part]!);
  const parts = before.map(
    (_name, part) => findPart(part, before, now) ?? (isRenamed(part) ? part : undefined),
  );
  return (part) => parts[part];
}

/** What is known of each part, by the numbers that `findParts` tells. */
export function renumber<Known>(
  known: Iterable<[part: number, Known]>,
  partNow: (part: number) => number | undefined,
): Map<number, Known> {
  const now = new Map<number, Known>();
  for (const [part, what] of known) {
    const number = partNow(part);
    if (number !== undefined) now.set(number, what);
  }
  return now;
}

export function isSameList(one: PartNames, other: PartNames): boolean {
  return one.length === other.length && one.every((name, index) => name === other[index]);
}
