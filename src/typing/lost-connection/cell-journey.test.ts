import { expect, test } from 'vitest';
import { completeText, type Journey, repeatable } from './cell-journey';

const from = (formula: string, ...actions: string[]): Journey => ({
  start: { viewId: 0, sheetName: 'One', address: 'B7', formula, line: [] },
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
