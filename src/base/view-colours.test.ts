/*
 * Checks that view ids from -1 pick the colours in turn: 8 gets the first again, as (8 + 1) % 9 is
 * 0.
 */
import { expect, test } from 'vitest';
import { colourOfView, toHexColour } from './view-colours';

test.each([
  [-1, '#c69200'],
  [0, '#0646a2'],
  [4, '#008080'],
  [8, '#c69200'],
])('view %i is coloured %s', (viewId, color) => {
  expect(toHexColour(colourOfView(viewId))).toBe(color);
});

test('writes colours with six digits', () => {
  // Short numbers are padded with zeros; of seven digits, the last six stay.
  expect([255, 0x1234567].map(toHexColour)).toEqual(['#0000ff', '#234567']);
});
