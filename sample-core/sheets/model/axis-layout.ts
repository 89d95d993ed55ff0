import { firstIndexWhere, type Run, type Runs } from './runs';

interface PlacedRun extends Run<number> {
  /** Where it begins; its value is the size of each element. */
  position: number;
}

/** Where the rows, or columns, of a sheet begin, in twips or in the pixels of a zoom. */
export class AxisLayout {
  private readonly runs: PlacedRun[] = [];
  readonly length: number;

  /** Each element has whole pixels, rounded down, as pages count them too. */
  constructor(sizesTwips: Runs<number>, twipsPerPixel: number) {
    let position = 0;
    for (const { start, end, value } of sizesTwips.all) {
      const size = Math.floor(value / twipsPerPixel);
      this.runs.push({ start, end, value: size, position });
      position += size * (end - start + 1);
    }
    this.length = position;
  }

  positionOf(index: number): number {
    const run = this.runOf(index);
    return run ? run.position + run.value * Math.max(0, index - run.start) : this.length;
  }

  sizeOf(index: number): number {
    return this.runOf(index)?.value ?? 0;
  }

  private runOf(index: number): PlacedRun | undefined {
    return this.runs[firstIndexWhere(this.runs.length, (i) => this.runs[i]!.end >= index)];
  }

  /** The element that holds a position; beyond the ends, the first or the last that can be seen. */
  indexAt(position: number): number {
    const place = Math.max(0, Math.min(position, this.length - 1));
    const run = this.runs[firstIndexWhere(this.runs.length, (i) => endOf(this.runs[i]!) > place)];
    return run ? run.start + Math.floor((place - run.position) / run.value) : 0;
  }
}

function endOf({ start, end, value, position }: PlacedRun): number {
  return position + value * (end - start + 1);
}
