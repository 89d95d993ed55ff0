import { expect, test } from 'vitest';
import { completeText, type Journey, repeatable, withoutVisits } from './cell-journey';

const from = (formula: string, ...actions: string[]): Journey => ({
  start: { part: 0, sheetName: 'One', address: 'B7', formula, line: undefined },
  actions,
});

test.each([
  ['what has not arrived is added', '=1', '=1+', '=1+2'],
  ['none of it may have been told', '=1', '=1', '=1+2'],
  ['the core has made something else of it', '=1', '=SUM(1+', '=SUM(1+'],
])('the text of a formula when the connection goes: %s', (_case, before, told, expected) => {
  const typed = from(
    before,
    'textinput id=9 text=%2B',
    'windowkey id=9 type=up char=0 key=5',
    'textinput id=9 text=2',
  );
  expect(completeText(typed, told)).toBe(expected);
});

test('nothing is done twice that would then mean something else', () => {
  const undo = 'vyn .vyn:Undo';
  const bold = `key type=input char=0 key=${0x2000 | 0x201}\n`;
  const letter = 'textinput id=0 text=a';
  expect(repeatable([undo, bold, letter, 'textinput id=4 text=secret', undo])).toEqual([letter, undo]);
});

const [there, back, enter] = [
  'setclientpart part=1',
  'setclientpart part=0',
  'key type=input char=13 key=1280',
];
const [a, b, c] = ['textinput id=0 text=a', 'textinput id=0 text=b', 'textinput id=0 text=c'];

test.each([
  ['the way back has arrived', [a, there, b, back, c], 1, [a, back, c]],
  ['the way back ends a text, and may not have arrived', [a, there, b, back, c], 2, [a, there, b, back, c]],
  ['the text had its end before', [a, there, b, enter, back, c], 2, [a, back, c]],
])('what is done again of a visit to another sheet: %s', (_case, actions, uncertainCount, expected) => {
  expect(withoutVisits(from('', ...actions), uncertainCount)).toEqual(expected);
});
