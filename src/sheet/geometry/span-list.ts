import type { BoolSpanList } from './bool-span-list';
import { firstIndexWhere } from '../../base/first-index';
import { type EncodedSpan, readSizes } from './span-encoding';

/** Elements next to each other that have the same size. */
export interface SpanView<Data> {
  /** The first and the last one. */
  start: number;
  end: number;
  size: number;
  /** What the owner of the list keeps for this span: the record itself, not a copy. */
  data: Data;
}

interface Span<Data> extends EncodedSpan {
  data?: Data;
}

/** The sizes of all rows, or all columns, of a sheet. However long the sheet is, only changes of the size count. */
export class SpanList<Data extends object = object> {
  private spans: Span<Data>[] = [];

  constructor(encoding?: string) {
    if (encoding !== undefined) this.load(encoding);
  }

  /** False, and nothing changes, for a text that can't be read. */
  load(encoding: unknown): boolean {
    const spans = typeof encoding === 'string' ? readSizes(encoding) : undefined;
    if (spans) this.spans = spans;
    return spans !== undefined;
  }

  /** The same sizes, but 0 where the flag is set; undefined when the lists have different lengths. */
  applyZeroValues(flags: BoolSpanList): SpanList<Data> | undefined {
    const { ends } = flags;
    if (this.spans.length === 0 || this.spans.at(-1)!.index !== ends.at(-1)) return undefined;
    const result = new SpanList<Data>();
    let isZero = flags.startBit;
    let span = 0;
    let flag = 0;
    while (span < this.spans.length && flag < ends.length) {
      const { index, value } = this.spans[span]!;
      const flagEnd = ends[flag]!;
      result.append(Math.min(index, flagEnd), isZero ? 0 : value);
      if (index <= flagEnd) span += 1;
      if (flagEnd <= index) {
        flag += 1;
        isZero = !isZero;
      }
    }
    return result;
  }

  private append(index: number, value: number): void {
    const last = this.spans.at(-1);
    if (last?.value === value) last.index = index;
    else this.spans.push({ index, value });
  }

  /** Gives each span its data, from the first one on. */
  setData(makeData: (size: number, count: number) => Data): void {
    let start = 0;
    for (const span of this.spans) {
      span.data = makeData(span.value, span.index - start + 1);
      start = span.index + 1;
    }
  }

  /** The span of an element. */
  spanOf(index: number): SpanView<Data> | undefined {
    return this.viewOf(this.find(index));
  }

  /**
   * The span that holds a value of a field which adds up from span to span, such as a position. A value between two
   * spans belongs to the later one, and spans without extent are passed over.
   */
  spanAt(value: number, field: keyof Data): SpanView<Data> | undefined {
    if (value < 0) return undefined;
    const last = this.spans.length - 1;
    const endOf = (span: number): number => Number(this.spans[span]!.data?.[field] ?? 0);
    const holds = (span: number): boolean => value < endOf(span) || (span === last && value === endOf(span));
    return this.viewOf(firstIndexWhere(this.spans.length, holds));
  }

  forEachSpanInRange(start: number, end: number, callback: (span: SpanView<Data>) => void): void {
    if (start > end) return;
    const first = this.find(start);
    const last = this.find(end);
    if (first < 0 || last < 0) return;
    for (let span = first; span <= last; span += 1) callback(this.viewOf(span)!);
  }

  forEachSpan(callback: (span: SpanView<Data>) => void): void {
    for (let span = 0; span < this.spans.length; span += 1) callback(this.viewOf(span)!);
  }

  /** Where the span of an element is in the list; -1 when the list has no such element. */
  private find(index: number): number {
    const found = firstIndexWhere(this.spans.length, (span) => this.spans[span]!.index >= index);
    return index >= 0 && found < this.spans.length ? found : -1;
  }

  private viewOf(position: number): SpanView<Data> | undefined {
    const span = this.spans[position];
    if (!span) return undefined;
    const { index, value, data } = span;
    const start = position > 0 ? this.spans[position - 1]!.index + 1 : 0;
    return { start, end: index, size: value, data: data as Data };
  }
}
