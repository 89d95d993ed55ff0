/** Parts by their names, "" for those that the core has yet to name. */
export type PartNames = readonly string[];

/**
 * The number that a slide or sheet has in a later list; undefined where it is gone. One without a name is new. The core puts it
 * behind the part where the user was and goes there, so it is the one that it tells, or else the one behind that part.
 */
export function findPart(part: number, before: PartNames, now: PartNames, toldPart = -1): number | undefined {
  if (isSameList(before, now)) return part;
  const known = before.findLastIndex((name, index) => index <= part && name !== '');
  const behind = now.indexOf(before[known] ?? '') + part - known;
  if (known === part) return behind < 0 ? undefined : behind;
  return [toldPart, behind].find((each) => now[each] && !before.includes(now[each]));
}

/**
 * The same for all parts of a list, so that what we know of each stays its own. Undefined when they are where they were, and
 * for the first list: the first tiles can be there before it.
 */
export function findParts(
  before: PartNames,
  now: PartNames,
  toldPart?: number,
): ((part: number) => number | undefined) | undefined {
  if (before.length === 0 || isSameList(before, now)) return undefined;
  // Sheets may get other names.
  const isRenamed = (part: number): boolean => before.length === now.length && !before.includes(now[part]!);
  const parts = before.map(
    (_name, part) => findPart(part, before, now, toldPart) ?? (isRenamed(part) ? part : undefined),
  );
  return (part) => parts[part];
}

export function isSameList(one: PartNames, other: PartNames): boolean {
  return one.length === other.length && one.every((name, index) => name === other[index]);
}
