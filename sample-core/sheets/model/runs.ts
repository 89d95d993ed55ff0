/** Elements next to each other that have the same value. */
export interface Run<Value> {
  /** The first and the last one. */
  start: number;
  end: number;
  value: Value;
}

/** A value for each of up to a million rows. Only its changes along them take room and time. It never changes itself. */
export class Runs<Value> {
  private readonly runs: readonly Run<Value>[];

  /** Puts the pieces one behind the other, wherever they were, and makes one of neighbours with the same value. */
  constructor(pieces: readonly Run<Value>[]) {
    const runs: Run<Value>[] = [];
    let next = 0;
    for (const { start, end, value } of pieces) {
      const count = end - start + 1;
      const last = runs.at(-1);
      if (last?.value === value) last.end += count;
      else runs.push({ start: next, end: next + count - 1, value });
      next += count;
    }
    this.runs = runs;
  }

  static of<Value>(count: number, value: Value): Runs<Value> {
    return new Runs([{ start: 0, end: count - 1, value }]);
  }

  get count(): number {
    return (this.runs.at(-1)?.end ?? -1) + 1;
  }

  get all(): readonly Run<Value>[] {
    return this.runs;
  }

  at(index: number): Value | undefined {
    return this.runAt(index)?.value;
  }

  runAt(index: number): Run<Value> | undefined {
    const found = firstIndexWhere(this.runs.length, (i) => this.runs[i]!.end >= index);
    return index < 0 ? undefined : this.runs[found];
  }

  /** Those that meet a range, cut at its ends. */
  between(start: number, end: number): Run<Value>[] {
    const cut: Run<Value>[] = [];
    for (let i = firstIndexWhere(this.runs.length, (at) => this.runs[at]!.end >= start); ; i += 1) {
      const run = this.runs[i];
      if (!run || run.start > end || start > end) return cut;
      cut.push({ value: run.value, start: Math.max(start, run.start), end: Math.min(end, run.end) });
    }
  }

  /** With other values from `start` to `end`, both included. */
  with(start: number, end: number, change: (value: Value) => Value): Runs<Value> {
    const changed = this.between(start, end).map((run) => ({ ...run, value: change(run.value) }));
    return new Runs([...this.between(0, start - 1), ...changed, ...this.between(end + 1, this.count - 1)]);
  }

  insert(at: number, more: Runs<Value>): Runs<Value> {
    return new Runs([...this.between(0, at - 1), ...more.runs, ...this.between(at, this.count - 1)]);
  }

  remove(at: number, count: number): Runs<Value> {
    return new Runs([...this.between(0, at - 1), ...this.between(at + count, this.count - 1)]);
  }

  /** For each element, what `combine` makes of the values here and in other runs of the same count. */
  combine<Other, Result>(other: Runs<Other>, combine: (value: Value, other: Other) => Result): Runs<Result> {
    const pieces: Run<Result>[] = [];
    let i = 0;
    let j = 0;
    while (i < this.runs.length && j < other.runs.length) {
      const one = this.runs[i]!;
      const two = other.runs[j]!;
      const end = Math.min(one.end, two.end);
      pieces.push({ start: Math.max(one.start, two.start), end, value: combine(one.value, two.value) });
      if (one.end === end) i += 1;
      if (two.end === end) j += 1;
    }
    return new Runs(pieces);
  }
}

/** By bisection; `count` when there is none. */
export function firstIndexWhere(count: number, isThere: (index: number) => boolean): number {
  let low = 0;
  let high = count;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (isThere(middle)) high = middle;
    else low = middle + 1;
  }
  return low;
}
