import { expect, test } from 'vitest';
import { shiftOffset, TextDocument } from './text-document';

test('undo takes back a word at a time, redo brings it back, and a new edit ends the redo', () => {
  const document = new TextDocument('');
  for (const letter of 'one two') document.replace(document.text.length, document.text.length, letter);
  document.replace(0, 3, 'ONE');
  const seen = [document.text];
  for (const step of ['undo', 'undo', 'redo', 'undo', 'undo', 'undo', 'undo'] as const) {
    document[step]();
    seen.push(document.text);
  }
  expect(seen).toEqual(['ONE two', 'one two', 'one ', 'one two', 'one ', '', '', '']);

  document.replace(0, 0, 'new');
  expect(document.redo()).toBeUndefined();
});

test.each([
  ['before the change', 2, 2],
  ['where the other one types', 4, 4],
  ['inside what was replaced', 6, 4],
  ['behind what was replaced', 8, 5],
  ['further on', 10, 7],
])('a caret %s stays with its text', (_place, offset, expected) => {
  expect(shiftOffset(offset, { start: 4, removed: 'abcd', inserted: 'x' })).toBe(expected);
});
