import { compareValues, errors, isError, joinTexts, toNumber, toText, type Value } from './values';

/** A parameter of a function: a value, or the values of a range with how many columns it has. */
export interface Parameter {
  values: Value[];
  columnCount: number;
}

type Calculate = (...parameters: Parameter[]) => Value;

/** What goes into a sum: texts and truths in cells do not. */
function numbersIn(parameters: Parameter[]): number[] {
  return parameters.flatMap(({ values }) =>
    values.length === 1 && values[0] !== undefined
      ? values.map(toNumber).filter((value) => typeof value === 'number')
      : values.filter((value) => typeof value === 'number'),
  );
}

function valueOf(parameter: Parameter | undefined): Value {
  return parameter?.values[0];
}

/** With one number; what is none is an error. */
function ofNumbers(calculate: (...numbers: number[]) => Value): Calculate {
  return (...parameters) => {
    const numbers = parameters.map((parameter) => toNumber(valueOf(parameter)));
    return numbers.find(isError) ?? calculate(...(numbers as number[]));
  };
}

function average(numbers: number[]): Value {
  return numbers.length === 0 ? errors.division : sum(numbers) / numbers.length;
}

function sum(numbers: number[]): number {
  return numbers.reduce((total, number) => total + number, 0);
}

function round(number: number, digits = 0): number {
  const factor = 10 ** digits;
  return (Math.sign(number) * Math.round(Number((Math.abs(number) * factor).toPrecision(15)))) / factor;
}

/** Such as ">=10", "<>Rent" or just "Rent". */
function matcherOf(condition: Value): (value: Value) => boolean {
  const [, sign = '=', text = ''] = /^(<=|>=|<>|=|<|>)?(.*)$/s.exec(toText(condition)) ?? [];
  const wanted = text !== '' && !Number.isNaN(Number(text)) ? Number(text) : text;
  return (value) => {
    const order = compareValues(value, wanted);
    if (sign === '<>') return order !== 0;
    if (typeof value !== typeof wanted) return false;
    return { '=': order === 0, '<': order < 0, '>': order > 0, '<=': order <= 0, '>=': order >= 0 }[sign]!;
  };
}

function lookUp(wanted: Value, table: Parameter, column: number, isSorted: boolean): Value {
  const rows = table.values.length / table.columnCount;
  let found = -1;
  for (let row = 0; row < rows; row += 1) {
    const order = compareValues(table.values[row * table.columnCount], wanted);
    if (order === 0 || (isSorted && order < 0)) found = row;
    if (order === 0 && !isSorted) break;
    if (order > 0 && isSorted) break;
  }
  if (found < 0) return errors.missing;
  return column > table.columnCount ? errors.reference : table.values[found * table.columnCount + column - 1];
}

/** IF, IFERROR and the like are in `evaluate.ts`, since they leave some of their parameters alone. */
export const functions: Readonly<Record<string, { takesErrors?: boolean; calculate: Calculate }>> = {
  SUM: { calculate: (...all) => sum(numbersIn(all)) },
  AVERAGE: { calculate: (...all) => average(numbersIn(all)) },
  MIN: { calculate: (...all) => numbersIn(all).reduce((least, value) => Math.min(least, value), Infinity) },
  MAX: { calculate: (...all) => numbersIn(all).reduce((most, value) => Math.max(most, value), -Infinity) },
  PRODUCT: { calculate: (...all) => numbersIn(all).reduce((product, value) => product * value, 1) },
  COUNT: { takesErrors: true, calculate: (...all) => numbersIn(all).length },
  COUNTA: {
    takesErrors: true,
    calculate: (...all) => all.flatMap(({ values }) => values).filter((value) => value !== undefined).length,
  },
  COUNTIF: {
    takesErrors: true,
    calculate: (cells, condition) => cells!.values.filter(matcherOf(valueOf(condition))).length,
  },
  SUMIF: {
    calculate: (cells, condition, summed = cells) => {
      const isMatch = matcherOf(valueOf(condition));
      return sum(
        numbersIn([{ ...summed!, values: summed!.values.filter((_, i) => isMatch(cells!.values[i])) }]),
      );
    },
  },
  ABS: { calculate: ofNumbers(Math.abs) },
  INT: { calculate: ofNumbers(Math.floor) },
  SQRT: { calculate: ofNumbers((number) => (number < 0 ? errors.value : Math.sqrt(number))) },
  MOD: {
    calculate: ofNumbers((number, by = 0) =>
      by === 0 ? errors.division : number - by * Math.floor(number / by),
    ),
  },
  POWER: { calculate: ofNumbers((base, exponent = 0) => base ** exponent) },
  PI: { calculate: () => Math.PI },
  ROUND: { calculate: ofNumbers(round) },
  TRUE: { calculate: () => true },
  FALSE: { calculate: () => false },
  AND: { calculate: (...all) => all.flatMap(({ values }) => values).every(Boolean) },
  OR: { calculate: (...all) => all.flatMap(({ values }) => values).some(Boolean) },
  NOT: { calculate: (value) => !valueOf(value) },
  LEN: { calculate: (text) => toText(valueOf(text)).length },
  UPPER: { calculate: (text) => toText(valueOf(text)).toUpperCase() },
  LOWER: { calculate: (text) => toText(valueOf(text)).toLowerCase() },
  TRIM: { calculate: (text) => toText(valueOf(text)).trim().replaceAll(/ +/g, ' ') },
  LEFT: { calculate: (text, count) => toText(valueOf(text)).slice(0, Number(valueOf(count) ?? 1)) },
  RIGHT: {
    calculate: (text, count) => {
      const whole = toText(valueOf(text));
      return whole.slice(Math.max(0, whole.length - Number(valueOf(count) ?? 1)));
    },
  },
  CONCATENATE: { calculate: (...all) => joinTexts(all.flatMap(({ values }) => values)) },
  HYPERLINK: { calculate: (address, label = address) => valueOf(label) },
  VLOOKUP: {
    takesErrors: true,
    calculate: (wanted, table, column, isSorted) =>
      lookUp(
        valueOf(wanted),
        table!,
        Number(valueOf(column)),
        valueOf(isSorted) !== false && valueOf(isSorted) !== 0,
      ),
  },
  TODAY: { calculate: () => Math.floor(Date.now() / 86_400_000) + 25_569 },
};
