/** What went wrong in a formula, such as "#DIV/0!". It goes on into every formula that uses the result. */
export interface FormulaError {
  error: string;
}

/** What a cell holds or a formula results in; undefined for an empty cell. */
export type Value = number | string | boolean | FormulaError | undefined;

export function isError(value: unknown): value is FormulaError {
  return typeof value === 'object' && value !== null && 'error' in value;
}

export const errors = {
  value: { error: '#VALUE!' },
  division: { error: '#DIV/0!' },
  reference: { error: '#REF!' },
  name: { error: '#NAME?' },
  cycle: { error: '#CYCLE!' },
} satisfies Record<string, FormulaError>;

/** An empty cell is 0, and a text counts when it reads as a number. */
export function toNumber(value: Value): number | FormulaError {
  if (isError(value)) return value;
  if (typeof value === 'string') {
    const number = value.trim() === '' ? NaN : Number(value);
    return Number.isNaN(number) ? errors.value : number;
  }
  return Number(value ?? 0);
}

export function toText(value: Value): string {
  if (isError(value)) return value.error;
  if (typeof value === 'boolean') return value ? 'TRUE' : 'FALSE';
  // More digits are only the errors of earlier calculations.
  if (typeof value === 'number') return String(Number(value.toPrecision(15)));
  return value ?? '';
}

/** Numbers come before texts, and those before truths. */
export function compareValues(one: Value, other: Value): number {
  const rank = (value: Value): number =>
    ['number', 'string', 'boolean'].indexOf(value === undefined ? 'number' : typeof value);
  if (typeof one === 'string' && typeof other === 'string')
    return one.localeCompare(other, undefined, { sensitivity: 'accent' });
  // An empty cell equals an empty text.
  if (one === undefined && typeof other === 'string') return other === '' ? 0 : -1;
  if (other === undefined && typeof one === 'string') return one === '' ? 0 : 1;
  return rank(one) - rank(other) || Number(one ?? 0) - Number(other ?? 0);
}
