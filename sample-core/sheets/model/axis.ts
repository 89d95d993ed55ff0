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

  isVisible(index: number): boolean {
    return !this.hidden.at(index) && !this.filtered.at(index);
  }

  /** Where everything is: exact in twips for 1, else in pixels of so many twips each. */
  layoutAt(twipsPerPixel = 1): AxisLayout {
    let layout = this.layouts.get(twipsPerPixel);
    if (!layout) {
      const isInvisible = this.hidden.combine(this.filtered, (one, other) => one || other);
      layout = new AxisLayout(
        this.sizes.combine(isInvisible, (size, isGone) => (isGone ? 0 : size)),
        twipsPerPixel,
      );
      this.layouts.set(twipsPerPixel, layout);
    }
    return layout;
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
