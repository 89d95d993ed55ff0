import { getOrCreate } from '../../shared/get-or-create';
import { AxisLayout } from './axis-layout';
import { Runs } from './runs';

/** Rows, or columns, that the user can collapse. */
export interface OutlineGroup {
  start: number;
  end: number;
  isCollapsed: boolean;
}

/** The rows, or the columns, of a sheet. It never changes itself, so that an undo can keep what there was. */
export class Axis {
  private readonly layouts = new Map<number, AxisLayout>();

  constructor(
    /** In twips. */
    readonly sizes: Runs<number>,
    readonly hidden: Runs<boolean>,
    /** Rows that a filter leaves out. */
    readonly filtered: Runs<boolean>,
    /** By level, the outermost one first; the groups of a level ascend and do not overlap. */
    readonly groups: readonly (readonly OutlineGroup[])[] = [],
  ) {}

  static of(count: number, sizeTwips: number): Axis {
    return new Axis(Runs.of(count, sizeTwips), Runs.of(count, false), Runs.of(count, false));
  }

  get count(): number {
    return this.sizes.count;
  }

  with(changes: Partial<Pick<Axis, 'sizes' | 'hidden' | 'filtered' | 'groups'>>): Axis {
    const { sizes, hidden, filtered, groups } = { ...this.parts, ...changes };
    return new Axis(sizes, hidden, filtered, groups);
  }

  private get parts(): Pick<Axis, 'sizes' | 'hidden' | 'filtered' | 'groups'> {
    const { sizes, hidden, filtered, groups } = this;
    return { sizes, hidden, filtered, groups };
  }

  /** Usual ones are as large as the one before them. The axis stays as long as it is: at its end, nothing is in use. */
  insert(at: number, count: number, elements = Axis.of(count, this.sizes.at(Math.max(0, at - 1))!)): Axis {
    return this.change(
      (runs, more) => runs.insert(at, more).remove(this.count, count),
      elements,
      this.moveGroups(at, count),
    );
  }

  remove(at: number, count: number): Axis {
    return this.change(
      (runs, more) => runs.remove(at, count).insert(this.count - count, more),
      Axis.of(count, this.sizes.at(this.count - 1)!),
      this.moveGroups(at, -count),
    );
  }

  /** Some of its elements alone, without their groups. */
  slice(at: number, count: number): Axis {
    return this.change((runs) => new Runs(runs.between(at, at + count - 1)));
  }

  private change(
    change: <Value>(runs: Runs<Value>, more: Runs<Value>) => Runs<Value>,
    { sizes, hidden, filtered }: Axis = this,
    groups?: Axis['groups'],
  ): Axis {
    return new Axis(
      change(this.sizes, sizes),
      change(this.hidden, hidden),
      change(this.filtered, filtered),
      groups,
    );
  }

  /** A group grows and shrinks with what is in it, and goes with all of it. */
  private moveGroups(at: number, by: number): Axis['groups'] {
    const gone = Math.max(0, -by);
    const move = (index: number): number => (index < at ? index : Math.max(at, index + by));
    const isLeft = ({ start, end }: OutlineGroup): boolean => gone === 0 || start < at || end >= at + gone;
    return this.groups
      .map((level) =>
        level
          .filter(isLeft)
          .map((group) => ({ ...group, start: move(group.start), end: move(group.end + 1) - 1 })),
      )
      .filter((level) => level.length > 0);
  }

  isVisible(index: number): boolean {
    return !this.hidden.at(index) && !this.filtered.at(index);
  }

  /** Where everything is: exact in twips for 1, else in pixels of so many twips each. */
  layoutAt(twipsPerPixel = 1): AxisLayout {
    return getOrCreate(this.layouts, twipsPerPixel, () => {
      const isInvisible = this.hidden.combine(this.filtered, (one, other) => one || other);
      const sizes = this.sizes.combine(isInvisible, (size, isGone) => (isGone ? 0 : size));
      return new AxisLayout(sizes, twipsPerPixel);
    });
  }

  /** For the answer to ".vyn:SheetGeometryData". */
  get encoded(): { sizes: string; hidden: string; filtered: string; groups: string } {
    return {
      sizes: this.sizes.all.map(({ value, end }) => `${value}:${end} `).join(''),
      hidden: encodeFlags(this.hidden),
      filtered: encodeFlags(this.filtered),
      groups: this.groups.map((level) => `${level.map(encodeGroup).join('')} `).join(''),
    };
  }
}

function encodeFlags(flags: Runs<boolean>): string {
  return flags.all.map(({ value, end }, i) => (i === 0 ? `${Number(value)}:${end} ` : `${end} `)).join('');
}

function encodeGroup({ start, end, isCollapsed }: OutlineGroup): string {
  return `${start}:${end - start + 1}:${Number(isCollapsed)}:1,`;
}
