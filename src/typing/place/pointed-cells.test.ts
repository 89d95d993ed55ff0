import { expect, test } from 'vitest';
import { Point } from '../../base/geometry';
import { meaningOf } from './pointed-cells';
import { listTyped, messageToType } from './typed-text';

const inLetters = (text: string): string[] => [...text].map(messageToType);
const drop = (count: number): string => `removetextcontext id=0 before=${count} after=0`;

test.each([
  ['where something is missing', inLetters('=SUM('), [messageToType('C5')]],
  [
    'in place of the last click',
    [...inLetters('=SUM('), messageToType('B1')],
    [drop(2), messageToType('C5')],
  ],
  ['also in place of a range', ['=', 'B1', ':B3'].map(messageToType), [drop(5), messageToType('C5')]],
  ['behind an address that one has typed, where it leads to the cell', inLetters('=SUM(B1'), undefined],
  ['behind a formula', inLetters('=SUM(B1)'), undefined],
  ['behind a text', inLetters('and so on;'), undefined],
])('a click on a cell gives its address to a formula: %s', (_where, typed, expected) => {
  const offer = { textHere: listTyped(typed), typedIn: () => typed };
  const sheetGeometry = {
    getPart: () => 0,
    getCellFromPos: ({ x, y }: Point) => new Point(Math.floor(x), Math.floor(y)),
  };
  const docLayer = { selectedPart: 0, sheetGeometry };
  // At most zooms, a pixel begins between two twips.
  const click = 'mouse type=buttondown x=2.5 y=4.25 count=1 buttons=1 modifier=0';
  expect(meaningOf(click, offer as never, { docLayer } as never)).toEqual(expected ?? [click]);
});
