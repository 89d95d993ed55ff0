import { expect, test } from 'vitest';
import { Key, Modifier, parseKey } from '../protocol/keys';
import { editOf, moveCaret, stepCharacters } from './text-editing';
import { TextLayout } from './text-layout';

// "|" is the caret.
test.each([
  ['left over a letter of several characters', 'ab👩‍🚀|c', Key.left, 'ab|👩‍🚀c'],
  ['left over a line end', 'ab\n|c', Key.left, 'ab|\nc'],
  ['right at the end', 'ab|', Key.right, 'ab|'],
  ['a word to the left', 'one two  |', Key.left + Modifier.control, 'one |two  '],
  ['a word to the right', 'o|ne  two', Key.right + Modifier.control, 'one  |two'],
  ['up from the first line', 'ab|c\nd', Key.up, '|abc\nd'],
  ['down to a shorter line', 'abc|\nd', Key.down, 'abc\nd|'],
  ['down from the last line', 'abc\n|de', Key.down, 'abc\nde|'],
  ['to the beginning of the line', 'ab\ncd|e', Key.home, 'ab\n|cde'],
  ['to the end of the line', 'a|b\ncde', Key.end, 'ab|\ncde'],
  ['to the end of the text', 'a|b\ncde', Key.end + Modifier.control, 'ab\ncde|'],
])('the caret moves %s', (_move, before, key, after) => {
  const text = before.replace('|', '');
  const caret = moveCaret(text, new TextLayout(text), { offset: before.indexOf('|') }, parseKey(key));
  expect(text.slice(0, caret?.offset) + '|' + text.slice(caret?.offset)).toBe(after);
});

test('on its way down through a short line the caret keeps its place', () => {
  const text = 'abcdef\n\nabcdef';
  const layout = new TextLayout(text);
  const between = moveCaret(text, layout, { offset: 4 }, parseKey(Key.down));
  expect(between && moveCaret(text, layout, between, parseKey(Key.down))?.offset).toBe(12);
});

test.each([
  ['Enter', 'a|b', Key.enter, 13, 'a\nb'],
  ['Backspace', 'a👩‍🚀|b', Key.backspace, 0, 'ab'],
  ['Backspace at the beginning', '|ab', Key.backspace, 0, 'ab'],
  ['Delete', 'a|\nb', Key.delete, 0, 'ab'],
  ['Delete with Ctrl', 'a |word b', Key.delete + Modifier.control, 0, 'a b'],
  ['a blank that comes as a key', 'a|b', 0, 32, 'a b'],
  ['a shortcut', 'a|b', 513 + Modifier.control, 0, 'ab'],
])('%s edits the text', (_key, before, key, character, after) => {
  const text = before.replace('|', '');
  const edit = editOf(text, before.indexOf('|'), parseKey(key), character);
  expect(edit ? text.slice(0, edit.start) + edit.inserted + text.slice(edit.end) : text).toBe(after);
});

test('characters outside the basic plane count once', () => {
  const text = 'a😀b😀c';
  expect([-2, -9, 0, 1, 9].map((count) => stepCharacters(text, 4, count))).toEqual([1, 0, 4, 6, 7]);
});
