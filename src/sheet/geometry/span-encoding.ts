/** Up to `index`, beginning behind the span before, all elements have this value. */
export interface EncodedSpan {
  index: number;
  value: number;
}

export interface SpanListEncoding {
  spanlist: EncodedSpan[];
}

/** The value alternates from span to span; the list holds the last index of each. */
export interface BoolSpanListEncoding {
  spanlist: number[];
  startBit: boolean;
}

/** Like "256:3 0:4 300:99 " for sizes, and "0:2 4 99 " for flags. Every entry ends with a blank. */
export function parseSpanListEncoding(text: string, booleanValue: false): SpanListEncoding | undefined;
export function parseSpanListEncoding(text: string, booleanValue: true): BoolSpanListEncoding | undefined;
export function parseSpanListEncoding(
  text: string,
  booleanValue: boolean,
): SpanListEncoding | BoolSpanListEncoding | undefined {
  const entries = text.split(' ').slice(0, -1);
  if (entries.length === 0) return undefined;
  return booleanValue ? readFlags(entries) : readSizes(entries);
}

function readSizes(entries: string[]): SpanListEncoding | undefined {
  const spanlist: EncodedSpan[] = [];
  for (const entry of entries) {
    const fields = readFields(entry);
    if (fields?.length !== 2) return undefined;
    const [value, index] = fields as [number, number];
    spanlist.push({ index, value });
  }
  return isAscending(spanlist.map(({ index }) => index)) ? { spanlist } : undefined;
}

function readFlags([first = '', ...rest]: string[]): BoolSpanListEncoding | undefined {
  const start = readFields(first);
  if (start?.length !== 2) return undefined;
  const [startBit, firstEnd] = start as [number, number];
  const spanlist = [firstEnd, ...rest.map((entry) => Number.parseInt(entry, 10))];
  return isAscending(spanlist) ? { spanlist, startBit: startBit !== 0 } : undefined;
}

/** The whole numbers between colons; undefined when one of them is none. */
export function readFields(entry: string): number[] | undefined {
  const fields = entry.split(':').map((field) => Number.parseInt(field, 10));
  return fields.some(Number.isNaN) ? undefined : fields;
}

/** In any other list, a search would find nothing or never the same. False for what is not a number, too. */
function isAscending(indexes: number[]): boolean {
  return indexes.every((index, i) => index > (indexes[i - 1] ?? -1));
}
