/*
 * Runs formulas through parser and evaluation against a few fixed cells, then checks how
 * references shift when a formula is copied.
 */
import { expect, test } from 'vitest';
import { placesIn, readPlace } from '../places';
import { evaluate } from './evaluate';
import { parseFormula } from './parser';
import { copyFormula } from './references';
import { errors, type Value } from './values';

const cells: Record<string, Value> = { A1: 10, A2: 20, A3: 'Rent', B1: 2, B2: errors.division, C1: true };

function calculate(formula: string): Value {
  const expression = parseFormula(formula);
  if (!expression) return 'no formula';
  return evaluate(expression, {
    // Another sheet name gives undefined, which evaluation turns into a reference error; cells
    // that aren't listed give undefined values.
    valuesIn: (sheetName, range) =>
      sheetName && sheetName !== 'My costs'
        ? undefined
        : [...placesIn(range)].map(
            (place) =>
              Object.entries(cells).find(([name]) => {
                const { column, row } = readPlace(name)!;
                return column === place.column && row === place.row;
              })?.[1],
          ),
  });
}

// A sign in front binds tighter than "^", so -2^2 is 4. SUM skips "Rent": 10 + 20 + 5. The IF
// without a third parameter is false and never meets the error in B2. 2.675 * 100 falls just short
// of 267.5, so ROUND has to drop the noise before it rounds.
test.each<[string, Value]>([
  ['=1+2*3^2-4/2', 17],
  ['=-2^2', 4],
  ['=(1+2)*50%', 1.5],
  ['=A1*B1&" in "&A3', '20 in Rent'],
  ['=SUM(A1:A3; 5)', 35],
  ["=SUM('My costs'!A1:A2)", 30],
  ['=Other!A1', errors.reference],
  ['=AVERAGE(D1:D9)', errors.division],
  ['=IF(A1>=10,"much","little")', 'much'],
  ['=IF(A1<10,B2)', false],
  ['=SUM(B1:B2)', errors.division],
  ['=COUNTIF(A1:A3,">10")', 1],
  ['=ROUND(2.675,2)', 2.68],
  ['=1/0', errors.division],
  ['=A3+1', errors.value],
  ['=constructor(1)', errors.name],
  ['=1+', 'no formula'],
  ['=SUM(A1', 'no formula'],
])('%s is %o', (formula, expected) => {
  expect(calculate(formula)).toEqual(expected);
});

// Parts with "$" stay put, quoted texts are untouched, and two columns left of B there is nothing
// to refer to.
test.each([
  ['=A1+$A1+A$1+$A$1', 1, 2, '=B3+$A3+B$1+$A$1'],
  ['=SUM(\'My costs\'!B2:C3)&"A1"', 1, 0, '=SUM(\'My costs\'!C2:D3)&"A1"'],
  ['=B1', -2, 0, '=#REF!'],
  ['=SUM(B:B)+SUM($B:C;5:$6)', 1, 1, '=SUM(C:C)+SUM($B:D;6:$6)'],
  ['no formula A1', 1, 1, 'no formula A1'],
])('%s reads in another cell as it means there', (formula, columns, rows, expected) => {
  expect(copyFormula(formula, columns, rows)).toBe(expected);
});
