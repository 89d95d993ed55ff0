import { expect, test } from 'vitest';
import { repeatable } from './cell-journey';

test('nothing is done twice that would then mean something else', () => {
  const undo = 'vyn .vyn:Undo';
  const bold = `key type=input char=0 key=${0x2000 | 0x201}\n`;
  const letter = 'textinput id=0 text=a';
  expect(repeatable([undo, bold, letter, 'textinput id=4 text=secret', undo])).toEqual([letter, undo]);
});
