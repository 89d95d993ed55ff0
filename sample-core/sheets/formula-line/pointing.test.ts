/*
 * Plays a user who builds a formula by pointing at cells with mouse and arrow keys, and reads the
 * text of the edit after each step. The order of the messages matters: a reference just put in can
 * be replaced until something else is typed, and a click enters the formula once nothing is
 * missing. Further tests cover other sheets, the coloured marks and pulling at them.
 */
import { expect, test } from 'vitest';
import { Key, Modifier } from '../../protocol/keys';
import { click, pointIn, press, type } from '../test-messages';
import { TestSheet } from '../test-sheet';

const formulaOf = ({ view }: TestSheet): string | undefined => view.edit?.text;

test('clicks, drags and arrow keys put cells into a formula that misses something', () => {
  const sheet = new TestSheet({ A1: '2', B1: '3', B2: '4' }).select('C3').send(type('='), ...click('A1'));
  expect(formulaOf(sheet)).toBe('=A1');
  // As long as nothing else is typed, one may still choose.
  sheet.send(...click('B1'), `mouse type=move ${pointIn('B2')} buttons=1 count=1 modifier=0`);
  expect(formulaOf(sheet)).toBe('=B1:B2');
  // Not all pages tell of the way.
  const rest = 'buttons=1 count=1 modifier=0';
  // The button is released over B3 though no move to it was told, so the release itself has to
  // extend the range.
  sheet.send(`mouse type=buttonup ${pointIn('B3')} ${rest}`);
  expect(formulaOf(sheet)).toBe('=B1:B3');
  sheet.send(`mouse type=buttonup ${pointIn('B2')} ${rest}`);
  // The star settles B1:B2. From C3 the arrow up then points at C2, and the arrow left replaces
  // that with B2.
  sheet.send(type('*'), press(Key.up), press(Key.left));
  expect(formulaOf(sheet)).toBe('=B1:B2*B2');
  // With shift, the range grows from B2 up to B1 and is written with its upper cell first. Typing
  // `+1` settles it.
  sheet.send(press(Key.up | Modifier.shift), type('+1'));
  expect(formulaOf(sheet)).toBe('=B1:B2*B1:B2+1');
  // Nothing is missing, so this click enters the formula.
  sheet.send(...click('A1'));
  expect(formulaOf(sheet)).toBeUndefined();
  expect(sheet.sheet.cellAt({ column: 2, row: 2 })?.input).toBe('=B1:B2*B1:B2+1');
});

test('who points at cells of another sheet reads their address', async () => {
  // The edit starts on the first sheet and the clicks go to the second, where the address must
  // follow the cells pointed at.
  const sheet = new TestSheet({ A1: '2' }).send('.vyn:Insert', 'setclientpart part=0').select('C3');
  sheet.send(type('='), 'setclientpart part=1', ...click('B2'));
  await sheet.hear('celladdress: B2');
  sheet.send(`mouse type=buttonup ${pointIn('B4')} buttons=1 count=1 modifier=0`);
  await sheet.hear('celladdress: B2:B4');
  sheet.send(press(Key.escape));
});

test('the cells of a formula are marked on their sheets, and can be pulled to other cells', async () => {
  const sheet = new TestSheet({ A1: '2' }).select('C3').send(type('=A1+A1*B1:B2'));
  const marks = JSON.parse((await sheet.hear('referencemarks: ')).slice(16)).marks;
  // A1 stands in the formula twice and gets two marks of one colour; B1:B2 gets another colour.
  expect(marks).toHaveLength(3);
  expect(marks[0]).toEqual({ rectangle: '0, 0, 1279, 255', color: marks[1].color, part: '0' });
  expect(marks[2].color).not.toBe(marks[0].color);
  // Columns and rows count from 0, so 1, 0, 3 and 4 mean B1:D5. Only the last reference changes.
  sheet.send('.vyn:CurrentFormulaRange?StartCol=1&StartRow=0&EndCol=3&EndRow=4&Table=0');
  expect(formulaOf(sheet)).toBe('=A1+A1*B1:D5');
  // 1048575 is the last row, so the range covers the whole column and is written as B:B.
  sheet.send('.vyn:CurrentFormulaRange?StartCol=1&StartRow=0&EndCol=1&EndRow=1048575&Table=0');
  expect(formulaOf(sheet)).toBe('=A1+A1*B:B');
  sheet.send(press(Key.escape));
  await sheet.hear('referenceclear:');
});

test.each([
  ['in a text, arrows leave the cell', 'Rent', 'B3'],
  ['behind a whole formula, too', '=A1', 'B3'],
])('%s', async (_name, text, address) => {
  // Neither text leaves anything missing at the caret, so the arrow ends the edit and moves from
  // C3 to B3.
  const sheet = new TestSheet().select('C3').send(type(text), press(Key.left));
  await sheet.hear(`celladdress: ${address}`);
  expect(formulaOf(sheet)).toBeUndefined();
});
