/*
 * Runs findEnds on words and a text and writes each end that it returns back into the text as a
 * bar. So one string shows both how many ends there are and where.
 */
import { expect, test } from 'vitest';
import { findEnds } from './words-in-text';

test.each([
  [
    'a core has other quotes and dashes',
    '"Well" - no',
    'She said: “Well” – no way',
    'She said: “Well” – no| way',
  ],
  [
    'it puts narrow blanks beside signs',
    'Why? Oh; "so"',
    'Why\u00a0? Oh\u00a0; «\u00a0so\u00a0»',
    'Why\u00a0? Oh\u00a0; «\u00a0so\u00a0»|',
  ],
  ['it makes one sign of several', 'so... -- and', 'so… – and', 'so… – and|'],
  ['and capitals', 'monday. it', 'On Monday. It rains', 'On Monday. It| rains'],
  ['a sign that is missing is not there', 'well,', 'well well', 'well well'],
  ['a letter is no sign', 'a.c', 'abc a+c', 'abc a+c|'],
  ['some begin within others', 'ana', 'banana', 'bana|na|'],
  ['nothing is everywhere', '', 'ab', '|a|b|'],
])('finds the ends of words where %s', (_, words, text, found) => {
  const ends = findEnds(words, text);
  // For "ana" in "banana" the ends are 4 and 6, which gives "bana", "na" and an empty rest.
  const parts = [0, ...ends].map((start, index) => text.slice(start, ends[index]));
  expect(parts.join('|')).toBe(found);
});
