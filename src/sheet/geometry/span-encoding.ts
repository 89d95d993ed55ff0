/** Up to `index`, beginning behind the span before, all elements have this value. */
export interface EncodedSpan {
  index: number;
  value: number;
}

/** The value alternates from span to span. */
export interface EncodedFlags {
  startBit: boolean;
  /** The last index of each span. */
  ends: number[];
}

/** Like "256:3 0:4 300:99 "; undefined for what can't be read. */
export function readSizes(text: string): EncodedSpan[] | undefined {
  const spans: EncodedSpan[] = [];
  for (const entry of entriesOf(text)) {
    const fields = readFields(entry);
    if (fields?.length !== 2) return undefined;
    const [value, index] = fields as [number, number];
    spans.push({ index, value });
  }
  return isAscending(spans.map(({ index }) => index)) ? spans : undefined;
}

/** Like "0:2 4 99 "; undefined for what can't be read. */
export function readFlags(text: string): EncodedFlags | undefined {
  const [first = '', ...rest] = entriesOf(text);
  const start = readFields(first);
  if (start?.length !== 2) return undefined;
  const [startBit, firstEnd] = start as [number, number];
  const ends = [firstEnd, ...rest.map((entry) => Number.parseInt(entry, 10))];
  return isAscending(ends) ? { startBit: startBit !== 0, ends } : undefined;
}

/** Each of them ends with a blank. */
function entriesOf(text: string): string[] {
  return text.split(' ').slice(0, -1);
}

/** The whole numbers between colons; undefined when one of them is none. */
export function readFields(entry: string): number[] | undefined {
  const fields = entry.split(':').map((field) => Number.parseInt(field, 10));
  return fields.some(Number.isNaN) ? undefined : fields;
}

/** In any other list, a search would find nothing or never the same. False for what is not a number, and for an empty list. */
function isAscending(indexes: number[]): boolean {
  return indexes.length > 0 && indexes.every((index, i) => index > (indexes[i - 1] ?? -1));
}
