import type { SheetDimension } from '../geometry/sheet-dimension';

/** Rows or columns that one can collapse together. */
export interface ShownGroup {
  /** From 0; the groups of a higher level lie inside those of the level before. */
  level: number;
  /** Among those of its level. */
  index: number;
  /** The first and the last row or column. */
  first: number;
  last: number;
  hidden: boolean;
  /** Where it is drawn, in core pixels of the document. */
  startPos: number;
  endPos: number;
}

type IndexRange = readonly [first: number, last: number];

/** The groups that can be seen and used in some ranges of rows or columns, those of the last level first. */
export function findOutlineGroups(
  dimension: SheetDimension,
  ranges: readonly IndexRange[],
  headSize: number,
): ShownGroup[] {
  const found = new Map<string, ShownGroup>();
  for (const [start, end] of ranges)
    dimension.outlines.forEachGroupInRange(start, end, (level, index, first, last, collapsed) => {
      const from = dimension.getElementData(first);
      const to = dimension.getElementData(last);
      if (!from || !to) return;
      found.set(`${level}:${index}`, {
        ...{ level, index, first, last, hidden: collapsed !== 0 },
        ...{ startPos: from.startpos, endPos: to.startpos + to.size },
      });
    });
  const groups = [...found.values()].sort((a, b) => b.level - a.level || a.index - b.index);
  const shown = groups.filter((group) => !isInsideCollapsed(group, groups));
  keepHeadsApart(shown, headSize);
  return shown;
}

function isInsideCollapsed({ level, first, last }: ShownGroup, groups: readonly ShownGroup[]): boolean {
  return groups.some(
    (other) => other.hidden && other.level < level && other.first <= first && other.last >= last,
  );
}

/** A collapsed group has no length, so its box reaches over what lies beside it. */
function keepHeadsApart(groups: readonly ShownGroup[], headSize: number): void {
  const lastOf = new Map<number, ShownGroup>();
  const firstOf = new Map<number, ShownGroup>();
  let deepest = -1;
  for (const group of groups) {
    const { level, startPos: start } = group;
    if (group.hidden || start === group.endPos) {
      // At the very start of the sheet there is no room before it.
      group.startPos = Math.max(0, start - headSize / 2);
      group.endPos = group.startPos + headSize;
    } else {
      const inner = level < deepest ? firstOf.get(deepest) : undefined;
      const previous = lastOf.get(level);
      // In line with the collapsed group inside, or right behind the one before.
      if (inner && isUnderHead(start, inner)) group.startPos = inner.startPos;
      else if (previous && isUnderHead(start, previous)) group.startPos = previous.endPos;
    }
    lastOf.set(level, group);
    if (level > deepest) {
      firstOf.set(level, group);
      deepest = level;
    }
  }
}

function isUnderHead(position: number, { hidden, startPos, endPos }: ShownGroup): boolean {
  return hidden && startPos < position && position < endPos;
}
