/*
 * Checks how threads are kept in order when comments are added, removed or sorted by place. `read`
 * turns a short notation into entries and `write` turns entries back into it, so each case is a
 * line of text before and after.
 */
import { expect, test } from 'vitest';
import { findRoots, insertEntry, orderByAnchor, withoutEntry } from './threads';

type Entry = { data: { id: string; parent: string; anchorPos: [number, number, number, number] } };

/** "B<A" answers A; "@5" stands at this height. */
function read(text: string): Entry[] {
  // "C<R@1" becomes id C, parent R and height 1. A bare "S" gets parent "0", which begins a
  // thread, and height 0.
  return text.split(' ').map((part) => {
    const [, id = '', parent = '0', y = '0'] = /^(\w+)(?:<(\w+))?(?:@(\d+))?$/.exec(part)!;
    return { data: { id, parent, anchorPos: [0, Number(y), 0, 0] } };
  });
}

/**
 * Heights are left out, so the results show order and parents only.
 */
function write(entries: readonly Entry[]): string {
  return entries.map(({ data: { id, parent } }) => (parent === '0' ? id : `${id}<${parent}`)).join(' ');
}

// In the first case B takes the place behind R, and A, which stood there and answered R, now
// answers B.
test.each([
  ['newer answers stand before older ones', 'R A<R', 'B<R', 'R B<R A<B'],
  ['answers to an answer stand behind that', 'R A<R', 'B<A', 'R A<R B<A'],
  ['what begins a thread comes last', 'R A<R', 'S', 'R A<R S'],
  ['an answer to a comment that is not there comes last', 'R', 'A<X', 'R A<X'],
])('%s', (_, before, added, after) => {
  expect(write(insertEntry(read(before), read(added)[0]!))).toBe(after);
});

// In the last case A becomes the beginning with parent "0", and B, which also answered R, answers
// A.
test.each([
  ['the first answer begins the thread that has lost its beginning', 'R B<R A<B', 'R', 'B A<B'],
  ['a thread closes over a gap', 'R B<R A<B', 'B', 'R A<R'],
  ['several answers to one comment stay together without it', 'R A<R B<R', 'R', 'A B<A'],
])('%s', (_, before, id, after) => {
  const entries = read(before);
  const leaving = entries.find(({ data }) => data.id === id)!;
  expect(write(withoutEntry(entries, leaving))).toBe(after);
});

test('threads stay whole and in the order of their places, even if an answer has another place', () => {
  // Only first comments count: S at 100 precedes R at 300, although A and C have smaller heights.
  const threads = orderByAnchor(read('R@300 A<R@5 S@100 B<A@900 C<R@1'));
  expect(threads.map(write)).toEqual(['S', 'R A<R B<A C<R']);
});

test('comments that answer each other do not hang the page', () => {
  expect(findRoots(read('A<B B<A')).size).toBe(2);
});
