import { getOrCreate } from '../../shared/get-or-create';
import type { CellFormat } from './cell';
import { isError, toText, type Value } from './formulas/values';

/** Day 25,569 is the first of January 1970; days count from the end of 1899. */
const firstDay = 25_569;
const dayMs = 86_400_000;

/** The value of what a user enters. A text that looks like a number is one, unless the cell is for texts. */
export function readInput(input: string, format: CellFormat): { value: Value; format?: CellFormat } {
  const text = input.trim();
  if (text === '') return { value: input === '' ? undefined : input };
  if (format.number === 'text') return { value: input };
  if (input.startsWith("'")) return { value: input.slice(1) };
  if (/^(true|false)$/i.test(text)) return { value: text.toLowerCase() === 'true' };
  const day = readDay(text);
  if (day !== undefined) return { value: day, format: { number: 'date' } };
  const [, sign, currency, digits, percent] = numberPattern.exec(text) ?? [];
  const number = digits === undefined ? NaN : Number(sign + digits.replaceAll(',', ''));
  if (Number.isNaN(number)) return { value: input };
  if (percent) return { value: number / 100, format: { number: 'percent', decimals: decimalsOf(digits!) } };
  if (currency === '$' || currency === '£')
    return { value: number, format: { number: 'currency', currency } };
  if (currency) return { value: number, format: { number: 'currency' } };
  return { value: number };
}

/** Commas stand between thousands only: "3,5" is no 35. */
const numberPattern =
  /^([-+]?)([€$£]?)\s*((?=[-+]?[.\d])[-+]?(?:\d{1,3}(?:,\d{3})+|\d*)(?:\.\d+)?(?:e[-+]?\d+)?)\s*(%?)$/i;

function readDay(text: string): number | undefined {
  const date = /^(\d{4})-(\d{1,2})-(\d{1,2})$/.exec(text);
  if (!date) return undefined;
  const month = Number(date[2]) - 1;
  const time = new Date(Date.UTC(Number(date[1]), month, Number(date[3])));
  // Nobody means the second of March by the 31st of February.
  return time.getUTCMonth() === month ? time.getTime() / dayMs + firstDay : undefined;
}

function decimalsOf(digits: string): number {
  return digits.split('.')[1]?.length ?? 0;
}

const numberFormats = new Map<string, Intl.NumberFormat>();

/** To make one takes much longer than to use it. */
function numberFormat(digits: number, useGrouping: boolean): Intl.NumberFormat {
  return getOrCreate(
    numberFormats,
    `${digits} ${useGrouping}`,
    () =>
      new Intl.NumberFormat('en-US', {
        minimumFractionDigits: digits,
        maximumFractionDigits: digits,
        useGrouping,
      }),
  );
}

/** What the cell shows. */
export function textOf(value: Value, { number, decimals, thousands, currency }: CellFormat): string {
  if (typeof value !== 'number' || isError(value)) return toText(value);
  if (number === 'date') {
    const date = new Date((value - firstDay) * dayMs);
    // The sum of many dates is none.
    return Number.isNaN(date.getTime()) ? toText(roundForShow(value)) : date.toISOString().slice(0, 10);
  }
  if (number === undefined && decimals === undefined && !thousands) return toText(roundForShow(value));
  const fixed = (digits: number, shown = value): string =>
    numberFormat(digits, thousands ?? number === 'currency').format(shown);
  if (number === 'percent') return `${fixed(decimals ?? 0, value * 100)}%`;
  if (number === 'currency')
    return `${value < 0 ? '-' : ''}${currency ?? '€'}${fixed(decimals ?? 2, Math.abs(value))}`;
  return fixed(decimals ?? 2);
}

/** As many digits as one can read at a glance. */
function roundForShow(value: number): number {
  return Number(value.toPrecision(10));
}
