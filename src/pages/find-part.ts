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

export function isSameList(one: PartNames, other: PartNames): boolean {
  return one.length === other.length && one.every((name, index) => name === other[index]);
}
