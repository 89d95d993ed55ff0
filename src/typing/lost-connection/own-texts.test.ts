/*
 * Checks which contents `mayHold` accepts for a cell, given the formula it held at first and the
 * messages of the user since then. The histories are built from raw key, text and mouse messages,
 * so one text may be spread over several of them. The tables pair what the core might tell with
 * whether the user's own actions can account for it.
 */
import { expect, test } from 'vitest';
import { VYNKey } from '../../map/key-codes';
import { markInText } from './moves-in-text';
import { mayHold } from './own-texts';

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
  // The pieces make up `=sum(1,2)`: %3D is the equals sign, and the comma comes as character 44 of
  // a key press. The release behind it adds no text.
  const formula = ['textinput id=0 text=%3Dsum(1', press(0, 44), release, 'textinput id=0 text=2)'];
  // Return comes before both texts, so they belong to cells of their own. That is why `07` is
  // accepted alone, but not joined to the formula.
  const next = ['07', '5/7/2027'].flatMap((text) => [
    press(VYNKey.RETURN, 13),
    `textinput id=0 text=${encodeURIComponent(text)}`,
  ]);
  const written = { start: { formula: 'old' }, actions: [...formula, ...next] };
  expect(mayHold(written, told)).toBe(expected);
});

test.each([
  ['with the cell that one has pointed at', '=SUM(B3,A2)*2', true],
  ['with cells of another sheet', "=SUM(B3,'Own 2'!A2:C4)*2", true],
  ['up to there', '=SUM(B3,A2', true],
  ['without it', '=SUM(B3,7)*2', false],
  ['with another cell in place of the typed one', '=SUM(X9,A2)*2', false],
])('a cell may hold a formula %s: %s, %s', (_case, told, expected) => {
  // The click and the arrow key leave a gap between the typed `=SUM(B3,` and `)*2`, as no message
  // names the cell pointed at. A reference such as A2 may fill it, but the number 7 may not, and
  // B3 has to stay as typed.
  const click = 'mouse type=buttondown x=637 y=382 count=1 buttons=1 modifier=0';
  const actions = ['textinput id=0 text=%3DSUM(B3,', click, press(VYNKey.UP), 'textinput id=0 text=)*2'];
  expect(mayHold({ start: { formula: '' }, actions }, told)).toBe(expected);
});

test.each([
  ['with letters in its middle', 'abnc', true],
  ['before they came', 'abc', true],
  ['with other letters', 'abxc', false],
  ['with only some of them', 'bn', false],
  ['that was typed after Escape', 'new', true],
  ['together with what Escape has taken back', 'ownew', false],
])('a cell that one has opened again may hold the text %s: %s, %s', (_case, told, expected) => {
  const type = (text: string): string => `textinput id=0 text=${text}`;
  // F2 opens `abc` again, and one step to the left puts the caret before the c, so the n makes it
  // `abnc`.
  const goOn = [press(VYNKey.F2), markInText(press(VYNKey.LEFT)), type('n')];
  const actions = [type('abc'), press(VYNKey.RETURN, 13), ...goOn, press(VYNKey.RETURN, 13)];
  const startAnew = [type('ow'), press(VYNKey.ESCAPE), type('new')];
  expect(mayHold({ start: { formula: '' }, actions: [...actions, ...startAnew] }, told)).toBe(expected);
});

test('who has opened hundreds of cells waits no longer for the answer', () => {
  const openCell = (_: unknown, index: number): string[] => [
    press(VYNKey.F2),
    `textinput id=0 text=${index}`,
    press(VYNKey.RETURN, 13),
  ];
  const actions = Array.from({ length: 300 }, openCell).flat();
  // No text has a letter in it, so `two` can't match. The digits of the longer one can be put
  // together from typed numbers in many ways, such as 98 or 9 and 8, until its x rules them all
  // out.
  expect(mayHold({ start: { formula: '' }, actions }, 'two')).toBe(false);
  expect(mayHold({ start: { formula: '' }, actions }, '9876543210x')).toBe(false);
  expect(mayHold({ start: { formula: '' }, actions }, '78')).toBe(true);
});

test('a cell that the user has emptied by a key may hold nothing', () => {
  // The same old text without this key may not turn into an empty cell, as the first table shows.
  const written = { start: { formula: 'old' }, actions: [press(VYNKey.DELETE)] };
  expect(mayHold(written, '')).toBe(true);
});
