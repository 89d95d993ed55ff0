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

/** IF, IFERROR and the like are in `evaluate.ts`, since they leave some of their parameters alone. */
export const functions: Readonly<Record<string, { takesErrors?: boolean; calculate: Calculate }>> = {
  SUM: { calculate: (...all) => sum(numbersIn(all)) },
  AVERAGE: { calculate: (...all) => average(numbersIn(all)) },
  MIN: { calculate: (...all) => numbersIn(all).reduce((least, value) => Math.min(least, value), Infinity) },
  MAX: { calculate: (...all) => numbersIn(all).reduce((most, value) => Math.max(most, value), -Infinity) },
  COUNT: { takesErrors: true, calculate: (...all) => numbersIn(all).length },
  COUNTA: {
    takesErrors: true,
    calculate: (...all) => all.flat().filter((value) => value !== undefined).length,
  },
  COUNTIF: {
    takesErrors: true,
    calculate: (cells, condition) => cells!.filter(matcherOf(condition?.[0])).length,
  },
  SUMIF: {
    calculate: (cells, condition, summed = cells) => {
      const isMatch = matcherOf(condition?.[0]);
      return sum(numbersIn([summed!.filter((_, i) => isMatch(cells![i]))]));
    },
  },
  ABS: { calculate: ofNumbers(Math.abs) },
  INT: { calculate: ofNumbers(Math.floor) },
  ROUND: { calculate: ofNumbers(round) },
  TRUE: { calculate: () => true },
  FALSE: { calculate: () => false },
  AND: { calculate: (...all) => all.flat().every(Boolean) },
  OR: { calculate: (...all) => all.flat().some(Boolean) },
  NOT: { calculate: (values) => !values?.[0] },
};
