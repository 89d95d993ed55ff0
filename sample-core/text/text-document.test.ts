import { expect, test } from 'vitest';
import { StyledText } from '../shared/styled-text';
import { shiftOffset, TextDocument } from './text-document';
import { TextLayout } from './text-layout';

const ann = {};
const ben = {};

test('undo takes back a word at a time, redo brings it back, and a new edit ends the redo', () => {
  const document = new TextDocument('');
  for (const letter of 'one two') document.replace(ann, document.text.length, document.text.length, letter);
  document.replace(ann, 0, 3, 'ONE');
  const seen = [document.text];
  for (const step of ['undo', 'undo', 'redo', 'undo', 'undo', 'undo', 'undo'] as const) {
    document[step](ann);
    seen.push(document.text);
  }
  expect(seen).toEqual(['ONE two', 'one two', 'one ', 'one two', 'one ', '', '', '']);

  document.replace(ann, 0, 0, 'new');
  expect(document.redo(ann)).toEqual([]);
});

// Ann writes "two " into "one three", then Ben edits, then Ann undoes.
test.each([
  ['before it', 0, 0, 'zero ', 'zero one three'],
  ['inside of it', 5, 6, 'W', 'one Wthree'],
  ['around it', 2, 10, '', 'onree'],
  ['all', 0, 13, 'new', 'new'],
])('undo leaves alone what others did since %s', (_where, start, end, text, expected) => {
  const document = new TextDocument('one three');
  document.replace(ann, 4, 4, 'two ');
  document.replace(ben, start, end, text);
  document.undo(ann);
  expect(document.text).toBe(expected);
  document.undo(ben);
  expect(document.text).toBe('one three');
});

test('whatever several users edit and undo, all changes are told, and all of it can be undone', () => {
  const original = 'one two three\nfour\n\nfive six seven eight nine ten';
  const document = new TextDocument(original);
  let told = document.content;
  let layout = TextLayout.of(told);
  let seed = 1;
  const random = (end: number): number => (seed = (seed * 48271) % 2147483647) % end;

  for (let round = 0; round < 500; round++) {
    const author = random(2) ? ann : ben;
    const start = random(document.text.length + 1);
    const end = Math.min(start + random(8), document.text.length);
    const edits = [
      () => [document.replace(author, start, start, ['a', ' ', '\n', 'word '][random(4)] ?? '')],
      () => [document.replace(author, start, end, random(2) ? '' : 'new', true)],
      () => [document.setBold(author, start, end, random(2) === 0)],
      () => document.undo(author),
      () => document.redo(author),
    ];
    for (const change of edits[random(edits.length)]?.() ?? []) {
      expect(told.slice(change.start, change.start + change.removed.length).text).toBe(change.removed);
      told = told.replace(change.start, change.start + change.removed.length, change.inserted);
      layout = layout.after(change);
    }
    expect(told).toEqual(document.content);
  }
  expect(layout).toEqual(TextLayout.of(document.content));

  while (document.canUndo(ann)) document.undo(ann);
  while (document.canUndo(ben)) document.undo(ben);
  expect(document.content).toEqual(StyledText.of(original));
});

test.each([
  ['before the change', 2, 2],
  ['where the other one types', 4, 4],
  ['inside what was replaced', 6, 4],
  ['behind what was replaced', 8, 5],
  ['further on', 10, 7],
])('a caret %s stays with its text', (_place, offset, expected) => {
  expect(shiftOffset(offset, { start: 4, removed: 'abcd', inserted: StyledText.of('x') })).toBe(expected);
});
