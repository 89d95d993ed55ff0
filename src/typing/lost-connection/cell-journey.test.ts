import { expect, test } from 'vitest';
import { VYNKey } from '../../map/key-codes';
import { completeText, type Journey, mayHold, repeatable } from './cell-journey';

const from = (formula: string, ...actions: string[]): Journey => ({
  start: { viewId: 0, sheetName: 'One', address: 'B7', formula, line: [], isAlone: false },
  actions,
});

test.each([
  ['what has not arrived is added', '=1', '=1+', '=1+2|'],
  ['none of it may have been told', '=1', '=1', '=1+2|'],
  ['it was typed in the middle', '=1*3', '=1+*3', '=1+2|*3'],
  ['the core has made something else of it', '=1', '=SUM(1+', '=SUM(1+|'],
])('the text of a formula when the connection goes: %s', (_case, before, told, expected) => {
  const typed = from(
    before,
    'textinput id=9 text=%2B',
    'windowkey id=9 type=up char=0 key=5',
    'textinput id=9 text=2',
  );
  const text = completeText(typed, told);
  expect(`${text.before}|${text.behind}`).toBe(expected);
});

const press = (key: number, character = 0): string => `key type=input char=${character} key=${key}\n`;

test.each([
  ['what it held before', 'old', true],
  ['nothing, although nobody has emptied it', '', false],
  ['the text that was entered', '=sum(1,2)', true],
  ['a part of it', '=sum(1,', true],
  ['the formula as the core writes it', '=SUM(1,2)', true],
  ['what was typed behind the old text', 'old=sum(1,2)', true],
  ['a text of the next cell, as one may have come back', '07', true],
  ['that number without its zero', '7', true],
  ['a date as the core writes it', '2027-07-05', true],
  ['two texts in one', '=sum(1,2)07', false],
  ['the text of somebody else', 'two', false],
])('a cell that only the user has written in may hold %s: %s, %s', (_case, told, expected) => {
  const release = 'key type=up char=0 key=1291\n';
  const formula = ['textinput id=0 text=%3Dsum(1', press(0, 44), release, 'textinput id=0 text=2)'];
  const next = ['07', '5/7/2027'].flatMap((text) => [
    press(VYNKey.RETURN, 13),
    `textinput id=0 text=${encodeURIComponent(text)}`,
  ]);
  const typed = from('old', ...formula, ...next);
  expect(mayHold(typed, told)).toBe(expected);
});

test('nothing is done twice that would then mean something else', () => {
  const undo = 'vyn .vyn:Undo';
  const bold = `key type=input char=0 key=${0x2000 | 0x201}\n`;
  const letter = 'textinput id=0 text=a';
  expect(repeatable([undo, bold, letter, 'textinput id=4 text=secret', undo])).toEqual([letter, undo]);
});
