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

const [there, back] = ['setclientpart part=1', 'setclientpart part=0'];

const [a, b, c] = ['a', 'b', 'c'].map((text) => `textinput id=0 text=${text}`) as [string, string, string];

test.each([
  ['the way back has arrived', 1, [a, back, c]],
  ['the way back may not have arrived', 2, [a, there, b, back, c]],
])(
  'what was written on another sheet is written again unless the core knows of the way back: %s',
  (_case, uncertainCount, expected) => {
    expect(withoutVisits(from('', a, there, b, back, c), uncertainCount)).toEqual(expected);
  },
);
