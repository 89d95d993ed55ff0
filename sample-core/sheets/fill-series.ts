const dayMs = 86_400_000;

const lists = [
  'January February March April May June July August September October November December',
  'Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec',
  'Monday Tuesday Wednesday Thursday Friday Saturday Sunday',
  'Mon Tue Wed Thu Fri Sat Sun',
].map((words) => words.split(' '));

/** A way to read texts as numbers, and back. */
interface Scale {
  read(text: string): number | undefined;
  write(value: number): string;
}

/**
 * What stands so many cells behind the first of the given ones, or before it: numbers, dates, months and the like go on
 * in even steps, and everything else begins anew.
 */
export function continueSeries(inputs: readonly string[], at: number): string {
  for (const scale of scalesFor(inputs[0]!)) {
    const values = inputs.map((input) => scale.read(input));
    const [first, second] = values;
    if (first === undefined || values.includes(undefined)) continue;
    const step = second === undefined ? 1 : second - first;
    const isEven = values.every((value, i) => Math.abs(value! - first - i * step) < 1e-9);
    if (isEven) return scale.write(first + at * step);
  }
  return inputs[((at % inputs.length) + inputs.length) % inputs.length]!;
}

function scalesFor(first: string): Scale[] {
  const [, before = ''] = /^(.*?)\d+$/.exec(first) ?? [];
  return [
    { read: readNumber, write: (value) => String(Number(value.toPrecision(12))) },
    {
      read: (text) => (/^\d{4}-\d\d-\d\d$/.test(text) ? Date.parse(text) / dayMs : undefined),
      write: (day) => new Date(day * dayMs).toISOString().slice(0, 10),
    },
    ...lists.map((words) => ({
      read: (text: string) => (words.includes(text) ? words.indexOf(text) : undefined),
      write: (index: number) => words.at(index % words.length)!,
    })),
    // "Week 1" and the like.
    {
      read: (text) => (text.startsWith(before) ? readCount(text.slice(before.length)) : undefined),
      write: (count) => `${before}${Math.abs(count)}`,
    },
  ];
}

function readNumber(text: string): number | undefined {
  return /^-?\d*\.?\d+$/.test(text) ? Number(text) : undefined;
}

function readCount(text: string): number | undefined {
  return /^\d+$/.test(text) ? Number(text) : undefined;
}
