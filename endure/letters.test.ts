/*
 * Checks which letters findLostLetters counts as lost when a typed text is held against the saved
 * one, what is on offer and the number of letters deleted.
 */
import { expect, test } from 'vitest';
import { findLostLetters } from './letters';

test.each([
  {
    what: 'finds the missing letters of a word beside another one',
    text: 'one two',
    saved: 'one old',
    deletedCount: 0,
    lost: 'tw',
  },
  {
    what: 'finds more than can have been deleted',
    text: 'xyz',
    saved: 'abcdefghij',
    deletedCount: 2,
    lost: 'xyz',
  },
  {
    what: 'lets Backspace take another letter than one thinks',
    text: 'abc',
    saved: 'ab',
    offered: 'd',
    deletedCount: 1,
    lost: '',
  },
])('$what', ({ text, saved, offered = '', deletedCount, lost }) => {
  // A case without offered runs with nothing on offer.
  expect(findLostLetters(text, saved, offered, deletedCount)).toBe(lost);
});
