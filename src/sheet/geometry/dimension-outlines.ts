import { firstIndexWhere } from '../../base/first-index';
import { readFields } from './span-encoding';

export interface OutlineGroup {
  start: number;
  end: number;
  /** Not 0 when collapsed. */
  hidden: number;
  visible: number;
}

/** Hears of a group, with its place among those of its level. `collapsed` is 0 for one that is open. */
export type VisitGroup = (
  level: number,
  group: number,
  start: number,
  end: number,
  collapsed: number,
) => void;

/** The groups of rows, or of columns, that the user can collapse, level by level. */
export class DimensionOutlines {
  private levels: OutlineGroup[][] = [];

  constructor(encoding?: string) {
    if (encoding !== undefined) this.load(encoding);
  }

  /** Like "0:5:0:1,10:3:1:1, 1:2:0:1, ": a field for each level. False, and nothing changes, for what can't be read. */
  load(encoding: unknown): boolean {
    if (typeof encoding !== 'string') return false;
    const levels = encoding.split(' ').slice(0, -1).map(readLevel);
    if (levels.includes(undefined)) return false;
    this.levels = levels as OutlineGroup[][];
    return true;
  }

  getLevels(): number {
    return this.levels.length;
  }

  /** Calls back for the groups that meet the range, those of the last level first. */
  forEachGroupInRange(start: number, end: number, callback: VisitGroup): void {
    if (start > end) return;
    for (let level = this.levels.length - 1; level >= 0; level -= 1) {
      const groups = this.levels[level]!;
      const first = firstIndexWhere(groups.length, (index) => groups[index]!.end >= start);
      for (let index = first; index < groups.length; index += 1) {
        const group = groups[index]!;
        if (group.start > end) break;
        callback(level, index, group.start, group.end, group.hidden);
      }
    }
  }
}

function readLevel(text: string): OutlineGroup[] | undefined {
  const groups = text.split(',').slice(0, -1).map(readGroup);
  return groups.length === 0 || groups.includes(undefined) ? undefined : (groups as OutlineGroup[]);
}

function readGroup(text: string): OutlineGroup | undefined {
  const fields = readFields(text.split(':', 4).join(':'));
  if (fields?.length !== 4) return undefined;
  const [start, count, hidden, visible] = fields as [number, number, number, number];
  return { start, end: start + count - 1, hidden, visible };
}
