import { expect, test } from 'vitest';
import { findWords } from './words-in-text';

test.each([
  ['a core has other quotes and dashes', '"Well" - no', 'She said: “Well” – no', ['“Well” – no']],
  [
    'it puts narrow blanks beside signs',
    'Why? Oh; "so"',
    'Why\u00a0? Oh\u00a0; «\u00a0so\u00a0»',
    ['Why\u00a0? Oh\u00a0; «\u00a0so\u00a0»'],
  ],
  ['it makes one sign of several', 'so... -- and', 'so… – and', ['so… – and']],
  ['and capitals', 'monday. it', 'On Monday. It rains', ['Monday. It']],
  ['a sign that is missing is not there', 'well,', 'well well', []],
  ['a letter is no sign', 'a.c', 'abc a+c', ['a+c']],
  ['some begin within others', 'ana', 'banana', ['ana', 'ana']],
  ['nothing is everywhere', '', 'ab', ['', '', '']],
])('finds words where %s', (_, words, text, found) => {
  expect(findWords(words, text).map(({ start, end }) => text.slice(start, end))).toEqual(found);
});
