/*
 * Checks how a series of numbers goes on, and then the whole way from a press on the fill corner
 * to the entered cells and their undo.
 */
import { expect, test } from 'vitest';
import { continueNumbers } from './auto-fill';
import { pointIn } from './test-messages';
import { TestSheet } from './test-sheet';

// At -2 the series counts backwards from its first number: 1 - 2 = -1. The sum for 0.3 has a tiny
// error until it is rounded to twelve digits.
test.each([
  [['1'], 3, '4'],
  [['2', '4'], 3, '8'],
  [['0.1', '0.2'], 2, '0.3'],
  [['1', '2'], -2, '-1'],
  [['1', '2', '4'], 3, undefined],
  [['Rent', 'Food'], 3, undefined],
])('%j goes on at %d with "%s"', (inputs, at, expected) => {
  expect(continueNumbers(inputs, at)).toBe(expected);
});

test('dragging the corner of the selected cells fills others, and one undo takes that back', async () => {
  const sheet = new TestSheet({ A1: '1', B1: '=A1*2', A2: '3', B2: '=A2*2' }).select('A1:B2');
  const message = await sheet.hear('cellautofillarea: ');
  const [x, y, width, height] = message.match(/\d+/g)!.map(Number) as [number, number, number, number];
  const at = `x=${x + width / 2} y=${y + height / 2} count=1 buttons=1 modifier=0`;
  sheet.send(`mouse type=buttondown ${at}`);
  // C4 is two rows but only one column beyond B2, so the fill goes downwards and C3 stays empty.
  // Column A grows by 2, to 5 and 7, and B4 becomes =A4*2, which is 14.
  sheet.send(`mouse type=move ${pointIn('C4')} buttons=1 count=1 modifier=0`);
  sheet.send(`mouse type=buttonup ${pointIn('C4')} buttons=1 count=1 modifier=0`);
  expect(sheet.texts('A3', 'A4', 'B4', 'C3')).toEqual(['5', '7', '14', '']);
  await sheet.hear('celladdress: A1:B4');
  sheet.session.undo(sheet.view);
  expect(sheet.texts('A3', 'B4')).toEqual(['', '']);
});
