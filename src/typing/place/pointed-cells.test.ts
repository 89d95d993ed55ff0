import { expect, test } from 'vitest';
import { Point } from '../../base/geometry';
import { meaningOf } from './pointed-cells';
import { listTyped, messageToType } from './typed-text';

/**
 * One message for each letter, as by hand: the last one alone is then no address, unlike a whole
 * `B1` in one message.
 */
const inLetters = (text: string): string[] => [...text].map(messageToType);
const drop = (count: number): string => `removetextcontext id=0 before=${count} after=0`;

const layerOf = () => {
  const sheetGeometry = {
    // Must equal `selectedPart`, or `meaningOf` leaves every click as it is.
    getPart: () => 0,
    // Counts from zero, so 2.5 and 4.25 give column 2 and row 4, which is C5.
    getCellFromPos: ({ x, y }: Point) => new Point(Math.floor(x), Math.floor(y)),
    columns: { getMaxIndex: () => 99 },
    rows: { getMaxIndex: () => 999 },
  };
  return { selectedPart: 0, sheetGeometry };
};

test.each([
  ['where something is missing', inLetters('=SUM('), [messageToType('C5')]],
  [
    'in place of the last click',
    [...inLetters('=SUM('), messageToType('B1')],
    [drop(2), messageToType('C5')],
  ],
  [
    'also in place of whole columns',
    [...inLetters('=SUM('), messageToType('B:C')],
    [drop(3), messageToType('C5')],
  ],
  ['also in place of a range', ['=', 'B1', ':B3'].map(messageToType), [drop(5), messageToType('C5')]],
  ['behind an address that one has typed, where it leads to the cell', inLetters('=SUM(B1'), undefined],
  ['behind a formula', inLetters('=SUM(B1)'), undefined],
  ['behind a text', inLetters('and so on;'), undefined],
])('a click on a cell gives its address to a formula: %s', (_where, typed, expected) => {
  const offer = { textHere: listTyped(typed), typedIn: () => typed };
  // At most zooms, a pixel begins between two twips.
  const click = 'mouse type=buttondown x=2.5 y=4.25 count=1 buttons=1 modifier=0';
  expect(meaningOf(click, offer as never, { docLayer: layerOf() } as never)).toEqual(expected ?? [click]);
});

test.each([
  [[1, 0, 2, 999], 'B:C'],
  [[0, 4, 99, 4], '5:5'],
  [[1, 1, 1, 2], 'B2:B3'],
  [[1, 1, 1, 1], 'B2'],
])(
  'a formula has other cells than one has clicked when the page tells the core %o',
  ([left, top, right, bottom], name) => {
    // B7 came in one message, so it counts as pointed at, and its two letters are dropped first.
    const typed = [...inLetters('=SUM('), messageToType('B7')];
    const offer = { textHere: listTyped(typed), typedIn: () => typed };
    const range = `vyn .vyn:CurrentFormulaRange?StartCol=${left}&StartRow=${top}&EndCol=${right}&EndRow=${bottom}&Table=0`;
    expect(meaningOf(range, offer as never, { docLayer: layerOf() } as never)).toEqual([
      drop(2),
      messageToType(name),
    ]);
  },
);
