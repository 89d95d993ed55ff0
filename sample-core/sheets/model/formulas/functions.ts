import { compareValues, errors, isError, toNumber, toText, type Value } from './values';

/** Each parameter comes as its values: that of a cell or a calculation, or all of a range. */
type Calculate = (...parameters: Value[][]) => Value;

/** What goes into a sum: texts and truths in cells do not. */
function numbersIn(parameters: Value[][]): number[] {
  return parameters.flatMap((values) =>
    values.length === 1 && values[0] !== undefined
      ? values.map(toNumber).filter((value) => typeof value === 'number')
      : values.filter((value) => typeof value === 'number'),
  );
}

/** With one number; what is none is an error. */
function ofNumbers(calculate: (...numbers: number[]) => Value): Calculate {
  return (...parameters) => {
    const numbers = parameters.map(([value]) => toNumber(value));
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

/** IF is in `evaluate.ts`, since it leaves some of its parameters alone. */
export const functions: Readonly<Record<string, { takesErrors?: boolean; calculate: Calculate }>> = {
  SUM: { calculate: (...all) => sum(numbersIn(all)) },
  AVERAGE: { calculate: (...all) => average(numbersIn(all)) },
  MIN: { calculate: (...all) => numbersIn(all).reduce((least, value) => Math.min(least, value), Infinity) },
  MAX: { calculate: (...all) => numbersIn(all).reduce((most, value) => Math.max(most, value), -Infinity) },
  COUNT: { takesErrors: true, calculate: (...all) => numbersIn(all).length },
  COUNTIF: {
    takesErrors: true,
    calculate: (cells, condition) => cells!.filter(matcherOf(condition?.[0])).length,
  },
  INT: { calculate: ofNumbers(Math.floor) },
  ROUND: { calculate: ofNumbers(round) },
};
