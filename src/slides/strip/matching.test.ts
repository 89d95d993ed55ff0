/*
 * Checks that `matchSlides` keeps known slides through a new list of names and makes fresh ones
 * only for the rest.
 */
import { expect, test } from 'vitest';
import { matchSlides } from './matching';

/** Slides are written as the name that they began with. */
function match(known: string, names: string): string {
  const slides = [...known].map((letter) => ({ first: letter, name: letter === '_' ? '' : letter }));
  // Fresh slides get a capital letter, which tells them from kept ones in the result: 'abc' to
  // 'axbc' gives 'aXbc', while 'a_b' to 'axb' keeps the underscore.
  const now = matchSlides(slides, [...names], (name) => ({ first: name.toUpperCase(), name }));
  expect(now.map(({ name }) => name)).toEqual([...names]);
  return now.map(({ first }) => first).join('');
}

test.each([
  ['one is inserted', 'abc', 'axbc', 'aXbc'],
  ['several are pasted, and one is gone', 'abcd', 'xyacd', 'XYacd'],
  ['one is moved to the front', 'abcd', 'dabc', 'dabc'],
  ['one takes the place of another', 'abc', 'axc', 'aXc'],
  ['the core names the one that the user has just added', 'a_b', 'axb', 'a_b'],
  ['the core refuses what the user has added', 'a_b', 'ab', 'ab'],
])('each slide keeps its picture when %s', (_case, known, names, expected) => {
  expect(match(known, names)).toBe(expected);
});
