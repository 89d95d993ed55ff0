/*
 * Works out the tree of a parsed formula from the top, evaluating operands and parameters before
 * the sign or function that uses them; IF alone picks which of its parameters to evaluate. Cells
 * are read through a CellSource, so the same code runs on whatever supplies the values. Errors
 * travel as ordinary values, and usually the first one met becomes the result.
 */
import { type Range, rangeOf } from '../places';
import { functions } from './functions';
import type { Expression } from './parser';
import type { Reference } from './references';
import { compareValues, errors, type FormulaError, isError, toNumber, toText, type Value } from './values';

/** Where formulas get the values of other cells from. */
export interface CellSource {
  /** Undefined when there is no such sheet, or for too many. */
  valuesIn(sheetName: string | undefined, range: Range): Value[] | undefined;
}

/** The result of a formula. Whatever is wrong in it is a value, too, and nothing is thrown. */
export function evaluate(expression: Expression, source: CellSource): Value {
  if (expression.kind === 'value') return expression.value;
  // A range outside a function counts as its first cell only.
  if (expression.kind === 'cells') return valuesOf(expression.reference, source)[0];
  if (expression.kind === 'call') return call(expression.name, expression.parameters, source);
  return calculate(
    expression.sign,
    expression.operands.map((operand) => evaluate(operand, source)),
  );
}

function valuesOf({ sheetName, start, end }: Reference, source: CellSource): Value[] {
  return source.valuesIn(sheetName, rangeOf(start, end)) ?? [errors.reference];
}

function call(name: string, parameters: Expression[], source: CellSource): Value {
  const valueAt = (index: number): Value =>
    parameters[index] === undefined ? undefined : evaluate(parameters[index], source);
  // Evaluated here so that the branch not chosen is left alone: its errors can't spoil the result.
  if (name === 'IF') {
    const condition = valueAt(0);
    if (isError(condition)) return condition;
    if (condition) return valueAt(1);
    return parameters.length > 2 ? valueAt(2) : false;
  }
  // A plain lookup would also find inherited members such as "constructor".
  const known = Object.hasOwn(functions, name) ? functions[name] : undefined;
  if (!known) return errors.name;
  const given = parameters.map((parameter) =>
    parameter.kind === 'cells' ? valuesOf(parameter.reference, source) : [evaluate(parameter, source)],
  );
  const error = known.takesErrors ? undefined : given.flat().find(isError);
  if (error) return error;
  // `length` leaves out rest parameters, so this holds COUNTIF to its two, while SUM may have
  // none.
  if (known.calculate.length > given.length) return errors.value;
  const result = known.calculate(...given);
  // MIN and MAX of no numbers come out as Infinity and -Infinity, and give 0.
  return typeof result === 'number' && !Number.isFinite(result) ? 0 : result;
}

function calculate(sign: string, operands: Value[]): Value {
  const error = operands.find(isError);
  if (error) return error;
  const [one, other] = operands;
  if (sign === '&') return operands.map(toText).join('');
  if (['=', '<>', '<', '>', '<=', '>='].includes(sign)) return compare(sign, compareValues(one, other));
  const numbers = operands.map(toNumber);
  const wrong = numbers.find(isError);
  return wrong ?? calculateNumbers(sign, numbers as number[]);
}

function compare(sign: string, order: number): boolean {
  if (order === 0) return ['=', '<=', '>='].includes(sign);
  // "<>" goes first, since it too starts with "<" and would fail for a positive order.
  return sign === '<>' || sign.startsWith(order < 0 ? '<' : '>');
}

function calculateNumbers(sign: string, [one = 0, other]: number[]): number | FormulaError {
  // One operand means a sign in front or a percent behind.
  if (other === undefined) {
    if (sign === '%') return one / 100;
    return sign === '-' ? -one : one;
  }
  if (sign === '/' && other === 0) return errors.division;
  const result = {
    '+': () => one + other,
    '-': () => one - other,
    '*': () => one * other,
    '/': () => one / other,
    '^': () => one ** other,
  }[sign]!();
  // 10^400 overflows and (-8)^0.5 is NaN; both become an error value.
  return Number.isFinite(result) ? result : errors.value;
}
