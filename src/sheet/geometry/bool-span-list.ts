import { readFlags } from './span-encoding';

/** Which rows, or columns, of a sheet have a flag, such as being hidden. */
export class BoolSpanList {
  /** The last index of each span. */
  ends: number[] = [];
  /** The value of the first span. It alternates from one to the next. */
  startBit = false;

  constructor(encoding?: string) {
    if (encoding !== undefined) this.load(encoding);
  }

  /** False, and nothing changes, for a text that can't be read. */
  load(encoding: unknown): boolean {
    const flags = typeof encoding === 'string' ? readFlags(encoding) : undefined;
    if (flags) Object.assign(this, flags);
    return flags !== undefined;
  }

  /** True wherever one of the two is; undefined when they have different lengths. */
  union(other: BoolSpanList): BoolSpanList | undefined {
    if (this.ends.length === 0 || this.ends.at(-1) !== other.ends.at(-1)) return undefined;
    const result = new BoolSpanList();
    result.startBit = this.startBit || other.startBit;
    let isSet = result.startBit;
    let [bit, otherBit] = [this.startBit, other.startBit];
    let [span, otherSpan] = [0, 0];
    while (span < this.ends.length && otherSpan < other.ends.length) {
      const end = Math.min(this.ends[span]!, other.ends[otherSpan]!);
      if (this.ends[span] === end) {
        span += 1;
        bit = !bit;
      }
      if (other.ends[otherSpan] === end) {
        otherSpan += 1;
        otherBit = !otherBit;
      }
      const isLast = span === this.ends.length;
      if (!isLast && (bit || otherBit) === isSet) continue;
      result.ends.push(end);
      isSet = bit || otherBit;
    }
    return result;
  }
}
